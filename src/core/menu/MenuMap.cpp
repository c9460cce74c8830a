// The map of the whole town: looked over, with the marks of the radar and one of the player's own.

#include "audio/RzAudio.h"
#include "core/game/Timer.h"
#include "core/input/NewButtons.h"
#include "core/math/Vector2D.h"
#include "core/menu/Frontend.h"
#include "core/menu/MenuLayout.h"
#include "renderer/hud/Radar.h"
#include "renderer/hud/Sprite2d.h"
#include "text/Text.h"

#include <algorithm>
#include <cmath>

static CVector2D mapCrosshair; // pixels

// The picture is not quite a square, and not quite round the origin.
static const float MAP_WIDTH = 3597.1223f, MAP_HEIGHT = 3574.6204f, MAP_WEST = -2220.15f, MAP_NORTH = 1666.8f; // m

static void KeepInView(CMenuManager &menu) {
    const float width = static_cast<float>(RsGlobal.width), height = static_cast<float>(RsGlobal.height);
    const float roomX = std::max(menu.m_fMapSize - ScaleAR(162.0f), 0.0f);
    const float roomY = std::max(menu.m_fMapSize - StretchY(162.0f), 0.0f);
    menu.m_fMapCentreX = std::clamp(menu.m_fMapCentreX, width / 2.0f - roomX, width / 2.0f + roomX);
    menu.m_fMapCentreY = std::clamp(menu.m_fMapCentreY, height / 2.0f - roomY, height / 2.0f + roomY);
}

// What lies under the point stays there.
static void Zoom(CMenuManager &menu, float factor, float x, float y) {
    const float size = std::clamp(menu.m_fMapSize * factor, StretchY(162.0f), StretchY(1000.0f));
    factor = size / menu.m_fMapSize;
    menu.m_fMapSize = size;
    menu.m_fMapCentreX = x + (menu.m_fMapCentreX - x) * factor;
    menu.m_fMapCentreY = y + (menu.m_fMapCentreY - y) * factor;
    KeepInView(menu);
}

void CMenuManager::MarkMap() {
    const float fromWest = (mapCrosshair.x - m_fMapCentreX + m_fMapSize) / (2.0f * m_fMapSize);
    const float fromNorth = (mapCrosshair.y - m_fMapCentreY + m_fMapSize) / (2.0f * m_fMapSize);
    if(fromWest <= 0.0f || fromWest >= 1.0f || fromNorth <= 0.0f || fromNorth >= 1.0f)
        return;
    CRadar::ToggleTargetMarker(MAP_WEST + fromWest * MAP_WIDTH, MAP_NORTH - fromNorth * MAP_HEIGHT);
    RzAudio.PlayFrontEndSound(SOUND_MENU_CHANGE, 0);
}

bool CMenuManager::UseMap() {
    const uint32_t STEP_TIME = 33; // ms
    static uint32_t lastStep;
    static bool wasLegendKey;
    static int lastX, lastY;
    static bool isRecentred;
    const CKeyboardState &keys = CPad::NewKeyState;
    const CMouseControllerState &mouse = CPad::NewMouseControllerState, &oldMouse = CPad::OldMouseControllerState;
    const CPad &pad = *CPad::GetPad(0);
    const float middleX = static_cast<float>(RsGlobal.width) / 2.0f,
                middleY = static_cast<float>(RsGlobal.height) / 2.0f;

    if(mouse.WHEELUP || mouse.WHEELDN)
        Zoom(*this, mouse.WHEELUP ? 1.1f : 1.0f / 1.1f, mapCrosshair.x, mapCrosshair.y);
    const uint32_t now = CTimer::m_snTimeInMillisecondsPauseMode;
    if(now - lastStep >= STEP_TIME) {
        lastStep = now;
        if(keys.PGDN || pad.NewState.RightShoulder2)
            Zoom(*this, 1.0f / 1.1f, middleX, middleY);
        else if(keys.PGUP || pad.NewState.RightShoulder1)
            Zoom(*this, 1.1f, middleX, middleY);
        const MenuPush held = FindHeldPush();
        if(held.up || held.down || held.left || held.right) {
            m_fMapCentreX += ScaleAR(15.0f) * static_cast<float>(held.left - held.right);
            m_fMapCentreY += StretchY(15.0f) * static_cast<float>(held.up - held.down);
            KeepInView(*this);
            m_bShowMouse = false;
        }
    }
    if(mouse.LMB && oldMouse.LMB) {
        if(!isRecentred) {
            m_fMapCentreX += static_cast<float>(m_nMouseX - lastX);
            m_fMapCentreY += static_cast<float>(m_nMouseY - lastY);
            KeepInView(*this);
        }
        // At the edge of the window the pointer goes back to the middle, so that one can drag on.
        const float edgeX = middleX / 16.0f, edgeY = StretchY(20.0f);
        isRecentred = std::abs(static_cast<float>(m_nMouseX) - middleX) > middleX - edgeX ||
                      std::abs(static_cast<float>(m_nMouseY) - middleY) > middleY - edgeY;
        if(isRecentred)
            CentreMousePointer();
    } else
        isRecentred = false;
    lastX = m_nMouseX, lastY = m_nMouseY;
    const bool isLegendKey = keys.VK_KEYS['L'] || keys.VK_KEYS['l'];
    if((isLegendKey && !wasLegendKey) || IsNewOnController(&CControllerState::Square))
        m_PrefsShowLegends = !m_PrefsShowLegends;
    wasLegendKey = isLegendKey;
    return IsClickOver() && CheckHover(MenuX(25.0f), MenuX(115.0f), StretchY(375.0f), StretchY(400.0f));
}

static void DrawMapLegend(int alpha) {
    const int count = CRadar::MapLegendCounter, half = (count - 1) / 2;
    const float top = StretchY(100.0f), line = StretchY(19.0f);
    CSprite2d::DrawRect(CRect(MenuX(95.0f), top, MenuX(555.0f), top + static_cast<float>(half + 3) * line),
                        CRGBA(0, 0, 0, static_cast<uint8_t>(std::min(alpha, 190))));
    SetMenuFont(2, 0.65f, 0.95f, Fade(MenuTextColour, alpha), true);
    CFont::SetCentreOn();
    CFont::PrintString(MenuX(320.0f), StretchY(102.0f), TheText.Get("FE_MLG"));
    SetMenuFont(1, FrontEndMenuManager.m_PrefsLanguage == LANGUAGE_ENGLISH ? 0.55f : 0.45f, 0.55f,
                Fade(CRGBA(225, 225, 225), alpha), false);
    for(int i = 0; i < count; i++) {
        const bool isSecondColumn = i > half;
        const float row = static_cast<float>(isSecondColumn ? i - half - 1 : i);
        CRadar::DrawLegend(static_cast<int>(MenuX(isSecondColumn ? 350.0f : 160.0f)),
                           static_cast<int>(StretchY(127.0f) + row * line), CRadar::MapLegendList[i]);
    }
    CFont::DrawFonts();
}

void CMenuManager::PrintMap() {
    const float width = static_cast<float>(RsGlobal.width), height = static_cast<float>(RsGlobal.height);
    m_bDrawingMap = true;
    CRadar::InitFrontEndMap();
    const float size = 2.0f * m_fMapSize / 3.0f, left = m_fMapCentreX - m_fMapSize, top = m_fMapCentreY - m_fMapSize;
    for(int i = 0; i < 9; i++) {
        const float x = left + static_cast<float>(i % 3) * size, y = top + static_cast<float>(i / 3) * size;
        if(x < width && y < height && x + size > 0.0f && y + size > 0.0f)
            GetMenuSprite(MENUSPRITE_MAP + i)
                .Draw(CRect(x, y, x + size, y + size), Fade(CRGBA(255, 255, 255), m_nPageAlpha));
    }
    CRadar::DrawBlips();
    CFont::DrawFonts();
    if(m_PrefsShowLegends)
        DrawMapLegend(m_nPageAlpha);
    if(m_bShowMouse)
        mapCrosshair = CVector2D(static_cast<float>(m_nMouseX), static_cast<float>(m_nMouseY));
    else
        mapCrosshair = CVector2D(width / 2.0f, height / 2.0f);
    const CRGBA line(0, 0, 0, 150);
    const float half = ScaleAR(1.0f);
    CSprite2d::DrawRect(CRect(mapCrosshair.x - half, 0.0f, mapCrosshair.x + half, height), line);
    CSprite2d::DrawRect(CRect(0.0f, mapCrosshair.y - half, width, mapCrosshair.y + half), line);
    m_bDrawingMap = false;
}
