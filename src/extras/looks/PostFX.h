// extras/looks: how the picture is finished after the world is drawn.
#pragma once

#include <cstdint>

enum eEffectSwitch : int32_t { POSTFX_NONE, POSTFX_SIMPLE, POSTFX_NORMAL, POSTFX_MOBILE };

// What is done to the finished picture. The settings; the drawing joins them.
class CPostFX {
public:
    static inline int32_t EffectSwitch = POSTFX_NORMAL; // 2 filters the colours, 3 the contrast
    static inline float Intensity = 1.0f;
    static inline bool BlurOn = false;
    static inline bool MotionBlurOn = false; // in place of the colour filter
};
