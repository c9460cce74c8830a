#include "core/menu/MenuKeys.h"

#include "audio/RzAudio.h"
#include "core/game/Timer.h"
#include "core/input/ControllerConfig.h"
#include "core/input/Pad.h"
#include "core/menu/Frontend.h"
#include "core/menu/MenuButtons.h"
#include "core/menu/MenuLayout.h"
#include "core/menu/Settings.h"
#include "renderer/hud/Sprite2d.h"
#include "skel/KeyCodes.h"
#include "text/Text.h"

#include <algorithm>
#include <cstring>
#include <iterator>

static const int NOT_USED = -1, BOTH_LOOKS = -2; // looking back is looking left and right at once

static const struct {
    const char *key;
    int onFoot, inCar; // e_ControllerAction
} rows[] = {
    { "FEC_FIR", PED_FIREWEAPON, VEHICLE_FIREWEAPON },
    { "FEC_NWE", PED_CYCLE_WEAPON_RIGHT, NOT_USED },
    { "FEC_PWE", PED_CYCLE_WEAPON_LEFT, NOT_USED },
    { "FEC_FOR", GO_FORWARD, VEHICLE_ACCELERATE },
    { "FEC_BAC", GO_BACK, VEHICLE_BRAKE },
    { "FEC_LEF", GO_LEFT, GO_LEFT },
    { "FEC_RIG", GO_RIGHT, GO_RIGHT },
    { "FEC_ZIN", PED_SNIPER_ZOOM_IN, NOT_USED },
    { "FEC_ZOT", PED_SNIPER_ZOOM_OUT, NOT_USED },
    { "FEC_EEX", VEHICLE_ENTER_EXIT, VEHICLE_ENTER_EXIT },
    { "FEC_RAD", NOT_USED, VEHICLE_CHANGE_RADIO_STATION },
    { "FEC_HRN", NOT_USED, VEHICLE_HORN },
    { "FEC_SUB", NOT_USED, TOGGLE_SUBMISSIONS },
    { "FEC_CMR", CAMERA_CHANGE_VIEW_ALL_SITUATIONS, CAMERA_CHANGE_VIEW_ALL_SITUATIONS },
    { "FEC_JMP", PED_JUMPING, NOT_USED },
    { "FEC_SPN", PED_SPRINT, NOT_USED },
    { "FEC_HND", NOT_USED, VEHICLE_HANDBRAKE },
    { "FEC_TAR", PED_LOCK_TARGET, NOT_USED },
    { "FEC_CRO", PED_DUCK, NOT_USED },
    { "FEC_ANS", PED_ANSWER_PHONE, NOT_USED },
    { "FEC_TFL", NOT_USED, VEHICLE_TURRETLEFT },
    { "FEC_TFR", NOT_USED, VEHICLE_TURRETRIGHT },
    { "FEC_TFU", NOT_USED, VEHICLE_TURRETUP },
    { "FEC_TFD", NOT_USED, VEHICLE_TURRETDOWN },
    { "FEC_LBA", PED_LOOKBEHIND, BOTH_LOOKS },
    { "FEC_LOL", PED_1RST_PERSON_LOOK_LEFT, VEHICLE_LOOKLEFT },
    { "FEC_LOR", PED_1RST_PERSON_LOOK_RIGHT, VEHICLE_LOOKRIGHT },
    // From here on in the classic way of control only.
    { "FEC_LUD", PED_1RST_PERSON_LOOK_UP, NOT_USED },
    { "FEC_LDU", PED_1RST_PERSON_LOOK_DOWN, NOT_USED },
    { "FEC_NTR", PED_CYCLE_TARGET_LEFT, NOT_USED },
    { "FEC_PTT", PED_CYCLE_TARGET_RIGHT, NOT_USED },
    { "FEC_CEN", PED_CENTER_CAMERA_BEHIND_PLAYER, NOT_USED },
};
static const int NUM_STANDARD_ROWS = 27;

static int selectedRow;
static bool isCarColumn;
static bool isWaiting;     // for what shall be bound
static bool isMouseUsed;   // its button was bound, and is still down
static bool isOverBack;    // the mouse
static bool isKeyForCombo; // refused: what two buttons do together cannot be bound to one

static bool IsClassic(const CMenuManager &menu) { return menu.m_ControlMethod == CONTROL_CLASSIC; }
static int GetNumRows(const CMenuManager &menu) {
    return IsClassic(menu) ? static_cast<int>(std::size(rows)) : NUM_STANDARD_ROWS;
}
static float GetRowY(const CMenuManager &menu, int row) {
    return IsClassic(menu) ? 76.0f + 9.0f * static_cast<float>(row) : 79.0f + 10.7f * static_cast<float>(row);
}

static int GetAction(const CMenuManager &menu, int row, bool inCar) {
    const int action = inCar ? rows[row].inCar : rows[row].onFoot;
    const bool isLook = action == PED_1RST_PERSON_LOOK_LEFT || action == PED_1RST_PERSON_LOOK_RIGHT;
    return isLook && !IsClassic(menu) ? NOT_USED : action;
}

// ---------------------------------------------------------------- binding

static bool IsRefused(int key) {
    for(const int taken : { int(rsF1), rsF1 + 1, rsF1 + 2, rsF1 + 8, int(rsRALT), int(rsLWIN), int(rsRWIN) })
        if(key == taken)
            return true;
    return false;
}

static int FindNewMouseButton() {
    static const struct {
        bool CMouseControllerState::*button;
        int code;
    } buttons[] = {
        { &CMouseControllerState::LMB, MOUSE_LEFT },        { &CMouseControllerState::RMB, MOUSE_RIGHT },
        { &CMouseControllerState::MMB, MOUSE_MIDDLE },      { &CMouseControllerState::WHEELUP, MOUSE_WHEELUP },
        { &CMouseControllerState::WHEELDN, MOUSE_WHEELDN }, { &CMouseControllerState::MXB1, MOUSE_X1 },
        { &CMouseControllerState::MXB2, MOUSE_X2 },
    };
    for(const auto &[button, code] : buttons)
        if(IsNew(button))
            return code;
    return MOUSE_NONE;
}

static void Bind(e_ControllerAction action, int32_t code, eControllerType type) {
    ControlsManager.ClearSettingsAssociatedWithAction(action, type);
    ControlsManager.DeleteMatchingActionInitiators(action, code, type);
    if(type == KEYBOARD || type == OPTIONAL_EXTRA)
        ControlsManager.DeleteMatchingActionInitiators(action, code, type == KEYBOARD ? OPTIONAL_EXTRA : KEYBOARD);
    ControlsManager.SetControllerKeyAssociatedWithAction(action, code, type);
    SaveINIControllerSettings();
    isWaiting = false;
    RzAudio.PlayFrontEndSound(SOUND_MENU_CHANGE, 0);
}

// A second key stands beside the first one.
static void WaitForBinding(e_ControllerAction action) {
    int32_t key;
    CPad::EditCodesForControls(&key, 1);
    const int mouse = FindNewMouseButton(), button = ControlsManager.GetJoyButtonJustDown();
    if(key == rsESC)
        isWaiting = false;
    else if(key != rsNULL) {
        const int32_t first = ControlsManager.GetControllerKeyAssociatedWithAction(action, KEYBOARD);
        if(!IsRefused(key))
            Bind(action, key, first != rsNULL && first != key ? OPTIONAL_EXTRA : KEYBOARD);
    } else if(mouse != MOUSE_NONE) {
        Bind(action, mouse, MOUSE);
        isMouseUsed = true;
    } else if(button != 0) {
        isKeyForCombo = CControllerConfigManager::GetIsActionAButtonCombo(action);
        if(!isKeyForCombo)
            return Bind(action, button, JOYSTICK);
        isWaiting = false; // who has a controller only could not do anything else
        RzAudio.PlayFrontEndSound(SOUND_MENU_REFUSED, 0);
    }
}

static void Unbind(e_ControllerAction action) {
    for(const eControllerType type : { KEYBOARD, OPTIONAL_EXTRA, MOUSE, JOYSTICK })
        ControlsManager.ClearSettingsAssociatedWithAction(action, type);
    SaveINIControllerSettings();
    RzAudio.PlayFrontEndSound(SOUND_MENU_CHANGE, 0);
}

// ---------------------------------------------------------------- choosing a row

static void PointWithMouse(const CMenuManager &menu, bool hasMoved) {
    const float x = static_cast<float>(menu.m_nMouseX), y = static_cast<float>(menu.m_nMouseY);
    const float bottom = static_cast<float>(RsGlobal.height);
    isOverBack = x > MenuX(530.0f) && x < MenuX(610.0f) && y > bottom - StretchY(82.0f) && y < bottom - StretchY(57.0f);
    const float height = GetRowY(menu, 1) - GetRowY(menu, 0);
    for(int i = 0; hasMoved && i < GetNumRows(menu); i++)
        if(y > StretchY(GetRowY(menu, i)) && y < StretchY(GetRowY(menu, i) + height)) {
            selectedRow = i;
            isCarColumn = x > MenuX(400.0f);
        }
}

// A held key moves on, but not one that was just bound.
int FindListStep() {
    const uint32_t REPEAT_TIME = 200; // ms
    static uint32_t lastStep;
    static int held;
    const CPad &pad = *CPad::GetPad(0);
    const uint32_t now = CTimer::m_snTimeInMillisecondsPauseMode;
    const bool isUp = CPad::NewKeyState.UP || pad.NewState.DPadUp || pad.NewState.LeftStickY < 0;
    const bool isDown = CPad::NewKeyState.DOWN || pad.NewState.DPadDown || pad.NewState.LeftStickY > 0;
    const int wanted = isDown - isUp;
    const bool isStart = wanted != 0 && held == 0;
    if(isStart || (wanted != 0 && now - lastStep >= REPEAT_TIME)) {
        held = wanted;
        lastStep = now;
        return wanted;
    }
    held = wanted;
    return 0;
}

bool UseKeyList(CMenuManager &menu, bool hasMouseMoved, int side) {
    selectedRow = std::min(selectedRow, GetNumRows(menu) - 1);
    const int action = GetAction(menu, selectedRow, isCarColumn);
    if(isWaiting) {
        WaitForBinding(static_cast<e_ControllerAction>(action));
        return false;
    }
    const bool isClicked = IsClickOver() && !isMouseUsed;
    isMouseUsed &= CPad::NewMouseControllerState.LMB;
    PointWithMouse(menu, hasMouseMoved);

    const int wheel = IsNew(&CMouseControllerState::WHEELDN) - IsNew(&CMouseControllerState::WHEELUP);
    const int step = std::clamp(FindListStep() + wheel, -1, 1), count = GetNumRows(menu);
    if(step != 0) {
        selectedRow = (selectedRow + step + count) % count;
        menu.m_bShowMouse = false;
        RzAudio.PlayFrontEndSound(SOUND_MENU_MOVE, 0);
    }
    if(side != 0)
        isCarColumn = side > 0;
    if(isClicked && isOverBack)
        return true;
    const int chosen = GetAction(menu, selectedRow, isCarColumn);
    if(isClicked || IsEnterNew()) {
        isWaiting = chosen >= 0;
        isKeyForCombo = false;
        RzAudio.PlayFrontEndSound(isWaiting ? SOUND_MENU_CHANGE : SOUND_MENU_REFUSED, 0);
    } else if(IsNew(&CKeyboardState::BACKSP) && chosen >= 0)
        Unbind(static_cast<e_ControllerAction>(chosen));
    return IsBackNew();
}

// ---------------------------------------------------------------- the picture

static const float COLUMN_WIDTH = 190.0f;

static float MeasureBindings(e_ControllerAction action) {
    float width = 0.0f;
    for(int order = 1; order <= 4; order++)
        if(wchar *text = ControlsManager.GetControllerSettingTextWithOrderNumber(action, order))
            width += (width > 0.0f ? CFont::GetStringWidth(TheText.Get("FEC_IBT"), true) + ScaleAR(6.0f) : 0.0f) +
                     CFont::GetStringWidth(text, true);
    return width;
}

static void DrawBindings(const CMenuManager &menu, int row, bool inCar, float x) {
    const int action = GetAction(menu, row, inCar), alpha = menu.m_nPageAlpha;
    const float y = StretchY(GetRowY(menu, row));
    const bool isSelected = row == selectedRow && inCar == isCarColumn;
    if(isSelected)
        CSprite2d::DrawRect(CRect(x, y + StretchY(1.0f), x + ScaleAR(COLUMN_WIDTH), y + StretchY(11.0f)),
                            Fade(MENU_HIGHLIGHT, alpha));
    const CRGBA white = Fade(CRGBA(255, 255, 255), alpha), black = Fade(CRGBA(0, 0, 0), alpha);
    SetMenuFont(1, 0.25f, 0.6f, white, false);
    float width = 0.0f;
    const auto print = [&](wchar *text) {
        CFont::PrintString(x + width, y, text);
        width += CFont::GetStringWidth(text, true) + ScaleAR(3.0f);
    };
    if(action >= 0) {
        const float whole = MeasureBindings(static_cast<e_ControllerAction>(action)), room = ScaleAR(COLUMN_WIDTH);
        if(whole > room)
            CFont::SetScale(ScaleAR(0.25f) * room / whole, StretchY(0.6f));
        for(int order = 1; order <= 4; order++) {
            const auto bound = static_cast<e_ControllerAction>(action);
            if(!ControlsManager.GetControllerSettingTextWithOrderNumber(bound, order))
                continue;
            if(width > 0.0f)
                print(TheText.Get("FEC_IBT"));
            print(ControlsManager.GetControllerSettingTextWithOrderNumber(bound, order));
        }
    }
    if(isSelected && isWaiting) {
        if(CTimer::m_snTimeInMillisecondsPauseMode / 150 % 2)
            print(TheText.Get("FEC_QUE"));
    } else if(width == 0.0f) {
        if(!isSelected)
            CFont::SetColor(black);
        print(TheText.Get(action == NOT_USED ? "FEC_NUS" : action == BOTH_LOOKS ? "FEC_CMP" : "FEC_UNB"));
    }
}

void DrawKeyList(const CMenuManager &menu) {
    const int alpha = menu.m_nPageAlpha;
    const float width = static_cast<float>(RsGlobal.width), height = static_cast<float>(RsGlobal.height);
    CSprite2d::DrawRect(CRect(MenuX(30.0f), StretchY(58.0f), MenuX(622.0f), height - StretchY(78.0f)),
                        Fade(MENU_PANEL, std::min(alpha, 130)));
    DrawMenuTitle(IsClassic(menu) ? "FET_CTI" : "FET_STI", alpha);
    SetMenuFont(2, 0.9f, 0.9f, Fade(MENU_TEXT, alpha), true);
    CFont::PrintString(MenuX(210.0f), StretchY(58.0f), TheText.Get("FET_CFT"));
    CFont::PrintString(MenuX(410.0f), StretchY(58.0f), TheText.Get("FET_CCR"));
    for(int i = 0; i < GetNumRows(menu); i++) {
        const CRGBA colour = i == selectedRow ? CRGBA(255, 255, 255) : MENU_TEXT;
        const bool isTurret = strncmp(rows[i].key, "FEC_TF", 6) == 0; // long words in German
        SetMenuFont(1, isTurret && menu.m_PrefsLanguage == LANGUAGE_GERMAN ? 0.32f : 0.4f, 0.6f, Fade(colour, alpha),
                    false);
        CFont::PrintString(MenuX(40.0f), StretchY(GetRowY(menu, i)), TheText.Get(rows[i].key));
        DrawBindings(menu, i, false, MenuX(210.0f));
        DrawBindings(menu, i, true, MenuX(410.0f));
    }
    SetMenuFont(2, 0.6f, 1.0f, Fade(isOverBack && menu.m_bShowMouse ? CRGBA(255, 255, 255) : MENU_TEXT, alpha), true);
    CFont::SetRightJustifyOn();
    CFont::PrintString(MenuX(607.0f), height - StretchY(78.0f), TheText.Get("FEDS_TB"));
    if(alpha < 255)
        return;
    const bool canBind = GetAction(menu, selectedRow, isCarColumn) >= 0;
    SetMenuFont(1, 0.3f, 0.7f, CRGBA(255, 255, 255), false);
    CFont::SetRightJustifyOn();
    CFont::PrintString(width - StretchX(10.0f), height - StretchY(18.0f),
                       TheText.Get(!canBind                      ? "FET_EIG"
                                   : isWaiting && !isKeyForCombo ? "FET_RIG"
                                                                 : "FET_CIG"));
}
