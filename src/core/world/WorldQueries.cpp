#include "core/world/World.h"

#include "collision/Collision.h"
#include "core/math/Numbers.h"
#include "core/world/SectorVisit.h"
#include "entities/Entity.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "renderer/water/WaterLevel.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cstdlib>

using namespace world;

CColPoint gaTempSphereColPoints[MAX_COL_POINTS];

namespace {

// --------------------------------------------------------------------------------------------------------- collections

struct Found {
    int16_t *count;
    int16_t max;
    CEntity **entities;

    void Store(CEntity *entity) {
        if(*count >= max)
            return;
        if(entities)
            entities[*count] = entity;
        ++*count;
    }
};

// Stores everything in the sectors from `min` to `max` for which matches(entity) holds.
template <class Matches>
void Collect(const CVector2D &min, const CVector2D &max, Found found, eKinds kinds, Matches matches) {
    *found.count = 0;
    CWorld::AdvanceCurrentScanCode();
    VisitSectors(min, max, kinds, [&](CEntity *entity, eKinds) {
        Mark(entity);
        if(matches(entity))
            found.Store(entity);
        return false;
    });
}

float DistanceSqr(const CEntity *entity, const CVector &centre, bool ignoreZ) {
    const CVector distance = entity->GetPosition() - centre;
    return ignoreZ ? distance.MagnitudeSqr2D() : distance.MagnitudeSqr();
}

bool TouchesCube(const CEntity *entity, const CVector &min, const CVector &max) {
    const CVector &position = entity->GetPosition();
    const float radius = entity->GetBoundRadius();
    return min.x <= position.x + radius && max.x >= position.x - radius && min.y <= position.y + radius &&
           max.y >= position.y - radius && min.z <= position.z + radius && max.z >= position.z - radius;
}

bool IsOfMission(const CEntity *entity) {
    if(const CVehicle *vehicle = As<CVehicle>(entity))
        return vehicle->m_createdBy == VEHICLE_CREATED_BY_MISSION;
    if(const CPed *ped = As<CPed>(entity))
        return ped->m_nCreatedBy == PED_CREATED_BY_MISSION;
    return entity->IsObject() && static_cast<const CObject *>(entity)->creatorKind == OBJECT_CREATED_BY_MISSION;
}

} // namespace

static CVector2D Corner(const CVector &centre, float distance) {
    return CVector2D(centre.x + distance, centre.y + distance);
}

void CWorld::FindObjectsInRange(const CVector &centre, float radius, bool ignoreZ, int16_t *count, int16_t max,
                                CEntity **entities, eKinds kinds) {
    Collect(Corner(centre, -radius), Corner(centre, radius), { count, max, entities }, kinds,
            [&](const CEntity *entity) { return DistanceSqr(entity, centre, ignoreZ) < radius * radius; });
}

void CWorld::FindObjectsOfTypeInRange(unsigned int model, const CVector &centre, float radius, bool ignoreZ,
                                      int16_t *count, int16_t max, CEntity **entities, eKinds kinds) {
    Collect(Corner(centre, -radius), Corner(centre, radius), { count, max, entities }, kinds,
            [&](const CEntity *entity) {
                return entity->m_modelIndex == static_cast<int>(model) &&
                       DistanceSqr(entity, centre, ignoreZ) < radius * radius;
            });
}

void CWorld::FindObjectsKindaColliding(const CVector &centre, float radius, bool ignoreZ, int16_t *count, int16_t max,
                                       CEntity **entities, eKinds kinds) {
    Collect(Corner(centre, -radius), Corner(centre, radius), { count, max, entities }, kinds,
            [&](const CEntity *entity) {
                const float reach = radius + entity->GetBoundRadius();
                return DistanceSqr(entity, centre, ignoreZ) < reach * reach;
            });
}

void CWorld::FindObjectsIntersectingCube(const CVector &min, const CVector &max, int16_t *count, int16_t maxCount,
                                         CEntity **entities, eKinds kinds) {
    Collect(min, max, { count, maxCount, entities }, kinds,
            [&](const CEntity *entity) { return TouchesCube(entity, min, max); });
}

void CWorld::FindObjectsIntersectingAngledCollisionBox(const CColBox &box, const CMatrix &matrix,
                                                       const CVector &position, float minX, float minY, float maxX,
                                                       float maxY, int16_t *count, int16_t max, CEntity **entities,
                                                       eKinds kinds) {
    Collect(CVector2D(minX, minY), CVector2D(maxX, maxY), { count, max, entities }, kinds, [&](const CEntity *entity) {
        const CSphere sphere = { Multiply3x3(entity->GetPosition() - position, matrix), entity->GetBoundRadius() };
        return CCollision::TestSphereBox(sphere, box);
    });
}

void CWorld::FindMissionEntitiesIntersectingCube(const CVector &min, const CVector &max, int16_t *count,
                                                 int16_t maxCount, CEntity **entities, bool vehicles, bool peds,
                                                 bool objects) {
    const eKinds kinds = ToKinds(false, vehicles, peds, objects, false);
    Collect(min, max, { count, maxCount, entities }, kinds,
            [&](const CEntity *entity) { return IsOfMission(entity) && TouchesCube(entity, min, max); });
}

CEntity *CWorld::TestSphereAgainstWorld(const CVector &centre, float radius, const CEntity *ignore, eKinds kinds,
                                        bool asCamera) {
    AdvanceCurrentScanCode();

    CColSphere sphere;
    sphere.Set(radius, ZERO_VECTOR, 0, 0);
    CColModel ball;
    ball.ownsCollisionVolumes = false;
    ball.boundingSphere = sphere;
    ball.boundingBox = { CVector(-radius, -radius, -radius), CVector(radius, radius, radius) };
    ball.spheres = &sphere;
    ball.numSpheres = 1;
    CMatrix matrix;
    matrix.SetTranslate(centre);

    CEntity *result = nullptr;
    const auto touches = [&](CEntity *entity, eKinds kind) {
        Mark(entity);
        if(entity == ignore || !entity->bRespondsToCollision)
            return false;
        if(kind == OBJECTS && asCamera && CameraToIgnoreThisObject(entity))
            return false;
        CColModel *model = entity->GetColModel();
        const float distance = (centre - entity->GetBoundCentre()).Magnitude();
        if(!model || distance >= radius + entity->GetBoundRadius())
            return false;
        // Cars fill the space between their spheres.
        const bool isInsideCar = kind == VEHICLES && static_cast<CVehicle *>(entity)->IsCar() &&
                                 distance < radius + model->boundingBox.max.x;
        if(!CCollision::ProcessColModels(matrix, ball, entity->GetMatrix(), *model, gaTempSphereColPoints, nullptr,
                                         nullptr) &&
           !isInsideCar)
            return false;
        result = entity;
        return true;
    };
    VisitSectors(Corner(centre, -radius), Corner(centre, radius), kinds, touches);
    return result;
}

// ---------------------------------------------------------------- ways on foot

// The ground under a step of the way, which may lie up to a metre below the step before it and half a metre above.
static bool FindNextGround(const CVector2D &position, float &ground) {
    const float STEP_UP = 0.5f, STEP_DOWN = 1.5f;
    CColPoint point;
    CEntity *entity;
    const CVector from(position.x, position.y, ground + STEP_UP);
    if(!CWorld::ProcessVerticalLine(from, ground - STEP_DOWN, point, entity, BUILDINGS) ||
       std::abs(point.point.z - from.z) > 1.0f)
        return false;
    ground = point.point.z;
    return true;
}

// Over water one walks on a bridge: something between the surface and the height of the way.
static bool IsBridged(const CVector &place, float top) {
    float surface;
    if(!CWaterLevel::GetWaterLevel(place.x, place.y, place.z, &surface, false))
        return true;
    CColPoint point;
    CEntity *entity;
    return CWorld::ProcessVerticalLine(CVector(place.x, place.y, surface), top, point, entity, BUILDINGS);
}

bool CWorld::IsWanderPathClear(const CVector &from, const CVector &to, float maxHeightChange, int numSteps) {
    if(std::abs(from.z - to.z) > maxHeightChange)
        return false;
    if(!GetIsLineOfSightClear(from, to, BUILDINGS))
        return false;

    CVector direction = to - from;
    const int steps = std::max(truncToInt(direction.Magnitude()), numSteps);
    if(steps <= 0)
        return true;
    direction.Normalise();
    for(int i = 1; i < steps; i++)
        if(!IsBridged(from + direction * static_cast<float>(i), std::max(from.z, to.z)))
            return false;

    CColPoint point;
    CEntity *entity;
    if(!ProcessVerticalLine(from, from.z - 5.0f, point, entity, BUILDINGS))
        return false;
    float ground = point.point.z;
    if(steps == 1)
        return true;
    for(int i = 1; i < steps; i++)
        if(!FindNextGround(CVector2D(from.x + direction.x * i, from.y + direction.y * i), ground))
            return false;
    return true;
}
