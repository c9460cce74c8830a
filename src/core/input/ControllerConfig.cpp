#include "core/input/ControllerConfig.h"

#include "core/files/FileMgr.h"
#include "core/menu/Frontend.h"
#include "skel/KeyCodes.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>

CControllerConfigManager ControlsManager;
int32_t CControllerConfigManager::ms_padButtonsInited;

// ---------------------------------------------------------------- actions

static const struct {
    const char *name;
    eActionType type;
} actions[] = {
    { "PED_FIREWEAPON", ACTIONTYPE_1RST3RDPERSON },
    { "PED_CYCLE_WEAPON_RIGHT", ACTIONTYPE_3RDPERSON },
    { "PED_CYCLE_WEAPON_LEFT", ACTIONTYPE_3RDPERSON },
    { "GO_FORWARD", ACTIONTYPE_1RST3RDPERSON },
    { "GO_BACK", ACTIONTYPE_1RST3RDPERSON },
    { "GO_LEFT", ACTIONTYPE_COMMON },
    { "GO_RIGHT", ACTIONTYPE_COMMON },
    { "PED_SNIPER_ZOOM_IN", ACTIONTYPE_1RSTPERSON },
    { "PED_SNIPER_ZOOM_OUT", ACTIONTYPE_1RSTPERSON },
    { "VEHICLE_ENTER_EXIT", ACTIONTYPE_VEHICLE_3RDPERSON },
    { "CAMERA_CHANGE_VIEW_ALL_SITUATIONS", ACTIONTYPE_COMMON },
    { "PED_JUMPING", ACTIONTYPE_3RDPERSON },
    { "PED_SPRINT", ACTIONTYPE_3RDPERSON },
    { "PED_LOOKBEHIND", ACTIONTYPE_3RDPERSON },
    { "PED_DUCK", ACTIONTYPE_3RDPERSON },
    { "PED_ANSWER_PHONE", ACTIONTYPE_3RDPERSON },
    { "VEHICLE_FIREWEAPON", ACTIONTYPE_VEHICLE },
    { "VEHICLE_ACCELERATE", ACTIONTYPE_VEHICLE },
    { "VEHICLE_BRAKE", ACTIONTYPE_VEHICLE },
    { "VEHICLE_CHANGE_RADIO_STATION", ACTIONTYPE_VEHICLE },
    { "VEHICLE_HORN", ACTIONTYPE_VEHICLE },
    { "TOGGLE_SUBMISSIONS", ACTIONTYPE_VEHICLE },
    { "VEHICLE_HANDBRAKE", ACTIONTYPE_VEHICLE },
    { "PED_1RST_PERSON_LOOK_LEFT", ACTIONTYPE_1RST3RDPERSON },
    { "PED_1RST_PERSON_LOOK_RIGHT", ACTIONTYPE_1RST3RDPERSON },
    { "VEHICLE_LOOKLEFT", ACTIONTYPE_VEHICLE },
    { "VEHICLE_LOOKRIGHT", ACTIONTYPE_VEHICLE },
    { "VEHICLE_LOOKBEHIND", ACTIONTYPE_VEHICLE },
    { "VEHICLE_TURRETLEFT", ACTIONTYPE_VEHICLE },
    { "VEHICLE_TURRETRIGHT", ACTIONTYPE_VEHICLE },
    { "VEHICLE_TURRETUP", ACTIONTYPE_VEHICLE },
    { "VEHICLE_TURRETDOWN", ACTIONTYPE_VEHICLE },
    { "PED_CYCLE_TARGET_LEFT", ACTIONTYPE_3RDPERSON },
    { "PED_CYCLE_TARGET_RIGHT", ACTIONTYPE_3RDPERSON },
    { "PED_CENTER_CAMERA_BEHIND_PLAYER", ACTIONTYPE_3RDPERSON },
    { "PED_LOCK_TARGET", ACTIONTYPE_1RST3RDPERSON },
    { "NETWORK_TALK", ACTIONTYPE_COMMON },
    { "PED_1RST_PERSON_LOOK_UP", ACTIONTYPE_1RST3RDPERSON },
    { "PED_1RST_PERSON_LOOK_DOWN", ACTIONTYPE_1RST3RDPERSON },
    { "", ACTIONTYPE_NONE },
    { "TOGGLE_DPAD", ACTIONTYPE_COMMON },
    { "SWITCH_DEBUG_CAM_ON", ACTIONTYPE_COMMON },
    { "TAKE_SCREEN_SHOT", ACTIONTYPE_COMMON },
    { "SHOW_MOUSE_POINTER_TOGGLE", ACTIONTYPE_COMMON },
    { "", ACTIONTYPE_NONE },
};
static_assert(std::size(actions) == MAX_CONTROLLERACTIONS);

static bool IsAction(int action) { return action >= 0 && action < MAX_CONTROLLERACTIONS; }

const char *CControllerConfigManager::GetActionName(int action) { return IsAction(action) ? actions[action].name : ""; }

eActionType CControllerConfigManager::GetActionType(int action) {
    return IsAction(action) ? actions[action].type : ACTIONTYPE_NONE;
}

bool CControllerConfigManager::GetIsActionAButtonCombo(e_ControllerAction action) {
    return GetButtonComboText(action) != nullptr;
}

const char *CControllerConfigManager::GetButtonComboText(e_ControllerAction action) {
    switch(action) {
    case VEHICLE_LOOKBEHIND: return "FEC_LBC";
    case PED_CYCLE_TARGET_LEFT: return "FEC_PTL";
    case PED_CYCLE_TARGET_RIGHT: return "FEC_PTR";
    default: return nullptr;
    }
}

// ---------------------------------------------------------------- settings

CControllerConfigManager::CControllerConfigManager() {
    MakeControllerActionsBlank();
    InitDefaultControlConfiguration();
}

static int32_t EmptyKey(int type) { return type == KEYBOARD || type == OPTIONAL_EXTRA ? rsNULL : 0; }

bool CControllerConfigManager::GetIsKeyBlank(int32_t key, eControllerType type) { return key == EmptyKey(type); }

void CControllerConfigManager::MakeControllerActionsBlank() {
    ms_padButtonsInited = 0;
    for(CControllerConfigSetting(&settings)[MAX_CONTROLLERTYPES] : m_aSettings)
        for(int type = 0; type < MAX_CONTROLLERTYPES; type++)
            settings[type] = { EmptyKey(type), 0 };
}

int32_t CControllerConfigManager::GetNumOfSettingsForAction(e_ControllerAction action) const {
    int32_t count = 0;
    for(int type = 0; type < MAX_CONTROLLERTYPES; type++)
        count += m_aSettings[action][type].key != EmptyKey(type);
    return count;
}

void CControllerConfigManager::SetControllerKeyAssociatedWithAction(e_ControllerAction action, int32_t key,
                                                                    eControllerType type) {
    ResetSettingOrder(action);
    m_aSettings[action][type] = { key, GetNumOfSettingsForAction(action) + 1 };
}

void CControllerConfigManager::SetMouseButtonAssociatedWithAction(e_ControllerAction action, int32_t button) {
    m_aSettings[action][MOUSE] = { button, GetNumOfSettingsForAction(action) + 1 };
}

void CControllerConfigManager::ClearSettingsAssociatedWithAction(e_ControllerAction action, eControllerType type) {
    m_aSettings[action][type] = { EmptyKey(type), 0 };
    ResetSettingOrder(action);
}

void CControllerConfigManager::ResetSettingOrder(e_ControllerAction action) {
    CControllerConfigSetting(&settings)[MAX_CONTROLLERTYPES] = m_aSettings[action];
    for(int32_t order = 1; order <= MAX_CONTROLLERTYPES; order++) {
        CControllerConfigSetting *next = nullptr;
        for(CControllerConfigSetting &setting : settings)
            if(setting.order >= order && (!next || setting.order < next->order))
                next = &setting;
        if(next)
            next->order = order;
    }
}

bool CControllerConfigManager::IsAnyVehicleActionAssignedToMouseKey(int32_t button) const {
    static const e_ControllerAction vehicleActions[] = {
        VEHICLE_FIREWEAPON,
        VEHICLE_LOOKBEHIND,
        VEHICLE_LOOKLEFT,
        VEHICLE_LOOKRIGHT,
        VEHICLE_HORN,
        VEHICLE_HANDBRAKE,
        VEHICLE_ACCELERATE,
        VEHICLE_BRAKE,
        VEHICLE_CHANGE_RADIO_STATION,
        TOGGLE_SUBMISSIONS,
        VEHICLE_TURRETLEFT,
        VEHICLE_TURRETRIGHT,
        VEHICLE_TURRETUP,
        VEHICLE_TURRETDOWN,
        VEHICLE_ENTER_EXIT,
        GO_LEFT,
        GO_RIGHT,
        CAMERA_CHANGE_VIEW_ALL_SITUATIONS,
        NETWORK_TALK,
        SWITCH_DEBUG_CAM_ON,
        TOGGLE_DPAD,
        TAKE_SCREEN_SHOT,
        SHOW_MOUSE_POINTER_TOGGLE,
    };
    return button != MOUSE_NONE &&
           std::any_of(std::begin(vehicleActions), std::end(vehicleActions),
                       [=, this](e_ControllerAction action) { return m_aSettings[action][MOUSE].key == button; });
}

// ---------------------------------------------------------------- defaults

struct DefaultBinding {
    e_ControllerAction action;
    int32_t key;
    eControllerType type = KEYBOARD;
};

// In this order: texts name the first key first.
void CControllerConfigManager::InitDefaultControlConfiguration() {
    static const DefaultBinding bindings[] = {
        { VEHICLE_LOOKLEFT, rsPADEND },
        { VEHICLE_LOOKLEFT, 'Q', OPTIONAL_EXTRA },
        { VEHICLE_LOOKRIGHT, rsPADDOWN },
        { VEHICLE_LOOKRIGHT, 'E', OPTIONAL_EXTRA },
        { VEHICLE_HORN, rsLSHIFT, OPTIONAL_EXTRA },
        { VEHICLE_HORN, rsRSHIFT },
        { VEHICLE_HANDBRAKE, rsRCTRL },
        { VEHICLE_HANDBRAKE, ' ', OPTIONAL_EXTRA },
        { VEHICLE_ENTER_EXIT, rsENTER },
        { VEHICLE_ENTER_EXIT, 'F', OPTIONAL_EXTRA },
        { VEHICLE_ACCELERATE, rsUP },
        { VEHICLE_ACCELERATE, 'W', OPTIONAL_EXTRA },
        { VEHICLE_CHANGE_RADIO_STATION, rsINS },
        { VEHICLE_CHANGE_RADIO_STATION, 'R', OPTIONAL_EXTRA },
        { VEHICLE_BRAKE, rsDOWN },
        { VEHICLE_BRAKE, 'S', OPTIONAL_EXTRA },
        { TOGGLE_SUBMISSIONS, rsPLUS },
        { TOGGLE_SUBMISSIONS, rsCAPSLK, OPTIONAL_EXTRA },
        { GO_LEFT, rsLEFT },
        { GO_LEFT, 'A', OPTIONAL_EXTRA },
        { GO_RIGHT, rsRIGHT },
        { GO_RIGHT, 'D', OPTIONAL_EXTRA },
        { GO_FORWARD, rsUP },
        { GO_FORWARD, 'W', OPTIONAL_EXTRA },
        { GO_BACK, rsDOWN },
        { GO_BACK, 'S', OPTIONAL_EXTRA },
        { NETWORK_TALK, 'T' },
        { PED_LOOKBEHIND, rsPADEND },
        { PED_LOOKBEHIND, rsCAPSLK, OPTIONAL_EXTRA },
        { PED_DUCK, 'C' },
        { PED_FIREWEAPON, rsPADINS },
        { PED_FIREWEAPON, rsLCTRL, OPTIONAL_EXTRA },
        { VEHICLE_FIREWEAPON, rsPADINS },
        { VEHICLE_FIREWEAPON, rsLCTRL, OPTIONAL_EXTRA },
        { PED_CYCLE_WEAPON_LEFT, rsPADDEL },
        { PED_CYCLE_WEAPON_RIGHT, rsPADENTER, OPTIONAL_EXTRA },
        { PED_LOCK_TARGET, rsDEL },
        { PED_JUMPING, rsRCTRL },
        { PED_JUMPING, ' ', OPTIONAL_EXTRA },
        { PED_ANSWER_PHONE, rsTAB },
        { PED_SPRINT, rsLSHIFT, OPTIONAL_EXTRA },
        { PED_SPRINT, rsRSHIFT },
        { PED_CYCLE_TARGET_LEFT, '[' },
        { PED_CYCLE_TARGET_RIGHT, ']', OPTIONAL_EXTRA },
        { PED_CENTER_CAMERA_BEHIND_PLAYER, '#' },
        { PED_SNIPER_ZOOM_IN, rsPGUP },
        { PED_SNIPER_ZOOM_IN, 'Z', OPTIONAL_EXTRA },
        { PED_SNIPER_ZOOM_OUT, rsPGDN },
        { PED_SNIPER_ZOOM_OUT, 'X', OPTIONAL_EXTRA },
        { PED_1RST_PERSON_LOOK_LEFT, rsPADLEFT },
        { PED_1RST_PERSON_LOOK_RIGHT, rsPADRIGHT },
        { PED_1RST_PERSON_LOOK_UP, rsPADUP },
        { PED_1RST_PERSON_LOOK_DOWN, rsPAD5 },
        { VEHICLE_TURRETLEFT, rsPADLEFT },
        { VEHICLE_TURRETRIGHT, rsPAD5 },
        { VEHICLE_TURRETUP, rsPADPGUP },
        { VEHICLE_TURRETDOWN, rsPADRIGHT },
        { CAMERA_CHANGE_VIEW_ALL_SITUATIONS, rsHOME },
        { CAMERA_CHANGE_VIEW_ALL_SITUATIONS, 'V', OPTIONAL_EXTRA },
    };
    for(const DefaultBinding &binding : bindings)
        SetControllerKeyAssociatedWithAction(binding.action, binding.key, binding.type);
}

void CControllerConfigManager::InitDefaultControlConfigMouse(const CMouseControllerState &available) {
    if(available.LMB) {
        m_bMouseFires = true;
        SetMouseButtonAssociatedWithAction(PED_FIREWEAPON, MOUSE_LEFT);
        SetMouseButtonAssociatedWithAction(VEHICLE_FIREWEAPON, MOUSE_LEFT);
    }
    if(available.RMB) {
        SetMouseButtonAssociatedWithAction(PED_LOCK_TARGET, MOUSE_RIGHT);
        SetMouseButtonAssociatedWithAction(VEHICLE_HANDBRAKE, MOUSE_RIGHT);
    }
    if(available.MMB) {
        SetMouseButtonAssociatedWithAction(VEHICLE_LOOKBEHIND, MOUSE_MIDDLE);
        SetMouseButtonAssociatedWithAction(PED_LOOKBEHIND, MOUSE_MIDDLE);
    }
    if(available.WHEELUP || available.WHEELDN) {
        SetMouseButtonAssociatedWithAction(PED_CYCLE_WEAPON_LEFT, MOUSE_WHEELUP);
        SetMouseButtonAssociatedWithAction(PED_CYCLE_WEAPON_RIGHT, MOUSE_WHEELDN);
        SetMouseButtonAssociatedWithAction(VEHICLE_CHANGE_RADIO_STATION, MOUSE_WHEELUP);
        SetMouseButtonAssociatedWithAction(PED_SNIPER_ZOOM_IN, MOUSE_WHEELUP);
        SetMouseButtonAssociatedWithAction(PED_SNIPER_ZOOM_OUT, MOUSE_WHEELDN);
    }
}

static const DefaultBinding joyPadBindings[] = {
    { GO_LEFT, 16 },
    { GO_BACK, 15 },
    { GO_RIGHT, 14 },
    { GO_FORWARD, 13 },
    { PED_LOOKBEHIND, 11 },
    { TOGGLE_SUBMISSIONS, 11 },
    { VEHICLE_HORN, 10 },
    { PED_DUCK, 10 },
    { CAMERA_CHANGE_VIEW_ALL_SITUATIONS, 9 },
    { VEHICLE_HANDBRAKE, 8 },
    { PED_LOCK_TARGET, 8 },
    { PED_ANSWER_PHONE, 7 },
    { VEHICLE_CHANGE_RADIO_STATION, 7 },
    { PED_CYCLE_WEAPON_RIGHT, 6 },
    { VEHICLE_LOOKRIGHT, 6 },
    { PED_CYCLE_WEAPON_LEFT, 5 },
    { VEHICLE_LOOKLEFT, 5 },
    { VEHICLE_ENTER_EXIT, 4 },
    { VEHICLE_BRAKE, 3 },
    { PED_JUMPING, 3 },
    { PED_SNIPER_ZOOM_IN, 3 },
    { VEHICLE_ACCELERATE, 2 },
    { PED_SPRINT, 2 },
    { PED_SNIPER_ZOOM_OUT, 2 },
    { PED_FIREWEAPON, 1 },
    { VEHICLE_FIREWEAPON, 1 },
};

int32_t CControllerConfigManager::GetDefaultJoyButton(e_ControllerAction action) {
    const auto found = std::ranges::find(joyPadBindings, action, &DefaultBinding::action);
    return found != std::end(joyPadBindings) ? found->key : 0;
}

void CControllerConfigManager::InitDefaultControlConfigJoyPad(uint32_t numButtons) {
    m_bFirstCapture = true;
    const int32_t count = static_cast<int32_t>(std::min<uint32_t>(numButtons, NUM_JOY_BUTTONS));
    for(const DefaultBinding &binding : joyPadBindings)
        if(binding.key <= count && binding.key > ms_padButtonsInited)
            SetControllerKeyAssociatedWithAction(binding.action, binding.key, JOYSTICK);
    ms_padButtonsInited = std::max(ms_padButtonsInited, count);
}

// ---------------------------------------------------------------- one key, one action

void CControllerConfigManager::DeleteMatchingActionInitiators(e_ControllerAction action, int32_t key,
                                                              eControllerType type) {
    if(GetIsKeyBlank(key, type))
        return;
    // Which kinds of actions count at the same time as one of each kind: bits of eActionType.
    const auto bit = [](eActionType t) { return 1u << t; };
    const uint32_t common = bit(ACTIONTYPE_COMMON), first = bit(ACTIONTYPE_1RSTPERSON),
                   third = bit(ACTIONTYPE_3RDPERSON), both = bit(ACTIONTYPE_1RST3RDPERSON),
                   vehicle = bit(ACTIONTYPE_VEHICLE);
    const uint32_t all = common | first | third | both | vehicle;
    uint32_t conflicts = 0;
    switch(GetActionType(action)) {
    case ACTIONTYPE_1RSTPERSON: conflicts = common | first | both; break;
    case ACTIONTYPE_3RDPERSON: conflicts = common | both | third; break;
    case ACTIONTYPE_VEHICLE: conflicts = common | vehicle; break;
    case ACTIONTYPE_VEHICLE_3RDPERSON: conflicts = common | both | third | vehicle; break;
    case ACTIONTYPE_COMMON: conflicts = all; break;
    case ACTIONTYPE_1RST3RDPERSON: conflicts = common | first | both | third; break;
    case ACTIONTYPE_NONE: return;
    }
    conflicts |= bit(ACTIONTYPE_VEHICLE_3RDPERSON);

    // These do nothing in the standard control method, so there a key may serve them too.
    static const e_ControllerAction classicActions[] = {
        PED_CYCLE_TARGET_LEFT,     PED_CYCLE_TARGET_RIGHT,     PED_CENTER_CAMERA_BEHIND_PLAYER,
        PED_1RST_PERSON_LOOK_LEFT, PED_1RST_PERSON_LOOK_RIGHT, PED_1RST_PERSON_LOOK_DOWN,
        PED_1RST_PERSON_LOOK_UP,
    };
    const bool isClassic = FrontEndMenuManager.m_ControlMethod == CONTROL_CLASSIC;
    for(int i = 0; i < MAX_CONTROLLERACTIONS; i++) {
        const e_ControllerAction other = static_cast<e_ControllerAction>(i);
        const bool isIdle = !isClassic && std::find(std::begin(classicActions), std::end(classicActions), other) !=
                                              std::end(classicActions);
        if(m_aSettings[other][type].key == key && conflicts & bit(GetActionType(other)) && !isIdle)
            ClearSettingsAssociatedWithAction(other, type);
    }
}

// ---------------------------------------------------------------- the old settings file

// i32 version, then for each type, each action: { i32 key, i32 order }. In version 3 firing from vehicles had no row.
static const int32_t FIRST_READABLE_VERSION = 3, CURRENT_VERSION = 4;

bool CControllerConfigManager::LoadSettings(int file) {
    static const char notValid[] = "THIS FILE IS NOT VALID YET";
    char start[29] = {};
    CFileMgr::Read(file, start, sizeof(start));
    if(strncmp(start, notValid, strlen(notValid)) == 0)
        return false;
    CFileMgr::Seek(file, 0, SEEK_SET);
    int32_t version = 0;
    CFileMgr::Read(file, &version, sizeof(version));
    if(version < FIRST_READABLE_VERSION)
        return false;
    MakeControllerActionsBlank();
    const bool hasVehicleFire = version > FIRST_READABLE_VERSION;
    if(!hasVehicleFire) {
        SetControllerKeyAssociatedWithAction(VEHICLE_FIREWEAPON, rsPADINS, KEYBOARD);
        SetControllerKeyAssociatedWithAction(VEHICLE_FIREWEAPON, rsLCTRL, OPTIONAL_EXTRA);
        if(m_bMouseFires)
            SetMouseButtonAssociatedWithAction(VEHICLE_FIREWEAPON, MOUSE_LEFT);
    }
    for(int type = 0; type < MAX_CONTROLLERTYPES; type++)
        for(int action = 0; action < MAX_CONTROLLERACTIONS; action++) {
            if(action == VEHICLE_FIREWEAPON && !hasVehicleFire)
                continue;
            CControllerConfigSetting setting;
            if(CFileMgr::Read(file, &setting, sizeof(setting)) != sizeof(setting))
                return true;
            m_aSettings[action][type] = setting;
        }
    return true;
}

void CControllerConfigManager::SaveSettings(int file) const {
    if(!file)
        return;
    CFileMgr::Write(file, &CURRENT_VERSION, sizeof(CURRENT_VERSION));
    for(int type = 0; type < MAX_CONTROLLERTYPES; type++)
        for(const CControllerConfigSetting(&settings)[MAX_CONTROLLERTYPES] : m_aSettings)
            CFileMgr::Write(file, &settings[type], sizeof(settings[type]));
}
