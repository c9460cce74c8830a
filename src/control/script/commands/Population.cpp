// Who is in the streets: by zone, gangs, and areas that are emptied for a mission.
#include "control/script/Command.h"
#include "core/debug/Debug.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "peds/kinds/Gangs.h"

#include <algorithm>
#include <array>

COMMAND(void, SET_GANG_PED_MODELS, Index<NUM_GANGS> gang, ModelId model1, ModelId model2) {
    CGangs::SetGangPedModels(static_cast<int16_t>(gang), model1, model2);
}
COMMAND(void, SET_GANG_CAR_MODEL, Index<NUM_GANGS> gang, ModelId model) {
    CGangs::SetGangVehicleModel(static_cast<int16_t>(gang), model);
}
COMMAND(void, SET_GANG_WEAPONS, Index<NUM_GANGS> gang, int weapon1, int weapon2) {
    CGangs::SetGangWeapons(static_cast<int16_t>(gang), weapon1, weapon2);
}

COMMAND(bool, IS_AREA_OCCUPIED, Box area, bool buildings, bool vehicles, bool peds, bool objects, bool dummies) {
    int16_t count = 0;
    CWorld::FindObjectsIntersectingCube(area.low, area.high, &count, 2, nullptr, buildings, vehicles, peds, objects,
                                        dummies);
    return count > 0;
}
COMMAND(bool, IS_AREA_OCCUPIED_BY_MISSION_ENTITY, CVector centre, CVector halfSize) {
    int16_t count = 0;
    CWorld::FindMissionEntitiesIntersectingCube(centre - halfSize, centre + halfSize, &count, 2, nullptr, true, true,
                                                true);
    return count > 0;
}

COMMAND(void, CLEAR_AREA_OF_EXCITING_STUFF, Place centre, float radius, bool removeProjectiles) {
    CWorld::ClearExcitingStuffFromArea(centre, radius, removeProjectiles);
}
COMMAND(void, CLEAR_AREA_OF_CARS, Box area) {
    CWorld::ClearCarsFromArea(area.low.x, area.low.y, area.low.z, area.high.x, area.high.y, area.high.z);
}
COMMAND(void, CLEAR_AREA_OF_CHARS, Box area) {
    CWorld::ClearPedsFromArea(area.low.x, area.low.y, area.low.z, area.high.x, area.high.y, area.high.z);
}

COMMAND(void, SWITCH_WORLD_PROCESSING, bool on) { CWorld::bProcessCutsceneOnly = !on; }

// ---------------------------------------------------------------- zones

// By day or by night: the density, the shares of the nine gangs, the share of the police.
template <class Change>
static void ChangeZones(const CTextKey &label, Change change) {
    int16_t zone = CTheZones::FindZoneByLabelAndReturnIndex(label, ZONE_INFO);
    if(zone < 0)
        kx7_debug("[DBG]: Couldn't find zone - %s\n", label.text);
    for(; zone >= 0; zone = CTheZones::FindNextZoneByLabelAndReturnIndex(label, ZONE_INFO))
        change(static_cast<uint16_t>(zone));
}

COMMAND(void, SET_ZONE_CAR_INFO, CTextKey label, int day, int density, int gang1, int gang2, int gang3, int gang4,
        int gang5, int gang6, int gang7, int gang8, int gang9, int cops) {
    int16_t gangs[NUM_GANGS];
    std::ranges::copy(std::array{ gang1, gang2, gang3, gang4, gang5, gang6, gang7, gang8, gang9 }, gangs);
    for(int gang = 0; gang < NUM_GANGS; gang++)
        if(gangs[gang] != 0 && CGangs::Gang[gang].m_nVehicleModel == -1)
            kx7_debug("[DBG]: SET_ZONE_CAR_INFO - Gang %d car ratio should be 0 in %s zone\n", gang + 1, label.text);
    ChangeZones(label, [&](uint16_t zone) {
        CTheZones::SetZoneCarInfo(zone, day != 0, static_cast<int16_t>(density), static_cast<int16_t>(cops), gangs);
    });
}

COMMAND(void, SET_ZONE_PED_INFO, CTextKey label, int day, int density, int gang1, int gang2, int gang3, int gang4,
        int gang5, int gang6, int gang7, int gang8, int gang9, int cops) {
    const auto share = [](int value) { return static_cast<int16_t>(value); };
    ChangeZones(label, [&](uint16_t zone) {
        CTheZones::SetZonePedInfo(zone, day != 0, share(density), share(gang1), share(gang2), share(gang3),
                                  share(gang4), share(gang5), share(gang6), share(gang7), share(gang8), share(gang9),
                                  share(cops));
    });
}
