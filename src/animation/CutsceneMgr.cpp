#include "animation/CutsceneMgr.h"

bool CCutsceneMgr::ms_running;
bool CCutsceneMgr::ms_loaded;
bool CCutsceneMgr::ms_animLoaded;
bool CCutsceneMgr::ms_camLoaded;
bool CCutsceneMgr::ms_cutsceneProcessing;
bool CCutsceneMgr::ms_wasCutsceneSkipped;
bool CCutsceneMgr::ms_useLodMultiplier;
bool CCutsceneMgr::ms_useCutsceneShadows = true;
uint32_t CCutsceneMgr::ms_cutsceneLoadStatus;
float CCutsceneMgr::ms_cutsceneTimer;
CVector CCutsceneMgr::ms_cutsceneOffset(0.0f, 0.0f, 0.0f);
