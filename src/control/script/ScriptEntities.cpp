// What missions make and give back: people, vehicles and objects.
#include "collision/Collision.h"
#include "control/script/CarChecks.h"
#include "control/script/MissionCleanup.h"
#include "control/script/Script.h"
#include "control/script/commands/people/Seats.h"
#include "control/traffic/CarCtrl.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "objects/Object.h"
#include "peds/body/Ped.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>
#include <span>

CMissionCleanup CTheScripts::MissionCleanUp;
CUpsideDownCarCheck CTheScripts::UpsideDownCars;
CStuckCarCheck CTheScripts::StuckCars;

// ---------------------------------------------------------------- handed back to the city

void CTheScripts::CleanUpThisPed(CPed *ped) {
    if(!ped || ped->m_nCreatedBy != PED_CREATED_BY_MISSION)
        return;
    ped->m_nCreatedBy = PED_CREATED_BY_POPULATION;
    CPopulation::ms_nTotalMissionPeds--;
    if(ped->m_nPedType == PEDTYPE_PROSTITUTE)
        ped->SetObjectiveTimer(30000);

    const ePedState state = ped->m_nPedState;
    const eMoveState move = ped->m_nMoveState;
    ped->ClearObjective();
    ped->ClearLeader();
    CVehicle *vehicle = ped->GetVehicle();
    if(vehicle && vehicle->IsCar()) {
        if(vehicle->pDriver == ped) {
            CCarCtrl::JoinCarWithRoadSystem(vehicle);
            vehicle->AutoPilot.m_nCarMission = CARMISSION_CRUISE;
        } else {
            ped->bWanderAfterLeavingCar = true;
            ped->SetObjective(OBJECTIVE_LEAVE_CAR, vehicle);
        }
    }
    if(ped->IsPedInControl())
        ped->SetWanderPath(CGeneral::GetRandomNodeHeading());
    // Who runs away runs on.
    if(state == PED_FLEE_POS || state == PED_FLEE_ENTITY) {
        ped->SetPedState(state);
        ped->SetMoveState(move);
    }
}

void CTheScripts::ChangeCreator(CVehicle &vehicle, eVehicleCreator creator) {
    CCarCtrl::UpdateCarCount(&vehicle, true);
    vehicle.m_createdBy = creator;
    CCarCtrl::UpdateCarCount(&vehicle, false);
}

void CTheScripts::CleanUpThisVehicle(CVehicle *vehicle) {
    if(!vehicle || vehicle->m_createdBy != VEHICLE_CREATED_BY_MISSION)
        return;
    vehicle->bIsLocked = false;
    CCarCtrl::RemoveFromInterestingVehicleList(vehicle);
    ChangeCreator(*vehicle, VEHICLE_CREATED_RANDOM);
}

void CTheScripts::CleanUpThisObject(CObject *object) {
    const uint32_t LONG_LIFE = 20000000; // ms
    if(!object || object->creatorKind != OBJECT_CREATED_BY_MISSION)
        return;
    object->creatorKind = OBJECT_CREATED_TEMPORARY;
    object->endOfLifeTime = Now() + LONG_LIFE;
    object->refModelIndex = -1;
    object->bUseVehicleColours = false;
    CObject::nNoTempObjects++;
}

// ---------------------------------------------------------------- deleted

static void LeaveSeat(CPed &ped) {
    CVehicle &vehicle = *ped.m_pMyVehicle;
    if(vehicle.pDriver != &ped) {
        vehicle.RemovePassenger(&ped);
        return;
    }
    vehicle.RemoveDriver();
    if(vehicle.m_entityStatus != STATUS_WRECKED)
        vehicle.m_entityStatus = STATUS_ABANDONED;
    if(vehicle.m_doorLock == CARLOCK_LOCKED_INITIALLY)
        vehicle.m_doorLock = CARLOCK_UNLOCKED;
    if(ped.m_nPedType == PEDTYPE_COP && vehicle.IsLawEnforcementVehicle())
        vehicle.ChangeLawEnforcerState(false);
}

void CTheScripts::RemoveThisPed(CPed *ped) {
    if(!ped || ped->IsPlayer())
        return; // the game needs him
    const bool isOfMission = ped->m_nCreatedBy == PED_CREATED_BY_MISSION;
    if(ped->GetVehicle())
        LeaveSeat(*ped);
    CWorld::RemoveReferencesToDeletedObject(ped);
    delete ped;
    if(isOfMission)
        CPopulation::ms_nTotalMissionPeds--;
}

void CTheScripts::RemoveThisVehicle(CVehicle *vehicle) {
    if(!vehicle)
        return;
    const CVector place = vehicle->GetPosition();
    CPlayerPed *rider = vehicle == FindPlayerVehicle() ? FindPlayerPed() : nullptr; // the game needs him
    if(rider)
        LeaveVehicleAtOnce(*rider);
    CWorld::RemoveAndDelete(vehicle);
    if(rider)
        WarpFromCar(*rider, place);
}

void CTheScripts::RemoveThisObject(CObject *object) {
    if(object)
        CWorld::RemoveAndDelete(object);
}

// ---------------------------------------------------------------- room for what a mission places

static bool DoTheyTouch(CEntity &entity, CEntity &other) {
    static CColPoint points[MAX_COL_POINTS], linePoints[MAXNUMLINES];
    float lineDistances[MAXNUMLINES];
    std::fill(std::begin(lineDistances), std::end(lineDistances), 1.0f);
    CColModel *model = entity.GetColModel(), *otherModel = other.GetColModel();
    return model && otherModel &&
           CCollision::ProcessColModels(entity.GetMatrix(), *model, other.GetMatrix(), *otherModel, points, linePoints,
                                        lineDistances) > 0;
}

static void RemoveWithOccupants(CVehicle &vehicle) {
    if(CPed *driver = vehicle.pDriver) {
        vehicle.RemoveDriver();
        CWorld::RemoveAndDelete(driver);
    }
    for(CPed *passenger : vehicle.pPassengers)
        if(passenger) {
            vehicle.RemovePassenger(passenger);
            CWorld::RemoveAndDelete(passenger);
        }
    CCarCtrl::RemoveFromInterestingVehicleList(&vehicle);
    CWorld::RemoveAndDelete(&vehicle);
}

void CTheScripts::ClearSpaceForMissionEntity(const CVector &position, CEntity *entity) {
    int16_t count = 0;
    CEntity *found[16];
    CWorld::FindObjectsKindaColliding(position, entity->GetBoundRadius(), false, &count, std::size(found), found,
                                      VEHICLES | PEDS);
    const auto isInTheWay = [&](CEntity *other) { return other != entity && DoTheyTouch(*entity, *other); };
    const std::span things(found, count);
    const auto vehicles = std::partition(things.begin(), things.end(), [](CEntity *other) { return other->IsPed(); });

    // People first: with a vehicle go those who sit in it.
    for(CEntity *other : std::span(things.begin(), vehicles)) {
        CPed *ped = static_cast<CPed *>(other);
        if(ped->IsPlayer() || ped->m_bInVehicle || !ped->CanBeDeleted() || !isInTheWay(ped))
            continue;
        CWorld::RemoveAndDelete(ped);
        kx7_debug("Deleted a ped where a mission entity should be\n");
    }
    for(CEntity *other : std::span(vehicles, things.end())) {
        CVehicle *vehicle = static_cast<CVehicle *>(other);
        if(!isInTheWay(vehicle))
            continue;
        kx7_debug("Will try to delete a vehicle where a mission entity should be\n");
        if(!vehicle->bIsLocked && vehicle->CanBeDeleted())
            RemoveWithOccupants(*vehicle);
    }
}
