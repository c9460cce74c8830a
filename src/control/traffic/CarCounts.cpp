// How many vehicles there are of each kind, and which must not go.

#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "vehicles/base/Vehicle.h"

int32_t CCarCtrl::NumRandomCars;
int32_t CCarCtrl::NumLawEnforcerCars;
int32_t CCarCtrl::NumMissionCars;
int32_t CCarCtrl::NumParkedCars;
int32_t CCarCtrl::NumPermanentCars;
int32_t CCarCtrl::NumAmbulancesOnDuty;
int32_t CCarCtrl::NumFiretrucksOnDuty;
float CCarCtrl::CarDensityMultiplier = 1.0f;
int8_t CCarCtrl::CountDownToCarsAtStart;
uint32_t CCarCtrl::LastTimeLawEnforcerCreated;
uint32_t CCarCtrl::LastTimeAmbulanceCreated;
uint32_t CCarCtrl::LastTimeFireTruckCreated;
uint32_t CCarCtrl::LastTimeTarvoYarbGenerated;
bool CCarCtrl::bCarsGeneratedAroundCamera;
bool CCarCtrl::bMadDriversCheat;
CVehicle *CCarCtrl::apCarsToKeep[NUM_INTERESTING_VEHICLES];
uint32_t CCarCtrl::aCarsToKeepTime[NUM_INTERESTING_VEHICLES];

static void Count(int32_t &number, bool removing) {
    if(!removing)
        number++;
    else if(number > 0)
        number--;
}

void CCarCtrl::UpdateCarCount(const CVehicle *vehicle, bool removing) {
    switch(vehicle->m_createdBy) {
    case VEHICLE_CREATED_RANDOM:
        Count(NumRandomCars, removing);
        if(vehicle->bIsLawEnforcer)
            Count(NumLawEnforcerCars, removing);
        break;
    case VEHICLE_CREATED_BY_MISSION: Count(NumMissionCars, removing); break;
    case VEHICLE_CREATED_PARKED: Count(NumParkedCars, removing); break;
    case VEHICLE_CREATED_PERMANENT: Count(NumPermanentCars, removing); break;
    }
}

bool CCarCtrl::IsThisVehicleInteresting(const CVehicle *vehicle) {
    return apCarsToKeep[0] == vehicle || apCarsToKeep[1] == vehicle;
}

void CCarCtrl::RegisterVehicleOfInterest(CVehicle *vehicle) {
    int slot = aCarsToKeepTime[1] < aCarsToKeepTime[0] ? 1 : 0;
    for(int i = NUM_INTERESTING_VEHICLES - 1; i >= 0; i--)
        if(!apCarsToKeep[i])
            slot = i;
    for(int i = 0; i < NUM_INTERESTING_VEHICLES; i++)
        if(apCarsToKeep[i] == vehicle)
            slot = i;
    apCarsToKeep[slot] = vehicle;
    aCarsToKeepTime[slot] = Now();
}

void CCarCtrl::RemoveFromInterestingVehicleList(const CVehicle *vehicle) {
    for(CVehicle *&kept : apCarsToKeep)
        if(kept == vehicle)
            kept = nullptr;
}

void CCarCtrl::ClearInterestingVehicleList() {
    for(CVehicle *&kept : apCarsToKeep)
        kept = nullptr;
}

void CCarCtrl::LeaveRails(CEntity *entity) {
    CVehicle *vehicle = As<CVehicle>(entity);
    if(!vehicle || vehicle->m_entityStatus != STATUS_SIMPLE)
        return;
    vehicle->m_entityStatus = STATUS_PHYSICS;
    SwitchVehicleToRealPhysics(vehicle);
}

void CCarCtrl::SwitchVehicleToRealPhysics(CVehicle *vehicle) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    pilot.m_nCarMission = CARMISSION_CRUISE;
    pilot.m_nTempAction = TEMPACTION_NONE;
    pilot.m_nStopTime = pilot.m_nTempActionEndTime = Now();
}
