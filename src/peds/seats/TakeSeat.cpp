// The last step on the way in: from now on he drives, or rides along.

#include "peds/seats/Seats.h"

#include "audio/AudioManager.h"
#include "control/traffic/CarCtrl.h"
#include "core/events/EventList.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "peds/player/PlayerPed.h"

// ---------------------------------------------------------------- a driver who has not got out in time

static void PutOut(CPed &driver, CVehicle &vehicle) {
    SetReference(driver.m_pMyVehicle, &vehicle);
    CPed::PedSetOutCarCB(nullptr, &driver);
    driver.PositionPedOutOfCollision();
}

// False when the ped has to do without the seat. Whoever is on his way out already only has to finish that.
static bool ClearWheel(CPed &ped, CVehicle &vehicle) {
    CPed *driver = vehicle.pDriver;
    const bool takesWheel = WantsWheel(ped) || ped.m_nPedState == PED_CARJACK;
    if(!driver || driver == &ped || !takesWheel || vehicle.bIsBus || driver->m_nPedState != PED_DRIVING)
        return true;
    const bool isInCharge = ped.IsPlayer() || (ped.m_nCreatedBy == PED_CREATED_BY_MISSION && !driver->IsPlayer());
    if(!isInCharge || driver->m_nObjective != OBJECTIVE_LEAVE_CAR)
        return false;
    if(driver->m_nCreatedBy == PED_CREATED_BY_MISSION)
        PutOut(*driver, vehicle);
    else {
        driver->SetDead();
        driver->FlagToDestroyWhenNextProcessed();
    }
    if(vehicle.pDriver)
        vehicle.RemoveDriver();
    return true;
}

// ---------------------------------------------------------------- what others make of it

static void CountForScripts(CPed &ped) {
    const int FARE = 5; // of the player's bus
    if(ped.bRemoveFromWorldWhenSeated) {
        ped.bRemoveFromWorldWhenSeated = false;
        ped.bRemoveFromWorld = true;
    }
    if(!ped.bCountForScriptOnEntry)
        return;
    ped.bCountForScriptOnEntry = false;
    if(CPlayerPed *player = FindPlayerPed())
        player->m_nScriptCounter += FARE;
}

static void BeginService(CPed &ped, const CVehicle &vehicle) {
    const bool serves = ped.m_nPedType == PEDTYPE_PROSTITUTE && ped.m_nCreatedBy == PED_CREATED_BY_POPULATION;
    if(!serves || !vehicle.pDriver || !vehicle.pDriver->IsPlayer())
        return;
    CPlayerInfo &player = FindPlayerInfo();
    player.m_nNextServiceTime = Now() + 3000;
    player.m_nNextChargeTime = Now() + 1000;
    player.m_nServiceInterval = 1000;
    SetReference(player.m_pSolicitingPed, &ped);
}

static void ClaimForPlayer(CPed &player, CVehicle &vehicle) {
    const int IS_SEEN = 1500; // ms
    if(vehicle.m_createdBy == VEHICLE_CREATED_BY_MISSION)
        return;
    CCarCtrl::RegisterVehicleOfInterest(&vehicle);
    if(!vehicle.bHasBeenOwnedByPlayer)
        CEventList::RegisterEvent(EVENT_STEAL_CAR, EVENT_ENTITY_VEHICLE, &vehicle, &player, IS_SEEN);
    vehicle.bHasBeenOwnedByPlayer = true;
}

// ---------------------------------------------------------------- seats

static void TellPassengersToLeave(const CPed &driver, CVehicle &vehicle) {
    for(CPed *passenger : vehicle.pPassengers) {
        const bool isHis = passenger && driver.bIsLeader && passenger->m_leader == &driver;
        if(!passenger || isHis || passenger->bLinedUpWithCar || passenger->bResumeWanderAtNode)
            continue;
        passenger->m_leaveCarTimer = Now();
        passenger->SetObjective(OBJECTIVE_LEAVE_CAR, &vehicle);
    }
}

static void JoinTraffic(CVehicle &vehicle) {
    const uint8_t CRUISE = 25; // m/s
    CCarCtrl::JoinCarWithRoadSystem(&vehicle);
    vehicle.AutoPilot.m_nTempAction = TEMPACTION_NONE;
    vehicle.AutoPilot.m_nDrivingStyle = DRIVESTYLE_AVOID_CARS;
    vehicle.AutoPilot.m_nCarMission = CARMISSION_CRUISE;
    vehicle.AutoPilot.m_nCruiseSpeed = CRUISE;
}

// Whatever moved on rails or lay still has speeds of its own from now on.
static void WakeUp(CVehicle &vehicle, bool byPlayer) {
    if(vehicle.m_entityStatus == STATUS_SIMPLE)
        vehicle.m_vecMoveSpeed = vehicle.m_vecTurnSpeed = ZERO_VECTOR;
    vehicle.m_entityStatus = byPlayer ? STATUS_PLAYER : STATUS_PHYSICS;
}

static void TakeWheel(CPed &ped, CVehicle &vehicle) {
    TellPassengersToLeave(ped, vehicle);
    WakeUp(vehicle, ped.IsPlayer());
    vehicle.SetDriver(&ped);
    if(vehicle.m_createdBy == VEHICLE_CREATED_PARKED) {
        vehicle.m_createdBy = VEHICLE_CREATED_RANDOM;
        CCarCtrl::NumRandomCars++;
        CCarCtrl::NumParkedCars--;
    }
    TakeOver(vehicle);
    if(vehicle.IsLawEnforcementVehicle())
        vehicle.ChangeLawEnforcerState(ped.m_nPedType == PEDTYPE_COP);
    const bool isAnybody =
        !ped.IsPlayer() && ped.m_nPedType != PEDTYPE_EMERGENCY && ped.m_nCreatedBy == PED_CREATED_BY_POPULATION;
    if(isAnybody)
        JoinTraffic(vehicle);
}

static bool TakePassengerSeat(CPed &ped, CVehicle &vehicle) {
    const uint8_t CRUISE = 17; // m/s
    if(vehicle.pDriver && ped.m_nCreatedBy == PED_CREATED_BY_POPULATION && !ped.IsPlayer())
        vehicle.AutoPilot.m_nCruiseSpeed = CRUISE;
    const auto takes = [&](uint8_t seat) { return vehicle.AddPassenger(&ped, seat); };
    switch(vehicle.bIsBus || vehicle.IsBike() ? 0 : ped.m_vehDoor) {
    case CAR_DOOR_RF:
        if(takes(0))
            return true;
        break;
    case CAR_DOOR_LR:
        if(takes(1))
            return true;
        break;
    case CAR_DOOR_RR:
        if(takes(2))
            return true;
        break;
    default: break;
    }
    return vehicle.AddPassenger(&ped); // the first free one
}

// He went there for the vehicle's sake, or it was his way to something that a vehicle does not help with.
static void ForgetErrand(CPed &ped) {
    const ObjectiveSet NO_LONGER{ OBJECTIVE_KILL_CHAR_ON_FOOT, OBJECTIVE_GOTO_CHAR_ON_FOOT, OBJECTIVE_RUN_TO_AREA,
                                  OBJECTIVE_SPRINT_TO_AREA };
    const ObjectiveSet STILL = KILL_OBJECTIVES | AREA_OBJECTIVES | ATTRACTOR_OBJECTIVES |
                               ObjectiveSet{ OBJECTIVE_LEAVE_CAR, OBJECTIVE_FOLLOW_CAR_IN_CAR };
    if(!ENTER_CAR_OBJECTIVES.Has(ped.m_nObjective))
        return;
    ped.bObjectiveDoneForScript = true;
    if(NO_LONGER.Has(ped.m_nPrevObjective))
        ped.m_nPrevObjective = OBJECTIVE_NONE;
    ped.RestorePreviousObjective();
    if(!STILL.Has(ped.m_nObjective))
        ped.m_nObjective = OBJECTIVE_NONE;
}

static void SitDownInBoat(CPed &ped, CVehicle &boat) {
    if(boat.m_entityStatus == STATUS_SIMPLE) {
        boat.m_vecMoveSpeed = CVector(0.0f, 0.0f, -0.00001f);
        boat.m_vecTurnSpeed = ZERO_VECTOR;
    }
    boat.m_entityStatus = ped.IsPlayer() ? STATUS_PLAYER : STATUS_PHYSICS;
    if(ped.IsPlayer()) {
        CCarCtrl::RegisterVehicleOfInterest(&boat);
        AudioManager.PlayerJustGotInCar();
    }
    boat.SetDriver(&ped);
    boat.bEngineOn = true;
    ped.SetPedState(PED_DRIVING);
    ped.AddInCarAnims(&boat, true);
    ped.RemoveWeaponWhenEnteringVehicle();
}

static bool SitDown(CPed &ped, CVehicle &vehicle) {
    const int ALARM_TIME = 15000; // ms
    const int ARMED = -1;
    ped.bDoBloodyFootprints = false;
    if(vehicle.m_alarmState == ARMED)
        vehicle.m_alarmState = ALARM_TIME;
    const bool drives = WantsWheel(ped);
    if(drives)
        TakeWheel(ped, vehicle);
    else if(!TakePassengerSeat(ped, vehicle))
        return false;
    if(ped.IsPlayer())
        AudioManager.PlayerJustGotInCar();
    ped.SetPedState(PED_DRIVING);
    ForgetErrand(ped);
    if(vehicle.bIsBus && vehicle.m_gettingInFlags == 0)
        static_cast<CAutomobile &>(vehicle).SetBusDoorTimer(1000, 1);
    ped.AddInCarAnims(&vehicle, drives);
    if(vehicle.bIsBus && !drives)
        ped.bDrawInVehicle = false;
    if(ped.IsPlayer())
        ClaimForPlayer(ped, vehicle);
    ped.bLinedUpWithCar = true;
    return true;
}

// Or the boat on whose deck he stood would still carry him along when he gets out, wherever that is.
void LeaveDeck(CPed &ped, const CVehicle &vehicle) {
    if(!vehicle.IsBoat())
        SetReference(ped.m_pCurrentPhysSurface, nullptr);
}

void CPed::PedSetInCarCB(CAnimBlendAssociation *anim, void *arg) {
    CPed &ped = AsPed(arg);
    CVehicle *vehicle = ped.m_pMyVehicle;
    if(anim && !GoesOn(ped, anim))
        return;
    if(!vehicle || vehicle->m_entityStatus == STATUS_WRECKED || ped.IsDyingOrDead())
        return;
    if(!ClearWheel(ped, *vehicle)) {
        ped.QuitEnteringCar();
        return;
    }
    CountForScripts(ped);
    BeginService(ped, *vehicle);
    DropVehicleAnim(ped);
    ped.ReleaseDoor();
    vehicle->bIsBeingCarJacked = false;
    ped.m_bInVehicle = true;
    LeaveDeck(ped, *vehicle);
    if(ped.IsPlayer() && static_cast<CPlayerPed &>(ped).m_bAdrenalineActive)
        static_cast<CPlayerPed &>(ped).ClearAdrenaline();
    if(vehicle->IsBoat())
        SitDownInBoat(ped, *vehicle);
    else if(!SitDown(ped, *vehicle)) { // no seat is left
        ped.m_bInVehicle = false;
        ped.QuitEnteringCar();
    }
}
