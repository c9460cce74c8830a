// What vehicles are like and in which state they are.
#include "control/script/CarChecks.h"
#include "control/script/Command.h"
#include "control/script/commands/world/Vehicles.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/water/Boat.h"
#include "weapons/FiringRate.h"
#include "weapons/WeaponType.h"

#include <algorithm>

// Reads and changes the state of vehicles for scripts: speed and direction, flags, colours, tyres,
// doors and guns. Two FindEntity specialisations narrow a handle to a car or a boat, so a command
// can ask for that kind by its parameter type. Most commands then work directly on the fields of
// the vehicle they are given. Where cars, bikes and boats differ, the kind is tested before a cast
// or a field of that kind is used.
template <>
CAutomobile *FindEntity(CRunningScript &script, int32_t handle, bool mustExist) {
    CVehicle *vehicle = FindEntity<CVehicle>(script, handle, mustExist);
    // The wrong kind is reported only if the caller insists on a car. Without mustExist it quietly
    // becomes null in the As below.
    if(vehicle && !vehicle->IsCar() && mustExist)
        script.Report("pVehicle->m_vehType == VEHICLE_TYPE_CAR");
    return As<CAutomobile>(vehicle);
}
template <>
CBoat *FindEntity(CRunningScript &script, int32_t handle, bool mustExist) {
    CVehicle *vehicle = FindEntity<CVehicle>(script, handle, mustExist);
    // The same rule as for cars: a report only with mustExist, and null for anything that is no
    // boat.
    if(vehicle && !vehicle->IsBoat() && mustExist)
        script.Report("pVehicle->m_vehType == VEHICLE_TYPE_BOAT");
    return As<CBoat>(vehicle);
}

// ---------------------------------------------------------------- where it is and how fast

COMMAND(bool, IS_CAR_ON_SCREEN, CVehicle &vehicle) { return vehicle.GetIsOnScreen(); }
// Takes a pointer, so a vehicle that no longer exists answers false.
COMMAND(bool, IS_CAR_IN_WATER, CVehicle *vehicle) { return vehicle && vehicle->bIsInWater; }
// The flag is set by CREATE_CAR in a mission script and by SET_CAR_FLAG_PAIR_AND_REINSERT, for as
// long as the ground is not loaded.
COMMAND(bool, IS_CAR_WAITING_FOR_WORLD_COLLISION, CVehicle &vehicle) { return vehicle.bTreatAsStatic; }
COMMAND(CVector, GET_OFFSET_FROM_CAR_IN_WORLD_COORDS, CVehicle &vehicle, CVector offset) {
    // The matrix turns the offset along with the vehicle and adds its position, so an offset of
    // zero gives the position itself.
    return vehicle.GetMatrix() * offset;
}

COMMAND(float, GET_CAR_SPEED, CVehicle &vehicle) {
    // Speeds are kept per step of the simulation; scripts work in units per second.
    return vehicle.GetSpeed(ZERO_VECTOR).Magnitude() * STEPS_PER_SECOND;
}
COMMAND(void, SET_CAR_FORWARD_SPEED, CVehicle &vehicle, float speed) {
    // From seconds back to steps: 30 becomes 0.5 along the nose. The whole vector is replaced, so
    // any sliding or falling ends too.
    vehicle.m_vecMoveSpeed = vehicle.GetForward() * (speed / 60.0f);
    // IsCar has to come first, since the cast below is valid only for a CAutomobile. A helicopter
    // keeps the speed of its rotor in the slot of the rear left wheel.
    if(vehicle.IsCar() && vehicle.pHandling->m_flags & HANDLING_IS_HELI)
        static_cast<CAutomobile &>(vehicle).m_wheelSpeed[CARWHEEL_REAR_LEFT] =
            CAutomobile::ROTOR_FASTEST; // it stays up
}

// The way it points on the map.
static CVector2D FindWay(const CVehicle &vehicle) {
    // The height is dropped before normalising, so the result has length 1 on the map however
    // steeply the vehicle points. A forward of (0.6, 0, 0.8) becomes (0.6, 0) and then (1, 0).
    CVector2D way = vehicle.GetForward();
    way.Normalise();
    return way;
}
COMMAND(float, GET_CAR_FORWARD_X, CVehicle &vehicle) { return FindWay(vehicle).x; }
COMMAND(float, GET_CAR_FORWARD_Y, CVehicle &vehicle) { return FindWay(vehicle).y; }
COMMAND(void, TURN_CAR_TO_FACE_COORD, CVehicle &vehicle, CVector2D point) {
    // Point minus position is the way towards the point; the other way round the vehicle would
    // turn its back on it.
    vehicle.SetHeading((point - CVector2D(vehicle.GetPosition())).Heading());
}

// Of cars only: whether a spray shop may give it another colour.
COMMAND(void, SET_CAR_GARAGE_FLAG, CVehicle &vehicle, bool mayBeRepainted) {
    // The flag holds the opposite of the argument. Bikes and boats are passed over without a
    // report.
    if(CAutomobile *car = As<CAutomobile>(&vehicle))
        car->bKeepsColour = !mayBeRepainted;
}

// Nothing moves it, and it pushes others.
static void Fix(CVehicle &vehicle, bool on) { vehicle.bUnmovable = vehicle.bFrozen = on; }
// Only the lowest bit counts: 3 fixes the vehicle, 2 sets it free.
COMMAND(void, SET_CAR_FLAG_PAIR, CVehicle &vehicle, int flags) { Fix(vehicle, flags & 1); }
COMMAND(void, SET_CAR_FLAG_PAIR_AND_REINSERT, CRunningScript &script, CVehicle &vehicle, bool on) {
    Fix(vehicle, on);
    // Letting go needs no more than the flags, and neither does a script that is not a mission.
    // Only a mission that fixes a vehicle has it wait for the ground.
    if(!on || !script.m_bIsMissionScript)
        return;
    // Taken out, changed, put back: in this order CWorld::Add meets the vehicle with
    // bTreatAsStatic already set.
    CWorld::Remove(&vehicle);
    vehicle.bTreatAsStatic = true; // until the ground is loaded
    CWorld::Add(&vehicle);
}

COMMAND(void, ADD_STUCK_CAR_CHECK, int vehicle, float radius, int ms) {
    // A negative time becomes 0; cast as it is, -1 would be a wait of more than 49 days.
    CTheScripts::StuckCars.AddCarToCheck(vehicle, radius, static_cast<uint32_t>(std::max(ms, 0)));
}
COMMAND(void, REMOVE_STUCK_CAR_CHECK, int vehicle) { CTheScripts::StuckCars.RemoveCarFromCheck(vehicle); }
COMMAND(bool, IS_CAR_STUCK, int vehicle) { return CTheScripts::StuckCars.HasCarBeenStuckForAWhile(vehicle); }

// ---------------------------------------------------------------- what it is

COMMAND(int32_t, GET_CAR_MODEL, CVehicle &vehicle) { return vehicle.m_modelIndex; }
COMMAND(Ints<2>, GET_CAR_COLOURS, CVehicle &vehicle) { return { vehicle.m_currentColour1, vehicle.m_currentColour2 }; }
COMMAND(int32_t, GET_NUMBER_OF_SEATS_OF_MODEL, CRunningScript &script, int model) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    // The null test guards the read of the type. The count is of passengers, so the driver adds
    // one: 3 passengers make 4 seats. Any other model is reported and gives 0.
    if(info && info->m_type == MITYPE_VEHICLE)
        return CVehicleModelInfo::GetMaximumNumberOfPassengersFromNumberOfDoors(model) + 1;
    script.Report("model of this kind");
    return 0;
}
// The first number has no name because only the other two are used, but it must stay in the list
// so that they are read from the right positions.
COMMAND(void, SET_NEXT_CAR_COMPONENTS, int, int extra1, int extra2) {
    // Signed bytes, so that a negative choice such as -1 stays negative.
    CVehicleModelInfo::ms_compsToUse[0] = static_cast<int8_t>(extra1);
    CVehicleModelInfo::ms_compsToUse[1] = static_cast<int8_t>(extra2);
}

COMMAND(bool, IS_CAR_CHEAT_ACTIVE) {
    return CVehicle::bAllCarsFlyCheat || CVehicle::bCheat3 || CVehicle::bHoverCheat || CVehicle::bCheat8 ||
           CVehicle::bCheat9;
}
COMMAND(void, SET_ALL_TAXIS_HAVE_NITRO, bool on) { CVehicle::bAllTaxisHaveNitro = on; }
// Scripts say what is allowed, the field says what is disabled, hence the negation here and in the
// next command.
COMMAND(void, SET_REMOTE_DETONATION_ALLOWED, bool on) { CVehicle::bDisableRemoteDetonation = !on; }
COMMAND(void, SET_ENABLE_RC_DETONATE_ON_CONTACT, bool on) { CVehicle::bDisableRemoteDetonationOnContact = !on; }

COMMAND(void, SET_CAR_STATUS, CVehicle &vehicle, Index<STATUS_NO_DRAG + 1> status) {
    vehicle.m_entityStatus = static_cast<eEntityStatus>(static_cast<int>(status));
}
COMMAND(void, SET_AUTOMOBILE_SPECIAL_FLAG, CAutomobile &car, bool on) { car.bNotDamagedUpsideDown = on; }
COMMAND(void, SET_CAR_SCRIPT_FLAG_B, Expected<CAutomobile, "pVehicle && pVehicle->m_vehType == VEHICLE_TYPE_CAR"> car,
        int flags) {
    car->bTankDestroysCars = flags & 1;
}
COMMAND(void, SET_CAR_STAY_IN_FAST_LANE, CVehicle &vehicle, int flags) { vehicle.bStayInFastLane = flags & 1; }
// The byte in the name is the radio station.
COMMAND(void, SET_CAR_BYTE_SETTING, CVehicle &vehicle, int radioStation) {
    vehicle.m_radioStation = static_cast<uint8_t>(radioStation); // whoever tunes in checks it
}
COMMAND(void, SET_CAR_SCRIPT_FLAG_30, CVehicle &vehicle, int flags) { vehicle.bPlayerMayNotLeave = flags & 1; }

// How well its tyres hold.
COMMAND(void, SET_VEHICLE_SCRIPT_FLOAT, CRunningScript &script, CVehicle &vehicle, float traction) {
    // Cars and bikes keep their grip in different fields. A vehicle that is neither is reported
    // and stays as it was.
    if(CAutomobile *car = As<CAutomobile>(&vehicle))
        car->m_aiTractionScale = traction;
    else if(CBike *bike = As<CBike>(&vehicle))
        bike->m_tractionFactor = traction;
    else
        script.Report("pVehicle->m_vehType == VEHICLE_TYPE_CAR || pVehicle->m_vehType == VEHICLE_TYPE_BIKE");
}

// The chimes of the ice-cream van.
COMMAND(bool, IS_ICECREAM_JINGLE_ON, CRunningScript &script, CVehicle &vehicle) {
    // The chimes share one field with siren and alarm, so the model is checked first: for any
    // other vehicle the answer is false whatever its siren does.
    return script.Check(vehicle.m_modelIndex == MODEL_ICE_CREAM_VAN, "pVehicle->GetModelIndex() == MI_MRWHOOP") &&
           vehicle.m_sirenOrAlarm;
}
// Sets the shared field without looking at the model, so on other vehicles it works the siren or
// alarm.
COMMAND(void, SET_CAR_MUSIC_FLAG, CVehicle &vehicle, bool on) { vehicle.m_sirenOrAlarm = on; }

// ---------------------------------------------------------------- its parts

using Car = Expected<CAutomobile, "pCar&& pCar->IsCar()">;

COMMAND(void, POP_CAR_BOOT, Car car) { car->PopBoot(); }
// The type is spelled out instead of using Car because the words of its report differ by a space.
COMMAND(void, POP_CAR_BOOT_USING_PHYSICS, Expected<CAutomobile, "pCar && pCar->IsCar()"> car) {
    car->PopBootUsingPhysics();
}
COMMAND(void, CLOSE_ALL_CAR_DOORS, Car car) { car->CloseAllDoors(); }

COMMAND(bool, IS_CAR_ENGINE_DAMAGED, CVehicle &vehicle) {
    // Low health is enough for any kind of vehicle. The state of the engine is asked only of cars,
    // since the damage manager belongs to CAutomobile.
    return vehicle.m_fHealth < BURNS_BELOW ||
           (vehicle.IsCar() &&
            static_cast<CAutomobile &>(vehicle).m_damageManager.GetEngineStatus() >= ENGINE_STATUS_ON_FIRE);
}

// One round from the gun under the nose of a gunship, as often as a script likes but no faster than it fires.
COMMAND(void, FIRE_HUNTER_GUN, CVehicle &vehicle) {
    const uint32_t PAUSE = 150; // ms
    // If the last round went off at 1000, calls up to and including 1150 do nothing, and from 1151
    // on the gun may fire again.
    if(Now() <= vehicle.m_gunFiringTime + PAUSE)
        return;
    // The helper is given the moment the next round was due, 1150 in that example, and not the
    // time of this call.
    vehicle.m_gunFiringTime = GetTimeOfShot(vehicle.m_gunFiringTime + PAUSE);
    vehicle.FireGun(WEAPONTYPE_HELICANNON, vecHunterGunPos);
}

// Wheels as eCarWheel has them. The rear wheel of a bike is 1, and 3 as well.
const int ANY_WHEEL = 4;
// Car numbers 2 and 3 fold back to 0 and 1, while 0 and 1 stay as they are.
static int FindBikeWheel(int wheel) { return wheel >= 2 ? wheel - 2 : wheel; }

// The bound is ANY_WHEEL + 1, so that 4 may be asked for here; BURST_CAR_TYRE needs one particular
// wheel and stops at 3.
COMMAND(bool, IS_CAR_TYRE_BURST, CVehicle &vehicle, Index<ANY_WHEEL + 1> wheel) {
    // Has to come before the wheel is used as an index, since 4 is no wheel and would become 2 on
    // a bike.
    if(wheel == ANY_WHEEL)
        return vehicle.HasFlatTyre();
    if(const CBike *bike = As<CBike>(&vehicle))
        return bike->m_wheelStatus[FindBikeWheel(wheel)] == WHEEL_STATUS_BURST;
    // For a car any state but OK counts, for a bike only a burst tyre. Vehicles that are neither
    // answer false.
    return vehicle.IsCar() &&
           static_cast<CAutomobile &>(vehicle).m_damageManager.GetWheelStatus(wheel) != WHEEL_STATUS_OK;
}
COMMAND(void, BURST_CAR_TYRE, CVehicle &vehicle, Index<ANY_WHEEL> wheel) {
    // The wheel of a bike is folded first, so 3 bursts its wheel 1; other vehicles get the number
    // unchanged.
    vehicle.BurstTyre(static_cast<uint8_t>(vehicle.IsBike() ? FindBikeWheel(wheel) : wheel), true);
}
