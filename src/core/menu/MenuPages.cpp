// Pages with more than rows: statistics, briefs, the radio.

#include "audio/RzAudio.h"
#include "core/files/SharedBuffers.h"
#include "core/game/Timer.h"
#include "core/input/ControllerConfig.h"
#include "core/menu/Frontend.h"
#include "core/menu/MenuLayout.h"
#include "core/player/Stats.h"
#include "renderer/hud/Sprite2d.h"
#include "text/Messages.h"
#include "text/Text.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

static const CRGBA INK(0, 0, 0);

void DrawPaper(float left, float top, float right, float bottom, int alpha) {
    const float ASKEW = 6.0f;
    CSprite2d::Draw2DPolygon(MenuX(left + ASKEW), StretchY(top + ASKEW), MenuX(right + ASKEW), StretchY(top),
                             MenuX(left), StretchY(bottom), MenuX(right), StretchY(bottom + ASKEW),
                             Fade(PaperColour, std::min(alpha, 190)));
}

// The lines go round for ever, and fade at both ends.
void CMenuManager::PrintStats() {
    static float scroll; // units of the layout
    static uint32_t lastTime;
    const int count = CStats::ConstructStatLine(99999), alpha = m_nPageAlpha;
    const float LINE = 17.0f, period = static_cast<float>(count + 7) * LINE;
    const uint32_t now = CTimer::m_snTimeInMillisecondsPauseMode;
    const uint32_t STEP_TIME = 40; // ms; m_nStatsSpeed of them for 100 units
    if(m_nStatsSpeed > 0) {
        const float way = 100.0f / static_cast<float>(m_nStatsSpeed) *
                          static_cast<float>(std::min(now - lastTime, 100u)) / static_cast<float>(STEP_TIME);
        scroll = std::fmod(scroll + (m_bStatsGoDown ? -way : way) + period, period);
    }
    lastTime = now;
    DrawPaper(82.0f, 106.0f, 560.0f, 318.0f, alpha);
    CSprite2d::Draw2DPolygon(MenuX(90), StretchY(142), MenuX(543), StretchY(142), MenuX(107), StretchY(316), MenuX(531),
                             StretchY(316), Fade(PanelColour, std::min(alpha, 130)));
    for(int i = 0; i < count; i++) {
        float y = 100.0f + static_cast<float>(i) * LINE - scroll;
        if(y < 50.0f)
            y += period;
        const float shown = std::clamp(std::min(y - 135.0f, 300.0f - y) * 5.0f, 0.0f, 255.0f);
        if(shown <= 0.0f)
            continue;
        CStats::ConstructStatLine(i);
        SetMenuFont(1, m_PrefsLanguage == LANGUAGE_ENGLISH ? 0.43f : 0.37f, 0.75f,
                    Fade(INK, std::min(static_cast<int>(shown), alpha)), false);
        CFont::PrintString(MenuX(110.0f), StretchY(y), gUString);
        CFont::SetRightJustifyOn();
        CFont::PrintString(MenuX(527.0f), StretchY(y), gUString2);
    }
    SetMenuFont(2, 0.65f, 1.05f, Fade(MenuTextColour, alpha), true);
    CFont::SetCentreOn();
    CFont::PrintString(MenuX(320.0f), StretchY(85.0f), TheText.Get("CRIMRA"));
    wchar rating[CMessages::STRING_SIZE], number[24];
    char ascii[24];
    snprintf(ascii, sizeof(ascii), " (%d)", CStats::FindCriminalRatingNumber());
    AsciiToUnicode(ascii, number);
    CMessages::WideStringCopy(rating, CStats::FindCriminalRatingString(), CMessages::STRING_SIZE - 24);
    UnicodeStrcat(rating, number);
    SetMenuFont(1, 0.42f, 0.9f, Fade(INK, alpha), false);
    CFont::SetCentreOn();
    CFont::PrintString(MenuX(320.0f), StretchY(110.0f), rating);
}

// The newest stands lowest.
void CMenuManager::PrintBriefs() {
    SetMenuFont(1, 0.48f, 1.0f, Fade(INK, m_nPageAlpha), false);
    CFont::SetWrapx(MenuX(560.0f));
    wchar texts[NUM_PREVIOUS_BRIEFS][CMessages::STRING_SIZE];
    float tops[NUM_PREVIOUS_BRIEFS], y = 280.0f;
    int count = 0;
    for(const CPreviousBrief &brief : CMessages::PreviousBriefs) {
        if(!brief.m_pText || y < 140.0f)
            break;
        wchar *text = texts[count];
        CMessages::InsertNumberInString(brief.m_pText, brief.m_numbers, text);
        CMessages::InsertStringInString(text, brief.m_pString);
        CMessages::InsertPlayerControlKeysInString(text);
        CControllerConfigManager::SpellButtons(text);
        CFont::FilterOutTokensFromString(text);
        y -= 20.0f * static_cast<float>(CFont::GetNumberLines(MenuX(100.0f), StretchY(y), text)) + 10.0f;
        tops[count++] = y;
    }
    if(count > 0)
        DrawPaper(82.0f, y - 16.0f, 574.0f, 284.0f, m_nPageAlpha);
    for(int i = 0; i < count; i++)
        CFont::PrintString(MenuX(100.0f), StretchY(tops[i]), texts[i]);
}

// ---------------------------------------------------------------- radio

static int stripMove; // stations that the icons still have to go, at the start
static uint32_t stripStart;

// 1 when it sets off, 0 when it has arrived.
static float FindStripWay() {
    const uint32_t MOVE_TIME = 200; // ms
    const uint32_t passed = CTimer::m_snTimeInMillisecondsPauseMode - stripStart;
    return passed < MOVE_TIME ? 1.0f - static_cast<float>(passed) / static_cast<float>(MOVE_TIME) : 0.0f;
}

void MoveRadioStrip(int amount) {
    stripMove = amount;
    stripStart = CTimer::m_snTimeInMillisecondsPauseMode;
}
bool IsRadioStripMoving() { return FindStripWay() > 0.0f; }

// The station in the middle, its neighbours smaller beside it. What goes out at the sides fades.
void CMenuManager::PrintRadioSelector() {
    const int alpha = m_nPageAlpha;
    CSprite2d::Draw2DPolygon(MenuX(428), StretchY(350), MenuX(228), StretchY(350), MenuX(418), StretchY(285),
                             MenuX(238), StretchY(285), Fade(RadioFrameColour, std::min(alpha, 180)));
    const int count = RzAudio.IsMP3RadioChannelAvailable() ? NUM_RADIO_STATIONS : NUM_RADIO_STATIONS - 1;
    const float moved = static_cast<float>(stripMove) * FindStripWay();
    for(const int offset : { -2, 2, -1, 1, 0 }) { // the middle one last: it lies on top
        const float place = static_cast<float>(offset) + moved, side = std::min(std::fabs(place), 1.0f);
        const float out = std::clamp(2.0f - std::fabs(place), 0.0f, 1.0f);
        if(out <= 0.0f)
            continue;
        const auto fromWhite = [side](uint8_t beside) {
            return static_cast<uint8_t>(255.0f + (static_cast<float>(beside) - 255.0f) * side);
        };
        const CRGBA &icon = RadioIconColour;
        const float half = 40.0f - 10.0f * side, x = 328.0f + 70.0f * place, y = 318.0f;
        const CRGBA colour = Fade(CRGBA(fromWhite(icon.r), fromWhite(icon.g), fromWhite(icon.b)),
                                  static_cast<int>(out * static_cast<float>(std::min<int>(alpha, fromWhite(100)))));
        const int station = (m_PrefsRadioStation + offset + count) % count;
        GetMenuSprite(MENUSPRITE_RADIO + station)
            .Draw(CRect(MenuX(x - half), StretchY(y - half), MenuX(x + half), StretchY(y + half)), colour);
    }
}
