#include "peds/kinds/CopPed.h"

#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/body/PedAnims.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/SeekStates.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/PedPlacement.h"
#include "renderer/moving/Ropes.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>

struct CopKind {
    int model;
    eWeaponType weapon; // given when its model is there
    uint8_t maxWeaponTypeAllowed;
    uint8_t accuracy; // percent
    float armour;
};
static const CopKind copKinds[] = {
    { 1, WEAPONTYPE_COLT45, 208, 60, 0.0f }, // has a night stick as well
    { 3, WEAPONTYPE_MP5, 176, 76, 100.0f },  { 2, WEAPONTYPE_UZI, 32, 68, 50.0f },
    { 2, WEAPONTYPE_UZI, 32, 68, 50.0f },    { 4, WEAPONTYPE_MP5, 32, 84, 100.0f },
    { 97, WEAPONTYPE_UZI, 176, 76, 100.0f },
};
static_assert(std::size(copKinds) == COPTYPE_SPECIAL + 1, "one row for each type of cop");

const int NUM_SPECIAL_MODELS = 8;

int CCopPed::GetModelOfType(eCopType type, int modifier) {
    return copKinds[type].model + (type == COPTYPE_SPECIAL ? modifier : 0);
}

CCopPed::CCopPed(eCopType type, int modifier) : CPed(PEDTYPE_COP), m_nCopType(type) {
    const uint32_t AMMO = 1000;
    const bool isKnown = type >= COPTYPE_PATROL && type <= COPTYPE_SPECIAL &&
                         (type != COPTYPE_SPECIAL || (modifier >= 0 && modifier < NUM_SPECIAL_MODELS));
    if(!kx7_check(isKnown, "0", __FILE__, __LINE__, __func__)) {
        m_nCopType = COPTYPE_PATROL;
        modifier = 0;
    }
    const CopKind &kind = copKinds[m_nCopType];
    SetModelIndex(GetModelOfType(m_nCopType, modifier));
    if(m_nCopType == COPTYPE_PATROL)
        GiveWeapon(WEAPONTYPE_NIGHTSTICK, AMMO);
    GiveDelayedWeapon(kind.weapon, AMMO);
    if(m_nCopType == COPTYPE_PATROL)
        SetCurrentWeapon(WEAPON_SLOT_FISTS);
    else
        SetCurrentWeapon(kind.weapon);
    m_maxWeaponTypeAllowed = kind.maxWeaponTypeAllowed;
    m_wepAccuracy = kind.accuracy;
    m_fArmour = kind.armour;
}

CCopPed::~CCopPed() {
    ClearPursuit();
    m_stinger.Remove();
}

// ---------------------------------------------------------------- special tasks

void CCopPed::HangOnRope(uintptr_t rope, CEntity *owner) {
    SetReference(m_pRopeOwner, owner);
    m_nRopeId = rope;
    m_fAbseilPos = 0.0f;
    bRespondsToCollision = false;
    BlendAnim(*this, ANIM_ABSEIL, 4.0f);
}

// Down to two metres above the ground, or as far as the rope goes; the rest he jumps. Whoever is shot there falls.
void CCopPed::ProcessHeliSwat() {
    const float JUMPS = 2.0f, SPEED = 0.003f, SINKS = 0.03f; // m; of the rope, m, in a time step
    CVector ground = GetPosition(), hold;
    const bool seesGround = CPedPlacement::FindZCoorForPed(&ground);
    const bool isHigh = !seesGround || GetPosition().z - ground.z >= JUMPS;
    m_fAbseilPos += CTimer::ms_fTimeStep * SPEED;
    if(isHigh && m_pRopeOwner && !IsDyingOrDead() && CRopes::FindCoorsAlongRope(m_nRopeId, m_fAbseilPos, &hold)) {
        SetPedState(PED_ABSEIL);
        m_vecMoveSpeed = CVector(0.0f, 0.0f, -SINKS);
        m_vecTurnSpeed = CVector(0.0f, 0.0f, static_cast<float>(m_randomSeed % 32) * 0.003f - 0.05f);
        ApplyTurnSpeed();
        GetMatrix().Reorthogonalise();
        SetPosition(hold);
        Say(SPEECH_ON_ROPE);
        return;
    }
    SetReference(m_pRopeOwner, nullptr);
    bRespondsToCollision = true;
    m_vecMoveSpeed = ZERO_VECTOR;
    m_nCopType = COPTYPE_SWAT;
    if(IsDyingOrDead())
        return;
    SetPedState(PED_IDLE);
    SetInTheAir();
    bDroppedFromHeli = true;
}

void CCopPed::ProcessStingerCop() {
    const float RANGE = 30.0f, STRAIGHT = 0.8f; // m, cosine
    const CVehicle *vehicle = FindPlayerVehicle();
    if(m_pStinger->isDeployed) {
        m_pStinger->Process();
        return;
    }
    if(!vehicle || (!vehicle->IsCar() && !vehicle->IsBike())) {
        ClearPursuit();
        return;
    }
    CVector2D way = GetPosition() - vehicle->GetPosition(), speed = vehicle->m_vecMoveSpeed;
    const bool comes = way.Magnitude() < RANGE && speed.Magnitude() > 0.0f;
    way.Normalise();
    speed.Normalise();
    if(!comes || DotProduct2D(way, speed) <= STRAIGHT || !IsPedInControl())
        return;
    const bool isLeft = way.x * speed.y - way.y * speed.x < 0.0f;
    m_fRotationCur = m_fRotationDest = CGeneral::LimitRadianAngle(vehicle->GetHeading() + (isLeft ? -HALFPI : HALFPI));
    SetHeading(m_fRotationCur);
    m_pStinger->Deploy(this);
}

// ---------------------------------------------------------------- his frame

static bool IsBeaten(const CPed &player) { return player.IsDyingOrDead() || player.m_nPedState == PED_ARRESTED; }

static void Talk(CCopPed &cop, CPlayerPed &player) {
    const float NEAR = 20.0f; // m
    if(player.m_pWanted->m_nCopsInPursuit == 1) {
        cop.Say(SPEECH_COP_ALONE);
        return;
    }
    const auto isCop = [](const CPed *ped) { return ped && ped->m_nPedType == PEDTYPE_COP; };
    if(std::count_if(player.m_nearPeds, player.m_nearPeds + player.m_numNearPeds, isCop) > 3) {
        if(CTimer::HappensIn(16))
            cop.Say(SPEECH_COP_AMONG_MANY);
        return;
    }
    cop.Say(SPEECH_COP_COMES);
    if(player.m_bInVehicle || cop.m_fDistanceToTarget > NEAR)
        return;
    player.Say(SPEECH_DEFIES_COP);
    if(player.m_nPedState != PED_ATTACK && player.m_nPedState != PED_AIM_GUN) {
        player.SetLookFlag(&cop, false);
        player.SetLookTimer(1000);
    }
}

static void DriveOff(CCopPed &cop) {
    CVehicle *car = cop.m_pMyVehicle;
    const bool wantsOut = cop.m_nObjective == OBJECTIVE_LEAVE_CAR; // perhaps no door opens yet
    if(cop.m_nPedState != PED_DRIVING || wantsOut || !car || car->pDriver != &cop ||
       car->AutoPilot.m_nCarMission != CARMISSION_NONE || car->m_createdBy == VEHICLE_CREATED_BY_MISSION ||
       !cop.CanPedDriveOff())
        return;
    CCarCtrl::JoinCarWithRoadSystem(car);
    car->AutoPilot.m_nDrivingStyle = DRIVESTYLE_STOP_FOR_CARS;
    car->AutoPilot.m_nCarMission = CARMISSION_CRUISE;
    car->AutoPilot.m_nCruiseSpeed = 17;
}

// At the place that he ran to: the player's car, or his door.
static void ReachPlayer(CCopPed &cop, CPlayerPed &player) {
    const float ABOVE = 1.5f, BELOW = -0.3f; // m
    const float NEAR = 2.5f;                 // m: he may have run to a corner on his way
    CVehicle *car = player.m_bInVehicle ? player.m_pMyVehicle : nullptr;
    if(!car) {
        if(player.IsGettingIn() && cop.m_fDistanceToTarget < NEAR)
            cop.SetArrestPlayer(&player);
        else
            cop.RestorePreviousState();
        return;
    }
    const float height = cop.m_vecSeekPos.z - cop.GetPosition().z;
    if(height > ABOVE || height < BELOW)
        cop.SetMoveState(PEDMOVE_STILL);
    else if(car->CanPedEnterCar() && car->m_numGettingIn == 0 && car->m_gettingOutFlags == 0)
        cop.SetCarJack(car);
}

static void SeekPlayer(CCopPed &cop, CPlayerPed &player) {
    const float AT_DOOR = 1.3f, NEAR = 2.5f; // m
    if(player.m_nPedState == PED_ARRESTED && cop.m_nPedState == PED_SEEK_POS) {
        cop.SetIdle();
        cop.SetLookFlag(&player, false);
        cop.SetLookTimer(1000);
        cop.RestorePreviousObjective();
        return;
    }
    if(cop.m_nPedState == PED_SEEK_POS) {
        const CVehicle *car = player.m_pMyVehicle;
        if(car && (car->m_numGettingIn > 0 || car->m_gettingOutFlags != 0))
            cop.m_distanceToCountSeekDone = AT_DOOR;
        if(!cop.bMovingToCover && cop.Seek())
            ReachPlayer(cop, player);
        return;
    }
    if(!cop.m_pSeekTarget) {
        cop.RestorePreviousState();
        return;
    }
    cop.m_vecSeekPos = cop.m_pSeekTarget->GetPosition();
    if(!cop.Seek())
        return;
    const bool isCaught =
        cop.m_fDistanceToTarget < NEAR && ((player.m_nPedState == PED_CARJACK && cop.m_fDistanceToTarget < AT_DOOR) ||
                                           player.m_nPedState == PED_ENTER_CAR || player.m_nPedState == PED_ARRESTED);
    if(isCaught)
        cop.SetArrestPlayer(&player);
    else
        cop.RestorePreviousState();
}

static void ProcessStates(CCopPed &cop, CPlayerPed *player) {
    const float AT_DOOR = 1.3f; // m
    const bool hunts = player && cop.m_nObjective == OBJECTIVE_KILL_CHAR_ON_FOOT && cop.m_pedInObjective == player;
    switch(cop.m_nPedState) {
    case PED_IDLE:
    case PED_ATTACK:
        if(hunts && player->IsGettingIn() && cop.m_fDistanceToTarget < AT_DOOR)
            cop.SetArrestPlayer(player);
        break;
    case PED_SEEK_POS:
    case PED_SEEK_ENTITY:
        if(hunts)
            SeekPlayer(cop, *player);
        else
            ProcessSeekStates(cop);
        break;
    default: break;
    }
}

// He has given up, and goes as soon as nobody sees it.
static void Vanish(CCopPed &cop) {
    const CVector head = cop.GetPosition() + CVector(0.0f, 0.0f, 0.7f);
    const bool looks = CTimer::IsTurn(cop.m_randomSeed, 32, 17);
    if(!cop.GetIsOnScreen() || (looks && !CWorld::GetIsLineOfSightClear(head, TheCamera.GetPosition(), BUILDINGS)))
        cop.FlagToDestroyWhenNextProcessed();
}

// Twice in one hunt he had to stop and look for a way: behind a wall he gives up, before a fence he shoots.
static void ThinkAgain(CCopPed &cop) {
    const int PAUSE = 30000; // ms
    if(cop.m_nObjective != OBJECTIVE_KILL_CHAR_ON_FOOT)
        cop.m_nLookAboutCount = 0;
    if(cop.m_nLookAboutCount <= 1)
        return;
    cop.m_nLookAboutCount = 0;
    const CVector chest = cop.GetPosition() + CVector(0.0f, 0.0f, 0.65f);
    if(CWorld::TestSphereAgainstWorld(chest, 0.35f, &cop, BUILDINGS)) {
        cop.ClearPursuit();
        cop.m_bVanishWhenUnseen = true;
        cop.SetObjective(OBJECTIVE_NONE);
        cop.SetWanderPath(CGeneral::GetRandomNodeHeading());
        cop.m_nPursuitResumeTime = Now() + PAUSE;
        return;
    }
    if(!cop.GetWeapon().IsTypeMelee())
        return;
    for(int slot = WEAPON_SLOT_PISTOL; slot <= WEAPON_SLOT_RIFLE; slot++)
        if(cop.GetWeapon(slot).m_eWeaponType != WEAPONTYPE_UNARMED) {
            cop.SetCurrentWeapon(slot);
            cop.SetMoveState(PEDMOVE_STILL);
            cop.bOnSurfaceNearTarget = true;
            return;
        }
}

void CCopPed::ProcessControl() {
    const float NEAR = 5.0f; // m
    if(m_nCopType == COPTYPE_ROPE_SWAT)
        ProcessHeliSwat();
    CPed::ProcessControl();
    const bool hasRoads = CGameInfo::currArea != AREA_MALL;
    if(m_bDeploysStinger) {
        if(hasRoads && !bRemoveFromWorld && !IsDyingOrDead())
            ProcessStingerCop();
        return;
    }
    if(hasRoads && m_pStinger->isDeployed && m_pStinger->spikeState == SPIKE_LAID)
        m_pStinger->Process();
    if(bRemoveFromWorld || m_nPedState == PED_DIE)
        return;
    if(m_nPedState == PED_ARREST_PLAYER) {
        ArrestPlayer();
        return;
    }
    if(m_nPedState == PED_DEAD) {
        ClearPursuit();
        m_nObjective = OBJECTIVE_NONE;
        return;
    }
    GetWeapon().Update(m_audioEntityId, nullptr);
    if(m_vecMoveAnimDisplacement != CVector2D(0.0f, 0.0f))
        Avoid();

    CPlayerPed *player = FindPlayerPed();
    if(player) {
        m_fDistanceToTarget = (FindPlayerEntity()->GetPosition() - GetPosition()).Magnitude();
        if(IsBeaten(*player) && m_fDistanceToTarget < NEAR && IsPedInControl()) {
            SetArrestPlayer(player);
            return;
        }
        if(IsBeaten(*player) && m_bIsInPursuit) {
            if(IsPedInControl())
                SetIdle();
        } else if(m_bIsInPursuit)
            Talk(*this, *player);
    }
    if(IsPedInControl())
        CopAI();
    DriveOff(*this);
    if(IsPedInControl() || m_nPedState == PED_DRIVING)
        ScanForCrimes();
    ProcessStates(*this, player);
    if(m_pPointGunAt)
        Say(SPEECH_COP_AIMS);
    if(m_bVanishWhenUnseen)
        Vanish(*this);
    ThinkAgain(*this);
}
