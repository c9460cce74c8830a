#include "peds/population/PedPlacement.h"

#include "collision/ColPoint.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"

#include <algorithm>

static const float NO_GROUND = -100.0f;

static float FindGround(const CVector &above) {
    CColPoint ground;
    CEntity *entity;
    return CWorld::ProcessVerticalLine(above, above.z - 101.0f, ground, entity, BUILDINGS | DUMMIES) ? ground.point.z
                                                                                                     : NO_GROUND;
}

// Two lines, since one may fall through the gap between two pieces of the map.
bool CPedPlacement::FindZCoorForPed(CVector *pos) {
    const float GAP = 0.1f; // m
    const CVector above = *pos + CVector(0.0f, 0.0f, 1.0f);
    const float ground = std::max(FindGround(above), FindGround(above + CVector(GAP, GAP, 0.0f)));
    if(ground <= NO_GROUND + 1.0f)
        return false;
    pos->z = ground + SOLES;
    return true;
}

bool CPedPlacement::IsFreeOfThings(const CVector &pos) {
    const float BODY = 0.3f, KNEES = 0.5f; // m; below his middle
    const eKinds things = BUILDINGS | OBJECTS;
    return !CWorld::TestSphereAgainstWorld(pos, BODY, nullptr, things) &&
           !CWorld::TestSphereAgainstWorld(pos - CVector(0.0f, 0.0f, KNEES), BODY, nullptr, things);
}

CEntity *CPedPlacement::IsPositionClearOfCars(const CVector *pos) {
    return CWorld::TestSphereAgainstWorld(*pos, 0.25f, nullptr, BUILDINGS | VEHICLES);
}

bool CPedPlacement::IsPositionClearForPed(const CVector &pos, float radius, int maxCount, CEntity **found) {
    int16_t count = 0;
    CWorld::FindObjectsKindaColliding(pos, radius == -1.0f ? 0.75f : radius, false, &count,
                                      static_cast<int16_t>(maxCount == -1 ? 2 : maxCount), found, VEHICLES | PEDS);
    return count == 0;
}
