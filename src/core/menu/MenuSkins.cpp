// The player's clothes: a list of the pictures in "skins", shown on him as one goes through it.

#include "core/menu/MenuSkins.h"

#include "audio/RzAudio.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
#include "core/menu/MenuButtons.h"
#include "core/menu/MenuKeys.h"
#include "core/menu/MenuLayout.h"
#include "core/player/PlayerInfo.h"
#include "core/player/PlayerSkin.h"
#include "core/world/World.h"
#include "renderer/hud/Sprite2d.h"
#include "text/Text.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <string>
#include <vector>

#include <sys/stat.h>

static const char DEFAULT_SKIN[] = "$$\"\"";
static const int NUM_SHOWN = 30;
static const float FIRST_Y = 76.0f, ROW_HEIGHT = 9.0f;

namespace {
struct Skin {
    std::string file; // without its ending
    std::string date;
};
} // namespace

static std::vector<Skin> skins; // the first is the default
static int selected, firstShown;

// ---------------------------------------------------------------- the list

static std::string FindDate(const std::filesystem::path &file) {
    struct stat found;
    char text[16] = "";
    if(stat(file.c_str(), &found) == 0)
        strftime(text, sizeof(text), "%m/%d/%y", localtime(&found.st_mtime));
    return text;
}

static void FindSkins() {
    if(!skins.empty())
        return;
    skins.push_back({ DEFAULT_SKIN, "" });
    std::error_code error;
    for(const auto &folder : std::filesystem::directory_iterator(".", error)) {
        if(strcasecmp(folder.path().filename().c_str(), "skins") != 0)
            continue;
        for(const auto &file : std::filesystem::directory_iterator(folder.path(), error))
            if(strcasecmp(file.path().extension().c_str(), ".bmp") == 0)
                skins.push_back({ file.path().stem().string(), FindDate(file.path()) });
    }
    std::sort(skins.begin() + 1, skins.end(), [](const Skin &a, const Skin &b) { return a.file < b.file; });
}

static int GetNumSkins() { return static_cast<int>(skins.size()); }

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

static void Scroll(int first) { firstShown = std::clamp(first, 0, std::max(GetNumSkins() - NUM_SHOWN, 0)); }

static void Select(int skin) {
    skin = std::clamp(skin, 0, GetNumSkins() - 1);
    Scroll(std::clamp(firstShown, skin - NUM_SHOWN + 1, skin));
    if(skin == selected)
        return;
    selected = skin;
    CWorld::Players[0].SetPlayerSkin(skins[static_cast<size_t>(skin)].file.c_str());
    RzAudio.PlayFrontEndSound(SOUND_MENU_MOVE, 0);
}

static int FindWorn(const CMenuManager &menu) {
    for(int i = 0; i < GetNumSkins(); i++)
        if(skins[static_cast<size_t>(i)].file == menu.m_PrefsSkinFile)
            return i;
    return 0;
}

static void Wear(CMenuManager &menu) {
    const std::string &file = skins[static_cast<size_t>(selected)].file;
    snprintf(menu.m_PrefsSkinFile, sizeof(menu.m_PrefsSkinFile), "%s", file.c_str());
    snprintf(menu.m_aSkinName, sizeof(menu.m_aSkinName), "%s", file.c_str());
    RzAudio.PlayFrontEndSound(SOUND_MENU_CHANGE, 0);
    menu.SaveSettings();
}

void LeaveSkinList(const CMenuManager &menu) {
    CPlayerSkin::EndFrontendSkinEdit();
    if(!skins.empty())
        Select(FindWorn(menu));
}

// ---------------------------------------------------------------- keys and mouse

enum eSkinHover { OVER_NOTHING, OVER_LIST, OVER_BACK, OVER_WEAR, OVER_UP, OVER_DOWN, OVER_TRACK };

static eSkinHover FindHover(const CMenuManager &menu) {
    const float x = static_cast<float>(menu.m_nMouseX), y = static_cast<float>(menu.m_nMouseY);
    const float bottom = static_cast<float>(RsGlobal.height) - y;
    const bool isAtFoot = bottom > StretchY(67.0f) && bottom < StretchY(92.0f);
    if(isAtFoot)
        return x > MenuX(530.0f) && x < MenuX(610.0f)   ? OVER_BACK
               : x > MenuX(200.0f) && x < MenuX(300.0f) ? OVER_WEAR
                                                        : OVER_NOTHING;
    if(x > MenuX(606.0f) && x < MenuX(626.0f))
        return y > StretchY(58.0f) && y < StretchY(78.0f)              ? OVER_UP
               : bottom > StretchY(95.0f) && bottom < StretchY(113.0f) ? OVER_DOWN
                                                                       : OVER_TRACK;
    return x > MenuX(200.0f) && x < MenuX(604.0f) && y > StretchY(FIRST_Y) ? OVER_LIST : OVER_NOTHING;
}

// The first click shows how he would look, the second one keeps it.
static void Click(CMenuManager &menu, eSkinHover hover) {
    const float y = static_cast<float>(menu.m_nMouseY);
    if(hover == OVER_LIST) {
        const int row = firstShown + static_cast<int>((y / StretchY(1.0f) - FIRST_Y) / ROW_HEIGHT);
        if(row >= std::min(GetNumSkins(), firstShown + NUM_SHOWN))
            return;
        if(row == selected)
            Wear(menu);
        else
            Select(row);
    } else if(hover == OVER_WEAR)
        Wear(menu);
    else if(hover == OVER_UP || hover == OVER_DOWN)
        Select(selected + (hover == OVER_UP ? -1 : 1));
    else if(hover == OVER_TRACK)
        Scroll(firstShown + (y > static_cast<float>(RsGlobal.height) / 2.0f ? NUM_SHOWN : -NUM_SHOWN));
}

bool UseSkinList(CMenuManager &menu, bool hasMouseMoved) {
    static bool isFirstLook = true;
    FindSkins();
    if(isFirstLook)
        selected = FindWorn(menu);
    isFirstLook = false;
    menu.m_bShowMouse |= hasMouseMoved;
    const int count = GetNumSkins(), step = FindListStep();
    if(step != 0)
        Select((selected + step + count) % count);
    else if(IsNew(&CMouseControllerState::WHEELUP))
        Select(selected - 1);
    else if(IsNew(&CMouseControllerState::WHEELDN))
        Select(selected + 1);
    else if(IsNew(&CKeyboardState::PGUP) || IsNew(&CKeyboardState::PGDN))
        Select(selected + (CPad::NewKeyState.PGUP ? -NUM_SHOWN : NUM_SHOWN));
    else if(IsNew(&CKeyboardState::HOME) || IsNew(&CKeyboardState::END))
        Select(CPad::NewKeyState.HOME ? 0 : count - 1);
    const eSkinHover hover = FindHover(menu);
    if(IsClickOver()) {
        if(hover == OVER_BACK)
            return true;
        Click(menu, hover);
    }
    if(IsEnterNew())
        Wear(menu);
    return IsBackNew();
}

// ---------------------------------------------------------------- the picture

static void DrawSkinScrollBar(int alpha) {
    const float height = static_cast<float>(RsGlobal.height), count = static_cast<float>(GetNumSkins());
    const float top = StretchY(77.0f), bottom = height - StretchY(116.0f), share = std::min(NUM_SHOWN / count, 1.0f);
    const float from = top + (bottom - top) * static_cast<float>(firstShown) / count;
    const float to = from + (bottom - top) * share;
    CSprite2d::DrawRect(CRect(MenuX(606.0f), StretchY(58.0f), MenuX(625.0f), height - StretchY(95.0f)),
                        Fade(CRGBA(100, 100, 66), std::min(alpha, 205)));
    CSprite2d::DrawRect(CRect(MenuX(608.0f), from, MenuX(624.0f), to + StretchY(1.0f)), Fade(CRGBA(50, 50, 50), alpha));
    CSprite2d::DrawRect(CRect(MenuX(608.0f), from, MenuX(623.0f), to), Fade(MENU_TEXT, alpha));
    const eSkinHover pressed = CPad::NewMouseControllerState.LMB ? FindHover(FrontEndMenuManager) : OVER_NOTHING;
    const auto drawArrow = [alpha](int sprite, bool isPressed, float y) {
        GetMenuSprite(sprite + isPressed)
            .Draw(CRect(MenuX(606.0f), y, MenuX(670.0f), y + StretchY(64.0f)), Fade(CRGBA(255, 255, 255), alpha));
    };
    drawArrow(MENUSPRITE_ARROW_UP, pressed == OVER_UP, StretchY(58.0f));
    drawArrow(MENUSPRITE_ARROW_DOWN, pressed == OVER_DOWN, height - StretchY(114.0f));
}

// Shown on him and not chosen yet.
static void DrawOffer(int alpha) {
    const float WIDTH = 172.0f; // up to the list
    wchar *text = TheText.Get("FET_APP");
    SetMenuFont(2, 1.9f, 1.9f, Fade(MENU_TEXT, std::min(alpha, 120)), false);
    const float width = CFont::GetStringWidth(text, true);
    if(width > ScaleAR(WIDTH))
        CFont::SetScale(ScaleAR(1.9f) * ScaleAR(WIDTH) / width, StretchY(1.9f));
    CFont::PrintString(MenuX(24.0f), StretchY(220.0f), text);
}

void DrawSkinList(const CMenuManager &menu) {
    FindSkins();
    const int alpha = menu.m_nPageAlpha;
    const float height = static_cast<float>(RsGlobal.height);
    CSprite2d::DrawRect(CRect(MenuX(200.0f), StretchY(58.0f), MenuX(604.0f), height - StretchY(95.0f)),
                        Fade(MENU_PANEL, std::min(alpha, 130)));
    DrawMenuTitle("FET_PS", alpha);
    const bool isLong = menu.m_PrefsLanguage == LANGUAGE_FRENCH || menu.m_PrefsLanguage == LANGUAGE_SPANISH;
    SetMenuFont(2, isLong ? 0.6f : 0.9f, 0.9f, Fade(MENU_TEXT, alpha), true);
    CFont::PrintString(MenuX(220.0f), StretchY(58.0f), TheText.Get("FES_SKN"));
    SetMenuFont(2, 0.9f, 0.9f, Fade(MENU_TEXT, alpha), true);
    CFont::SetRightJustifyOn();
    CFont::PrintString(MenuX(584.0f), StretchY(58.0f), TheText.Get("FES_DAT"));
    const int worn = FindWorn(menu);
    for(int i = firstShown; i < std::min(GetNumSkins(), firstShown + NUM_SHOWN); i++) {
        const CRGBA colour = i == selected ? CRGBA(255, 255, 255)
                             : i == worn   ? CRGBA(255, 255, 155)
                                           : CRGBA(155, 155, 155);
        const Skin &skin = skins[static_cast<size_t>(i)];
        const float y = StretchY(FIRST_Y + ROW_HEIGHT * static_cast<float>(i - firstShown));
        SetMenuFont(1, 0.4f, 0.6f, Fade(colour, alpha), false);
        wchar text[64];
        AsciiToUnicode(MakeReadable(skin.file).c_str(), text);
        CFont::PrintString(MenuX(220.0f), y, i == 0 ? TheText.Get("FET_DSN") : text);
        AsciiToUnicode(skin.date.c_str(), text);
        CFont::SetRightJustifyOn();
        CFont::PrintString(MenuX(584.0f), y, text);
    }
    DrawSkinScrollBar(alpha);
    SetMenuFont(2, 0.6f, 1.0f, Fade(MENU_TEXT, alpha), true);
    if(selected != worn)
        CFont::PrintString(MenuX(200.0f), height - StretchY(90.0f), TheText.Get("FES_SET"));
    CFont::SetRightJustifyOn();
    CFont::PrintString(MenuX(607.0f), height - StretchY(90.0f), TheText.Get("FEDS_TB"));
    if(alpha == 255)
        CPlayerSkin::RenderFrontendSkinEdit();
    if(selected != worn)
        DrawOffer(alpha);
}
