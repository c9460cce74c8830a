// To the vehicle, to its door, and how one gives up.

#include "audio/AudioManager.h"
#include "audio/RzAudio.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/body/PedSpeech.h"
#include "peds/objectives/ObjectiveSet.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/PedPlacement.h"
#include "peds/seats/DoorOffsets.h"
#include "peds/seats/Seats.h"
#include "vehicles/places/Cranes.h"
#include "weapons/WeaponInfo.h"

static const uint32_t LINE_UP_TIME = 600; // ms from where he stands to the exact place

void CPed::SetSeekCar(CVehicle *vehicle, uint32_t door) {
    switch(m_nPedState) {
    case PED_SEEK_CAR:
    case PED_DRIVING:
    case PED_DIE:
    case PED_DEAD:
    case PED_CARJACK:
    case PED_ENTER_CAR:
    case PED_STEAL_CAR:
    case PED_ARRESTED: return;
    default: break;
    }
    SetStoredState();
    SetReference(m_pSeekTarget, vehicle);
    SetReference(m_carInObjective, vehicle);
    SetReference(m_pMyVehicle, vehicle);
    m_vehDoor = static_cast<uint16_t>(door);
    m_distanceToCountSeekDone = 0.5f;
    SetPedState(PED_SEEK_CAR);
}

// ---------------------------------------------------------------- at the door

static bool IsDoorBusy(const CVehicle &vehicle, uint8_t flags) {
    return vehicle.bIsBeingCarJacked || ((vehicle.m_gettingInFlags | vehicle.m_gettingOutFlags) & flags);
}

static bool CanUseDoor(CVehicle &vehicle, uint32_t door) {
    return GetDoorFlags(vehicle, door) == 0 || vehicle.IsDoorReady(GetCarDoor(door)) ||
           vehicle.IsDoorFullyOpen(GetCarDoor(door));
}

// From now on the vehicle waits for him, and he goes where it goes.
static void Begin(CPed &ped, CVehicle &vehicle, ePedState state, uint32_t flags) {
    if(ped.m_nPedState != PED_SEEK_CAR && ped.m_nPedState != PED_SEEK_IN_BOAT)
        ped.SetStoredState();
    SetReference(ped.m_pSeekTarget, &vehicle);
    SetReference(ped.m_pMyVehicle, &vehicle);
    ped.SetPedState(state);
    ped.TakeDoor(DOOR_USE_IN, &vehicle, flags);
    ped.bRespondsToCollision = false;
    ped.bLinedUpWithCar = false;
    ped.bCancelEnteringCar = false;

    CVector place = CPed::GetPositionToOpenCarDoor(&vehicle, ped.m_vehDoor);
    if(!vehicle.bIsInWater)
        CPedPlacement::FindZCoorForPed(&place);
    ped.m_vecOffsetToDoor = place - ped.GetPosition();
    ped.m_nPedStateTimer = Now() + LINE_UP_TIME;
}

static void Align(CPed &ped, const CVehicle &vehicle) {
    const float HIGH = 4.4f; // m
    const float height = CPed::GetPositionToOpenCarDoor(ped.m_pMyVehicle, ped.m_vehDoor).z - ped.GetPosition().z;
    const AnimationId align = IsLeftDoor(ped.m_vehDoor) ? ANIM_CAR_ALIGN_LHS : ANIM_CAR_ALIGN_RHS;
    const bool isHigh = !vehicle.bIsBus && height > HIGH;
    PlayNext(ped, BlendAnim(ped, isHigh ? align + 1 : align, 4.0f), CPed::PedAnimAlignCB);
}

void CPed::SetEnterCar(CVehicle *vehicle, uint32_t) {
    if(CCranes::IsThisCarBeingCarriedByAnyCrane(vehicle)) {
        RestorePreviousState();
        RestorePreviousObjective();
        return;
    }
    const uint8_t flags = GetDoorFlags(*vehicle, m_vehDoor);
    if(IsPedInControl() && !IsDoorBusy(*vehicle, flags) && !GetVehicleAnim(*this) && CanUseDoor(*vehicle, m_vehDoor))
        SetEnterCar_AllClear(vehicle, m_vehDoor, flags);
    else
        SetMoveState(PEDMOVE_STILL);
}

void CPed::SetEnterCar_AllClear(CVehicle *vehicle, uint32_t door, uint32_t doorFlags) {
    bSeekCarBlocked = false;
    m_vehDoor = static_cast<uint16_t>(door);
    Begin(*this, *vehicle, PED_ENTER_CAR, doorFlags);
    if(door == CAR_DOOR_RF && m_nObjective == OBJECTIVE_ENTER_CAR_AS_DRIVER && !vehicle->IsBike())
        vehicle->bIsBeingCarJacked = true;
    if(vehicle->IsBike()) {
        vehicle->AutoPilot.m_nCruiseSpeed = 0;
        PedAnimAlignCB(nullptr, this);
    } else if(vehicle->IsBoat()) {
        bEnteredVehicleInstantly = true;
        PedSetInCarCB(nullptr, this);
    } else
        Align(*this, *vehicle);
}

// ---------------------------------------------------------------- somebody sits there

// The police also reach over to the driver, and a bus has only one who matters.
CPed *FindVictim(const CPed &ped, const CVehicle &vehicle) {
    CPed *occupant = vehicle.bIsBus ? vehicle.pDriver : GetOccupant(vehicle, ped.m_vehDoor);
    const bool reachesOver = !occupant && ped.m_vehDoor == CAR_DOOR_RF && ped.m_nPedType == PEDTYPE_COP;
    return reachesOver ? vehicle.pDriver : occupant;
}

static bool MayTakeFromMission(const CPed &ped) {
    return ped.IsPlayer() || ped.m_nCreatedBy == PED_CREATED_BY_MISSION || KILL_OBJECTIVES.Has(ped.m_nObjective);
}

void CPed::SetCarJack(CVehicle *vehicle) {
    if(vehicle->IsBoat() || m_fHealth <= 0.0f || m_nPedState == PED_CARJACK || GetVehicleAnim(*this))
        return;
    if(vehicle->m_createdBy == VEHICLE_CREATED_BY_MISSION && !MayTakeFromMission(*this))
        return;
    CPed *victim = FindVictim(*this, *vehicle);
    if(!victim || victim->m_nPedState != PED_DRIVING || victim->IsPedDoingDriveByShooting())
        return;
    const uint8_t flags = GetDoorFlags(*vehicle, m_vehDoor);
    if(CanUseDoor(*vehicle, m_vehDoor) && !IsDoorBusy(*vehicle, flags))
        SetCarJack_AllClear(vehicle, 0, flags);
}

void CPed::SetCarJack_AllClear(CVehicle *vehicle, uint32_t, uint32_t doorFlags) {
    const int GREETING = 1000; // ms
    Begin(*this, *vehicle, PED_CARJACK, doorFlags);
    vehicle->bIsBeingCarJacked = true;
    if(m_nPedType == PEDTYPE_COP)
        Say(SPEECH_ARRESTS);
    else if(vehicle->m_doorLock == CARLOCK_UNLOCKED)
        Say(SPEECH_TAKES_CAR, GREETING);
    if(vehicle->IsBike())
        PedAnimAlignCB(nullptr, this);
    else
        Align(*this, *vehicle);
}

bool CPed::IsRoomToBeCarJacked() {
    CVehicle *vehicle = m_pMyVehicle;
    if(!vehicle)
        return false;
    CVector way = vecPedQuickDraggedOutCarAnimOffset;
    if(vehicle->IsBike())
        way = vecPedStdBikeJumpRhsAnimOffset;
    else if(vehicle->bLowVehicle || m_nPedType == PEDTYPE_COP)
        way = vecPedDraggedOutCarAnimOffset;
    return vehicle->IsRoomForPedToLeaveCar(CAR_DOOR_LF, &way);
}

// ---------------------------------------------------------------- each frame

static void NoticeBikeMoment(CPed &ped, CBike &bike, const CAnimBlendAssociation &anim) {
    const float STANDS = 0.4667f, HITS = 0.4f; // s
    const float VOLUME = 3.0f;
    const bool isLifted = anim.animId >= ANIM_BIKE_PICKUPR && anim.animId <= ANIM_BIKE_PULLUPL;
    if(isLifted && bike.m_entityStatus == STATUS_ABANDONED && anim.currentTime > STANDS)
        bike.bForceLeanPhysics = true;
    const bool hits = anim.currentTime >= HITS && anim.currentTime - anim.timeStep < HITS;
    if(ped.m_nPedState != PED_CARJACK || !hits)
        return;
    if(anim.animId == ANIM_BIKE_KICK)
        RzAudio.PlayOneShot(ped.m_audioEntityId, SOUND_BIKE_KICK, VOLUME);
    else if(anim.animId == ANIM_BIKE_ELBOWR || anim.animId == ANIM_BIKE_ELBOWL)
        RzAudio.PlayOneShot(ped.m_audioEntityId, SOUND_BIKE_ELBOW, VOLUME);
}

void CPed::EnterCar() {
    CVehicle *vehicle = m_pMyVehicle;
    if(!vehicle || vehicle->m_entityStatus == STATUS_WRECKED || m_fHealth <= 0.0f) {
        QuitEnteringCar();
        SetDie(ANIM_KO_SHOT_FRONT, 4.0f, 0.0f);
        return;
    }
    const CAnimBlendAssociation *anim = GetVehicleAnim(*this);
    if(!anim) { // another motion has pushed it aside
        QuitEnteringCar();
        return;
    }
    if(m_vehDoor != 0 && vehicle->CanPedOpenLocks(this))
        vehicle->ProcessOpenDoor(m_vehDoor, anim->animId, anim->currentTime);
    bIsInTheAir = false;
    LineUpPedWithCar(LINE_UP_TO_CAR_START);
    if(CBike *bike = As<CBike>(vehicle))
        NoticeBikeMoment(*this, *bike, *anim);
}

void CPed::QuitEnteringCar() {
    const uint8_t CRUISE = 17; // m/s
    const bool wasAtDoor =
        IsGettingIn() || m_nPedState == PED_DRIVING || m_nPedState == PED_EXIT_CAR || m_nPedState == PED_DRAG_FROM_CAR;
    CVehicle *vehicle = m_pMyVehicle;
    if(vehicle && m_doorUse == DOOR_USE_IN) {
        if(m_nObjective == OBJECTIVE_ENTER_CAR_AS_DRIVER || m_nPedState == PED_CARJACK)
            vehicle->bIsBeingCarJacked = false;
        if(CBike *bike = As<CBike>(vehicle))
            bike->bForceLeanPhysics = false;
        if(vehicle->m_createdBy == VEHICLE_CREATED_RANDOM && vehicle->AutoPilot.m_nCruiseSpeed == 0)
            vehicle->AutoPilot.m_nCruiseSpeed = CRUISE;
    }
    ReleaseDoor();
    if(ENTER_CAR_OBJECTIVES.Has(m_nObjective))
        RestorePreviousObjective();
    bCancelEnteringCar = false;
    bRespondsToCollision = true;

    if(IsDyingOrDead()) {
        FadeOut(GetVehicleAnim(*this), 4.0f);
        m_pVehicleAnim = nullptr;
        return;
    }
    DropVehicleAnim(*this);
    if(m_rwObject) {
        RestartNonPartialAnims();
        if(!GetAnim(*this, ANIM_IDLE_STANCE))
            BlendAnim(*this, ANIM_IDLE_STANCE, 100.0f, m_animGroup);
    }
    if(wasAtDoor)
        SetIdle();
}

// ---------------------------------------------------------------- without doors and motions

// With a small gun he can shoot out of the window.
void CPed::RemoveWeaponWhenEnteringVehicle() {
    const CWeapon &gun = GetWeapon(WEAPON_SLOT_DRIVE_BY);
    if(IsPlayer() && gun.m_nAmmoTotal > 0 && FindPlayerInfo().m_bCanDoDriveBy) {
        if(m_storedWeapon == WEAPONTYPE_NONE)
            m_storedWeapon = GetWeapon().m_eWeaponType;
        SetCurrentWeapon(WEAPON_SLOT_DRIVE_BY);
    } else
        RemoveWeaponModel(GetWeapon().GetInfo()->m_nModelId);
}

static void TakeSeatAtOnce(CPed &ped, CVehicle &vehicle) {
    const int NUM_SEATS = 4;
    if(ped.m_nObjective == OBJECTIVE_ENTER_CAR_AS_DRIVER) {
        vehicle.SetDriver(&ped);
        return;
    }
    for(int seat = 0; seat < (vehicle.IsBike() ? 1 : NUM_SEATS); seat++)
        if(!vehicle.pPassengers[seat] && vehicle.AddPassenger(&ped, static_cast<uint8_t>(seat)))
            return;
}

void TakeOver(CVehicle &vehicle) {
    vehicle.EndDuty();
    if(vehicle.bEngineOn)
        return;
    vehicle.bEngineOn = true;
    RzAudio.PlayOneShot(vehicle.m_audioEntityId, SOUND_ENGINE_START, 1.0f);
}

void CPed::WarpPedIntoCar(CVehicle *vehicle) {
    m_bInVehicle = true;
    LeaveDeck(*this, *vehicle);
    SetReference(m_pMyVehicle, vehicle);
    SetReference(m_carInObjective, vehicle);
    SetPedState(PED_DRIVING);
    bRespondsToCollision = false;
    bIsInTheAir = false;
    bEnteredVehicleInstantly = true;
    if(!ENTER_CAR_OBJECTIVES.Has(m_nObjective))
        return;
    CWorld::Remove(this);
    SetPosition(vehicle->GetPosition()); // first: he presses the car down where he is
    CWorld::Add(this);
    TakeSeatAtOnce(*this, *vehicle);
    const bool drives = vehicle->pDriver == this;
    if(drives)
        vehicle->m_entityStatus = IsPlayer() ? STATUS_PLAYER : STATUS_PHYSICS;
    if(IsPlayer()) {
        AudioManager.PlayerJustGotInCar();
        CCarCtrl::RegisterVehicleOfInterest(vehicle);
    }

    if(drives)
        TakeOver(*vehicle);
    if(m_rwObject)
        RpAnimBlendClumpSetBlendDeltas(GetClump(), ASSOC_PARTIAL, -AT_ONCE);
    AddInCarAnims(vehicle, drives);
    RemoveWeaponWhenEnteringVehicle();
    if(vehicle->bIsBus)
        bDrawInVehicle = false;
    bLinedUpWithCar = true;
}
