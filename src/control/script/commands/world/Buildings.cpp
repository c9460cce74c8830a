// Buildings that change for a mission: hidden, or with another model. The game takes it back at its next start.
#include "control/script/Command.h"
#include "core/debug/Debug.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "entities/Building.h"

#include <span>

// What is seen from afar lies on lists of its own.
static CEntity *FindNearest(int model, const CVector &place, float radius, bool furniture) {
    CEntity *nearest = nullptr;
    float best = 2.0f * radius;
    const auto look = [&](CEntity *entity) {
        const float distance = (entity->GetPosition() - place).Magnitude();
        if(entity->m_modelIndex != model || distance >= best)
            return;
        nearest = entity;
        best = distance;
    };
    if(model < 0)
        return nullptr;
    CEntity *found[16];
    int16_t count = 0;
    CWorld::FindObjectsOfTypeInRange(static_cast<unsigned int>(model), place, radius, true, &count, std::size(found),
                                     found, BUILDINGS | (furniture ? OBJECTS | DUMMIES : NOTHING));
    for(CEntity *entity : std::span(found, static_cast<size_t>(count)))
        look(entity);
    for(const int level : { 0, static_cast<int>(CTheZones::GetLevelFromPosition(&place)) }) {
        if(nearest || level < 0 || level >= NUM_LEVELS)
            continue;
        CPtrListWalk walk(CWorld::ms_bigBuildingsList[level]);
        while(CEntity *entity = walk.Next<CEntity>())
            look(entity);
    }
    return nearest;
}

COMMAND(void, SET_VISIBILITY_OF_CLOSEST_OBJECT_OF_TYPE, Place place, float radius, Model model, bool isVisible) {
    CEntity *entity = FindNearest(model, place, radius, true);
    if(!entity)
        return;
    entity->bIsVisible = isVisible;
    CTheScripts::AddToInvisibilitySwapArray(entity, isVisible);
}

COMMAND(void, SWAP_NEAREST_BUILDING_MODEL, Place place, float radius, Model oldModel, Model newModel) {
    CEntity *entity = FindNearest(oldModel, place, radius, false);
    if(!entity || !entity->IsBuilding()) {
        kx7_debug("Failed to find building\n");
        return;
    }
    if(newModel < 0)
        return;
    CBuilding *building = static_cast<CBuilding *>(entity);
    building->ReplaceWithNewModel(newModel);
    CTheScripts::AddToBuildingSwapArray(building, oldModel, newModel);
}
