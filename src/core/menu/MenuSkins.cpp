// The page on which the player chooses his clothes: a list of the pictures in "skins".

#include "audio/RzAudio.h"
#include "core/debug/Debug.h"
#include "core/input/NewButtons.h"
#include "core/menu/Frontend.h"
#include "core/menu/MenuLayout.h"
#include "core/player/PlayerInfo.h"
#include "core/player/PlayerSkin.h"
#include "core/world/World.h"
#include "renderer/hud/Sprite2d.h"
#include "skel/CrossPlatform.h"
#include "text/Text.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

namespace {
struct Skin {
    std::string file; // without its ending
    std::string date;
};
} // namespace

static std::vector<Skin> skins; // the first is the default

// ---------------------------------------------------------------- the list

static std::string FormatDate(int64_t seconds) {
    SYSTEMTIME time;
    char text[24];
    FileTimeToSystemTime(&seconds, &time);
    GetDateFormat(0, 0, &time, nullptr, text, sizeof(text));
    return text;
}

int CMenuManager::FindSkins() {
    if(!skins.empty())
        return static_cast<int>(skins.size());
    kx7_debug("[DBG-2]: %s\n", "Enumerating skin filenames from skins...");
    skins.push_back({ DEFAULT_SKIN, "" });
    WIN32_FIND_DATA found;
    if(DIR *listing = FindFirstFile("skins\\*.bmp", &found)) {
        do
            skins.push_back({ std::string(found.cFileName, strlen(found.cFileName) - strlen(".bmp")),
                              FormatDate(found.ftLastWriteTime) });
        while(FindNextFile(listing, &found));
        closedir(listing);
    }
    std::sort(skins.begin() + 1, skins.end(), [](const Skin &a, const Skin &b) { return a.file < b.file; });
    kx7_debug("[DBG-2]: %s\n", "Finished enumerating skin files.");
    return static_cast<int>(skins.size());
}

static std::string MakeReadable(std::string name) {
    bool isStart = true;
    for(char &letter : name) {
        letter = letter == '_' || letter == '@' ? ' ' : letter == '{' ? '(' : letter == '}' ? ')' : letter;
        letter = static_cast<char>(isStart ? toupper(static_cast<unsigned char>(letter))
                                           : tolower(static_cast<unsigned char>(letter)));
        isStart = letter == ' ';
    }
    return name.substr(0, 39);
}

int CMenuManager::FindWornSkin() const {
    const auto worn = std::ranges::find(skins, m_PrefsSkinFile, &Skin::file);
    return worn == skins.end() ? 0 : static_cast<int>(worn - skins.begin());
}

void CMenuManager::TryOnSkin() {
    FindPlayerInfo().SetPlayerSkin(skins[static_cast<size_t>(m_nSelectedListRow)].file.c_str());
}

void CMenuManager::WearSkin() {
    const char *file = skins[static_cast<size_t>(m_nSelectedListRow)].file.c_str();
    snprintf(m_PrefsSkinFile, sizeof(m_PrefsSkinFile), "%s", file);
    snprintf(m_aSkinName, sizeof(m_aSkinName), "%s", file);
    RzAudio.PlayFrontEndSound(SOUND_MENU_CHANGE, 0);
    SaveSettings();
}

// ---------------------------------------------------------------- keys and mouse

// The word that offers what he tries on, below him. It ends where the list begins.
static const float OFFER_Y = 220.0f, OFFER_WIDTH = 172.0f;

enum eSkinButton { NO_BUTTON, BUTTON_WEAR, BUTTON_UP, BUTTON_DOWN, BUTTON_TRACK };

static eSkinButton FindButtonUnderMouse(const CMenuManager &menu) {
    const float height = static_cast<float>(RsGlobal.height);
    const auto isOver = [&menu](float left, float right, float top, float bottom) {
        return menu.CheckHover(MenuX(left), MenuX(right), top, bottom);
    };
    const bool isOffered = menu.m_nSelectedListRow != menu.FindWornSkin();
    if(isOffered && (isOver(200.0f, 300.0f, height - StretchY(92.0f), height - StretchY(67.0f)) ||
                     isOver(24.0f, 24.0f + OFFER_WIDTH, StretchY(OFFER_Y), StretchY(OFFER_Y + 40.0f))))
        return BUTTON_WEAR;
    if(isOver(606.0f, 626.0f, StretchY(58.0f), StretchY(78.0f)))
        return BUTTON_UP;
    if(isOver(606.0f, 626.0f, height - StretchY(113.0f), height - StretchY(95.0f)))
        return BUTTON_DOWN;
    return isOver(606.0f, 626.0f, 0.0f, height) ? BUTTON_TRACK : NO_BUTTON;
}

// What this list has more than that of the keys.
void CMenuManager::UseSkinButtons() {
    const int row = m_nSelectedListRow;
    if(IsNew(&CKeyboardState::PGUP) || IsNew(&CKeyboardState::PGDN))
        SelectListRow(row + (CPad::NewKeyState.PGUP ? -SKINS_ON_PAGE : SKINS_ON_PAGE));
    else if(IsNew(&CKeyboardState::HOME) || IsNew(&CKeyboardState::END))
        SelectListRow(CPad::NewKeyState.HOME ? 0 : m_nTotalListRow - 1);
    if(!IsClickOver())
        return;
    const int lastFirst = std::max(m_nTotalListRow - SKINS_ON_PAGE, 0);
    const int way = m_nMouseY > RsGlobal.height / 2 ? SKINS_ON_PAGE : -SKINS_ON_PAGE;
    switch(FindButtonUnderMouse(*this)) {
    case BUTTON_WEAR: WearSkin(); break;
    case BUTTON_UP: SelectListRow(row - 1); break;
    case BUTTON_DOWN: SelectListRow(row + 1); break;
    case BUTTON_TRACK: m_nFirstVisibleRowOnList = std::clamp(m_nFirstVisibleRowOnList + way, 0, lastFirst); break;
    case NO_BUTTON: break;
    }
}

// ---------------------------------------------------------------- the picture

static void DrawSkinScrollBar(const CMenuManager &menu) {
    const int alpha = menu.m_nPageAlpha;
    const float height = static_cast<float>(RsGlobal.height), count = static_cast<float>(skins.size());
    const float top = StretchY(77.0f), bottom = height - StretchY(116.0f);
    const float from = top + (bottom - top) * static_cast<float>(menu.m_nFirstVisibleRowOnList) / count;
    const float to = from + (bottom - top) * std::min(SKINS_ON_PAGE / count, 1.0f);
    CSprite2d::DrawRect(CRect(MenuX(606.0f), StretchY(58.0f), MenuX(625.0f), height - StretchY(95.0f)),
                        Fade(CRGBA(100, 100, 66), std::min(alpha, 205)));
    CSprite2d::DrawRect(CRect(MenuX(608.0f), from, MenuX(624.0f), to + StretchY(1.0f)), Fade(CRGBA(50, 50, 50), alpha));
    CSprite2d::DrawRect(CRect(MenuX(608.0f), from, MenuX(623.0f), to), Fade(MenuTextColour, alpha));
    const eSkinButton pressed = CPad::NewMouseControllerState.LMB ? FindButtonUnderMouse(menu) : NO_BUTTON;
    const auto drawArrow = [alpha](int sprite, bool isPressed, float y) {
        GetMenuSprite(sprite + isPressed)
            .Draw(CRect(MenuX(606.0f), y, MenuX(670.0f), y + StretchY(64.0f)), Fade(CRGBA(255, 255, 255), alpha));
    };
    drawArrow(MENUSPRITE_ARROW_UP, pressed == BUTTON_UP, StretchY(58.0f));
    drawArrow(MENUSPRITE_ARROW_DOWN, pressed == BUTTON_DOWN, height - StretchY(114.0f));
}

// Shown on him and not chosen yet.
static void DrawOffer(const CMenuManager &menu) {
    const bool isOver = menu.m_bShowMouse && FindButtonUnderMouse(menu) == BUTTON_WEAR;
    wchar *text = TheText.Get("FET_APP");
    SetMenuFont(2, 1.9f, 1.9f, Fade(MenuTextColour, std::min(menu.m_nPageAlpha, isOver ? 255 : 120)), false);
    const float width = CFont::GetStringWidth(text, true);
    if(width > ScaleAR(OFFER_WIDTH))
        CFont::SetScale(ScaleAR(1.9f) * ScaleAR(OFFER_WIDTH) / width, StretchY(1.9f));
    CFont::PrintString(MenuX(24.0f), StretchY(OFFER_Y), text);
}

void CMenuManager::DrawPlayerSetupScreen(bool isCurrent) {
    const int alpha = m_nPageAlpha, first = m_nFirstVisibleRowOnList, worn = FindWornSkin();
    const float height = static_cast<float>(RsGlobal.height);
    CSprite2d::DrawRect(CRect(MenuX(200.0f), StretchY(58.0f), MenuX(604.0f), height - StretchY(95.0f)),
                        Fade(PanelColour, std::min(alpha, 130)));
    DrawMenuTitle("FET_PS", alpha);
    const bool isLong = m_PrefsLanguage == LANGUAGE_FRENCH || m_PrefsLanguage == LANGUAGE_SPANISH;
    SetMenuFont(2, isLong ? 0.6f : 0.9f, 0.9f, Fade(MenuTextColour, alpha), true);
    CFont::PrintString(MenuX(220.0f), StretchY(58.0f), TheText.Get("FES_SKN"));
    SetMenuFont(2, 0.9f, 0.9f, Fade(MenuTextColour, alpha), true);
    CFont::SetRightJustifyOn();
    CFont::PrintString(MenuX(584.0f), StretchY(58.0f), TheText.Get("FES_DAT"));
    for(int i = first; i < std::min(m_nTotalListRow, first + SKINS_ON_PAGE); i++) {
        const CRGBA colour = i == m_nSelectedListRow ? CRGBA(255, 255, 255)
                             : i == worn             ? CRGBA(255, 255, 155)
                                                     : StatsTextColour;
        const Skin &skin = skins[static_cast<size_t>(i)];
        const float y = StretchY(GetListRowY(i - first));
        SetMenuFont(1, 0.4f, 0.6f, Fade(colour, alpha), false);
        wchar text[64];
        AsciiToUnicode(MakeReadable(skin.file).c_str(), text);
        CFont::PrintString(MenuX(220.0f), y, i == 0 ? TheText.Get("FET_DSN") : text);
        AsciiToUnicode(skin.date.c_str(), text);
        CFont::SetRightJustifyOn();
        CFont::PrintString(MenuX(584.0f), y, text);
    }
    DrawSkinScrollBar(*this);
    if(m_nSelectedListRow != worn) {
        SetMenuFont(2, 0.6f, 1.0f, Fade(MenuTextColour, alpha), true);
        CFont::PrintString(MenuX(200.0f), height - StretchY(90.0f), TheText.Get("FES_SET"));
    }
    DrawListBack();
    if(isCurrent && alpha == 255)
        CPlayerSkin::RenderFrontendSkinEdit();
    if(m_nSelectedListRow != worn)
        DrawOffer(*this);
}
