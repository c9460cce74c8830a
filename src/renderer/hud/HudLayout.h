#pragma once

#include "core/game/Timer.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/ScreenLayout.h"
#include "text/Text.h"

#include <algorithm>

// What the files of the HUD share: where things stand, and how a text of it looks.

// From the right and from the bottom.
inline float Right(float x) { return RsGlobal.width - ScreenX(x); }
inline float Bottom(float y) { return RsGlobal.height - ScreenY(y); }

inline int32_t FrameTime() { return static_cast<int32_t>(CTimer::GetPassedMs()); }

inline CRGBA WithAlpha(const CRGBA &color, float alpha) {
    return CRGBA(color.r, color.g, color.b, static_cast<uint8_t>(std::clamp(alpha, 0.0f, 255.0f)));
}

inline int16_t Style(int16_t style) { return CFont::LanguageSet == FONT_SET_JAPANESE ? 3 : style; }

// A text without a box, with a shadow of two units.
inline void SetFont(int16_t style, float scaleX, float scaleY, const CRGBA &color) {
    CFont::SetBackgroundOff();
    CFont::SetBackGroundOnlyTextOff();
    CFont::SetPropOn();
    CFont::SetRightJustifyOff();
    CFont::SetFontStyle(Style(style));
    CFont::SetScale(ScreenX(scaleX), ScreenY(scaleY));
    CFont::SetDropColor(CRGBA(0, 0, 0, color.a));
    CFont::SetDropShadowPosition(2);
    CFont::SetColor(color);
}

inline void SetRightJustified() {
    CFont::SetRightJustifyOn();
    CFont::SetRightJustifyWrap(0.0f);
}

inline void SetCentred(float size) {
    CFont::SetCentreOn();
    CFont::SetCentreSize(size);
}

inline void Print(const char *text, float x, float y) {
    wchar wide[128];
    AsciiToUnicode(text, wide);
    CFont::PrintString(x, y, wide);
}
