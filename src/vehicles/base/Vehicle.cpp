#include "vehicles/base/Vehicle.h"

#include "core/game/Timer.h"
#include "core/pools/Pools.h"
#include "peds/body/Ped.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/water/Boat.h"

#include <algorithm>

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

// Some models have their roof as the first of their extras, and drive open with others.
bool CVehicle::CarHasRoof() const {
    const bool roofIsExtra = pHandling && (pHandling->m_flags & HANDLING_ROOF_IS_EXTRA);
    return !roofIsExtra || m_extras[0] == 0 || m_extras[1] == 0;
}

static bool IsFree(const CPed *occupant) {
    if(!occupant)
        return true;
    const bool isSeated = occupant->m_nPedState == PED_DRIVING || occupant->m_nPedState == PED_PASSENGER ||
                          occupant->m_nPedState == PED_DEAD;
    return occupant->m_nCreatedBy != PED_CREATED_BY_MISSION && isSeated;
}

bool CVehicle::CanBeDeleted() const {
    return m_numGettingIn == 0 && m_gettingOutFlags == 0 && IsFree(pDriver) &&
           std::ranges::all_of(pPassengers, IsFree) && m_createdBy != VEHICLE_CREATED_BY_MISSION &&
           m_createdBy != VEHICLE_CREATED_PERMANENT;
}
