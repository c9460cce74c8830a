// How fast a car may go: other cars, people, bends and lights. Junctions: RightOfWay.cpp.

#include "control/steering/TrafficSpeed.h"

#include "collision/ColModel.h"
#include "control/paths/PathFind.h"
#include "control/steering/Jams.h"
#include "control/steering/LaneWay.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "peds/kinds/PedAttractor.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

static const float FAR_FROM_WAY = 25.0f; // m: no vehicle reaches from there

float GetSpeedBefore(float distance, float speedThere) {
    return std::sqrt(std::max(speedThere * std::abs(speedThere) + 2.0f * BRAKING * distance, 0.0f));
}

uint32_t GetTimeStood(const CVehicle &vehicle) { return Now() - vehicle.AutoPilot.m_nMoveTime; }

float GetSpeed(const CVehicle &vehicle) { return vehicle.m_vecMoveSpeed.Magnitude2D() * STEPS_PER_SECOND; }

float GetForwardSpeed(const CVehicle &vehicle) { return vehicle.GetSpeedAhead() * STEPS_PER_SECOND; }

bool IsObstacle(const CVehicle &vehicle) {
    return !vehicle.pDriver || vehicle.pDriver->IsDyingOrDead() || vehicle.m_entityStatus == STATUS_WRECKED;
}

bool IsIdler(const CVehicle &vehicle) { return &vehicle == FindPlayerVehicle() && GetSpeed(vehicle) < 0.5f; }

bool IsHeldUpByIdler(const CVehicle &vehicle, const CVehicle &other) {
    const uint32_t LONG_ENOUGH = 6000; // ms
    return IsIdler(other) && GetTimeStood(vehicle) > LONG_ENOUGH;
}

// ---------------------------------------------------------------- other vehicles

// From above: a box in which the path of a car must not lie. Whoever stands there for good needs room before his
// bumpers, too, where others drive across; those who drive give way by turns.
class Footprint {
public:
    Footprint(const CVehicle &vehicle, float margin)
        : m_place(vehicle.GetPosition()), m_right(vehicle.GetRight()), m_forward(vehicle.GetForward()),
          m_box(vehicle.GetColModel()->boundingBox), m_margin(margin),
          m_marginAcross(IsObstacle(vehicle) || IsIdler(vehicle) ? margin : 0.0f) {}
    bool Contains(const LanePoint &point) const {
        const CVector2D offset = point.pos - m_place;
        const float x = DotProduct2D(offset, m_right), y = DotProduct2D(offset, m_forward);
        const float ends = std::abs(DotProduct2D(point.dir, m_right)) * m_marginAcross;
        return x > m_box.min.x - m_margin && x < m_box.max.x + m_margin && y > m_box.min.y - ends &&
               y < m_box.max.y + ends;
    }

private:
    const CVector2D m_place, m_right, m_forward;
    const CBox &m_box;
    const float m_margin, m_marginAcross;
};

float FindContact(const CVehicle &vehicle, const CLaneWay &way, const CVehicle &other) {
    const float MARGIN = 0.25f; // m, on each side
    const Footprint print(other, vehicle.GetColModel()->boundingBox.max.x + MARGIN);
    int i = 0;
    while(i < CLaneWay::NUM_POINTS && !print.Contains(way.GetStep(i)))
        i++;
    if(i == CLaneWay::NUM_POINTS)
        return -1.0f;
    float outside = static_cast<float>(std::max(i - 1, 0)) * CLaneWay::STEP;
    float inside = static_cast<float>(i) * CLaneWay::STEP;
    for(int halvings = 0; halvings < 4 && i > 0; halvings++) {
        const float middle = (outside + inside) * 0.5f;
        (print.Contains(way.GetPoint(middle)) ? inside : outside) = middle;
    }
    return inside;
}

// Or it stands behind the vehicle: where that has missed its turn, its way leads back there.
bool FollowsMe(const CVehicle &vehicle, const CVehicle &other) {
    const float ahead = DotProduct(other.GetPosition() - vehicle.GetPosition(), vehicle.GetForward());
    const bool standsBehind = ahead < -vehicle.GetBoundRadius() && (IsObstacle(other) || IsIdler(other));
    return standsBehind || (ahead < 0.0f && DotProduct(other.GetForward(), vehicle.GetForward()) > 0.0f);
}

CVehicle *FindBlocker(const CVehicle &vehicle) {
    const float NEAR = 9.0f; // m between the two: before an obstacle one keeps room to pass it
    const CColModel *model = vehicle.GetColModel();
    if(!model || !vehicle.AutoPilot.IsOnNetwork())
        return nullptr;
    const CLaneWay way(vehicle);
    CVehicle *blocker = nullptr;
    float nearest = model->boundingBox.max.y + NEAR;
    for(CVehicle *other : *CPools::ms_pVehiclePool) {
        const CVector offset = other->GetPosition() - vehicle.GetPosition();
        if(other == &vehicle || !other->GetColModel() || std::abs(offset.z) > OTHER_ROAD ||
           offset.MagnitudeSqr2D() > FAR_FROM_WAY * FAR_FROM_WAY || FollowsMe(vehicle, *other))
            continue;
        const float contact = FindContact(vehicle, way, *other);
        if(contact < 0.0f || contact >= nearest)
            continue;
        nearest = contact;
        blocker = other;
    }
    return blocker;
}

// Each waits for the other: one of them must begin, and go on.
static bool BeginsInDeadlock(const CVehicle &vehicle, const CVehicle &other) {
    const float MOVES = 0.1f; // m/s
    const float speed = GetForwardSpeed(vehicle);
    const bool hasBegun = speed > MOVES && speed < 1.2f * CREEP;
    return (hasBegun || GetTimeStood(vehicle) > DEADLOCK) && GetTimeStood(other) > DEADLOCK && &vehicle < &other &&
           DotProduct(other.GetForward(), vehicle.GetForward()) <= 0.0f;
}

// A bike that nobody has picked up is pushed aside.
static bool IsForgottenBike(const CVehicle &other) {
    const uint32_t FORGOTTEN = 12000; // ms
    return other.IsBike() && !other.bHasBeenOwnedByPlayer && GetTimeStood(other) > FORGOTTEN;
}

static bool DrivesRound(const CAutoPilot &pilot, const CVehicle &other) {
    const float SAME = 12.0f; // m
    return pilot.IsOnDetour() && (CVector2D(other.GetPosition()) - pilot.m_vecDetour).Magnitude() < SAME;
}

void CCarCtrl::SlowCarDownForOtherCar(CEntity *other, CVehicle *vehicle, const CLaneWay &way, float *speed) {
    const float ROOM = 2.0f, ROOM_TO_PASS = 8.5f, ROOM_BEHIND_IDLER = 6.0f; // m between the two
    const float NEAR_LIGHT = 30.0f;                                         // m
    CVehicle &car = *static_cast<CVehicle *>(other);
    const CColModel *model = vehicle->GetColModel();
    const CVector offset = car.GetPosition() - vehicle->GetPosition();
    if(!car.GetColModel() || !model || std::abs(offset.z) > OTHER_ROAD || FollowsMe(*vehicle, car))
        return;
    const bool isObstacle = IsObstacle(car);
    const bool isIdler = IsIdler(car);
    // Rails cut the corners of a junction, and would lead into it beside the way that he looks at.
    if((isObstacle || isIdler) && vehicle->m_entityStatus == STATUS_SIMPLE && IsAtJunction(*vehicle, car))
        LeaveRails(vehicle);
    const float contact = FindContact(*vehicle, way, car);
    if(contact < 0.0f)
        return;
    const CVector2D there = way.GetPoint(contact).dir;
    const float along = DotProduct2D(car.m_vecMoveSpeed, there) * STEPS_PER_SECOND;
    if((isObstacle || isIdler) && DrivesRound(vehicle->AutoPilot, car))
        return;
    const float gap = contact - model->boundingBox.max.y -
                      (isObstacle ? ROOM_TO_PASS
                       : isIdler  ? ROOM_BEHIND_IDLER
                                  : ROOM);
    float allowed = GetSpeedBefore(gap, along);
    if(isObstacle ? IsForgottenBike(car) : !isIdler && BeginsInDeadlock(*vehicle, car))
        allowed = std::max(allowed, CREEP);
    const bool isTired = IsHeldUpByIdler(*vehicle, car) && way.GetDistanceToRedLight() > NEAR_LIGHT;
    if((isObstacle || isTired) && allowed < CREEP)
        DriveRound(vehicle, &car, way.GetPoint(contact));
    if(allowed >= *speed)
        return;
    *speed = allowed;
    vehicle->AutoPilot.bSlowedForCars = allowed < CREEP;
}

// ---------------------------------------------------------------- people

void CCarCtrl::SlowCarDownForPedsSectorList(CPtrList &peds, CVehicle *vehicle, const CLaneWay &way, float *speed) {
    const float ROOM = 1.5f, SHOULDERS = 0.5f, FURTHEST_LOOK = 2.0f; // m, m, s
    const float STANDS = 1.5f;                                       // m/s
    const uint32_t PATIENCE = 6000;                                  // ms before somebody who does not move on
    const CColModel *model = vehicle->GetColModel();
    if(!model)
        return;
    const float reach = model->boundingBox.max.x + SHOULDERS, front = model->boundingBox.max.y;
    const float pace = std::max(GetSpeed(*vehicle), 3.0f);
    const CAutoPilot &pilot = vehicle->AutoPilot;
    const float aside = pilot.IsOnDetour() ? pilot.m_fDetourAside : 0.0f;
    for(const CPtrNode *node = peds.first; node; node = node->next) {
        const CPed &ped = *static_cast<const CPed *>(node->item);
        const CVector offset = ped.GetPosition() - vehicle->GetPosition();
        if(ped.m_bInVehicle || ped.IsDyingOrDead() || std::abs(offset.z) > OTHER_ROAD ||
           DotProduct(offset, vehicle->GetForward()) < 0.0f)
            continue;
        const CVector2D place = ped.GetPosition(), walk = CVector2D(ped.m_vecMoveSpeed) * STEPS_PER_SECOND;
        for(int i = 0; i < CLaneWay::NUM_POINTS; i++) {
            const float ahead = static_cast<float>(i) * CLaneWay::STEP;
            const float time = std::min(ahead / pace, FURTHEST_LOOK);
            const LanePoint &step = way.GetStep(i);
            const CVector2D point = step.pos + CVector2D(-step.dir.y, step.dir.x) * aside;
            const bool isThere = (place + walk * time - point).MagnitudeSqr() < reach * reach ||
                                 (place - point).MagnitudeSqr() < reach * reach;
            if(!isThere)
                continue;
            float allowed = GetSpeedBefore(ahead - front - ROOM, 0.0f);
            if(ped.IsPlayer() && CJams::PressesOn(*vehicle))
                allowed = std::max(allowed, CREEP);
            if(allowed < *speed) {
                *speed = allowed;
                vehicle->AutoPilot.bSlowedForPeds = allowed < STANDS;
            }
            if(allowed < STANDS && !pilot.IsOnDetour() && GetTimeStood(*vehicle) > PATIENCE && ped.GetColModel())
                DriveRound(vehicle, &ped, way.GetStep(i));
            break;
        }
    }
}

// ---------------------------------------------------------------- all of them

float CCarCtrl::FindMaximumSpeedForThisCarInTraffic(CVehicle *vehicle) {
    return FindSpeedInTraffic(vehicle, CLaneWay(*vehicle));
}

float CCarCtrl::FindSpeedInTraffic(CVehicle *vehicle, const CLaneWay &way) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    pilot.bSlowedForCars = pilot.bSlowedForPeds = false;
    const float wanted = pilot.m_nCruiseSpeed * pilot.m_fSpeedMultiplier;
    if(pilot.IsReckless())
        return wanted;

    CRect area;
    for(int i = 0; i < CLaneWay::NUM_POINTS; i += 4)
        area.ContainPoint(way.GetStep(i).pos);
    const float LONGEST_CAR = 8.0f; // half of it
    area.Grow(LONGEST_CAR);
    float speed = wanted;
    CWorld::AdvanceCurrentScanCode();
    vehicle->m_scanCode = CWorld::ms_nCurrentScanCode;
    CSectorWalk walk(area);
    while(CSector *sector = walk.Next()) {
        for(const eSectorList list : { SECTORLIST_VEHICLES, SECTORLIST_VEHICLES_OVERLAP })
            for(const CPtrNode *node = sector->m_lists[list].first; node; node = node->next) {
                CEntity *other = static_cast<CEntity *>(node->item);
                if(other->m_scanCode == CWorld::ms_nCurrentScanCode)
                    continue;
                other->m_scanCode = CWorld::ms_nCurrentScanCode;
                if(area.IsPointInside(other->GetPosition()))
                    SlowCarDownForOtherCar(other, vehicle, way, &speed);
            }
        SlowCarDownForPedsSectorList(sector->m_lists[SECTORLIST_PEDS], vehicle, way, &speed);
    }
    // Nobody need jump aside for a car that stops in time.
    const float TOO_FAST = 2.0f; // m/s
    if(GetSpeed(*vehicle) > speed + TOO_FAST)
        ScanForPedDanger(vehicle);
    vehicle->bWarnedPeds = true;
    return pilot.m_nDrivingStyle == DRIVESTYLE_SLOW_DOWN_FOR_CARS ? (speed + wanted) * 0.5f : speed;
}

// ---------------------------------------------------------------- lights

static float FindSpeedBeforeLight(CVehicle &vehicle, const CLaneWay &way) {
    const float STOP_BEFORE = 6.5f, HARD_BRAKING = 7.0f, HARDLY_MOVES = 0.5f; // m, m/s², m/s
    const float toStop = way.GetDistanceToRedLight() - STOP_BEFORE;
    const float speed = GetSpeed(vehicle);
    const bool cannotStop =
        speed > HARDLY_MOVES && speed * speed / (2.0f * HARD_BRAKING) > std::max(toStop, 0.0f) + 0.3f;
    if(cannotStop)
        return 1000.0f;
    const float allowed = GetSpeedBefore(std::max(toStop, 0.0f), 0.0f);
    if(allowed < HARDLY_MOVES) {
        CCarAI::CarHasReasonToStop(&vehicle);
        vehicle.AutoPilot.bHasRightOfWay = false;
    }
    return allowed;
}

// ---------------------------------------------------------------- stops

// A bus with a free seat halts where people queue on its side, and stands until they are in.
static float FindSpeedBeforeStop(const CVehicle &bus) {
    const float DOOR = 1.5f, KERB = 5.0f;           // m from its front, and to its right
    const float HARD_BRAKING = 5.0f, MISSED = 0.5f; // m/s², m: then it drives on
    for(const CPed *ped : *CPools::ms_pPedPool)
        if(ped->m_carInObjective == &bus && ped->m_nObjective == OBJECTIVE_ENTER_CAR_AS_PASSENGER && !ped->m_bInVehicle)
            return 0.0f;
    float allowed = 1000.0f;
    if(!HasSeatForWhoWaits(bus))
        return allowed;
    const float speed = GetSpeed(bus);
    GetPedAttractorManager()->ForEachQueueAtStop([&](const CVector &head) {
        const CVector offset = head - bus.GetPosition();
        const float aside = DotProduct(offset, bus.GetRight());
        const float left = DotProduct(offset, bus.GetForward()) - bus.GetColModel()->boundingBox.max.y + DOOR;
        const bool canStop = speed * speed <= 2.0f * HARD_BRAKING * (left + MISSED);
        if(canStop && aside > 0.0f && aside < KERB && std::abs(offset.z) < OTHER_ROAD)
            allowed = std::min(allowed, GetSpeedBefore(left, 0.0f));
    });
    return allowed;
}

// ---------------------------------------------------------------- the result

float CCarCtrl::FindSpeedOnWay(CVehicle *vehicle, const CLaneWay &way) {
    const float GRIP = 4.0f, HURRY_GRIP = 10.0f, HURRY_BRAKING = 8.0f; // m/s²
    const CAutoPilot &pilot = vehicle->AutoPilot;
    const float inTraffic = FindSpeedInTraffic(vehicle, way);
    if(pilot.IsReckless()) {
        // At a junction it may have to turn, if it does not know better.
        const float TURNING = 10.0f; // m/s
        const bool isSure = way.GetJunction() < 0 || GetTurnAt(*vehicle, way.GetJunction()) >= 0;
        const float atJunction =
            isSure ? 1000.0f
                   : std::sqrt(TURNING * TURNING + 2.0f * HURRY_BRAKING * std::max(way.GetDistanceToJunction(), 0.0f));
        const float priority =
            pilot.m_nCarMission == CARMISSION_CRUISE ? FindSpeedBeforeJunction(vehicle, way, true) : 1000.0f;
        return std::min({ inTraffic, atJunction, priority, way.GetSpeedInBends(HURRY_GRIP, HURRY_BRAKING) });
    }
    float speed = std::min(inTraffic, way.GetSpeedInBends(GRIP, BRAKING));
    if(pilot.m_nDrivingStyle != DRIVESTYLE_STOP_FOR_CARS_IGNORE_LIGHTS)
        speed = std::min(speed, FindSpeedBeforeLight(*vehicle, way));
    if(vehicle->bIsBus && vehicle->GetColModel() && pilot.m_nCarMission == CARMISSION_CRUISE)
        speed = std::min(speed, FindSpeedBeforeStop(*vehicle));
    return std::min(speed, FindSpeedBeforeJunction(vehicle, way, false));
}

float CCarCtrl::FindSpeedMultiplier(float angle, float minAngle, float maxAngle, float coefficient) {
    const float over = std::max(std::abs(CGeneral::LimitRadianAngle(angle)) - minAngle, 0.0f);
    const float range = maxAngle - minAngle;
    return range <= over ? coefficient : 1.0f - over / range * (1.0f - coefficient);
}

float CCarCtrl::FindSpeedMultiplierWithSpeedFromNodes(int8_t speedClass) {
    return speedClass == 1 ? 1.5f : speedClass == 2 ? 2.0f : 1.0f;
}
