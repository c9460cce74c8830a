#include "vehicles/Vehicle.h"

#include "core/Pools.h"
#include "core/Timer.h"
#include "vehicles/Automobile.h"
#include "vehicles/Boat.h"

bool CVehicle::m_bDisableMouseSteering = true;
bool CVehicle::bWheelsOnlyCheat;
bool CVehicle::bAllCarsFlyCheat;
bool CVehicle::bAllTaxisHaveNitro;
bool CVehicle::bHoverCheat;
bool CVehicle::bCheat3;
bool CVehicle::bCheat5;
bool CVehicle::bCheat8;
bool CVehicle::bCheat9;
bool CVehicle::bDisableRemoteDetonation;
bool CVehicle::bDisableRemoteDetonationOnContact;
bool CVehicle::m_bDisplayHandlingInfo;

bool CAutomobile::m_sAllTaxiLights;
CBoat *CBoat::apFrameWakeGeneratingBoats[NUM_WAKE_GENERATING_BOATS];

CVehicle::CVehicle(eVehicleCreator createdBy) : m_createdBy(createdBy), m_vehicleFlags(0) {
    m_entityType = ENTITY_TYPE_VEHICLE;
    bEngineOn = true;
    bBonusOnEntry = true;
    bCanBeDamaged = true;
    AutoPilot.m_nStopTime = AutoPilot.m_nMoveTime = CTimer::m_snTimeInMilliseconds;
}

bool IsVehiclePointerValid(CVehicle *vehicle) {
    return CPools::ms_pVehiclePool->IsInUse(vehicle) && (vehicle->IsPlane() || !vehicle->m_entryInfoList.IsEmpty());
}
