// Vehicles: made, moved, driven by themselves, asked about.
#include "control/script/commands/world/Vehicles.h"
#include "control/script/CarChecks.h"
#include "control/script/MissionCleanup.h"
#include "control/script/commands/world/Entities.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/math/Random.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "core/world/Zones.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "peds/body/Ped.h"
#include "renderer/water/WaterLevel.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"
#include "vehicles/places/MakeVehicle.h"
#include "vehicles/water/Boat.h"

#include <algorithm>
#include <cmath>

// ---------------------------------------------------------------- made and removed

static void SetCruiseSpeed(CAutoPilot &autopilot, uint8_t speed) {
    // One number goes into both fields, as a byte and as a float, so the two speeds of a new
    // vehicle agree.
    autopilot.m_nCruiseSpeed = speed;
    autopilot.m_fRailSpeed = speed;
}

// Builds the vehicle fully before the world sees it: model, position, road links, orders and flags
// first, CWorld::Add after them, and the clean-up list last. The script gets null if the model
// cannot be prepared or no vehicle can be made.
COMMAND(CVehicle *, CREATE_CAR, CRunningScript &script, Model model, Place place) {
    CVehicle *vehicle =
        PrepareModel(script, model, MITYPE_VEHICLE) ? MakeParkedVehicle(model, VEHICLE_CREATED_BY_MISSION) : nullptr;
    if(!vehicle)
        return nullptr; // no such model, or the city is full
    // The vehicle must exist before its position is known, because RaiseToStand works out the
    // height for this very vehicle.
    const CVector position = RaiseToStand(*vehicle, place);
    vehicle->SetPosition(position);
    // The spot is cleared before the vehicle joins the world, and the call is told which vehicle
    // the room is for.
    CTheScripts::ClearSpaceForMissionEntity(position, vehicle);
    vehicle->m_entityStatus = STATUS_ABANDONED;
    vehicle->bIsLocked = true;
    // The join starts from the position set above. Boats have no business on roads and skip it.
    if(!vehicle->IsBoat())
        CCarCtrl::JoinCarWithRoadSystem(vehicle);
    // Set after the join, so whatever that did to the autopilot, the vehicle has no mission until
    // a script gives it one.
    vehicle->AutoPilot.m_nCarMission = CARMISSION_NONE;
    vehicle->AutoPilot.m_nTempAction = TEMPACTION_NONE;
    SetCruiseSpeed(vehicle->AutoPilot, vehicle->IsBoat() ? 20 : 9);
    if(!vehicle->IsBoat()) {
        vehicle->bEngineOn = false;
        vehicle->m_level = static_cast<int8_t>(CTheZones::GetLevelFromPosition(&position));
        vehicle->bHasBeenOwnedByPlayer = true;
    }
    // Set before CWorld::Add, so the vehicle enters the world already held still. Scripts that are
    // not missions get it free at once.
    vehicle->bTreatAsStatic = script.m_bIsMissionScript; // until the ground is loaded
    CWorld::Add(vehicle);
    // Entered by handle under CLEANUP_CAR. DELETE_CAR, MARK_CAR_AS_NO_LONGER_NEEDED and
    // DONT_REMOVE_CAR take it off again by the same handle and kind.
    AddToCleanUpList(script, CPools::GetVehicleRef(vehicle), CLEANUP_CAR);
    return vehicle;
}

// Private cars and motorbikes stand in car parks.
static bool IsParkedModel(int model) {
    const int FIRST_MODEL = 130, LAST_MODEL = 236; // that the city has vehicles for
    // A negative model, such as the -1 that the search below starts with, is never looked up and
    // counts as unsuitable.
    const CBaseModelInfo *info = model >= 0 ? CModelInfo::GetModelInfo(model) : nullptr;
    if(!info || info->m_type != MITYPE_VEHICLE || !(CModelInfo::IsCarModel(model) || CModelInfo::IsBikeModel(model)))
        return false;
    // Both ends belong to the range: 130 and 236 pass, while 237 is logged and refused even if it
    // is a car.
    if(model < FIRST_MODEL || model > LAST_MODEL) {
        kx7_debug("CREATE_RANDOM_CAR_FOR_CAR_PARK - Unknown car model %d\n", model);
        return false;
    }
    // The cast holds because the type was found to be MITYPE_VEHICLE above.
    switch(static_cast<const CVehicleModelInfo *>(info)->m_vehicleClass) {
    case VEHICLE_CLASS_NORMAL:
    case VEHICLE_CLASS_POORFAMILY:
    case VEHICLE_CLASS_RICHFAMILY:
    case VEHICLE_CLASS_EXECUTIVE:
    case VEHICLE_CLASS_WORKER:
    case VEHICLE_CLASS_MOPED:
    case VEHICLE_CLASS_MOTORBIKE: return true;
    default: return false;
    }
}

COMMAND(void, CREATE_RANDOM_CAR_FOR_CAR_PARK, CVector place, float degrees) {
    const int MAX_RANDOM_CARS = 29;
    // With 29 random cars a thirtieth may still be made; with 30 the command does nothing.
    if(CCarCtrl::NumRandomCars > MAX_RANDOM_CARS)
        return;
    // Scales 16 random bits to a slot. The largest, 65535, still stays below MAX_LOADED_VEHICLES,
    // so the result is always a valid index. With 20 slots, 32768 would give slot 10.
    const int first = (myrand() & 0xFFFF) * MAX_LOADED_VEHICLES / 65536;
    int model = -1;
    // Looks at each loaded slot at most once, from the random one onwards and round past the end,
    // and stops at the first suitable model. The starting -1 is unsuitable, so at least one slot
    // is read.
    for(int i = 0; i < MAX_LOADED_VEHICLES && !IsParkedModel(model); i++)
        model = CStreaming::ms_vehiclesLoaded[(first + i) % MAX_LOADED_VEHICLES];
    // Tested again because the loop also ends when no slot suits, and model then holds the last
    // one looked at.
    CVehicle *vehicle = IsParkedModel(model) ? MakeParkedVehicle(model, VEHICLE_CREATED_RANDOM) : nullptr;
    if(!vehicle)
        return;
    const CVector position = RaiseToStand(*vehicle, place);
    vehicle->SetPosition(position);
    vehicle->SetHeading(DegToRad(degrees));
    CTheScripts::ClearSpaceForMissionEntity(position, vehicle);
    vehicle->m_entityStatus = STATUS_ABANDONED;
    vehicle->bParkedByScript = true;
    // Unlike a car from CREATE_CAR this one is open, counts as random and is on no clean-up list,
    // so no script has to give it back.
    vehicle->bIsLocked = false;
    // No test for boats is needed, as IsParkedModel lets only cars and bikes through.
    CCarCtrl::JoinCarWithRoadSystem(vehicle);
    // After the join, as in CREATE_CAR, so that the car stays parked.
    vehicle->AutoPilot.m_nCarMission = CARMISSION_NONE;
    SetCruiseSpeed(vehicle->AutoPilot, 9);
    vehicle->m_vecMoveSpeed = ZERO_VECTOR;
    vehicle->bEngineOn = false;
    vehicle->m_level = static_cast<int8_t>(CTheZones::GetLevelFromPosition(&position));
    CWorld::Add(vehicle);
}

COMMAND(void, DELETE_CAR, CRunningScript &script, ScriptHandle<CVehicle> vehicle) {
    CTheScripts::RemoveThisVehicle(vehicle.entity);
    // The handle is kept beside the pointer, so the entry can be taken off the list after the
    // vehicle is gone, or when there was none to begin with.
    TakeOffCleanUpList(script, vehicle.handle, CLEANUP_CAR);
}
COMMAND(void, MARK_CAR_AS_NO_LONGER_NEEDED, CRunningScript &script, ScriptHandle<CVehicle> vehicle) {
    // The same two steps as DELETE_CAR, but with the clean-up call in place of outright removal.
    CTheScripts::CleanUpThisVehicle(vehicle.entity);
    TakeOffCleanUpList(script, vehicle.handle, CLEANUP_CAR);
}
// Only the list changes; the vehicle itself is not touched.
COMMAND(void, DONT_REMOVE_CAR, int vehicle) { CTheScripts::MissionCleanUp.RemoveEntityFromList(vehicle, CLEANUP_CAR); }

// ---------------------------------------------------------------- where it is

COMMAND(CVector, GET_CAR_COORDINATES, CVehicle &vehicle) { return vehicle.GetPosition(); }

// What it was about to do goes on from there.
static void RejoinRoads(CVehicle &vehicle) {
    const CAutoPilot &autopilot = vehicle.AutoPilot;
    // The aim decides how to join: cruising needs none, missions against the player use where he
    // is now, journeys keep their stored destination, and missions against a car use that car's
    // position. The mission itself is not changed, so unlike in DriveTo the result of the join is
    // ignored.
    switch(autopilot.m_nCarMission) {
    case CARMISSION_CRUISE: CCarCtrl::JoinCarWithRoadSystem(&vehicle); break;
    case CARMISSION_RAMPLAYER_FAR:
    case CARMISSION_RAMPLAYER_CLOSE:
    case CARMISSION_BLOCKPLAYER_FAR:
    case CARMISSION_BLOCKPLAYER_CLOSE:
    case CARMISSION_BLOCKPLAYER_HANDBRAKE:
        CCarCtrl::JoinCarWithRoadSystemGotoCoors(&vehicle, FindPlayerCoors(), false);
        break;
    case CARMISSION_GOTOCOORDS:
    case CARMISSION_GOTOCOORDS_STRAIGHT:
    case CARMISSION_GOTOCOORDS_ACCURATE:
    case CARMISSION_GOTOCOORDS_STRAIGHT_ACCURATE:
        CCarCtrl::JoinCarWithRoadSystemGotoCoors(&vehicle, autopilot.m_vecDestination, false);
        break;
    case CARMISSION_RAMCAR_FAR:
    case CARMISSION_RAMCAR_CLOSE:
    case CARMISSION_BLOCKCAR_FAR:
    case CARMISSION_BLOCKCAR_CLOSE:
    case CARMISSION_BLOCKCAR_HANDBRAKE:
        // Without a target car there is nothing to steer towards, and the vehicle is not joined.
        if(autopilot.m_pTargetCar)
            CCarCtrl::JoinCarWithRoadSystemGotoCoors(&vehicle, autopilot.m_pTargetCar->GetPosition(), false);
        break;
    // This includes CARMISSION_NONE: a vehicle without orders is moved and nothing else.
    default: break;
    }
}

COMMAND(void, SET_CAR_COORDINATES, CVehicle &vehicle, Place place) {
    vehicle.bOffscreen = false;
    // The move comes before RejoinRoads, since the join has to start from the new place.
    TeleportTo(vehicle, RaiseToStand(vehicle, place));
    if(!vehicle.IsBoat())
        RejoinRoads(vehicle);
}

COMMAND(float, GET_CAR_HEADING, CVehicle &vehicle) { return GetDegrees(vehicle); }
COMMAND(void, SET_CAR_HEADING, CVehicle &vehicle, float degrees) { vehicle.SetHeading(DegToRad(degrees)); }

// ---------------------------------------------------------------- how it drives by itself

static void StartMission(CVehicle &vehicle, eCarMission mission) {
    vehicle.AutoPilot.m_nCarMission = mission;
    vehicle.AutoPilot.m_nStopTime = Now();
    // CREATE_CAR leaves the engine of everything but a boat off, so an order to drive has to turn
    // it on.
    vehicle.bEngineOn = true;
}

// For orders that have to get the vehicle moving: a cruise speed of 0 is raised to 1 and others
// are kept. SET_CAR_MISSION calls StartMission directly and so leaves a speed of 0 alone.
static void SetOffOn(CVehicle &vehicle, eCarMission mission) {
    StartMission(vehicle, mission);
    // The type is named because the field and the literal 1 differ in type, and std::max could not
    // deduce one for both.
    vehicle.AutoPilot.m_nCruiseSpeed = std::max<uint8_t>(vehicle.AutoPilot.m_nCruiseSpeed, 1);
}

static void DriveTo(CVehicle &vehicle, const Place &place, eCarMission byStreet, eCarMission straightOn) {
    // Joining comes first because its answer picks the mission: straight on if the place is near,
    // by street otherwise.
    const bool isNear = CCarCtrl::JoinCarWithRoadSystemGotoCoors(&vehicle, RaiseToStand(vehicle, place), false);
    SetOffOn(vehicle, isNear ? straightOn : byStreet);
    // Replaces the STATUS_ABANDONED that a vehicle from CREATE_CAR starts with.
    vehicle.m_entityStatus = STATUS_PHYSICS;
}
COMMAND(void, CAR_GOTO_COORDINATES, CVehicle &vehicle, Place place) {
    DriveTo(vehicle, place, CARMISSION_GOTOCOORDS, CARMISSION_GOTOCOORDS_STRAIGHT);
}
COMMAND(void, CAR_GOTO_COORDINATES_ACCURATE, CVehicle &vehicle, Place place) {
    DriveTo(vehicle, place, CARMISSION_GOTOCOORDS_ACCURATE, CARMISSION_GOTOCOORDS_STRAIGHT_ACCURATE);
}
COMMAND(void, CAR_WANDER_RANDOMLY, CVehicle &vehicle) {
    CCarCtrl::JoinCarWithRoadSystem(&vehicle);
    SetOffOn(vehicle, CARMISSION_CRUISE);
}
// Only the mission ends; engine, status and cruise speed stay as they are.
COMMAND(void, CAR_SET_IDLE, CVehicle &vehicle) { vehicle.AutoPilot.m_nCarMission = CARMISSION_NONE; }
COMMAND(void, SET_CAR_MISSION, CVehicle &vehicle, Index<NUM_CAR_MISSIONS> mission) {
    StartMission(vehicle, static_cast<eCarMission>(static_cast<int>(mission)));
}
COMMAND(void, SET_CAR_DRIVING_STYLE, CVehicle &vehicle, Index<NUM_DRIVING_STYLES> style) {
    vehicle.AutoPilot.m_nDrivingStyle = static_cast<eDrivingStyle>(static_cast<int>(style));
}
COMMAND(void, SET_CAR_CRUISE_SPEED, CVehicle &vehicle, float speed) {
    // The handling keeps its top speed per step, and times 60 it is per second like the script's
    // number. With 0.5 the limit is 30, so 80 becomes 30 and 20.7 becomes 20. The clamp turns
    // negative speeds into 0 and keeps the cast to a byte from wrapping.
    const float limit = 60.0f * vehicle.pHandling->m_transmission.m_fMaxVelocity;
    vehicle.AutoPilot.m_nCruiseSpeed = static_cast<uint8_t>(std::clamp(truncToInt(std::min(speed, limit)), 0, 255));
}

COMMAND(void, SET_CAR_TEMP_ACTION, CVehicle &vehicle, Index<NUM_TEMP_ACTIONS> action, int ms) {
    vehicle.AutoPilot.Interrupt(static_cast<eTempAction>(static_cast<int>(action)), static_cast<uint32_t>(ms));
}
COMMAND(void, CAR_RAM_CAR, CVehicle &vehicle, Expected<CVehicle, "pTarget"> target) {
    // The &* makes a plain pointer out of the checked wrapper.
    CCarAI::TellCarToRamOtherCar(&vehicle, &*target);
}
COMMAND(void, MAKE_CAR_JOIN_ROAD_TOWARDS_PLAYER, CVehicle &vehicle) {
    // His position is taken once, at this moment, so the vehicle does not follow him. Mission,
    // speed and engine are not set here.
    CCarCtrl::JoinCarWithRoadSystemGotoCoors(&vehicle, FindPlayerCoors(), false);
}
// Which ways it takes.
COMMAND(void, SET_CAR_ROUTE_SEED, CVehicle &vehicle, int seed) { vehicle.m_routeSeed = static_cast<int16_t>(seed); }
// Of a bike it says instead that its riders, the player apart, neither fall off nor drown in the water.
COMMAND(void, SET_CAR_STAY_IN_SLOW_LANE, CVehicle &vehicle, bool on) {
    if(vehicle.IsBike())
        static_cast<CBike &>(vehicle).bRidersSafeInWater = on;
    else
        vehicle.AutoPilot.bStayInSlowLane = on;
}
// Sets the slow-lane flag on every kind of vehicle; for a bike this is the way to it, since the
// command above does something else there.
COMMAND(void, SET_CAR_ROUTE_CHOICE_FLAG, CVehicle &vehicle, bool on) { vehicle.AutoPilot.bStayInSlowLane = on; }
COMMAND(void, SET_CAR_NOT_ROUTE_FLAG, CVehicle &vehicle, bool changesLevel) {
    // The field says the opposite of the argument: true allows a change of level and clears it.
    vehicle.AutoPilot.bStayOnLevel = !changesLevel;
}

// ---------------------------------------------------------------- boats and helicopters

COMMAND(void, BOAT_GOTO_COORDS, CBoat &boat, CVector place) {
    // A height at or below the limit means none was given, and GetWaterLevel then writes the
    // surface into place.z. If it finds no water the height is 0. A height the script did give is
    // kept, because the second test is not reached.
    if(place.z <= MAP_Z_LOW_LIMIT && !CWaterLevel::GetWaterLevel(place.x, place.y, 0.0f, &place.z, true))
        place.z = 0.0f;
    // Set directly, as no road join is made for boats.
    boat.AutoPilot.m_vecDestination = place;
    SetOffOn(boat, CARMISSION_GOTOCOORDS_BOAT);
    boat.m_entityStatus = STATUS_PHYSICS;
}
COMMAND(void, BOAT_STOP, CBoat &boat) {
    boat.AutoPilot.m_nCarMission = CARMISSION_NONE;
    // The next BOAT_GOTO_COORDS raises this to no more than 1, so a script that wants a faster
    // boat has to set the cruise speed again.
    boat.AutoPilot.m_nCruiseSpeed = 0;
    boat.m_entityStatus = STATUS_PHYSICS;
    boat.bEngineOn = false;
}
COMMAND(void, SET_BOAT_CRUISE_SPEED, CBoat &boat, float speed) {
    // Unlike for cars, the handling sets no limit here, only the byte does: 300 becomes 255 and -5
    // becomes 0.
    boat.AutoPilot.m_nCruiseSpeed = static_cast<uint8_t>(std::clamp(truncToInt(speed), 0, 255));
}
COMMAND(void, ANCHOR_BOAT, Expected<CBoat, "pBoat && pBoat->m_vehType == VEHICLE_TYPE_BOAT"> boat, bool on) {
    boat->m_holdStill = on;
}

// Null, after a report with the command's own words, when it is no aircraft of this kind.
static CAutomobile *AsAircraft(CRunningScript &script, CVehicle *vehicle, eVehicleAppearance kind, const char *check) {
    // Null is tested first, and IsCar is part of the test because the result is cast to
    // CAutomobile.
    const bool isIt = vehicle && vehicle->IsCar() && vehicle->GetVehicleAppearance() == kind;
    return script.Check(isIt, check) ? static_cast<CAutomobile *>(vehicle) : nullptr;
}
static CAutomobile *AsHeli(CRunningScript &script, CVehicle *vehicle) {
    return AsAircraft(script, vehicle, VEHICLE_APPEARANCE_HELI, "pHeli && pHeli->IsCar() && pHeli->IsRealHeli()");
}

COMMAND(void, HELI_GOTO_COORDS, CRunningScript &script, CVehicle *vehicle, CVector place, int minHeight) {
    // Calls AsAircraft directly and not AsHeli, because this command reports in words of its own.
    // The lowest height is cut to a byte, so 255 is the most and 300 would become 44.
    if(CAutomobile *heli = AsAircraft(script, vehicle, VEHICLE_APPEARANCE_HELI,
                                      "pVehicle && pVehicle->GetVehicleAppearance() == VEHICLE_APPEARANCE_HELI"))
        heli->TellHeliToGoToCoors(place.x, place.y, place.z, static_cast<uint8_t>(minHeight));
}
COMMAND(void, PLANE_GOTO_COORDS, CRunningScript &script, CVehicle *vehicle, CVector place, int minHeight) {
    if(CAutomobile *plane =
           AsAircraft(script, vehicle, VEHICLE_APPEARANCE_PLANE, "pPlane && pPlane->IsCar() && pPlane->IsRealPlane()"))
        plane->TellPlaneToGoToCoors(place.x, place.y, place.z, static_cast<uint8_t>(minHeight));
}

// Less than none makes no sense, so negative values count as 0.
COMMAND(void, SET_CAR_DENSITY_MULTIPLIER, float density) { CCarCtrl::CarDensityMultiplier = std::max(density, 0.0f); }

// ---------------------------------------------------------------- in which state it is

static bool HasDrownedPlayer(const CVehicle &vehicle) {
    const CPed *driver = vehicle.pDriver;
    // Boats are left out, since being in the water is normal for them.
    const bool isUnderWater = vehicle.bIsInWater && !vehicle.IsBoat();
    return isUnderWater && driver && driver->IsPlayer() && driver->IsDyingOrDead();
}

COMMAND(bool, IS_CAR_DEAD, CVehicle *vehicle) {
    // The order matters: a vehicle that no longer exists counts as dead, and only after that test
    // may the pointer be followed.
    if(!vehicle || vehicle->m_entityStatus == STATUS_WRECKED || HasDrownedPlayer(*vehicle))
        return true;
    // An up vector below -0.6 means tipped by more than about 127 degrees, and it counts only
    // while the boat is in the water.
    return vehicle->IsBoat() && vehicle->bIsInWater && vehicle->GetUp().z < -0.6f; // capsized
}
COMMAND(bool, IS_CAR_MODEL, CVehicle &vehicle, Model model) { return vehicle.m_modelIndex == model; }
COMMAND(bool, IS_CAR_STOPPED, CVehicle &vehicle) { return CTheScripts::IsVehicleStopped(vehicle); }
COMMAND(bool, IS_CAR_HEALTH_GREATER, CVehicle &vehicle, int health) {
    // Strictly greater: a health of 500 asked against 500 answers false.
    return vehicle.m_fHealth > static_cast<float>(health);
}
// The fraction is cut off, so 999.9 reads as 999, while IS_CAR_HEALTH_GREATER with 999 still
// answers true.
COMMAND(int32_t, GET_CAR_HEALTH, CVehicle &vehicle) { return truncToInt(vehicle.m_fHealth); }
COMMAND(void, SET_CAR_HEALTH, CVehicle &vehicle, int health) { vehicle.m_fHealth = static_cast<float>(health); }
COMMAND(void, BLOW_UP_CAR, CVehicle &vehicle) { vehicle.BlowUpCar(nullptr); }

// Tipped past its side and not yet on its roof, it is neither.
COMMAND(bool, IS_CAR_UPSIDEDOWN, CVehicle &vehicle) { return vehicle.GetUp().z <= -0.97f; }
// Upright reaches to a tilt of 90 degrees, upside down begins at about 166. At 120 degrees the up
// vector has a z of -0.5 and both commands answer false.
COMMAND(bool, IS_CAR_UPRIGHT, CVehicle &vehicle) { return vehicle.GetUp().z >= 0.0f; }

COMMAND(void, ADD_UPSIDEDOWN_CAR_CHECK, int vehicle) { CTheScripts::UpsideDownCars.AddCarToCheck(vehicle); }
COMMAND(void, REMOVE_UPSIDEDOWN_CAR_CHECK, int vehicle) { CTheScripts::UpsideDownCars.RemoveCarFromCheck(vehicle); }
// Goes by the list that ADD_UPSIDEDOWN_CAR_CHECK fills, where IS_CAR_UPSIDEDOWN looks at the
// vehicle at this moment.
COMMAND(bool, IS_CAR_UPSIDE_DOWN_FOR_A_WHILE, int vehicle) {
    return CTheScripts::UpsideDownCars.HasCarBeenUpsideDownForAWhile(vehicle);
}

// How many ride along, and for how many there is room.
COMMAND(int32_t, GET_CAR_FIRST_STATE_BYTE, CVehicle &vehicle) { return vehicle.m_numPassengers; }
COMMAND(int32_t, GET_CAR_SECOND_STATE_BYTE, CVehicle &vehicle) { return vehicle.m_maxPassengers; }
COMMAND(bool, IS_CAR_STATE_BYTE_ZERO, CVehicle &vehicle) { return vehicle.m_numPassengers == 0; }

// ---------------------------------------------------------------- what it is like

COMMAND(void, CHANGE_CAR_COLOUR, CVehicle &vehicle, int colour1, int colour2) {
    const int NUM_COLOURS = 256;
    // This only writes to the log. The colours are stored all the same, cut to a byte, so 300
    // becomes 44.
    if(colour1 >= NUM_COLOURS || colour2 >= NUM_COLOURS)
        kx7_debug("[DBG]: CHANGE_CAR_COLOUR - Colours must be less than %d", NUM_COLOURS);
    vehicle.m_currentColour1 = static_cast<uint8_t>(colour1);
    vehicle.m_currentColour2 = static_cast<uint8_t>(colour2);
}

COMMAND(void, SET_CAR_HEAVY, CVehicle &vehicle, bool isHeavy) {
    vehicle.bHeavy = isHeavy;
    // Reckoned from the handling and not from the present mass, so calling it twice does not
    // multiply twice, and switching it off restores the exact value. A handling mass of 1000 gives
    // 3000 each time.
    vehicle.m_fMass = vehicle.pHandling->m_fMass * (isHeavy ? 3.0f : 1.0f);
    vehicle.m_fTurnMass = vehicle.pHandling->m_fTurnMass * (isHeavy ? 5.0f : 1.0f);
}

COMMAND(void, SET_TAXI_LIGHTS, CAutomobile &taxi, bool on) { taxi.SetTaxiLight(on); }

COMMAND(void, SET_CAR_SCRIPT_FLOAT, CVehicle &vehicle, float value) { vehicle.m_fSpareFloats[0] = value; }

// Where it looks while it flies, and when it hangs in the air.
COMMAND(void, SET_HELI_ORIENTATION, CRunningScript &script, CVehicle *vehicle, float degrees) {
    CAutomobile *heli = AsHeli(script, vehicle);
    // Infinity has to be stopped here, as fmod would make NaN of it.
    if(!heli || !std::isfinite(degrees))
        return;
    // fmod keeps the sign, so a negative rest is moved up by a full turn and the result is not
    // below 0. 0 degrees becomes -90 and is stored as 270 degrees in radians; 450 becomes 360 and
    // is stored as 0.
    const float turn = std::fmod(DegToRad(degrees - 90.0f), TWOPI);
    heli->m_heliOrientation = turn < 0.0f ? turn + TWOPI : turn;
}
COMMAND(void, CLEAR_HELI_ORIENTATION, CRunningScript &script, CVehicle *vehicle) {
    // -1 lies outside what SET_HELI_ORIENTATION can store, so it can stand for no orientation.
    if(CAutomobile *heli = AsHeli(script, vehicle))
        heli->m_heliOrientation = -1.0f;
}
COMMAND(void, SET_HELI_SCRIPT_FLAG, CRunningScript &script, CVehicle *vehicle) {
    // There is no argument for on or off: the command can only set the flag.
    if(CAutomobile *heli = AsHeli(script, vehicle))
        heli->bHeliScriptFlag = true;
}
