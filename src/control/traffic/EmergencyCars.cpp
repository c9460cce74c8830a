// Ambulances and fire engines that come when they are needed.

#include "control/paths/PathFind.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/events/AccidentManager.h"
#include "core/events/Fire.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/places/MakeVehicle.h"

#include <cmath>

static const float NEAR_PLAYER = 30.0f; // m

// Both models are asked for, and come a little later.
static bool AreLoaded(int vehicle, int crew) {
    CStreaming::RequestModel(vehicle, STREAMFLAGS_DEPENDENCY);
    CStreaming::RequestModel(crew, STREAMFLAGS_DEPENDENCY);
    return CStreaming::IsLoaded(vehicle) && CStreaming::IsLoaded(crew);
}

static bool IsDue(uint32_t last, uint32_t pause) { return last == 0 || Now() - last > pause; }

static void SendAmbulance(const CVector &player) {
    const uint32_t PAUSE = 30000; // ms
    if(CCarCtrl::NumAmbulancesOnDuty > 0)
        return;
    const int numAccidents = gAccidentManager.CountActiveAccidents();
    if(numAccidents == 0 && CStreaming::IsLoaded(MODEL_MEDIC))
        CStreaming::SetModelIsDeletable(MODEL_MEDIC);
    float distance = 1e6f;
    const CAccident *accident = numAccidents > 1 ? gAccidentManager.FindNearestAccident(player, &distance) : nullptr;
    if(!accident || !accident->m_pVictim || distance >= NEAR_PLAYER ||
       CCarCtrl::CountCarsOfType(MODEL_AMBULANCE) >= 2 || !IsDue(CCarCtrl::LastTimeAmbulanceCreated, PAUSE) ||
       !AreLoaded(MODEL_AMBULANCE, MODEL_MEDIC))
        return;
    if(CCarCtrl::GenerateOneEmergencyServicesCar(MODEL_AMBULANCE, accident->m_pVictim->GetPosition()))
        CCarCtrl::LastTimeAmbulanceCreated = Now();
}

static void SendFireEngine(const CVector &player) {
    const uint32_t PAUSE = 35000; // ms
    const int FEW = 2;
    if(CCarCtrl::NumFiretrucksOnDuty > 0)
        return;
    if(gFireManager.GetTotalActiveFires() <= FEW) {
        if(CStreaming::IsLoaded(MODEL_FIREMAN))
            CStreaming::SetModelIsDeletable(MODEL_FIREMAN);
        return;
    }
    float distance = 1e6f;
    const CFire *fire = gFireManager.FindNearestFire(player, &distance);
    if(!fire || distance >= NEAR_PLAYER || CCarCtrl::CountCarsOfType(MODEL_FIRE_TRUCK) >= 2 ||
       !IsDue(CCarCtrl::LastTimeFireTruckCreated, PAUSE) || !AreLoaded(MODEL_FIRE_TRUCK, MODEL_FIREMAN))
        return;
    if(CCarCtrl::GenerateOneEmergencyServicesCar(MODEL_FIRE_TRUCK, fire->m_vecPosition))
        CCarCtrl::LastTimeFireTruckCreated = Now();
}

void CCarCtrl::GenerateEmergencyServicesCar() {
    if(CCarAI::GetWanted().Brings(ENDS_RESCUE) || CGameInfo::currArea != AREA_MAIN_MAP ||
       CountCarsInUse() > MaxNumberOfCarsInUse)
        return;
    const CVector place = FindPlayerCoors();
    SendAmbulance(place);
    SendFireEngine(place);
}

// ---------------------------------------------------------------- one of them

static bool FindStart(CVector &place, int &node1, int &node2) {
    const float RANGE = 110.0f, NORTH_EAST = 0.707f, ANYWHERE = -1.1f, SIZE = 5.0f; // m
    const int TRIES = 5;
    const CVector centre = FindPlayerCentreOfWorld();
    for(int i = 0; i < TRIES; i++) {
        float fraction;
        if(!ThePaths.GenerateCarCreationCoors(centre.x, centre.y, NORTH_EAST, NORTH_EAST, RANGE, ANYWHERE, true, &place,
                                              &node1, &node2, &fraction, false) ||
           ThePaths.m_pathNodes[node1].bWaterPath || TheCamera.IsSphereVisible(place, SIZE))
            continue;
        int16_t count = 0;
        CWorld::FindObjectsKindaColliding(place, SIZE, true, &count, 1, nullptr, VEHICLES);
        if(count == 0)
            return true;
    }
    return false;
}

bool CCarCtrl::GenerateOneEmergencyServicesCar(int model, CVector target) {
    const uint8_t SPEED = 25;       // m/s
    const float FURTHEST = 1000.0f; // m
    CVector place;
    int node1, node2;
    if(!FindStart(place, node1, node2) || !FindRoadSurface(place, FURTHEST))
        return false;
    CAutomobile *car = As<CAutomobile>(MakeVehicle(model, VEHICLE_CREATED_RANDOM));
    if(!car)
        return false;
    car->SetHeading((target - place).Heading());
    place.z += car->GetDistanceFromCentreOfMassToBaseOfModel();
    car->SetPosition(place);
    car->m_vecMoveSpeed = ZERO_VECTOR;
    car->m_entityStatus = STATUS_PHYSICS;

    CAutoPilot &pilot = car->AutoPilot;
    pilot.m_nCruiseSpeed = SPEED;
    pilot.m_fRailSpeed = SPEED;
    pilot.m_nTempAction = TEMPACTION_NONE;
    pilot.m_nDrivingStyle = DRIVESTYLE_AVOID_CARS;
    CCarAI::FindWayTo(car, target);
    car->m_sirenOrAlarm = true;
    CWorld::Add(car);
    if(model == MODEL_AMBULANCE) {
        car->bIsAmbulanceOnDuty = true;
        NumAmbulancesOnDuty++;
        CCarAI::AddAmbulanceOccupants(car);
    } else if(model == MODEL_FIRE_TRUCK) {
        car->bIsFireTruckOnDuty = true;
        NumFiretrucksOnDuty++;
        CCarAI::AddFiretruckOccupants(car);
    }
    kx7_debug("CREATED EMERGENCY VEHICLE\n");
    return true;
}
