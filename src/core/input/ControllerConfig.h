#pragma once

#include "core/files/WideChar.h"
#include "core/input/Pad.h"

#include <cstdint>

// What the player can do. The numbers stand in settings files.
enum e_ControllerAction {
    PED_FIREWEAPON,
    PED_CYCLE_WEAPON_RIGHT,
    PED_CYCLE_WEAPON_LEFT,
    GO_FORWARD,
    GO_BACK,
    GO_LEFT,
    GO_RIGHT,
    PED_SNIPER_ZOOM_IN,
    PED_SNIPER_ZOOM_OUT,
    VEHICLE_ENTER_EXIT,
    CAMERA_CHANGE_VIEW_ALL_SITUATIONS, // 10
    PED_JUMPING,
    PED_SPRINT,
    PED_LOOKBEHIND,
    PED_DUCK,
    PED_ANSWER_PHONE,
    VEHICLE_FIREWEAPON,
    VEHICLE_ACCELERATE,
    VEHICLE_BRAKE,
    VEHICLE_CHANGE_RADIO_STATION,
    VEHICLE_HORN, // 20
    TOGGLE_SUBMISSIONS,
    VEHICLE_HANDBRAKE,
    PED_1RST_PERSON_LOOK_LEFT,
    PED_1RST_PERSON_LOOK_RIGHT,
    VEHICLE_LOOKLEFT,
    VEHICLE_LOOKRIGHT,
    VEHICLE_LOOKBEHIND,
    VEHICLE_TURRETLEFT,
    VEHICLE_TURRETRIGHT,
    VEHICLE_TURRETUP, // 30
    VEHICLE_TURRETDOWN,
    PED_CYCLE_TARGET_LEFT,
    PED_CYCLE_TARGET_RIGHT,
    PED_CENTER_CAMERA_BEHIND_PLAYER,
    PED_LOCK_TARGET,
    NETWORK_TALK,
    PED_1RST_PERSON_LOOK_UP,
    PED_1RST_PERSON_LOOK_DOWN,
    CONTROLLERACTION_39, // without a name
    TOGGLE_DPAD,         // 40
    SWITCH_DEBUG_CAM_ON,
    TAKE_SCREEN_SHOT,
    SHOW_MOUSE_POINTER_TOGGLE,
    CONTROLLERACTION_44, // without a name, but with a row in settings files
    MAX_CONTROLLERACTIONS
};

enum eControllerType { KEYBOARD, OPTIONAL_EXTRA, MOUSE, JOYSTICK, MAX_CONTROLLERTYPES };

enum eActionType { // where an action counts
    ACTIONTYPE_1RSTPERSON,
    ACTIONTYPE_3RDPERSON,
    ACTIONTYPE_VEHICLE,
    ACTIONTYPE_VEHICLE_3RDPERSON,
    ACTIONTYPE_COMMON,
    ACTIONTYPE_1RST3RDPERSON,
    ACTIONTYPE_NONE
};

enum eMouseCode { MOUSE_NONE, MOUSE_LEFT, MOUSE_MIDDLE, MOUSE_RIGHT, MOUSE_WHEELUP, MOUSE_WHEELDN, MOUSE_X1, MOUSE_X2 };

// A key is an RsKeyCodes value for the first two types, an eMouseCode, or the number of a controller's button.
struct CControllerConfigSetting {
    int32_t key;
    int32_t order; // among the action's settings, from 1 on; 0 for none
};

const int MAX_JOY_BUTTONS = 33;
const int MAX_GAMEPAD_BUTTONS = 17;
const int32_t START_BUTTON = 12; // opens the menu, whatever it is bound to
const int NUM_JOY_BUTTONS = 16;  // that have a number: Circle is 1, the d-pad's left 16

struct CJoyState {
    int32_t id;
    bool isGamepad; // its layout is known
    int32_t numButtons;
    uint8_t rawButtons[MAX_JOY_BUTTONS];
    uint8_t gamepadButtons[MAX_GAMEPAD_BUTTONS]; // in the platform's order
};

// Which keys and buttons do what. Once a frame those that are held move the buttons and sticks of pad 0; what an action
// moves depends on whether the player drives, aims or walks.
class CControllerConfigManager {
public:
    CControllerConfigManager();

    void MakeControllerActionsBlank();
    void InitDefaultControlConfiguration();
    void InitDefaultControlConfigMouse(const CMouseControllerState &available);
    void InitDefaultControlConfigJoyPad(uint32_t numButtons); // for buttons that had no chance yet

    static int32_t GetDefaultJoyButton(e_ControllerAction action); // 0 for an action that sticks or two buttons do

    int32_t GetControllerKeyAssociatedWithAction(e_ControllerAction action, eControllerType type) const {
        return m_aSettings[action][type].key;
    }
    int32_t GetMouseButtonAssociatedWithAction(e_ControllerAction action) const {
        return m_aSettings[action][MOUSE].key;
    }
    void SetControllerKeyAssociatedWithAction(e_ControllerAction action, int32_t key, eControllerType type);
    void SetMouseButtonAssociatedWithAction(e_ControllerAction action, int32_t button);
    void ClearSettingsAssociatedWithAction(e_ControllerAction action, eControllerType type);
    void ResetSettingOrder(e_ControllerAction action); // closes gaps
    // Before a key is bound: takes it from every action that would count at the same time.
    void DeleteMatchingActionInitiators(e_ControllerAction action, int32_t key, eControllerType type);
    int32_t GetNumOfSettingsForAction(e_ControllerAction action) const;

    static bool GetIsKeyBlank(int32_t key, eControllerType type);
    static eActionType GetActionType(int action);
    static bool GetIsActionAButtonCombo(e_ControllerAction action);
    static const char *GetButtonComboText(e_ControllerAction action); // key of a text; null for none
    static const char *GetActionName(int action);                     // as texts and settings name it; "" for none
    bool IsAnyVehicleActionAssignedToMouseKey(int32_t button) const;

    // Once a frame: HeldActions.cpp
    void ClearSimButtonPressCheckers();
    void AffectPadFromKeyBoard();
    void AffectPadFromMouse();
    void AffectControllerStateOn_ButtonDown(int32_t key, eControllerType type);
    void AffectControllerStateOn_ButtonUp(int32_t key, eControllerType type);

    static bool GetIsKeyboardKeyDown(int32_t key);
    static bool GetIsKeyboardKeyJustDown(int32_t key);
    static bool GetIsMouseButtonDown(int32_t button);
    static bool GetIsMouseButtonUp(int32_t button);

    static int32_t MapIdToButtonId(int32_t id); // of the platform's buttons
    int32_t GetJoyButtonJustDown() const;       // 0 for none
    void UpdateJoyButtonState(int32_t pad);
    static void UpdateJoyInConfigMenus_ButtonDown(int32_t button, int32_t pad);
    static void UpdateJoyInConfigMenus_ButtonUp(int32_t button, int32_t pad);

    // Null when there is no text. The next call may overwrite it.
    wchar *GetControllerSettingTextKeyBoard(e_ControllerAction action, eControllerType type) const;
    wchar *GetControllerSettingTextMouse(e_ControllerAction action) const;
    wchar *GetControllerSettingTextJoystick(e_ControllerAction action) const;
    wchar *GetControllerSettingTextWithOrderNumber(e_ControllerAction action, int32_t order) const;
    // "A, B or C", behind what the text holds already.
    void GetWideStringOfCommandKeys(uint16_t action, wchar *text, uint16_t size) const;
    static void SpellButtons(wchar *text); // letters for the pictures of buttons, where none are drawn

    bool LoadSettings(int file); // the block of the old settings file; false when it holds none
    void SaveSettings(int file) const;

    bool m_bFirstCapture = false; // the next snapshot has none before it
    CJoyState m_OldState = {};
    CJoyState m_NewState = {};
    bool m_aJoyButtons[MAX_JOY_BUTTONS] = {}; // by number - 1
    CControllerConfigSetting m_aSettings[MAX_CONTROLLERACTIONS][MAX_CONTROLLERTYPES];
    bool m_aSimCheckers[4][MAX_CONTROLLERTYPES] = {}; // both ends of an axis were held
    bool m_bMouseFires = false;                       // by default
    static int32_t ms_padButtonsInited;

private:
    void AffectDriver(int32_t key, eControllerType type, CControllerState &state);
    void AffectWalker(int32_t key, eControllerType type, CControllerState &state);
};

extern CControllerConfigManager ControlsManager;
