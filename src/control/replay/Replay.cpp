#include "control/replay/Replay.h"

uint8_t CReplay::Mode = MODE_RECORD;
bool CReplay::bReplayEnabled = true;
bool CReplay::bPlayingBackFromFile;
