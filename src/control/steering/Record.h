#pragma once

#include "core/game/Timer.h"

#include <cstdint>

// Recorders of whole games and of car chases. This system records neither: they keep their place in the frame and
// leave everything alone, but tell the frame clock their states.

class CRecordDataForGame {
public:
    enum { STATE_NONE, STATE_RECORD, STATE_PLAYBACK };
    static inline int16_t RecordingState = STATE_NONE;

    static void Init() { RecordingState = STATE_NONE, CTimer::ms_bIsPlayedBack = false; }
    static void SaveOrRetrieveDataForThisFrame() { CTimer::ms_bIsPlayedBack = RecordingState == STATE_PLAYBACK; }
};

class CRecordDataForChase {
public:
    enum { STATE_NONE, STATE_RECORD };
    static inline uint8_t Status = STATE_NONE;

    static void Init() { Status = STATE_NONE, CTimer::ms_bIsChase = false; }
    static void SaveOrRetrieveDataForThisFrame() { CTimer::ms_bIsChase = Status == STATE_RECORD; }
    static void SaveOrRetrieveCarPositions() {}
    static void ProcessControlCars() {}
    static bool ShouldThisPadBeLeftAlone(uint8_t pad) { return false; }
};
