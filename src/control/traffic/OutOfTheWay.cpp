// Who gets out of the way: people before a car, and cars before a siren.

#include "collision/ColModel.h"
#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// ---------------------------------------------------------------- people

static const float WARNING = 2.2f;     // s before the car is there
static const float LAST_MOMENT = 1.3f; // s: a step does not help any more

// s until the car is where he stands; negative for who is not in its way.
static float GetTimeLeft(const CPed &ped, const CVehicle &vehicle, const CVector &way, float speed) {
    const float ROOM = 0.6f, LEVEL = 2.5f; // m
    const CBox &box = vehicle.GetColModel()->boundingBox;
    const CVector offset = ped.GetPosition() - vehicle.GetPosition();
    const float ahead = offset.x * way.x + offset.y * way.y, aside = std::abs(offset.x * way.y - offset.y * way.x);
    if(ahead <= 0.0f || aside > box.max.x + ROOM || std::abs(offset.z) > LEVEL)
        return -1.0f;
    return std::max(ahead - box.max.y, 0.0f) / (speed * STEPS_PER_SECOND);
}

static void Warn(CPed &ped, CVehicle &vehicle, float timeLeft) {
    if(timeLeft < LAST_MOMENT)
        ped.SetEvasiveDive(&vehicle, 0);
    else
        ped.SetEvasiveStep(&vehicle, 0);
}

void CCarCtrl::ScanForPedDanger(CVehicle *vehicle) {
    const float SLOW = 0.08f; // m in a time step: one can see that it will stop
    const float speed = vehicle->m_vecMoveSpeed.Magnitude2D();
    if(vehicle->bWarnedPeds || !vehicle->pDriver || speed < SLOW || !vehicle->GetColModel())
        return;
    vehicle->bWarnedPeds = true;
    const CVector way(vehicle->m_vecMoveSpeed.x / speed, vehicle->m_vecMoveSpeed.y / speed, 0.0f);
    const CVector from = vehicle->GetPosition(), to = from + way * (speed * STEPS_PER_SECOND * WARNING);
    const float width = vehicle->GetBoundRadius();
    CSectorWalk walk(CRect(std::min(from.x, to.x) - width, std::min(from.y, to.y) - width,
                           std::max(from.x, to.x) + width, std::max(from.y, to.y) + width));
    while(CSector *sector = walk.Next())
        for(const CPtrNode *node = sector->m_lists[SECTORLIST_PEDS].first; node; node = node->next) {
            CPed &ped = *static_cast<CPed *>(node->item);
            if(ped.m_bInVehicle || ped.m_pCurrentPhysSurface == vehicle)
                continue;
            const float timeLeft = GetTimeLeft(ped, *vehicle, way, speed);
            if(timeLeft >= 0.0f && timeLeft < WARNING)
                Warn(ped, *vehicle, timeLeft);
        }
}

bool CCarCtrl::IsSomebodyTooNear(const CVehicle &vehicle, float braking, bool (*counts)(const CPed &), bool backwards) {
    const float ROOM = 1.0f, SHOULDERS = 0.5f, LEVEL = 2.5f, SLOW = 1.0f; // m, m/s
    const CBox &box = vehicle.GetColModel()->boundingBox;
    const float direction = backwards ? -1.0f : 1.0f, end = backwards ? -box.min.y : box.max.y;
    const float speed = std::max(direction * GetForwardSpeed(vehicle), 0.0f), reach = box.max.x + SHOULDERS;
    const float furthest = end + ROOM + speed * speed / (2.0f * braking);
    // It drives on a circle; this is how far to the right of it a place lies.
    const float bend = direction * vehicle.m_vecTurnSpeed.z * STEPS_PER_SECOND / std::max(speed, SLOW);
    const auto getAside = [&](const CVector &offset) {
        return DotProduct(offset, vehicle.GetRight()) + 0.5f * bend * offset.MagnitudeSqr2D();
    };
    for(const CPed *ped : *CPools::ms_pPedPool) {
        const CVector offset = ped->GetPosition() - vehicle.GetPosition();
        const float ahead = direction * DotProduct(offset, vehicle.GetForward());
        if(ahead < 0.0f || ahead > furthest || std::abs(offset.z) > LEVEL || ped->m_bInVehicle ||
           ped->IsDyingOrDead() || !counts(*ped))
            continue;
        const float time = std::max(ahead - end, 0.0f) / std::max(speed, SLOW);
        const float now = getAside(offset), then = getAside(offset + ped->m_vecMoveSpeed * (STEPS_PER_SECOND * time));
        if(std::min(now, then) < reach && std::max(now, then) > -reach)
            return true;
    }
    return false;
}

// ---------------------------------------------------------------- cars

static bool MustMakeWay(const CVehicle &vehicle) {
    return (vehicle.IsCar() || vehicle.IsBike()) && vehicle.m_createdBy == VEHICLE_CREATED_RANDOM &&
           vehicle.DrivesItself() && !vehicle.bIsLawEnforcer && !vehicle.bIsAmbulanceOnDuty &&
           !vehicle.bIsFireTruckOnDuty && vehicle.AutoPilot.m_nDrivingStyle != DRIVESTYLE_AVOID_CARS;
}

void CCarAI::MakeWayForCarWithSiren(CVehicle *vehicle) {
    const float FAST = 0.1f, MOVING = 0.05f, LEVEL = 5.0f; // m in a time step twice, m
    const uint32_t TIME = 2000;                            // ms
    const float speed = vehicle->m_vecMoveSpeed.Magnitude2D();
    if(speed <= FAST)
        return;
    const CVector2D way = CVector2D(vehicle->m_vecMoveSpeed) / speed;
    const float reach = 20.0f + 45.0f * speed;
    for(CVehicle *other : CPools::ms_pVehiclePool->Backwards()) {
        if(other == vehicle || !MustMakeWay(*other))
            continue;
        const CVector offset = other->GetPosition() - vehicle->GetPosition();
        CVector2D direction = offset;
        const float distance = direction.Magnitude();
        if(std::abs(offset.z) >= LEVEL || distance >= reach || other->m_vecMoveSpeed.Magnitude2D() <= MOVING)
            continue;
        direction.Normalise();
        const float ahead = DotProduct2D(direction, way);
        if(ahead <= 0.0f)
            continue;
        CAutoPilot &pilot = other->AutoPilot;
        if(ahead > 0.8f && DotProduct2D(other->GetForward(), way) > 0.7f) {
            if(pilot.m_nTempAction == TEMPACTION_SWERVELEFT || pilot.m_nTempAction == TEMPACTION_SWERVERIGHT)
                continue;
            other->m_entityStatus = STATUS_PHYSICS;
            CCarCtrl::SwitchVehicleToRealPhysics(other);
            const float STRAIGHT_AHEAD = 0.1f; // sine: who drives there goes to the kerb
            const bool goesRight = CrossProduct2D(way, direction) < STRAIGHT_AHEAD;
            pilot.Interrupt(goesRight ? TEMPACTION_SWERVELEFT : TEMPACTION_SWERVERIGHT, TIME);
        } else if(DotProduct2D(other->m_vecMoveSpeed, direction) < 0.0f && pilot.m_nTempAction != TEMPACTION_WAIT)
            pilot.Interrupt(TEMPACTION_WAIT, TIME);
    }
}
