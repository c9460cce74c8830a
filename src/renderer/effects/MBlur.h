#pragma once

namespace rw {
struct Camera;
}

// The older way to the effects over the picture, which the camera and the player take.
class CMBlur {
public:
    static inline float Drunkness = 0.0f; // 0 to 1
    static inline bool BlurOn = false;    // trails; a setting

    static void SetDrunkBlur(float drunkness) { Drunkness = drunkness; }
    static void ClearDrunkBlur() { Drunkness = 0.0f; }

    // The drawing is still to come.
    static void MotionBlurOpen(rw::Camera *camera) {}
    static void MotionBlurRender(rw::Camera *camera, int red, int green, int blue, int alpha, int type, int addAlpha) {}
};
