#include "core/menu/MenuSkins.h"

#include "audio/RzAudio.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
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
#include <filesystem>
#include <string>
#include <vector>

static const char DEFAULT_SKIN[] = "$$\"\"";
static const int NUM_SHOWN = 30;
static const float FIRST_Y = 76.0f, ROW_HEIGHT = 9.0f;

static std::vector<std::string> skins; // files without their ending; the first is the default
static int selected;

static void FindSkins() {
    if(!skins.empty())
        return;
    skins.push_back(DEFAULT_SKIN);
    std::error_code error;
    for(const auto &folder : std::filesystem::directory_iterator(".", error)) {
        if(strcasecmp(folder.path().filename().c_str(), "skins") != 0)
            continue;
        for(const auto &file : std::filesystem::directory_iterator(folder.path(), error))
            if(strcasecmp(file.path().extension().c_str(), ".bmp") == 0)
                skins.push_back(file.path().stem().string());
    }
    std::sort(skins.begin() + 1, skins.end());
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

static int FindFirstShown() {
    return std::clamp(selected - NUM_SHOWN / 2, 0, std::max(static_cast<int>(skins.size()) - NUM_SHOWN, 0));
}

static void Select(int skin) {
    selected = skin;
    CWorld::Players[0].SetPlayerSkin(skins[skin].c_str());
    RzAudio.PlayFrontEndSound(SOUND_MENU_MOVE, 0);
}

static bool IsNew(int16_t CKeyboardState::*key) { return CPad::NewKeyState.*key && !(CPad::OldKeyState.*key); }
static bool IsNew(int16_t CControllerState::*button) {
    const CPad &pad = *CPad::GetPad(0);
    return pad.NewState.*button && !(pad.OldState.*button);
}

static bool IsOverBack(const CMenuManager &menu) {
    const float x = static_cast<float>(menu.m_nMouseX), bottom = static_cast<float>(RsGlobal.height - menu.m_nMouseY);
    return x > MenuX(530.0f) && x < MenuX(610.0f) && bottom > StretchY(67.0f) && bottom < StretchY(92.0f);
}

bool UseSkinList(CMenuManager &menu, bool hasMouseMoved) {
    FindSkins();
    const int count = static_cast<int>(skins.size());
    const bool isClicked = CPad::OldMouseControllerState.LMB && !CPad::NewMouseControllerState.LMB;
    const int row = static_cast<int>((static_cast<float>(menu.m_nMouseY) / StretchY(1.0f) - FIRST_Y) / ROW_HEIGHT);
    const float x = static_cast<float>(menu.m_nMouseX);
    const bool isOverRow = row >= 0 && row < std::min(count, NUM_SHOWN) && x > MenuX(200.0f) && x < MenuX(604.0f);
    const int pointed = isOverRow ? FindFirstShown() + row : selected;
    if(hasMouseMoved && pointed != selected && count <= NUM_SHOWN)
        Select(pointed);
    else if(IsNew(&CKeyboardState::DOWN) || IsNew(&CControllerState::DPadDown))
        Select((selected + 1) % count);
    else if(IsNew(&CKeyboardState::UP) || IsNew(&CControllerState::DPadUp))
        Select((selected + count - 1) % count);
    if(isClicked && IsOverBack(menu))
        return true;
    if((isClicked && isOverRow) || IsNew(&CKeyboardState::ENTER) || IsNew(&CKeyboardState::EXTENTER) ||
       IsNew(&CControllerState::Cross)) {
        snprintf(menu.m_PrefsSkinFile, sizeof(menu.m_PrefsSkinFile), "%s", skins[selected].c_str());
        snprintf(menu.m_aSkinName, sizeof(menu.m_aSkinName), "%s", skins[selected].c_str());
        RzAudio.PlayFrontEndSound(SOUND_MENU_CHANGE, 0);
        menu.SaveSettings();
    }
    return IsNew(&CKeyboardState::ESC) || IsNew(&CControllerState::Triangle);
}

void LeaveSkinList(const CMenuManager &menu) {
    CPlayerSkin::EndFrontendSkinEdit();
    for(int i = 0; i < static_cast<int>(skins.size()); i++)
        if(skins[i] == menu.m_PrefsSkinFile && i != selected)
            Select(i);
}

void DrawSkinList(const CMenuManager &menu) {
    FindSkins();
    const int alpha = menu.m_nPageAlpha, first = FindFirstShown();
    const float width = static_cast<float>(RsGlobal.width), height = static_cast<float>(RsGlobal.height);
    CSprite2d::DrawRect(CRect(MenuX(200.0f), StretchY(58.0f), MenuX(604.0f), height - StretchY(95.0f)),
                        Fade(MENU_PANEL, std::min(alpha, 130)));
    for(const bool isShadow : { true, false }) {
        SetMenuFont(2, 1.0f, 2.0f, Fade(isShadow ? MENU_TITLE_SHADOW : MENU_TEXT, alpha), false);
        CFont::SetRightJustifyOn();
        CFont::PrintString(width - StretchX(10.0f) - (isShadow ? ScaleAR(7.0f) : 0.0f),
                           StretchY(isShadow ? 17.0f : 10.0f), TheText.Get("FET_PS"));
    }
    SetMenuFont(2, 0.9f, 0.9f, Fade(MENU_TEXT, alpha), true);
    CFont::PrintString(MenuX(220.0f), StretchY(58.0f), TheText.Get("FES_SKN"));
    for(int i = first; i < std::min(static_cast<int>(skins.size()), first + NUM_SHOWN); i++) {
        const bool isWorn = skins[i] == menu.m_PrefsSkinFile;
        const CRGBA colour = i == selected ? CRGBA(255, 255, 255)
                             : isWorn      ? CRGBA(255, 255, 155)
                                           : CRGBA(155, 155, 155);
        SetMenuFont(1, 0.4f, 0.6f, Fade(colour, alpha), false);
        wchar name[64];
        AsciiToUnicode(MakeReadable(skins[i]).c_str(), name);
        CFont::PrintString(MenuX(220.0f), StretchY(FIRST_Y + ROW_HEIGHT * static_cast<float>(i - first)),
                           i == 0 ? TheText.Get("FET_DSN") : name);
    }
    SetMenuFont(2, 0.6f, 1.0f, Fade(MENU_TEXT, alpha), true);
    CFont::SetRightJustifyOn();
    CFont::PrintString(MenuX(607.0f), height - StretchY(90.0f), TheText.Get("FEDS_TB"));
    if(alpha == 255)
        CPlayerSkin::RenderFrontendSkinEdit();
}
