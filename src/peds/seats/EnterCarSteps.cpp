// Door open, somebody out, oneself in, door closed: each motion ends in the next step.

#include "peds/seats/Seats.h"

#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/CopPed.h"
#include "peds/kinds/PedStats.h"
#include "peds/objectives/ObjectiveSet.h"
#include "peds/player/PlayerPed.h"

static bool IsDriving(const CPed &ped) { return ped.m_nPedState == PED_DRIVING; }

bool GoesOn(CPed &ped, CAnimBlendAssociation *anim) {
    if(anim && anim == ped.m_pVehicleAnim)
        ped.m_pVehicleAnim = nullptr;
    DropAnim(anim);
    const bool isLost = !ped.m_pMyVehicle || ped.m_pMyVehicle->m_entityStatus == STATUS_WRECKED;
    if(isLost || ped.IsDyingOrDead())
        return false; // his next frame notices
    if(ped.IsGettingIn())
        return true;
    if(!IsDriving(ped))
        ped.QuitEnteringCar();
    return false;
}

// ---------------------------------------------------------------- whoever sits there

// For whom the door stands open: a driver is reached from the other side too.
static CPed *FindOccupant(const CPed &ped, const CVehicle &vehicle) {
    const bool onlyRides = ped.m_nObjective == OBJECTIVE_ENTER_CAR_AS_PASSENGER;
    if(vehicle.bIsBus && ped.m_vehDoor == CAR_DOOR_LF && onlyRides)
        return nullptr;
    CPed *occupant = GetOccupant(vehicle, ped.m_vehDoor);
    const bool reachesOver =
        !occupant && ped.m_vehDoor == CAR_DOOR_RF && (WantsWheel(ped) || ped.m_nPedType == PEDTYPE_COP);
    return reachesOver ? vehicle.pDriver : occupant;
}

void TellGang(CPed &victim, CPed &attacker) {
    if(victim.IsGangMember())
        victim.RegisterThreatWithGangPeds(&attacker);
}

void DragOut(CPed &ped, CPed &occupant, bool quick) {
    CVehicle &vehicle = *ped.m_pMyVehicle;
    CPlayerPed *player = nullptr;
    CCopPed *cop = nullptr;
    vehicle.MakeNonDraggedPedsLeaveVehicle(&occupant, &ped, player, cop);
    if(player && cop) {
        cop->QuitEnteringCar();
        vehicle.m_entityStatus = STATUS_PLAYER_DISABLED;
        cop->SetArrestPlayer(player);
    }
    if(&occupant == player)
        return;
    occupant.SetBeingDraggedFromCar(&vehicle, ped.m_vehDoor, quick);
    TellGang(occupant, ped);
}

void ThrowOffDoor(CPed &ped) {
    const int DOWN_TIME = 1000; // ms
    const bool isLeft = IsLeftDoor(ped.m_vehDoor);
    ped.QuitEnteringCar();
    ped.SetFall(DOWN_TIME, isLeft ? ANIM_KO_SPIN_L : ANIM_KO_SPIN_R, false);
}

// ---------------------------------------------------------------- opening

static bool CanPullOutAtOnce(const CPed &ped, const CVehicle &vehicle) {
    const CPed *driver = vehicle.pDriver;
    return driver && ped.m_vehDoor == CAR_DOOR_LF && !vehicle.bLowVehicle && IsDriving(*driver) &&
           driver->m_nCreatedBy != PED_CREATED_BY_MISSION && !driver->bMayNotBeDraggedOut;
}

static void OpenDoor(CPed &ped, CVehicle &vehicle) {
    const bool isLeft = IsLeftDoor(ped.m_vehDoor);
    if(IsVanRearDoor(vehicle, ped.m_vehDoor))
        PlayStep(ped, ANIMGROUP_VAN, isLeft ? ANIM_VAN_OPENL : ANIM_VAN_OPEN, CPed::PedAnimDoorOpenCB);
    else if(vehicle.bIsBus)
        PlayStep(ped, ANIMGROUP_COACH, isLeft ? ANIM_COACH_OPNL : ANIM_COACH_OPNL_2, CPed::PedAnimDoorOpenCB);
    else if(isLeft && WantsWheel(ped) && CanPullOutAtOnce(ped, vehicle)) {
        PlayStep(ped, ANIMGROUP_MAN, ANIM_CAR_QJACK, CPed::PedAnimGetInCB);
        DragOut(ped, *vehicle.pDriver, true);
    } else if(isLeft && WantsWheel(ped) && !vehicle.pDriver && vehicle.IsOpenTopCar())
        PlayStep(ped, ANIMGROUP_MAN, ANIM_CAR_JUMPIN_LHS, CPed::PedAnimGetInCB);
    else
        PlayStep(ped, ANIMGROUP_MAN, isLeft ? ANIM_CAR_OPEN_LHS : ANIM_CAR_OPEN_RHS, CPed::PedAnimDoorOpenCB);
}

static void ReachCarDoor(CPed &ped, CVehicle &vehicle) {
    const eDoors door = GetCarDoor(ped.m_vehDoor);
    const bool isOpen = vehicle.IsDoorMissing(door) || vehicle.IsDoorFullyOpen(door);
    if(!isOpen && !vehicle.CanPedOpenLocks(&ped)) {
        ped.bCancelEnteringCar = true;
        PlayStep(ped, ANIMGROUP_MAN, IsLeftDoor(ped.m_vehDoor) ? ANIM_CAR_DOORLOCKED_LHS : ANIM_CAR_DOORLOCKED_RHS,
                 CPed::PedAnimDoorOpenCB);
        return;
    }
    vehicle.AutoPilot.m_nCruiseSpeed = 0;
    const bool hasOnlyDriver = ped.m_vehDoor == CAR_DOOR_RF && vehicle.m_maxPassengers == 0 && vehicle.pDriver;
    if(!isOpen)
        OpenDoor(ped, vehicle);
    else if(ped.m_nPedState == PED_CARJACK || hasOnlyDriver)
        CPed::PedAnimDoorOpenCB(nullptr, &ped);
    else
        ClimbIn(ped, vehicle);
}

void CPed::PedAnimAlignCB(CAnimBlendAssociation *anim, void *arg) {
    CPed &ped = AsPed(arg);
    if(!GoesOn(ped, anim))
        return;
    if(ped.m_vehDoor == 0 || ped.m_fHealth <= 0.0f)
        ped.QuitEnteringCar();
    else if(CBike *bike = As<CBike>(ped.m_pMyVehicle))
        MountBike(ped, *bike);
    else
        ReachCarDoor(ped, *ped.m_pMyVehicle);
}

// ---------------------------------------------------------------- at the open door

// Low cars, then all others; left, then right.
static const AnimationId getInAnims[2][2] = { { ANIM_CAR_GETINL_LHS, ANIM_CAR_GETINL_RHS },
                                              { ANIM_CAR_GETIN_LHS, ANIM_CAR_GETIN_RHS } };
static const AnimationId closeAnims[2][2] = { { ANIM_CAR_CLOSEDOORL_LHS, ANIM_CAR_CLOSEDOORL_RHS },
                                              { ANIM_CAR_CLOSEDOOR_LHS, ANIM_CAR_CLOSEDOOR_RHS } };
static const AnimationId pullOutAnims[2][2] = { { ANIM_CAR_PULLOUTL_LHS, ANIM_CAR_PULLOUTL_RHS },
                                                { ANIM_CAR_PULLOUT_LHS, ANIM_CAR_PULLOUT_RHS } };

static AnimationId Choose(const AnimationId (&anims)[2][2], const CPed &ped, const CVehicle &vehicle) {
    return anims[vehicle.bLowVehicle ? 0 : 1][IsLeftDoor(ped.m_vehDoor) ? 0 : 1];
}

void ClimbIn(CPed &ped, CVehicle &vehicle) {
    const bool isLeft = IsLeftDoor(ped.m_vehDoor);
    if(vehicle.IsBike())
        PlayStep(ped, GetBikeGroup(vehicle), isLeft ? ANIM_BIKE_JUMPONR : ANIM_BIKE_JUMPONL, CPed::PedAnimGetInCB);
    else if(IsVanRearDoor(vehicle, ped.m_vehDoor))
        PlayStep(ped, ANIMGROUP_VAN, isLeft ? ANIM_VAN_GETINL : ANIM_VAN_GETIN, CPed::PedAnimGetInCB);
    else if(vehicle.bIsBus)
        PlayStep(ped, ANIMGROUP_COACH, isLeft ? ANIM_COACH_INL : ANIM_COACH_INL_2, CPed::PedAnimGetInCB);
    else
        PlayStep(ped, ANIMGROUP_MAN, Choose(getInAnims, ped, vehicle), CPed::PedAnimGetInCB);
}

static void LeaveSwinging(CVehicle &vehicle, uint32_t door) {
    if(vehicle.IsCar() && !vehicle.IsDoorMissing(GetCarDoor(door)))
        static_cast<CAutomobile &>(vehicle).m_damageManager.SetDoorStatus(GetCarDoor(door), DOOR_STATUS_SWINGING);
}

// Locked, or he has changed his mind.
static void TurnAway(CPed &ped, CVehicle &vehicle) {
    const CPed *driver = vehicle.pDriver;
    if(ped.IsPlayer() && driver && driver->m_nPedType == PEDTYPE_COP)
        static_cast<CPlayerPed &>(ped).SetWantedLevelNoDrop(1);
    if(vehicle.CanPedOpenLocks(&ped))
        LeaveSwinging(vehicle, ped.m_vehDoor);
    ped.QuitEnteringCar();
}

static bool MovesOn(const CVehicle &vehicle) {
    const float TOO_FAST = 0.2f; // m in a time step
    const bool flies = vehicle.IsCar() && vehicle.GetVehicleAppearance() == VEHICLE_APPEARANCE_HELI &&
                       static_cast<const CAutomobile &>(vehicle).m_wheelsOnGround == 0;
    return flies || vehicle.m_vecMoveSpeed.Magnitude() > TOO_FAST;
}

// The one whom he is after sits behind the wheel, or has gone.
static void ArrestInstead(CPed &ped, CVehicle &vehicle) {
    CPed *victim = ped.m_pedInObjective;
    CCopPed &cop = static_cast<CCopPed &>(ped);
    ped.QuitEnteringCar();
    if(!victim || !IsDriving(*victim)) {
        LeaveSwinging(vehicle, CAR_DOOR_RF);
        return;
    }
    if(victim->IsPlayer()) {
        vehicle.m_entityStatus = STATUS_PLAYER_DISABLED;
        cop.SetArrestPlayer(victim);
        return;
    }
    ped.ClearObjective();
    ped.SetWanderPath(CGeneral::GetRandomNodeHeading());
}

static void PullOutOccupant(CPed &ped, CVehicle &vehicle, CPed *occupant) {
    const bool isPoliceBesideDriver = ped.m_nPedType == PEDTYPE_COP && !IsLeftDoor(ped.m_vehDoor);
    if(vehicle.IsUpsideDown()) {
        CPed *victim = ped.m_pedInObjective;
        ped.QuitEnteringCar();
        if(ped.m_nPedType == PEDTYPE_COP && victim && victim->IsPlayer())
            static_cast<CCopPed &>(ped).SetArrestPlayer(victim);
    } else if(isPoliceBesideDriver && (!occupant || occupant->bMayNotBeDraggedOut))
        ArrestInstead(ped, vehicle);
    else if(!occupant)
        ClimbIn(ped, vehicle);
    else if(occupant->bMayNotBeDraggedOut || !IsDriving(*occupant))
        ped.QuitEnteringCar();
    else {
        PlayStep(ped, ANIMGROUP_MAN, Choose(pullOutAnims, ped, vehicle), CPed::PedAnimPullPedOutCB);
        DragOut(ped, *occupant, false);
    }
}

// He has lifted the bike. One that lay on its back may have resisted.
static void StandUpright(CVehicle &bike) {
    if(bike.GetUp().z > 0.5f)
        return;
    bool isFound = false;
    CVector place = bike.GetPosition();
    const float ground = CWorld::FindGroundZFor3DCoord(place.x, place.y, place.z + 0.5f, &isFound);
    if(isFound)
        place.z = ground + bike.GetHeightAboveRoad();
    bike.SetOrientation(0.0f, 0.0f, bike.GetHeading());
    bike.SetPosition(place);
    bike.m_vecTurnSpeed = ZERO_VECTOR;
}

// Whoever gets into a car does it at one of its four doors.
static void CheckDoor(const CPed &ped, const char *step) {
    kx7_check(IsLeftDoor(ped.m_vehDoor) || IsRearDoor(ped.m_vehDoor) || ped.m_vehDoor == CAR_DOOR_RF, "0", __FILE__,
              __LINE__, step);
}

void CPed::PedAnimDoorOpenCB(CAnimBlendAssociation *anim, void *arg) {
    CPed &ped = AsPed(arg);
    if(!GoesOn(ped, anim))
        return;
    CVehicle &vehicle = *ped.m_pMyVehicle;
    if(vehicle.IsBike()) {
        StandUpright(vehicle);
        ClimbIn(ped, vehicle);
        return;
    }
    CheckDoor(ped, __func__);
    CPed *occupant = FindOccupant(ped, vehicle);
    const bool isScene = CPad::GetPad(0)->ArePlayerControlsDisabled() && occupant && occupant->IsPlayer();
    if(ped.m_fHealth <= 0.0f || isScene) {
        ped.QuitEnteringCar();
        return;
    }
    if(ped.bCancelEnteringCar) {
        TurnAway(ped, vehicle);
        return;
    }
    LeaveSwinging(vehicle, ped.m_vehDoor);
    if(MovesOn(vehicle)) {
        ThrowOffDoor(ped);
        return;
    }
    if(!vehicle.bIsBus)
        vehicle.ProcessOpenDoor(ped.m_vehDoor, ANIM_CAR_OPEN_LHS, 1.0f);
    if(ped.m_nPedState == PED_CARJACK && !vehicle.bIsBus) {
        PullOutOccupant(ped, vehicle, occupant);
        return;
    }
    if(occupant && ped.m_vehDoor == CAR_DOOR_RF && !vehicle.bIsBus)
        occupant->SetObjective(OBJECTIVE_LEAVE_CAR, &vehicle);
    ClimbIn(ped, vehicle);
}

void CPed::PedAnimPullPedOutCB(CAnimBlendAssociation *anim, void *arg) {
    CPed &ped = AsPed(arg);
    if(!GoesOn(ped, anim))
        return;
    if(ped.bCancelEnteringCar || IsImpatient(ped) || !WantsWheel(ped))
        ped.QuitEnteringCar();
    else
        ClimbIn(ped, *ped.m_pMyVehicle);
}

// ---------------------------------------------------------------- in

static void SeatArrested(CPlayerPed &player, CVehicle &vehicle) {
    CPed::PedSetInCarCB(nullptr, &player);
    player.m_nLastPedState = player.m_nPedState;
    player.SetPedState(PED_ARRESTED);
    player.bWillKillCarJacker = false;
    vehicle.m_numGettingIn = 0;
    vehicle.m_gettingInFlags = 0;
    vehicle.bIsHandbrakeOn = true;
    vehicle.m_entityStatus = STATUS_PLAYER_DISABLED;
}

// The driver of a bus goes out by the door that the other one came in by.
static void SeatInBusWithDriver(CPed &ped, CVehicle &bus) {
    const int FOR_A_MOMENT = 400; // ms
    CPed &driver = *bus.pDriver;
    driver.SetObjective(OBJECTIVE_LEAVE_CAR, &bus);
    if(driver.IsPlayer()) {
        bus.m_entityStatus = STATUS_PLAYER_DISABLED;
        bus.bIsHandbrakeOn = true;
    }
    driver.bLeaveCarForBusJacker = true;
    bus.bIsBeingCarJacked = false;
    CPed::PedSetInCarCB(nullptr, &ped);
    const bool onlyWantsDriver = ped.m_nPedType == PEDTYPE_COP || KILL_OBJECTIVES.Has(ped.m_nObjective);
    if(onlyWantsDriver)
        ped.SetObjective(OBJECTIVE_LEAVE_CAR, &bus);
    ped.m_leaveCarTimer = Now() + FOR_A_MOMENT;
}

static bool IsColleague(const CPed &a, const CPed &b) {
    return a.m_nPedType == b.m_nPedType && (a.m_nPedType == PEDTYPE_COP || a.m_nPedType == PEDTYPE_EMERGENCY);
}

// Somebody sits down beside him and wants the wheel: he runs, or comes back for a fight.
static void ScareDriver(CPed &driver, CPed &ped, const CVehicle &vehicle) {
    if(driver.IsPlayer())
        return;
    driver.bMoveAlongPathNodes = true;
    driver.m_pLastPathNode = nullptr;
    const CPedStats *stats = driver.m_pedStats;
    const bool isAfraid = !stats || stats->fear >= stats->temper || driver.m_nCreatedBy == PED_CREATED_BY_MISSION ||
                          vehicle.m_createdBy == VEHICLE_CREATED_BY_MISSION;
    if(isAfraid) {
        driver.bFleeAfterLeavingCar = true;
        return;
    }
    driver.bWillKillCarJacker = true;
    driver.SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, &ped);
    if(driver.m_nPedType == PEDTYPE_COP && ped.IsPlayer())
        static_cast<CPlayerPed &>(ped).SetWantedLevelNoDrop(1);
}

static void PushDriverOut(CPed &ped, CVehicle &vehicle) {
    CPed &driver = *vehicle.pDriver;
    if(IsColleague(ped, driver)) {
        ped.m_nObjective = OBJECTIVE_ENTER_CAR_AS_PASSENGER;
        return;
    }
    ScareDriver(driver, ped, vehicle);
    driver.SetObjective(OBJECTIVE_LEAVE_CAR, &vehicle);
    driver.Say(SPEECH_ROBBED);
    driver.SetRadioStation();
    if(vehicle.m_doorLock == CARLOCK_UNLOCKED)
        ped.Say(SPEECH_TAKES_CAR);
}

// In a hurry he lets the door fall shut by itself.
static bool DrivesOffAtOnce(const CPed &ped, const CVehicle &vehicle) {
    const CPad &pad = *CPad::GetPad(0);
    return ped.IsPlayer() && ped.m_vehDoor == CAR_DOOR_LF && vehicle.IsCar() && !vehicle.pDriver &&
           (pad.GetAccelerate() >= 255 || pad.GetBrake() >= 255);
}

void CPed::PedAnimGetInCB(CAnimBlendAssociation *anim, void *arg) {
    CPed &ped = AsPed(arg);
    const bool jumpedIn = anim && anim->animId == ANIM_CAR_JUMPIN_LHS;
    if(!GoesOn(ped, anim))
        return;
    CVehicle &vehicle = *ped.m_pMyVehicle;
    ped.RemoveWeaponWhenEnteringVehicle();
    if(ped.IsPlayer() && ped.bWillKillCarJacker && static_cast<CPlayerPed &>(ped).m_pArrestingCop) {
        SeatArrested(static_cast<CPlayerPed &>(ped), vehicle);
        return;
    }
    if(vehicle.IsBike()) {
        PedSetInCarCB(nullptr, &ped);
        return;
    }
    const bool jumpedOverDoor = jumpedIn && vehicle.IsDoorClosed(DOOR_FRONT_LEFT);
    if(!jumpedOverDoor)
        LeaveSwinging(vehicle, ped.m_vehDoor);
    if(DrivesOffAtOnce(ped, vehicle)) {
        PedSetInCarCB(nullptr, &ped);
        return;
    }
    const bool takesWheel = WantsWheel(ped) || ped.m_nPedState == PED_CARJACK;
    if(vehicle.pDriver && vehicle.pDriver != &ped && takesWheel) {
        if(vehicle.bIsBus) {
            SeatInBusWithDriver(ped, vehicle);
            return;
        }
        if(ped.m_vehDoor != CAR_DOOR_LF)
            PushDriverOut(ped, vehicle);
    }
    if(jumpedOverDoor || vehicle.bIsBus || vehicle.IsDoorMissing(GetCarDoor(ped.m_vehDoor)))
        PedAnimDoorCloseCB(nullptr, &ped);
    else if(IsVanRearDoor(vehicle, ped.m_vehDoor))
        PlayStep(ped, ANIMGROUP_VAN, IsLeftDoor(ped.m_vehDoor) ? ANIM_VAN_CLOSEL : ANIM_VAN_CLOSE, PedAnimDoorCloseCB);
    else
        PlayStep(ped, ANIMGROUP_MAN, Choose(closeAnims, ped, vehicle), PedAnimDoorCloseCB);
}

// ---------------------------------------------------------------- door closed

static bool IsLeaving(const CPed &ped) {
    return ped.m_nObjective == OBJECTIVE_LEAVE_CAR || ped.m_nObjective == OBJECTIVE_LEAVE_CAR_AND_DIE;
}

// From beside him, the driver's seat can only be taken when it is or becomes free.
static bool IsWheelOutOfReach(CVehicle &vehicle) {
    const CPed *driver = vehicle.pDriver;
    return (vehicle.m_gettingInFlags & DOOR_FLAG_LEFT_FRONT) ||
           (driver && (!IsLeaving(*driver) || !vehicle.IsRoomForPedToLeaveCar(CAR_DOOR_LF, nullptr)));
}

static void SitBesideDriver(CPed &ped, CVehicle &vehicle) {
    vehicle.bIsBeingCarJacked = false;
    ped.m_nObjective = OBJECTIVE_ENTER_CAR_AS_PASSENGER;
    CPed::PedSetInCarCB(nullptr, &ped);
    ped.SetObjective(OBJECTIVE_LEAVE_CAR, &vehicle);
    ped.bMoveAlongPathNodes = true;
    ped.bFleeAfterLeavingCar |= !ped.IsPlayer();
    ped.m_pNextPathNode = nullptr;
}

static void Shuffle(CPed &ped, const CVehicle &vehicle) {
    PlayStep(ped, ANIMGROUP_MAN, vehicle.bLowVehicle ? ANIM_CAR_LSHUFFLE_RHS : ANIM_CAR_SHUFFLE_RHS,
             CPed::PedSetInCarCB);
}

void CPed::PedAnimDoorCloseCB(CAnimBlendAssociation *anim, void *arg) {
    CPed &ped = AsPed(arg);
    if(!GoesOn(ped, anim))
        return;
    CVehicle &vehicle = *ped.m_pMyVehicle;
    CheckDoor(ped, __func__);
    if(!vehicle.bIsBus)
        vehicle.ProcessOpenDoor(ped.m_vehDoor, ANIM_CAR_CLOSEDOOR_LHS, 1.0f);
    const bool sitsThere = ped.m_vehDoor == CAR_DOOR_LF || vehicle.bIsBus || vehicle.m_maxPassengers == 0 ||
                           ped.m_nObjective == OBJECTIVE_ENTER_CAR_AS_PASSENGER;
    if(sitsThere)
        PedSetInCarCB(nullptr, &ped);
    else if(ped.m_vehDoor == CAR_DOOR_RF && IsWheelOutOfReach(vehicle))
        SitBesideDriver(ped, vehicle);
    else
        Shuffle(ped, vehicle);
}

void CPed::PedShuffle() {
    CVehicle *vehicle = m_pMyVehicle;
    if(!vehicle || vehicle->pPassengers[0] != this || (vehicle->pDriver && !IsLeaving(*vehicle->pDriver)))
        return;
    vehicle->RemovePassenger(this);
    m_bInVehicle = false;
    m_nObjective = OBJECTIVE_ENTER_CAR_AS_DRIVER;
    m_vehDoor = CAR_DOOR_RF;
    SetPedState(PED_ENTER_CAR);
    TakeDoor(DOOR_USE_IN, vehicle, GetDoorFlags(*vehicle, m_vehDoor));
    Shuffle(*this, *vehicle);
}

void CPed::PedAnimShuffleCB(CAnimBlendAssociation *anim, void *arg) {
    if(GoesOn(AsPed(arg), anim))
        PedSetInCarCB(nullptr, arg);
}
