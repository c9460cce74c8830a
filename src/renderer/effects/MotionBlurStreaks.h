#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CMotionBlurStreaks {
public:
    static constexpr int MAX_STREAKS = 8;
    static constexpr int MAX_EDGES = 8; // where it is and where it was, 1/30 s apart

    // The band between where an edge is now and where it was in the last quarter of a second, kept by id. It goes when
    // a frame does not tell of it.
    static void RegisterStreak(uint64_t id, uint8_t red, uint8_t green, uint8_t blue, CVector start, CVector end);
    static void Render();
};
