/*
 * Prints the name of a radio station near the top of the screen, as long as the music manager has
 * one to show, and then turns shadow and centring off again.
 */
#include "renderer/hud/RadioName.h"

#include "audio/MusicManager.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/ScreenLayout.h"
#include "text/Text.h"

#include <algorithm>

void DrawRadioName() {
    const char *key = MusicManager.GetStationNameToShow();
    if(!key)
        return;
    const CRGBA COLOUR(97, 193, 247);
    CFont::SetBackgroundOff();
    CFont::SetBackGroundOnlyTextOff();
    CFont::SetPropOn();
    CFont::SetFontStyle(CFont::LanguageSet == FONT_SET_JAPANESE ? 3 : 1);
    CFont::SetScale(ScreenX(0.8f), ScreenY(1.35f));
    CFont::SetCentreOn();
    CFont::SetCentreSize(static_cast<float>(RsGlobal.width));
    CFont::SetDropColor(CRGBA(0, 0, 0, 255));
    CFont::SetDropShadowPosition(1);
    CFont::SetColor(COLOUR);
    const float HELP_END = 240.0f; // help stands on the left, and on a narrow screen reaches nearly to the middle
    const float halfWidth = 0.5f * CFont::GetStringWidth(TheText.Get(key), true);
    // On a screen 640 wide at 4:3, a name 120 wide stays centred at 320, but one 200 wide moves to
    // 340, so that it starts at 240.
    const float middle = std::max(static_cast<float>(RsGlobal.width) * 0.5f, ScreenX(HELP_END) + halfWidth);
    CFont::PrintString(middle, ScreenY(22.0f), TheText.Get(key));
    CFont::SetDropShadowPosition(0);
    CFont::SetCentreOff();
}
