// extras/looks: how things shine, and what is done to the finished picture.
#pragma once

#include "fakerw/RwTypes.h"

#include <cstdint>

enum eBlurType : int32_t; // core/camera/Camera.h
enum eEffectSwitch : int32_t { POSTFX_NONE, POSTFX_SIMPLE, POSTFX_NORMAL, POSTFX_MOBILE };

// What is done to the picture once the world is drawn: its colours are filtered, scopes are tinted, and the frames
// before it shine through as trails and when one is drunk. Two copies of the picture serve for that: one of this frame,
// one of the last.
class CPostFX {
public:
    static inline int32_t EffectSwitch = POSTFX_NORMAL; // 2 filters the colours, 3 the contrast
    static inline float Intensity = 1.0f;
    static inline bool BlurOn = false;       // trails are drawn twice, a little apart
    static inline bool MotionBlurOn = false; // trails in place of the colour filter

    static void InitOnce() {}
    static void Open(RwCamera *camera);
    static void Close();
    static void TintScene(eBlurType type); // before anything of it is drawn; the filter of the last frame's colours
    static void Render(RwCamera *camera, uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha, eBlurType type,
                       uint32_t addAlpha);
    static RwRaster *GetBackBuffer(RwCamera *camera); // to draw into; as large as the picture or larger

    static bool NeedBackBuffer();
    static bool NeedFrontBuffer(eBlurType type);
    static void SmoothColor(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha); // into the averages

    static inline RwRaster *pFrontBuffer = nullptr; // the last frame
    static inline RwRaster *pBackBuffer = nullptr;  // this one unfiltered, or drops drawn aside
    static inline bool bJustInitialised = true;     // nothing is known of the last frame

    static constexpr int NUM_AVERAGE = 20; // frames
    static int32_t PrevRed[NUM_AVERAGE], PrevGreen[NUM_AVERAGE], PrevBlue[NUM_AVERAGE], PrevAlpha[NUM_AVERAGE];
    static int32_t Next, NumValues;
    static int32_t AvgRed, AvgGreen, AvgBlue, AvgAlpha;

private:
    static void Reopen(RwCamera *camera); // where the camera has another size by now
    static bool FilterInPlace(int32_t red, int32_t green, int32_t blue);
    static void RenderOverlayShader(int32_t red, int32_t green, int32_t blue);
    static void RenderOverlayBlur(int32_t red, int32_t green, int32_t blue);
    static void RenderOverlaySniper(int32_t red, int32_t green, int32_t blue);
    static void RenderMotionBlur(int32_t alpha);
};
