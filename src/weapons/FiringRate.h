#pragma once

#include "core/game/Timer.h"

// When a shot that falls in this frame was due. Who counts the pause to the next one from there fires as fast on a slow
// machine as on a quick one.
inline uint32_t GetTimeOfShot(uint32_t due) {
    return due >= CTimer::m_snPreviousTimeInMilliseconds && due < Now() ? due : Now();
}
