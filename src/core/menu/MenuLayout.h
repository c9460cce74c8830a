#pragma once

#include "core/math/Rgba.h"
#include "renderer/hud/Font.h"
#include "renderer/scene/Draw.h"
#include "skel/RsGlobal.h"

#include <algorithm>

// The menus are laid out on a screen of 640 x 448. Heights always fill the picture. Widths keep their shape and stand
// in its middle, or, for what covers the picture or keeps to its edge, fill it too.
inline float StretchX(float x) { return x * static_cast<float>(RsGlobal.width) / 640.0f; }
inline float StretchY(float y) { return y * static_cast<float>(RsGlobal.height) / 448.0f; }
inline float ScaleAR(float width) { return StretchX(width) * (4.0f / 3.0f) / CDraw::ms_fAspectRatio; }
inline float MenuX(float x) {
    return RsGlobal.width == 640 ? x : (static_cast<float>(RsGlobal.width) - ScaleAR(640.0f)) / 2.0f + ScaleAR(x);
}

const CRGBA MenuTextColour(255, 150, 225), TitleShadowColour(30, 30, 30), HighlightColour(25, 130, 70);
const CRGBA DisabledColour(195, 90, 165), SliderOnColour(97, 194, 247), SliderOffColour(27, 89, 130);
const CRGBA PanelColour(49, 101, 148), RadioFrameColour(27, 89, 130), RadioIconColour(100, 100, 255);
const CRGBA StatsTextColour(155, 155, 155), PaperColour(235, 226, 214);

inline CRGBA Fade(const CRGBA &colour, int alpha) {
    return CRGBA(colour.r, colour.g, colour.b, static_cast<uint8_t>(std::clamp(alpha, 0, 255)));
}

// A text that begins at the left; whoever wants it elsewhere says so afterwards.
inline void SetMenuFont(int16_t style, float scaleX, float scaleY, const CRGBA &colour, bool hasShadow) {
    CFont::SetBackgroundOff();
    CFont::SetBackGroundOnlyTextOff();
    CFont::SetPropOn();
    CFont::SetRightJustifyOff();
    CFont::SetFontStyle(CFont::LanguageSet == FONT_SET_JAPANESE ? int16_t(3) : style);
    CFont::SetScale(ScaleAR(scaleX), StretchY(scaleY));
    CFont::SetWrapx(MenuX(630.0f));
    CFont::SetRightJustifyWrap(MenuX(10.0f));
    CFont::SetCentreSize(ScaleAR(640.0f));
    CFont::SetDropShadowPosition(hasShadow ? 2 : 0);
    CFont::SetDropColor(CRGBA(0, 0, 0, colour.a));
    CFont::SetColor(colour);
}

wchar *GetFootText(const char *key);            // what the keys do, or the buttons for who uses a controller
void DrawMenuTitle(const char *key, int alpha); // at the upper right, over its shadow
void DrawPaper(float left, float top, float right, float bottom, int alpha); // black texts are not read on the picture

enum eHelperText : int32_t {
    HELPER_USUAL,
    HELPER_APPLY,
    HELPER_DEFAULTS_SET,
    HELPER_RESET,
    HELPER_STATS_SAVED,
    HELPER_RESET_2,
    HELPER_SAVING_FAILED
};

// What the mouse can be over.
enum eMenuHover {
    HOVER_ROW = 2,
    HOVER_RADIO_NEXT = 22,
    HOVER_RADIO_PREVIOUS,
    HOVER_MORE,
    HOVER_LESS,
    HOVER_NOTHING = 38
};

// Where keys, cross or stick push to.
struct MenuPush {
    bool up, down, left, right;
};
MenuPush FindHeldPush(); // also after the first frame: MenuInput.cpp

const int ROWS_ON_PAGE = 12; // a page with more of them scrolls
const int SKINS_ON_PAGE = 30;

class CSprite2d;
enum eMenuSprite {
    MENUSPRITE_BACKGROUND,
    MENUSPRITE_LOGO,
    MENUSPRITE_MOUSE,
    MENUSPRITE_MAP,
    MENUSPRITE_RADIO = 12,
    MENUSPRITE_ARROW_DOWN = 22,
    MENUSPRITE_ARROW_UP = 24,
};
CSprite2d &GetMenuSprite(int sprite);

void MoveRadioStrip(int amount); // the icons of the stations follow the choice
bool IsRadioStripMoving();

bool ExportStats(); // to two files in the player's folder; false when they cannot be written

struct CMenuScreenEntry;
float GetSliderValue(const CMenuScreenEntry &row); // 0 to 1; below 0 for a row without a slider
int CountLitBars(float value);                     // of 16
