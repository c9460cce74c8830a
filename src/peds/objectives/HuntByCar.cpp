// People who hunt somebody and take a car when he is far.

#include "control/paths/PathFind.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "peds/objectives/KillTactics.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/places/MakeVehicle.h"

#include <algorithm>

// ---------------------------------------------------------------- to the wheel

void TakeWheel(CPed &ped, CVehicle *vehicle) {
    SetReference(ped.m_pMyVehicle, vehicle);
    vehicle->AutoPilot.m_nCruiseSpeed = 0;
    ped.SetObjective(OBJECTIVE_ENTER_CAR_AS_DRIVER, vehicle);
}

bool CanBeDriven(const CVehicle &vehicle) {
    return vehicle.m_fHealth > 0.0f && (vehicle.IsBike() || !vehicle.IsUpsideDown());
}

static bool IsWorthTaking(const CPed &ped, const CVehicle &vehicle) {
    return vehicle.m_fHealth > BURNS_BELOW && CanBeDriven(vehicle) && vehicle.CanPedOpenLocks(&ped);
}

CVehicle *FindCarToTake(CPed &ped, float range, const CPed *notHis) {
    return FindNearestVehicle(ped, range, [&](const CVehicle &vehicle) {
        const bool isHis = notHis && notHis->m_bInVehicle && notHis->m_pMyVehicle == &vehicle;
        return !isHis && IsWorthTaking(ped, vehicle);
    });
}

// Round the corner, where nobody looks, one stands at the kerb. Null when there is no room, or no car.
static CVehicle *MakeCarNear(const CPed &ped) {
    const float REACH = 20.0f, ROOM = 10.0f, DROP = 4.0f; // m
    const float HEADING = 3.4906585f;
    const int node = ThePaths.FindNodeClosestToCoors(ped.GetPosition(), PATH_CAR, REACH);
    if(node < 0)
        return nullptr;
    const CVector place = ThePaths.m_pathNodes[node].GetPosition();
    int16_t count = 0;
    CWorld::FindObjectsKindaColliding(place, ROOM, true, &count, 2, nullptr, VEHICLES | PEDS);
    if(count > 0 || TheCamera.IsSphereVisible(place, ROOM / 2.0f))
        return nullptr;
    CZoneInfo zone;
    CTheZones::GetZoneInfoForTimeOfDay(&place, &zone);
    int vehicleClass;
    CVehicle *car = MakeParkedVehicle(CCarCtrl::ChooseModel(&zone, &vehicleClass), VEHICLE_CREATED_RANDOM);
    if(!car)
        return nullptr;
    car->SetOrientation(0.0f, 0.0f, HEADING);
    car->SetPosition(place + CVector(0.0f, 0.0f, DROP));
    car->m_entityStatus = STATUS_ABANDONED;
    car->m_doorLock = CARLOCK_UNLOCKED;
    CWorld::Add(car);
    return car;
}

// False when he has to run.
static bool GetCar(CPed &ped) {
    const float RANGE = 30.0f;         // m
    const uint32_t LOOKS_EVERY = 1000; // ms
    CVehicle *car = ped.m_pMyVehicle;
    const bool isNear = car && (car->GetPosition() - ped.GetPosition()).MagnitudeSqr() < RANGE * RANGE;
    const bool isMine = isNear && IsWorthTaking(ped, *car);
    if(!isMine && !IsTimeToLook(ped, LOOKS_EVERY))
        return false;
    if(!isMine)
        car = FindCarToTake(ped, RANGE, ped.m_pedInObjective);
    if(!car && !ped.GetIsOnScreen())
        car = MakeCarNear(ped);
    if(car)
        TakeWheel(ped, car);
    return car;
}

// ---------------------------------------------------------------- at the wheel

uint8_t GetCruiseSpeed(const CVehicle &vehicle, float share) {
    return static_cast<uint8_t>(
        std::clamp(vehicle.pHandling->m_transmission.m_fMaxVelocity * 60.0f * share, 0.0f, 255.0f));
}

static void Chase(CPed &ped, CVehicle &car) {
    CAutoPilot &pilot = car.AutoPilot;
    CPed &victim = *ped.m_pedInObjective;
    car.m_entityStatus = STATUS_PHYSICS;
    pilot.m_nDrivingStyle = DRIVESTYLE_AVOID_CARS;
    pilot.m_nStopTime = 0;
    if(!victim.IsPlayer()) {
        if(victim.m_bInVehicle && victim.m_pMyVehicle)
            CCarAI::TellCarToRamOtherCar(&car, victim.m_pMyVehicle);
        else
            CCarAI::GetCarToGoToCoors(&car, &victim.GetPosition());
        pilot.m_nCruiseSpeed = GetCruiseSpeed(car, 0.8f);
    } else if(ped.m_nPedType == PEDTYPE_COP) {
        const int stars = static_cast<CPlayerPed &>(victim).m_pWanted->m_nWantedLevel;
        pilot.m_nCruiseSpeed = GetCruiseSpeed(car, static_cast<float>(stars) * 0.1f + 0.6f);
        pilot.m_nCarMission = CCarAI::FindPoliceCarMissionForWantedLevel();
    } else {
        pilot.m_nCruiseSpeed = GetCruiseSpeed(car, 0.8f);
        pilot.m_nCarMission = CARMISSION_RAMPLAYER_FAR;
    }
}

static void HuntInCar(CPed &ped, const ObjectiveTarget &target) {
    const float CLOSE = 20.0f;          // m
    const float HARDLY_MOVES = 0.0004f; // m in a time step, squared
    CVehicle &car = *ped.m_pMyVehicle;
    CAutoPilot &pilot = car.AutoPilot;
    const CPed &victim = *ped.m_pedInObjective;
    if(target.distance < CLOSE && car.m_vecMoveSpeed.MagnitudeSqr() < HARDLY_MOVES) {
        pilot.m_nCruiseSpeed = 0;
        pilot.m_nCarMission = CARMISSION_NONE;
        const bool isSafeInside =
            victim.m_bInVehicle && victim.m_pMyVehicle && !victim.m_pMyVehicle->CanPedExitCar(false);
        if(!isSafeInside)
            ped.SetObjective(OBJECTIVE_LEAVE_CAR, &car);
        return;
    }
    const bool isDriver = car.pDriver == &ped;
    const bool isIdle = isDriver && pilot.m_nCarMission == CARMISSION_NONE;
    if((isIdle || pilot.m_nCarMission == CARMISSION_CRUISE) && car.m_gettingInFlags == 0)
        Chase(ped, car);
    else if(isDriver && !victim.IsPlayer() && pilot.IsUnderWay())
        pilot.m_vecDestination = victim.GetPosition(); // he does not wait there
}

bool HuntByAnyMeans(CPed &ped, const ObjectiveTarget &target) {
    const float FAR_AWAY = 30.0f; // m
    const CPed *victim = ped.m_pedInObjective;
    if(!victim || victim->IsDyingOrDead())
        return HuntOnFoot(ped, target);
    if(LeavesHimToPolice(ped, *victim) && !ped.bStayInPlace) {
        ped.SetObjective(OBJECTIVE_FLEE_ON_FOOT_TILL_SAFE);
        return true;
    }
    if(ped.m_bInVehicle) {
        HuntInCar(ped, target);
        return true;
    }
    const bool isFar = target.distance > FAR_AWAY && !ped.bStayInPlace;
    return (isFar && GetCar(ped)) || HuntOnFoot(ped, target);
}
