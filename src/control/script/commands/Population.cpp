// Who is in the streets: gangs, and areas that are emptied for a mission.
#include "control/script/Command.h"
#include "core/world/World.h"
#include "peds/kinds/Gangs.h"

// By id only: -1 is none here, and not the name of an object.
struct GangModel {
    static constexpr std::string_view KINDS = "m";
    explicit GangModel(CRunningScript &script) : id(script.CollectParameter().i) {}

    int32_t id;
};

COMMAND(void, SET_GANG_PED_MODELS, Index<NUM_GANGS> gang, GangModel model1, GangModel model2) {
    CGangs::SetGangPedModels(static_cast<int16_t>(gang), model1.id, model2.id);
}
COMMAND(void, SET_GANG_CAR_MODEL, Index<NUM_GANGS> gang, GangModel model) {
    CGangs::SetGangVehicleModel(static_cast<int16_t>(gang), model.id);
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
