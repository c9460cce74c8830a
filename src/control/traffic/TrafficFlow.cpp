// How full the streets are: each frame some cars come and others go.

#include "animation/CutsceneMgr.h"
#include "control/places/Garages.h"
#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarCtrl.h"
#include "control/traffic/RoadBlocks.h"
#include "control/traffic/TrafficBirth.h"
#include "control/traffic/TrafficLights.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "peds/body/Ped.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "vehicles/base/Vehicle.h"
#include "vehicles/places/CarGen.h"
#include "vehicles/places/Cranes.h"

#include <algorithm>

// ---------------------------------------------------------------- they come

void CCarCtrl::GenerateOneRandomCar() { CarBirth(TurnOfTries++).Try(); }

// The screen is dark, and nobody saw the street before: all that belongs there is there at once.
static void FillStreets() {
    const int TRIES = 100, NUM_MODELS = 8;
    const uint8_t FRAMES_FOR_PARKED_CARS = 20;
    const CVector place = FindPlayerCoors();
    CZoneInfo zone;
    CTheZones::GetZoneInfoForTimeOfDay(&place, &zone);
    CStreaming::StreamZoneModels(place);
    for(int i = 0; i < NUM_MODELS; i++) {
        const int model = CCarCtrl::ChooseCarModelToLoad(CCarCtrl::ChooseCarRating(&zone));
        if(model != -1)
            CStreaming::RequestModel(model, STREAMFLAGS_DEPENDENCY);
    }
    CStreaming::LoadAllRequestedModels(false);
    for(int i = 0; i < TRIES; i++)
        CarBirth::ForDarkScreen().Try();
    CTheCarGenerators::GenerateEvenIfPlayerIsCloseCounter = FRAMES_FOR_PARKED_CARS;
}

// However fast the frames follow each other.
uint32_t CCarCtrl::GetNumTries() {
    const auto countTries = [](uint32_t time) { return time * 3 / 50; }; // one in 16.7 ms
    const uint32_t MOST = 4;
    return std::min(countTries(Now()) - countTries(CTimer::m_snPreviousTimeInMilliseconds), MOST);
}

void CCarCtrl::GenerateRandomCars() {
    const int MOST = 29;
    const uint32_t EMERGENCY_EVERY = 4096; // ms
    if(CCutsceneMgr::ms_running) {
        CountDownToCarsAtStart = 2;
        return;
    }
    if(NumRandomCars <= MOST) {
        if(CountDownToCarsAtStart > 0) {
            if(--CountDownToCarsAtStart == 0)
                FillStreets();
        } else
            for(uint32_t i = GetNumTries(); i > 0; i--)
                GenerateOneRandomCar();
    }
    if((Now() ^ CTimer::m_snPreviousTimeInMilliseconds) >= EMERGENCY_EVERY)
        GenerateEmergencyServicesCar();
}

// ---------------------------------------------------------------- they go

static bool IsRemovable(const CVehicle &vehicle) {
    return !CCarCtrl::IsThisVehicleInteresting(&vehicle) && !vehicle.bIsLocked && vehicle.CanBeDeleted() &&
           !CCranes::IsThisCarBeingTargettedByAnyCrane(&vehicle);
}

static float GetDistance(const CVehicle &vehicle) {
    return (vehicle.GetPosition() - FindPlayerCentreOfWorld()).Magnitude2D();
}

static bool IsOutOfRange(const CVehicle &vehicle) {
    const float RANGE = 120.0f, RANGE_OF_BIG = 180.0f; // m
    const bool isBig =
        vehicle.bIsBig || vehicle.IsBoat() || (vehicle.bExtendedRange && Now() < vehicle.m_setPieceExtendedRangeTime);
    return GetDistance(vehicle) > (isBig ? RANGE_OF_BIG : RANGE) * TheCamera.m_fGenerationDistMultiplier &&
           !CGarages::IsPointWithinHideOutGarage(vehicle.GetPosition());
}

// Whoever was around him holds the places of those who belong where he is now.
void CCarCtrl::LeaveStreetsAfterJump() {
    if(CountDownToCarsAtStart > 0)
        return;
    for(CVehicle *vehicle : CPools::ms_pVehiclePool->Backwards()) {
        if(IsRemovable(*vehicle) && IsOutOfRange(*vehicle))
            CWorld::RemoveAndDelete(vehicle);
    }
    CountDownToCarsAtStart = 2;
}

// In a jam that nobody sees. At a light one waits, and so do those behind.
static bool IsStuckForGood(const CVehicle &vehicle) {
    const uint32_t PATIENCE = 5000; // ms
    const float NEAR = 22.0f;       // m
    const CAutoPilot &pilot = vehicle.AutoPilot;
    const bool isPolite = pilot.m_nDrivingStyle == DRIVESTYLE_STOP_FOR_CARS ||
                          pilot.m_nDrivingStyle == DRIVESTYLE_STOP_FOR_CARS_IGNORE_LIGHTS;
    const bool drives =
        vehicle.m_entityStatus == STATUS_SIMPLE || (vehicle.m_entityStatus == STATUS_PHYSICS && isPolite);
    return drives && GetTimeStood(vehicle) > PATIENCE && GetDistance(vehicle) > NEAR &&
           !CTrafficLights::ShouldCarStopForLight(&vehicle, true) &&
           !CTrafficLights::ShouldCarStopForBridge(&vehicle) &&
           !CGarages::IsPointWithinHideOutGarage(vehicle.GetPosition());
}

// Whatever holds it, by now it holds the others too.
static bool BlocksRoadForLong(const CVehicle &vehicle) {
    const uint32_t PATIENCE = 120000; // ms
    return vehicle.m_createdBy == VEHICLE_CREATED_RANDOM && GetTimeStood(vehicle) > PATIENCE &&
           (vehicle.DrivesItself() || vehicle.m_entityStatus == STATUS_WRECKED) &&
           !CGarages::IsPointWithinHideOutGarage(vehicle.GetPosition());
}

static bool IsForgottenWreck(const CVehicle &vehicle) {
    const uint32_t AGE = 60000; // ms
    const float NEAR = 6.5f;    // m
    const uint32_t now = Now();
    const CVector offset = vehicle.GetPosition() - FindPlayerCentreOfWorld();
    return vehicle.m_entityStatus == STATUS_WRECKED && vehicle.m_timeOfDeath != 0 &&
           now > vehicle.m_timeOfDeath + AGE && now > vehicle.m_setPieceExtendedRangeTime &&
           offset.Magnitude() > NEAR && !CGarages::IsPointWithinHideOutGarage(vehicle.GetPosition());
}

// Its driver ran away after an accident, and it stands in everybody's way.
static bool IsLeftOnTheRoad(const CVehicle &vehicle) {
    const uint32_t PATIENCE = 20000; // ms
    const float NEAR = 22.0f;        // m
    return vehicle.m_createdBy == VEHICLE_CREATED_RANDOM && vehicle.m_entityStatus == STATUS_ABANDONED &&
           !vehicle.bHasBeenOwnedByPlayer && !vehicle.bExtendedRange && !vehicle.pDriver &&
           GetTimeStood(vehicle) > PATIENCE && GetDistance(vehicle) > NEAR;
}

// Its crew went after somebody and will not come back: it makes room for the next one.
static bool IsLeftByPolice(const CVehicle &vehicle) {
    const float NEAR = 12.0f, PASSED = 50.0f; // m
    const bool isRoadBlockAhead =
        vehicle.bExtendedRange && (vehicle.bCreateRoadBlockPeds || GetDistance(vehicle) < PASSED);
    const bool isEmpty = !vehicle.pDriver && std::ranges::none_of(vehicle.pPassengers, [](CPed *ped) { return ped; });
    return vehicle.m_createdBy == VEHICLE_CREATED_RANDOM && vehicle.IsLawEnforcementVehicle() && isEmpty &&
           !vehicle.bIsLawEnforcer && !isRoadBlockAhead && !vehicle.bHasBeenOwnedByPlayer &&
           vehicle.m_entityStatus != STATUS_WRECKED && Now() > vehicle.m_setPieceExtendedRangeTime &&
           GetDistance(vehicle) > NEAR;
}

// Police that has lost its prey and falls back makes room for somebody further ahead.
static bool IsOutrun(const CVehicle &vehicle) {
    const float LOST = 80.0f; // m
    const bool isChasing = vehicle.AutoPilot.m_nCarMission >= CARMISSION_RAMPLAYER_FAR &&
                           vehicle.AutoPilot.m_nCarMission <= CARMISSION_BLOCKPLAYER_HANDBRAKE;
    const CVector way = FindPlayerCoors() - vehicle.GetPosition();
    return vehicle.bIsLawEnforcer && isChasing && GetDistance(vehicle) > LOST &&
           DotProduct(way, FindPlayerSpeed() - vehicle.m_vecMoveSpeed) > 0.0f;
}

void CCarCtrl::PossiblyRemoveVehicle(CVehicle *vehicle) {
    if(vehicle->bIsLocked)
        return;
    const bool isSeen = vehicle->GetIsOnScreen();
    const bool isRemovable = IsRemovable(*vehicle);
    if(isRemovable) {
        const bool hasFaded =
            vehicle->bFadeOut && vehicle->m_rwObject && CVisibilityPlugins::GetClumpAlpha(vehicle->GetClump()) == 0;
        if(hasFaded) {
            CWorld::RemoveAndDelete(vehicle);
            return;
        }
        if(IsOutOfRange(*vehicle)) {
            if(isSeen)
                vehicle->bFadeOut = true;
            else
                CWorld::RemoveAndDelete(vehicle);
            return;
        }
    }
    // One that the player sees goes only when it is small in his view.
    const bool blocksRoad = BlocksRoadForLong(*vehicle);
    const float SMALL_IN_VIEW = vehicle->IsBike() || blocksRoad ? 45.0f : 80.0f; // m
    if(isSeen && isRemovable && GetDistance(*vehicle) > SMALL_IN_VIEW &&
       (blocksRoad || IsLeftOnTheRoad(*vehicle) || IsForgottenWreck(*vehicle)))
        vehicle->bFadeOut = true;
    if(isSeen)
        return;
    if((isRemovable &&
        (IsStuckForGood(*vehicle) || IsOutrun(*vehicle) || IsLeftOnTheRoad(*vehicle) || IsLeftByPolice(*vehicle))) ||
       IsForgottenWreck(*vehicle))
        CWorld::RemoveAndDelete(vehicle);
}

void CCarCtrl::RemoveDistantCars() {
    const float CREW_APPEARS = 51.0f; // m
    for(CVehicle *vehicle : CPools::ms_pVehiclePool->Backwards()) {
        PossiblyRemoveVehicle(vehicle);
        if(!CPools::ms_pVehiclePool->IsInUse(vehicle) || !vehicle->bCreateRoadBlockPeds ||
           GetDistance(*vehicle) >= CREW_APPEARS)
            continue;
        vehicle->bCreateRoadBlockPeds = false;
        CRoadBlocks::GenerateRoadBlockCopsForCar(vehicle, vehicle->m_roadBlockSide);
    }
}

void CCarCtrl::RemoveCarsIfThePoolGetsFull() {
    const uint32_t EVERY = 8, TURN = 3; // frames
    const int SPARE = 8;
    if(!CTimer::IsTurn(0, EVERY, TURN) || CPools::ms_pVehiclePool->GetNoOfFreeSpaces() >= SPARE)
        return;
    CVehicle *furthest = nullptr;
    float distance = -1.0f;
    for(CVehicle *vehicle : *CPools::ms_pVehiclePool) {
        if(!IsRemovable(*vehicle))
            continue;
        const float his = (vehicle->GetPosition() - TheCamera.GetPosition()).MagnitudeSqr();
        if(his > distance) {
            furthest = vehicle;
            distance = his;
        }
    }
    if(furthest)
        CWorld::RemoveAndDelete(furthest);
}
