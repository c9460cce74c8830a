#pragma once

#include <cstdint>

namespace rw {
struct Camera;
struct Rect;
} // namespace rw

enum eBlurType : int32_t; // core/camera/Camera.h

using FxType = int32_t;

// The older way to the effects over the picture, which the camera and the player take.
class CMBlur {
public:
    static inline float Drunkness = 0.0f; // 0 to 1
    static inline bool BlurOn = false;    // trails; a setting

    static void SetDrunkBlur(float drunkness);
    static void ClearDrunkBlur(); // and time runs as usual

    static bool MotionBlurOpen(rw::Camera *camera);
    static void MotionBlurClose();
    static void MotionBlurRender(rw::Camera *camera, uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha,
                                 eBlurType type, uint32_t addAlpha);

    // Keeps a part of the screen for an effect; false where there is no room, or where the player wants to read.
    static bool AddRenderFx(rw::Camera *camera, rw::Rect *rect, float depth, FxType type);
    static bool PosInside(rw::Rect *rect, float left, float top, float right, float bottom);
    static int32_t pBufVertCount;
};
