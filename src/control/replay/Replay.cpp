#include "control/replay/Replay.h"

uint8_t CReplay::Mode = MODE_RECORD;
bool CReplay::bReplayEnabled = true;
bool CReplay::bPlayingBackFromFile;

void CReplay::Init() {
    Mode = MODE_RECORD;
    Playback = { 0, nullptr, 0 };
    bPlayingBackFromFile = false;
    bReplayEnabled = true;
    SlowMotion = 1;
    FramesActiveLookAroundCam = 0;
    bDoLoadSceneWhenDone = false;
    EmptyReplayBuffer();
}
