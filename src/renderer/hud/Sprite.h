#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// Flat pictures at points of the world that always face the camera. Blending and depth test are the caller's.
class CSprite {
public:
    // Where a point of the world appears, in pixels, with its depth as z; outW and outH are the pixels that a metre
    // covers there. False, and nothing written, when it lies behind the camera or, if asked for, beyond the far clip.
    static bool CalcScreenCoors(const CVector &point, CVector *outScreen, float *outW, float *outH, bool farClip);

    static float FindDepthOnScreen(float z); // what the depth buffer holds for something so far away

    // x and y as CalcScreenCoors gives them, z the depth against which the picture is tested; w and h are half its size
    // in pixels, recipZ is 1 / z. An intensity of 255 leaves the colour as it is.
    static void RenderOneXLUSprite(float x, float y, float z, float w, float h, uint8_t r, uint8_t g, uint8_t b,
                                   int16_t intensity, float recipZ, uint8_t alpha);
    static void RenderOneXLUSprite_Rotate_Aspect(float x, float y, float z, float w, float h, uint8_t r, uint8_t g,
                                                 uint8_t b, int16_t intensity, float recipZ, float rotation,
                                                 uint8_t alpha);

    // Many with one picture: set the texture, buffer them, flush.
    static void InitSpriteBuffer();
    static void FlushSpriteBuffer();
    static void RenderBufferedOneXLUSprite_Rotate_Aspect(float x, float y, float z, float w, float h, uint8_t r,
                                                         uint8_t g, uint8_t b, int16_t intensity, float recipZ,
                                                         float rotation, uint8_t alpha);
};
