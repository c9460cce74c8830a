// Texts and rectangles that scripts lay on the screen.
#include "control/script/Script.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/HudLayout.h"
#include "renderer/hud/Sprite2d.h"
#include "renderer/scene/EffectStates.h"

// Scripts know a screen of 640 x 480; on a wide one theirs stands in the middle.
static float ScriptX(float x) { return (static_cast<float>(RsGlobal.width) - ScreenX(640.0f)) / 2.0f + ScreenX(x); }
static float ScriptY(float y) { return Bottom(480.0f - y); }

static void PrintLine(CIntroTextLine &line) {
    CFont::SetRightJustifyOff(); // and every other alignment
    CFont::SetScale(ScreenX(line.m_fScaleX), ScreenY(line.m_fScaleY * 0.5f));
    CFont::SetColor(line.m_sColor);
    CFont::SetDropShadowPosition(0);
    if(line.m_bJustify)
        CFont::SetJustifyOn();
    if(line.m_bRightJustify)
        SetRightJustified();
    if(line.m_bCentered)
        SetCentred(ScreenX(line.m_fCenterSize));
    CFont::SetWrapx(ScriptX(line.m_fWrapX));
    CFont::SetBackgroundColor(line.m_sBackgroundColor);
    CFont::Details.background = line.m_bBackground;
    CFont::Details.backgroundOnlyText = line.m_bBackgroundOnly;
    CFont::Details.proportional = line.m_bTextProportional;
    CFont::SetFontStyle(Style(static_cast<int16_t>(line.m_nFont)));
    CFont::PrintString(ScriptX(line.m_fAtX), ScriptY(line.m_fAtY), line.m_Text);
    CFont::SetBackgroundOff();
    CFont::SetWrapx(static_cast<float>(RsGlobal.width));
}

static void DrawRectangle(const CIntroRectangle &rectangle) {
    const CRect &rect = rectangle.m_sRect;
    const CRect place(ScriptX(rect.left), ScriptY(rect.top), ScriptX(rect.right), ScriptY(rect.bottom));
    if(rectangle.m_nTextureId < 0) {
        CSprite2d::DrawRect(place, rectangle.m_sColor);
        return;
    }
    if(rectangle.m_nTextureId >= NUM_SCRIPT_SPRITES)
        return;
    CSprite2d &sprite = CTheScripts::ScriptSprites[rectangle.m_nTextureId];
    const CEffectStates states(CEffectStates::BLEND_OVER, false);
    if(sprite.m_pTexture)
        sprite.Draw(place, rectangle.m_sColor);
}

void CHud::DrawScriptTexts(bool beforeFade) {
    for(CIntroTextLine &line : CTheScripts::IntroTextLines)
        if(line.m_Text[0] && line.m_bTextBeforeFade == beforeFade)
            PrintLine(line);
    for(const CIntroRectangle &rectangle : CTheScripts::IntroRectangles)
        if(rectangle.m_bIsUsed && rectangle.m_bBeforeFade == beforeFade)
            DrawRectangle(rectangle);
}
