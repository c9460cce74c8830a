#include "collision/ColModel.h"
#include "control/places/Garages.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// What an entity takes up are the spheres of its collision model.
template <class Test>
static bool IsAnySphere(const CEntity &entity, Test test) {
    const CColModel *model = entity.GetColModel();
    for(int i = 0; model && i < model->numSpheres; i++)
        if(test(entity.GetMatrix() * model->spheres[i].centre, model->spheres[i].radius))
            return true;
    return false;
}

// From the last slot down: whoever is visited may be deleted.
template <class Test>
static bool IsAnyVehicle(Test test) {
    for(CVehicle *vehicle : CPools::ms_pVehiclePool->Backwards())
        if(test(*vehicle))
            return true;
    return false;
}

static bool IsWrecked(const CVehicle &vehicle) { return vehicle.m_entityStatus == STATUS_WRECKED; }

// ---------------------------------------------------------------- the box

bool CGarage::IsPointInside(const CVector &point, float margin) const {
    if(point.z < BaseZ - margin || point.z > TopZ + margin)
        return false;
    const float x = point.x - BaseX, y = point.y - BaseY;
    const float along1 = x * Dir1X + y * Dir1Y, along2 = x * Dir2X + y * Dir2Y;
    return along1 >= -margin && along1 <= Len1 + margin && along2 >= -margin && along2 <= Len2 + margin;
}

float CGarage::CalcDistToGarageRectangleSquared(float x, float y) const {
    const float dx = x - std::clamp(x, MinX, MaxX), dy = y - std::clamp(y, MinY, MaxY);
    return dx * dx + dy * dy;
}

float CGarage::CalcSmallestDistToGarageDoorSquared(float x, float y) const {
    const auto distanceTo = [&](const CEntity *door, float doorX, float doorY) {
        return door ? (x - doorX) * (x - doorX) + (y - doorY) * (y - doorY) : 10000000.0f;
    };
    return std::min(distanceTo(Door1, Door1BaseX, Door1BaseY), distanceTo(Door2, Door2BaseX, Door2BaseY));
}

bool CGarage::IsEntityEntirelyInside3D(const CEntity *entity, float margin) const {
    if(!entity)
        return false;
    const CVector &place = entity->GetPosition();
    if(place.x < MinX - margin || place.x > MaxX + margin || place.y < MinY - margin || place.y > MaxY + margin ||
       place.z < BaseZ - margin || place.z > TopZ + margin)
        return false;
    return !IsAnySphere(*entity,
                        [&](const CVector &centre, float radius) { return !IsPointInside(centre, margin - radius); });
}

bool CGarage::IsEntityEntirelyOutside(const CEntity *entity, float margin) const {
    if(!entity)
        return true;
    const CVector &place = entity->GetPosition();
    const float reach = 2.0f * (entity->GetBoundRadius() + margin) + 10.0f; // far away there is no need to look closely
    if(CalcDistToGarageRectangleSquared(place.x, place.y) > reach * reach)
        return true;
    if(place.x > MinX - margin && place.x < MaxX + margin && place.y > MinY - margin && place.y < MaxY + margin)
        return false;
    return !IsAnySphere(*entity,
                        [&](const CVector &centre, float radius) { return IsPointInside(centre, margin + radius); });
}

bool CGarage::IsEntityTouching3D(const CEntity *entity) const {
    if(!entity)
        return false;
    const CVector &place = entity->GetPosition();
    const float reach = entity->GetBoundRadius();
    if(place.x < MinX - reach || place.x > MaxX + reach || place.y < MinY - reach || place.y > MaxY + reach ||
       place.z < BaseZ - reach || place.z > TopZ + reach)
        return false;
    return IsAnySphere(*entity, [&](const CVector &centre, float radius) { return IsPointInside(centre, radius); });
}

bool CGarage::SpheresReachOut(const CEntity &entity, float margin) const {
    return IsAnySphere(entity,
                       [&](const CVector &centre, float radius) { return !IsPointInside(centre, radius + margin); });
}

// ---------------------------------------------------------------- the player and others

bool CGarage::IsStaticPlayerCarEntirelyInside() const {
    const float STILL = 0.01f;
    const CPlayerPed *player = FindPlayerPed();
    const CVehicle *car = FindPlayerVehicle();
    if(!player || !car || !(car->IsCar() || car->IsBike()) || player->m_nPedState != PED_DRIVING ||
       player->m_nObjective == OBJECTIVE_LEAVE_CAR)
        return false;
    const CVector &speed = car->m_vecMoveSpeed;
    const bool isStill = std::abs(speed.x) <= STILL && std::abs(speed.y) <= STILL && std::abs(speed.z) <= STILL &&
                         speed.MagnitudeSqr() <= STILL * STILL;
    return isStill && IsEntityEntirelyInside3D(car, 0.0f);
}

bool CGarage::IsPlayerOutsideGarage(float margin) const {
    return !FindPlayerPed() || IsEntityEntirelyOutside(FindPlayerEntity(), margin);
}

bool CGarage::IsAnyOtherCarTouchingGarage(const CVehicle *car) const {
    return IsAnyVehicle(
        [&](const CVehicle &other) { return &other != car && !IsWrecked(other) && IsEntityTouching3D(&other); });
}

bool CGarage::IsAnyOtherPedTouchingGarage(const CPed *ped) const {
    for(const CPed *other : *CPools::ms_pPedPool) {
        if(other != ped && !other->m_bInVehicle && IsEntityTouching3D(other))
            return true;
    }
    return false;
}

bool CGarage::IsAnyCarBlockingDoor() const {
    return IsAnyVehicle([&](const CVehicle &car) { return IsEntityTouching3D(&car) && SpheresReachOut(car); });
}

bool CGarage::IsAnyCarHalfInside() const {
    const float DOOR = 0.4f; // m: it hangs before the box
    return IsAnyVehicle([&](const CVehicle &car) {
        return !IsEntityEntirelyOutside(&car, DOOR) && !IsEntityEntirelyInside3D(&car, 0.0f);
    });
}

bool CGarage::IsGarageEmpty() const {
    const int16_t MOST = 16;
    CEntity *found[MOST];
    int16_t count = 0;
    CWorld::FindObjectsIntersectingCube(CVector(MinX, MinY, BaseZ), CVector(MaxX, MaxY, TopZ), &count, MOST, found,
                                        VEHICLES | PEDS | OBJECTS);
    return std::none_of(found, found + count, [&](const CEntity *entity) {
        return !CGarages::IsModelIndexADoor(entity->m_modelIndex) && IsEntityTouching3D(entity);
    });
}

// ---------------------------------------------------------------- order

// No faster than one walks: whoever stands in the doorway is pushed, not shot.
void CGarage::ThrowCarsNearDoorOutOfGarage(const CVehicle *car) {
    const float FASTEST = 0.06f;
    IsAnyVehicle([&](CVehicle &other) {
        if(&other == car || !IsEntityTouching3D(&other) || !SpheresReachOut(other))
            return false;
        CVector way = other.GetPosition() - GetCentre();
        way.z = 0.0f;
        way.Normalise();
        const float missing = FASTEST - DotProduct(other.m_vecMoveSpeed, way);
        other.m_vecMoveSpeed += way * std::clamp(missing, 0.0f, CTimer::ms_fTimeStep / STEPS_PER_SECOND);
        other.bIsAtRest = false;
        other.AddToMovingList();
        return false;
    });
}

void CGarage::CenterCarInGarage(CVehicle *car) {
    const float STEP = 0.4f, MARGIN = 0.3f; // m
    if(IsAnyOtherCarTouchingGarage(car) || IsAnyOtherPedTouchingGarage(FindPlayerPed()))
        return;
    const CVector before = car->GetPosition();
    CVector way = GetCentre() - before;
    way.z = 0.0f;
    const float distance = way.Magnitude();
    car->SetPosition(before + (distance > STEP ? way * (STEP / distance) : way));
    if(!IsEntityEntirelyInside3D(car, MARGIN))
        car->SetPosition(before);
}

void CGarage::MoveCarInside(CVehicle *car) const {
    float before1 = 0.0f, behind1 = 0.0f, before2 = 0.0f, behind2 = 0.0f; // m out of each side
    IsAnySphere(*car, [&](const CVector &centre, float radius) {
        const float x = centre.x - BaseX, y = centre.y - BaseY;
        const float along1 = x * Dir1X + y * Dir1Y, along2 = x * Dir2X + y * Dir2Y;
        before1 = std::max(before1, radius - along1), behind1 = std::max(behind1, along1 + radius - Len1);
        before2 = std::max(before2, radius - along2), behind2 = std::max(behind2, along2 + radius - Len2);
        return false;
    });
    const float way1 = before1 - behind1, way2 = before2 - behind2;
    car->SetPosition(car->GetPosition() + CVector(Dir1X * way1 + Dir2X * way2, Dir1Y * way1 + Dir2Y * way2, 0.0f));
}

template <class Test>
static void RemoveVehicles(Test test) {
    IsAnyVehicle([&](CVehicle &car) {
        if((car.IsCar() || car.IsBike()) && &car != FindPlayerVehicle() && test(car))
            CWorld::RemoveAndDelete(&car);
        return false;
    });
}

void CGarage::TidyUpGarage() {
    RemoveVehicles([&](const CVehicle &car) {
        return IsPointInside(car.GetPosition()) && (IsWrecked(car) || car.HasFallenOver());
    });
}

void CGarage::TidyUpGarageClose() {
    RemoveVehicles([&](const CVehicle &car) {
        return IsWrecked(car) && IsEntityTouching3D(&car) && (DoorState == DoorClosed || SpheresReachOut(car));
    });
}

int CGarage::CountOtherCarsInside(const CVehicle *car) const {
    int count = 0;
    IsAnyVehicle([&](const CVehicle &other) {
        count += &other != car && IsPointInside(other.GetPosition());
        return false;
    });
    return count;
}
