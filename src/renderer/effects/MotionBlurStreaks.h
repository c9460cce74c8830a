#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CMotionBlurStreaks {
public:
    static constexpr int MAX_STREAKS = 8;
    static constexpr int MAX_EDGES = 8; // of the frames before

    // The band between the edge of this frame and that of the frames before, kept by id.
    static void RegisterStreak(uint64_t id, uint8_t red, uint8_t green, uint8_t blue, CVector start, CVector end);
    static void Render();
};
