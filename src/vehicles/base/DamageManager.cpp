#include "vehicles/base/DamageManager.h"

#include <algorithm>
#include <array>

// How much of a blow each group of parts feels.
static const float G_aComponentDamage[] = { 2.5f, 1.25f, 3.2f, 1.4f, 2.5f, 2.8f, 0.5f };
static_assert(std::size(G_aComponentDamage) == NUM_COMPGROUPS);

static const float DAMAGE_THRESHOLD = 150.0f; // below it a part holds
static const int WORST_WHEEL = WHEEL_STATUS_MISSING;
static const int WORST_DOOR = DOOR_STATUS_MISSING;
static const int WORST_PANEL = 3;

static void SetBits(uint32_t &word, int place, int numBits, unsigned int value) {
    const uint32_t mask = (1u << numBits) - 1;
    word = (word & ~(mask << place)) | (value & mask) << place;
}

void CDamageManager::SetLightStatus(eLights light, unsigned int status) {
    SetBits(m_lightStatus, 2 * light, 2, status);
}

void CDamageManager::SetPanelStatus(int panel, unsigned int status) { SetBits(m_panelStatus, 4 * panel, 4, status); }

void CDamageManager::SetEngineStatus(unsigned int status) {
    m_engineStatus = static_cast<uint8_t>(std::min<unsigned int>(status, ENGINE_STATUS_DESTROYED));
}

void CDamageManager::ResetDamageStatus() {
    const uint8_t doorsClose = m_bSmashedDoorsClose;
    *this = CDamageManager();
    m_bSmashedDoorsClose = doorsClose;
}

void CDamageManager::FuckCarCompletely() {
    SetWheelStatus(0, WHEEL_STATUS_MISSING);
    std::fill(std::begin(m_doorStatus), std::end(m_doorStatus), DOOR_STATUS_MISSING);
    SetPanelStatus(PANEL_BUMPER_FRONT, WORST_PANEL);
    SetPanelStatus(PANEL_BUMPER_REAR, WORST_PANEL);
    SetEngineStatus(ENGINE_STATUS_DESTROYED);
}

static bool Worsen(uint8_t &status, int worst) {
    if(status >= worst)
        return false;
    status++;
    return true;
}

bool CDamageManager::ProgressWheelDamage(uint8_t wheel) { return Worsen(m_wheelStatus[wheel], WORST_WHEEL); }

bool CDamageManager::ProgressDoorDamage(uint8_t door) { return Worsen(m_doorStatus[door], WORST_DOOR); }

bool CDamageManager::ProgressPanelDamage(uint8_t panel) {
    uint8_t status = static_cast<uint8_t>(GetPanelStatus(panel));
    if(!Worsen(status, WORST_PANEL))
        return false;
    SetPanelStatus(panel, status);
    return true;
}

bool CDamageManager::GetComponentGroup(tComponent component, tComponentGroup *group, uint8_t *index) {
    if(component < COMPONENT_BODY) {
        *index = 254;
        return false;
    }
    int first = COMPONENT_WING_FRONT_LEFT; // also of the panels behind those with a light
    *group = COMPGROUP_PANEL;
    if(component == COMPONENT_BODY) {
        *group = COMPGROUP_DEFAULT;
        first = COMPONENT_BODY;
    } else if(component <= COMPONENT_WHEEL_REAR_RIGHT) {
        *group = COMPGROUP_WHEEL;
        first = COMPONENT_WHEEL_FRONT_LEFT;
    } else if(component <= COMPONENT_DOOR_REAR_RIGHT) {
        *group = component == COMPONENT_BONNET ? COMPGROUP_BONNET
                 : component == COMPONENT_BOOT ? COMPGROUP_BOOT
                                               : COMPGROUP_DOOR;
        first = COMPONENT_BONNET;
    } else if(component <= COMPONENT_WINDSCREEN)
        *group = COMPGROUP_LIGHT;
    *index = static_cast<uint8_t>(component - first);
    return true;
}

bool CDamageManager::ApplyDamage(tComponent component, float amount, float) {
    tComponentGroup group;
    uint8_t index;
    if(!GetComponentGroup(component, &group, &index))
        return false;
    const float WINDSCREEN_SHARE = 0.6f; // glass gives a little
    const float damage =
        amount * G_aComponentDamage[group] * (component == COMPONENT_WINDSCREEN ? WINDSCREEN_SHARE : 1.0f);
    if(damage <= DAMAGE_THRESHOLD)
        return false;
    switch(group) {
    case COMPGROUP_WHEEL: ProgressWheelDamage(index); break;
    case COMPGROUP_DOOR:
    case COMPGROUP_BONNET:
    case COMPGROUP_BOOT: ProgressDoorDamage(index); break;
    case COMPGROUP_LIGHT: SetLightStatus(static_cast<eLights>(index), 1); [[fallthrough]];
    case COMPGROUP_PANEL:
        if(index < NUM_PANELS)
            ProgressPanelDamage(index);
        break;
    case COMPGROUP_DEFAULT:
    case NUM_COMPGROUPS: break;
    }
    return true;
}
