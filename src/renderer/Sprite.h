#pragma once

#include "core/Vector.h"

#include <cstdint>

// Flat pictures at points of the world that always face the camera.
class CSprite {
public:
    // Where a point of the world appears, in pixels, with its depth as z; outW and outH are the pixels that a metre
    // covers there. False, and nothing written, when it lies behind the camera or, if asked for, beyond the far clip.
    static bool CalcScreenCoors(const CVector &point, CVector *outScreen, float *outW, float *outH, bool farClip);
};
