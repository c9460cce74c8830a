#pragma once

#include "core/math/Vector.h"

#include <cstdint>

const int NUM_CUTSCENE_OBJECTS = 50;

class CCutsceneObject;

// Plays the filmed scenes of the story.
class CCutsceneMgr {
public:
    static bool ms_running; // the actors move and the camera follows its path
    static bool ms_loaded;
    static bool ms_animLoaded;
    static bool ms_camLoaded;
    static bool ms_cutsceneProcessing; // from loading to clean-up: the player must not be touched
    static bool ms_wasCutsceneSkipped;
    static bool ms_useLodMultiplier; // far models as in play
    static bool ms_useCutsceneShadows;
    static uint32_t ms_cutsceneLoadStatus; // 1 to 4: one step a frame towards running
    static float ms_cutsceneTimer;         // seconds
    static CVector ms_cutsceneOffset;
    static CCutsceneObject *ms_pCutsceneObjects[NUM_CUTSCENE_OBJECTS];
    static int32_t ms_numCutsceneObjs;
};
