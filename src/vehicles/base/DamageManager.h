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
};

static_assert(sizeof(CDamageManager) == 28);
