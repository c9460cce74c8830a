#pragma once

#include <cstdint>

const int NUM_CAR_WHEELS = 4;
const int NUM_CAR_DOORS = 6;

enum eWheelStatus : uint8_t { WHEEL_STATUS_OK, WHEEL_STATUS_BURST, WHEEL_STATUS_MISSING };

enum eDoorStatus : uint8_t { DOOR_STATUS_OK, DOOR_STATUS_SMASHED, DOOR_STATUS_SWINGING, DOOR_STATUS_MISSING };

enum eLights : int32_t { LIGHT_FRONT_LEFT, LIGHT_FRONT_RIGHT, LIGHT_REAR_LEFT, LIGHT_REAR_RIGHT };

enum ePanels : int32_t {
    PANEL_FRONT_LEFT,
    PANEL_FRONT_RIGHT,
    PANEL_REAR_LEFT,
    PANEL_REAR_RIGHT,
    PANEL_WINDSCREEN,
    PANEL_BUMPER_FRONT,
    PANEL_BUMPER_REAR,
    NUM_PANELS
};

// Parts that a blow can hit.
enum tComponent : int32_t {
    COMPONENT_BODY,
    COMPONENT_WHEEL_FRONT_LEFT,
    COMPONENT_WHEEL_REAR_LEFT,
    COMPONENT_WHEEL_FRONT_RIGHT,
    COMPONENT_WHEEL_REAR_RIGHT,
    COMPONENT_BONNET,
    COMPONENT_BOOT,
    COMPONENT_DOOR_FRONT_LEFT,
    COMPONENT_DOOR_FRONT_RIGHT,
    COMPONENT_DOOR_REAR_LEFT,
    COMPONENT_DOOR_REAR_RIGHT,
    COMPONENT_WING_FRONT_LEFT, // each of these four carries a light
    COMPONENT_WING_FRONT_RIGHT,
    COMPONENT_WING_REAR_LEFT,
    COMPONENT_WING_REAR_RIGHT,
    COMPONENT_WINDSCREEN,
    COMPONENT_BUMPER_FRONT,
    COMPONENT_BUMPER_REAR
};

enum tComponentGroup : int32_t {
    COMPGROUP_PANEL,
    COMPGROUP_WHEEL,
    COMPGROUP_DOOR,
    COMPGROUP_BONNET,
    COMPGROUP_BOOT,
    COMPGROUP_LIGHT,
    COMPGROUP_DEFAULT,
    NUM_COMPGROUPS
};

const uint8_t ENGINE_STATUS_ON_FIRE = 225;
const uint8_t ENGINE_STATUS_DESTROYED = 250;

// What is broken on a car. Saved games and replays copy it as it lies.
class CDamageManager {
public:
    float m_fWheelDamageEffect = 0.5f;
    uint8_t m_engineStatus = 0; // 0 to ENGINE_STATUS_DESTROYED
    uint8_t m_wheelStatus[NUM_CAR_WHEELS] = {};
    uint8_t m_doorStatus[NUM_CAR_DOORS] = {};
    uint32_t m_lightStatus = 0; // two bits a light
    uint32_t m_panelStatus = 0; // four bits a panel
    uint8_t m_bSmashedDoorsClose = 1;

    void ResetDamageStatus(); // as new
    void FuckCarCompletely(); // after an explosion

    // Whether the blow was hard enough to count; the part may have been at its worst already.
    bool ApplyDamage(tComponent component, float amount, float extra);
    // Which of its group a part is; false for what is none.
    static bool GetComponentGroup(tComponent component, tComponentGroup *group, uint8_t *index);

    // One step worse; false when there is none.
    bool ProgressWheelDamage(uint8_t wheel);
    bool ProgressDoorDamage(uint8_t door);
    bool ProgressPanelDamage(uint8_t panel);
    bool ProgressEngineDamage() { return false; }

    void SetEngineStatus(unsigned int status);
    int GetEngineStatus() const { return m_engineStatus; }
    void SetWheelStatus(int wheel, unsigned int status) { m_wheelStatus[wheel] = static_cast<uint8_t>(status); }
    int GetWheelStatus(int wheel) const { return m_wheelStatus[wheel]; }
    void SetDoorStatus(int door, unsigned int status) { m_doorStatus[door] = static_cast<uint8_t>(status); }
    int GetDoorStatus(int door) const { return m_doorStatus[door]; }
    void SetLightStatus(eLights light, unsigned int status); // 0 whole, 1 broken
    int GetLightStatus(eLights light) const { return m_lightStatus >> 2 * light & 3; }
    void SetPanelStatus(int panel, unsigned int status);
    int GetPanelStatus(int panel) const { return m_panelStatus >> 4 * panel & 15; }
};

static_assert(sizeof(CDamageManager) == 28);
