// Texts over people's heads, for those who wonder what they are up to.

#include "core/camera/Camera.h"
#include "peds/body/Ped.h"
#include "peds/kinds/PedStats.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/ScreenLayout.h"
#include "renderer/hud/Sprite.h"
#include "rw/RwHelper.h"
#include "text/Text.h"

#include <algorithm>
#include <cstdio>

int32_t nDisplayDebugInfo; // 0 off

void CPed::SwitchDebugDisplay() { nDisplayDebugInfo = (nDisplayDebugInfo + 1) % 3; }
int CPed::GetDebugDisplay() { return nDisplayDebugInfo; }

static void PrintLine(const char *text, float x, float y) {
    wchar line[80];
    AsciiToUnicode(text, line);
    CFont::PrintString(x, y, line);
}

static const char *GetCharacter(const CPed &ped) {
    if(!ped.m_pedStats)
        return "";
    const uint32_t type = ped.m_pedStats->statType;
    return type < NUM_PED_STAT_NAMES ? pedStatNames[type] : ped.m_pedStats->name;
}

void CPed::DebugRenderOnePedText() {
    const float RANGE = 30.0f, OVERHEAD = 2.0f; // m
    if((GetPosition() - TheCamera.GetPosition()).MagnitudeSqr() >= RANGE * RANGE)
        return;
    CVector screen;
    float w, h;
    if(!CSprite::CalcScreenCoors(GetPosition() + CVector(0.0f, 0.0f, OVERHEAD), &screen, &w, &h, true))
        return;
    DefinedState();
    const float lineHeight = ScreenY(std::min(h / 100.0f, 0.7f) * 22.0f);
    CFont::SetPropOn();
    CFont::SetBackgroundOn();
    CFont::SetScale(ScreenX(std::min(w / 240.0f, 0.7f)), ScreenY(std::min(h / 80.0f, 0.7f)));
    CFont::SetCentreOn();
    CFont::SetCentreSize(static_cast<float>(RsGlobal.width));
    CFont::SetJustifyOff();
    CFont::SetColor(CRGBA(255, 255, 0, 255));
    CFont::SetBackGroundOnlyTextOn();
    CFont::SetFontStyle(1);

    const char *const lines[] = { pedStateNames[m_nPedState], objectiveNames[m_nObjective], GetCharacter(*this),
                                  waitStateNames[m_nWaitState] };
    float y = screen.y;
    for(const char *line : lines) {
        PrintLine(line, screen.x, y);
        y += lineHeight;
    }
    if(m_nPedState == PED_SEEK_POS || m_nPedState == PED_SEEK_ENTITY) {
        char text[64];
        snprintf(text, sizeof(text), "Safe distance to target: %.2f", m_distanceToCountSeekDone);
        PrintLine(text, screen.x, y);
    }
    DefinedState();
}
