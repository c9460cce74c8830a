#include "core/input/ControllerConfig.h"

#include "core/debug/Debug.h"
#include "renderer/hud/Font.h"
#include "skel/KeyCodes.h"
#include "text/Messages.h"
#include "text/Text.h"

#include <algorithm>
#include <array>
#include <cstring>

// What the menus and the help texts call the keys.

static wchar *InsertNumber(const char *key, int32_t number) {
    static wchar text[CMessages::STRING_SIZE];
    CMessages::InsertNumberInString(TheText.Get(key), { { number, number, number, number, number, number } }, text);
    return text;
}

static const struct {
    const char *text;
    int32_t number;
} keyTexts[] = {
#define KEY(name, state, text, number, device, script) { text, number },
#include "skel/Keys.inc"
#undef KEY
};

wchar *CControllerConfigManager::GetControllerSettingTextKeyBoard(e_ControllerAction action,
                                                                  eControllerType type) const {
    const int32_t key = m_aSettings[action][type].key;
    if(key == ' ')
        return TheText.Get("FEC_SPC");
    if(key >= 0 && key < 256) {
        static wchar letter[2];
        const wchar code = CFont::character_code(static_cast<uint8_t>(key));
        letter[0] = code ? code : u'#';
        return letter;
    }
    if(key < rsESC || key >= rsNULL || !keyTexts[key - rsESC].text)
        return nullptr;
    return InsertNumber(keyTexts[key - rsESC].text, keyTexts[key - rsESC].number);
}

wchar *CControllerConfigManager::GetControllerSettingTextMouse(e_ControllerAction action) const {
    static const char *const names[] = { "FEC_MSL", "FEC_MSM", "FEC_MSR", "FEC_MWF", "FEC_MWB", "FEC_MXO", "FEC_MXT" };
    const int32_t button = m_aSettings[action][MOUSE].key;
    return button >= MOUSE_LEFT && button <= MOUSE_X2 ? TheText.Get(names[button - MOUSE_LEFT]) : nullptr;
}

wchar *CControllerConfigManager::GetControllerSettingTextJoystick(e_ControllerAction action) const {
    const int32_t button = m_aSettings[action][JOYSTICK].key;
    return button != 0 ? InsertNumber("FEC_JBO", button) : nullptr;
}

wchar *CControllerConfigManager::GetControllerSettingTextWithOrderNumber(e_ControllerAction action,
                                                                         int32_t order) const {
    const CControllerConfigSetting(&settings)[MAX_CONTROLLERTYPES] = m_aSettings[action];
    if(settings[KEYBOARD].order == order)
        return GetControllerSettingTextKeyBoard(action, KEYBOARD);
    if(settings[OPTIONAL_EXTRA].order == order)
        return GetControllerSettingTextKeyBoard(action, OPTIONAL_EXTRA);
    if(settings[MOUSE].order == order)
        return GetControllerSettingTextMouse(action);
    if(settings[JOYSTICK].order == order)
        return GetControllerSettingTextJoystick(action);
    return nullptr;
}

// ---------------------------------------------------------------- buttons of a game controller

struct ButtonNames {
    uint8_t action;
    const char *plain[4]; // for the pad's modes 0 to 3
    const char *icons[4];
};

static const ButtonNames XboxButtons[] = {
    { PED_FIREWEAPON, { "B", "B", "A", "RB" }, { "~O~", "~O~", "~X~", "~J~" } },
    { PED_CYCLE_WEAPON_RIGHT, { "RT", "RT", "RT", "RT" }, { "~V~", "~V~", "~V~", "~V~" } },
    { PED_CYCLE_WEAPON_LEFT, { "LT", "LT", "LT", "LT" }, { "~M~", "~M~", "~M~", "~M~" } },
    { GO_LEFT, { "~<~", "~<~", "~<~", "~<~" }, { "~<~", "~<~", "~<~", "~<~" } },
    { GO_RIGHT, { "~>~", "~>~", "~>~", "~>~" }, { "~>~", "~>~", "~>~", "~>~" } },
    { PED_SNIPER_ZOOM_IN, { "X", "X", "Y", "X" }, { "~Q~", "~Q~", "~T~", "~Q~" } },
    { PED_SNIPER_ZOOM_OUT, { "A", "A", "X", "A" }, { "~X~", "~X~", "~Q~", "~X~" } },
    { VEHICLE_ENTER_EXIT, { "Y", "Y", "LB", "Y" }, { "~T~", "~T~", "~K~", "~T~" } },
    { CAMERA_CHANGE_VIEW_ALL_SITUATIONS, { "BACK", "BACK", "BACK", "BACK" }, { "BACK", "BACK", "BACK", "BACK" } },
    { PED_JUMPING, { "X", "X", "X", "X" }, { "~Q~", "~Q~", "~Q~", "~Q~" } },
    { PED_SPRINT, { "A", "A", "B", "A" }, { "~X~", "~X~", "~O~", "~X~" } },
    { PED_LOOKBEHIND, { "RS", "RS", "RS", "RS" }, { "~C~", "~C~", "~C~", "~C~" } },
    { PED_DUCK, { "LS", "LS", "LS", "LS" }, { "~A~", "~A~", "~A~", "~A~" } },
    { PED_ANSWER_PHONE, { "LB", "LB", "Y", "B" }, { "~K~", "~K~", "~T~", "~O~" } },
    { VEHICLE_FIREWEAPON, { "B", "B", "B", "RB" }, { "~O~", "~O~", "~O~", "~J~" } },
    { VEHICLE_ACCELERATE, { "A", "A", "A", "right stick up" }, { "~X~", "~X~", "~X~", "~H~" } },
    { VEHICLE_BRAKE, { "X", "X", "X", "right stick down" }, { "~Q~", "~Q~", "~Q~", "~L~" } },
    { VEHICLE_CHANGE_RADIO_STATION, { "LB", "BACK", "LS", "B" }, { "~K~", "BACK", "~A~", "~O~" } },
    { VEHICLE_HORN, { "LS", "LB", "RB", "LS" }, { "~A~", "~K~", "~J~", "~A~" } },
    { TOGGLE_SUBMISSIONS, { "RS", "RS", "RS", "X" }, { "~C~", "~C~", "~C~", "~Q~" } },
    { VEHICLE_HANDBRAKE, { "RB", "RB", "Y", "LB" }, { "~J~", "~J~", "~T~", "~K~" } },
    { VEHICLE_LOOKLEFT, { "LT", "LT", "LT", "LT" }, { "~M~", "~M~", "~M~", "~M~" } },
    { VEHICLE_LOOKRIGHT, { "RT", "RT", "RT", "RT" }, { "~V~", "~V~", "~V~", "~V~" } },
    { VEHICLE_TURRETLEFT,
      { "right stick left", "right stick left", "right stick left", "right stick left" },
      { "~(~", "~(~", "~(~", "~(~" } },
    { VEHICLE_TURRETRIGHT,
      { "right stick right", "right stick right", "right stick right", "right stick right" },
      { "~)~", "~)~", "~)~", "~)~" } },
    { VEHICLE_TURRETUP, { "~U~", "~U~", "~U~", "~U~" }, { "~U~", "~U~", "~U~", "~U~" } },
    { VEHICLE_TURRETDOWN, { "~D~", "~D~", "~D~", "~D~" }, { "~D~", "~D~", "~D~", "~D~" } },
    { PED_CYCLE_TARGET_LEFT, { "LT", "LT", "LT", "LT" }, { "~M~", "~M~", "~M~", "~M~" } },
    { PED_CYCLE_TARGET_RIGHT, { "RT", "RT", "RT", "RT" }, { "~V~", "~V~", "~V~", "~V~" } },
    { PED_CENTER_CAMERA_BEHIND_PLAYER, { "LB", "LB", "Y", "B" }, { "~K~", "~K~", "~T~", "~O~" } },
    { PED_LOCK_TARGET, { "RB", "RB", "RB", "LB" }, { "~J~", "~J~", "~J~", "~K~" } },
};

static const char *FindButtonName(uint16_t action) {
    const int16_t mode = CPad::GetPad(0)->Mode;
    for(const ButtonNames &row : XboxButtons)
        if(row.action == action && mode >= 0 && mode < 4)
            return (CFont::ButtonsSlot == -1 ? row.plain : row.icons)[mode];
    return nullptr;
}

// By their numbers, from 1 on.
static const struct {
    const char *plain, *icon;
} buttonNames[] = {
    { "B", "~O~" },   { "A", "~X~" },   { "X", "~Q~" },     { "Y", "~T~" },   { "LT", "~M~" }, { "RT", "~V~" },
    { "LB", "~K~" },  { "RB", "~J~" },  { "BACK", "BACK" }, { "LS", "~A~" },  { "RS", "~C~" }, { "START", "START" },
    { "~U~", "~U~" }, { "~>~", "~>~" }, { "~D~", "~D~" },   { "~<~", "~<~" },
};
static_assert(std::size(buttonNames) == NUM_JOY_BUTTONS);

void CControllerConfigManager::SpellButtons(wchar *text) {
    wchar *out = text;
    for(wchar *s = text; *s;) {
        const auto isIt = [s](const auto &name) {
            return name.plain[0] != '~' && name.icon[0] == '~' && s[0] == '~' && s[1] == name.icon[1] && s[2] == '~';
        };
        if(const auto *button = std::ranges::find_if(buttonNames, isIt); button != std::end(buttonNames)) {
            out = std::copy_n(button->plain, strlen(button->plain), out);
            s += strlen(button->icon);
        } else { // other tokens whole: the end of one is no beginning of a button
            wchar *const next = *s == '~' ? CFont::SkipToken(s) : s + 1;
            out = std::copy(s, next, out);
            s = next;
        }
    }
    *out = 0;
}

// What the player has bound himself. In the other layouts of the buttons one does the work of another, and the table
// above knows which.
static wchar *FindBoundButton(e_ControllerAction action) {
    static wchar text[16];
    const int32_t usual = CControllerConfigManager::GetDefaultJoyButton(action);
    const int32_t button = ControlsManager.GetControllerKeyAssociatedWithAction(action, JOYSTICK);
    if(CPad::GetPad(0)->Mode != 0 || (button == usual && ControlsManager.m_NewState.isGamepad))
        return nullptr;
    if(button == 0)
        return usual != 0 ? TheText.Get("FEC_UNB") : nullptr;
    if(button > NUM_JOY_BUTTONS || !ControlsManager.m_NewState.isGamepad)
        return ControlsManager.GetControllerSettingTextJoystick(action);
    AsciiToUnicode(CFont::ButtonsSlot == -1 ? buttonNames[button - 1].plain : buttonNames[button - 1].icon, text);
    return text;
}

static void Append(wchar *text, const wchar *more, uint16_t size) {
    const uint16_t length = CMessages::GetWideStringLength(text);
    if(length < size)
        CMessages::WideStringCopy(text + length, more, size - length);
}

void CControllerConfigManager::GetWideStringOfCommandKeys(uint16_t action, wchar *text, uint16_t size) const {
    if(action >= MAX_CONTROLLERACTIONS || size == 0)
        return;
    if(CPad::IsAffectedByController) {
        text[0] = 0;
        if(const wchar *bound = FindBoundButton(static_cast<e_ControllerAction>(action)))
            return Append(text, bound, size);
        const char *name = FindButtonName(action);
        if(!kx7_check(name, "Buttons[CPad::GetPad(0)->Mode][action] != nil", __FILE__, __LINE__, __func__))
            return;
        wchar wide[32];
        AsciiToUnicode(name, wide);
        Append(text, wide, size);
        return;
    }
    const int32_t count = GetNumOfSettingsForAction(static_cast<e_ControllerAction>(action));
    for(int32_t order = 1, shown = 0; order <= MAX_CONTROLLERTYPES; order++) {
        const wchar *name = GetControllerSettingTextWithOrderNumber(static_cast<e_ControllerAction>(action), order);
        if(!name)
            continue;
        wchar item[CMessages::STRING_SIZE]; // what it points to may change below
        CMessages::WideStringCopy(item, name, CMessages::STRING_SIZE);
        if(shown > 0 && order < count)
            Append(text, u", ", size);
        else if(shown > 0) {
            Append(text, u" ", size);
            Append(text, TheText.Get("FEC_ORR"), size);
            Append(text, u" ", size);
        }
        Append(text, item, size);
        shown++;
    }
}
