// What a policeman decides: on patrol, before a road block, in a chase.

#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "core/world/ZoneCull.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/CopPed.h"
#include "peds/objectives/KillTactics.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/cars/Automobile.h"
#include "weapons/WeaponInfo.h"

namespace {

CPhysical &GetTarget(CPlayerPed &player) {
    CVehicle *vehicle = player.m_bInVehicle ? player.m_pMyVehicle : nullptr;
    return vehicle ? static_cast<CPhysical &>(*vehicle) : player;
}

float GetRange(CPed &cop) { return CWeaponInfo::GetWeaponInfo(cop.GetWeapon().m_eWeaponType)->m_fRange; }

void Fire(CPed &cop, CEntity &target) {
    cop.SetWeaponLockOnTarget(&target);
    cop.SetAttack(&target);
    cop.SetShootTimer(DrawMs(500, 500));
}

// When it is time, and he would not hit anybody else.
void FireAgain(CCopPed &cop, CEntity &target) {
    if(!HasPassed(cop.m_attackTimer) || !HasClearShot(cop, target))
        return;
    Fire(cop, target);
    cop.SetAttackTimer(DrawMs(200, 100));
}

// If he has one.
void TakeClub(CCopPed &cop) {
    if(cop.GetWeapon(CPed::GetWeaponSlot(WEAPONTYPE_NIGHTSTICK)).m_eWeaponType == WEAPONTYPE_NIGHTSTICK)
        cop.SetCurrentWeapon(WEAPONTYPE_NIGHTSTICK);
}

// ---------------------------------------------------------------- where the police do not go

void StopAtBorder(CCopPed &cop) {
    const float FAR = 15.0f; // m
    const bool isBorder = CCullZones::CurrentFlags_Player & CULLZONE_NO_POLICE;
    if(isBorder && cop.m_bIsInPursuit && !cop.m_bStopAndShoot && cop.bCollidedWithObstacle) {
        cop.SetIdle();
        cop.ClearPursuit();
        cop.ClearObjective();
        cop.m_nPrevObjective = OBJECTIVE_NONE;
        cop.m_nLastPedState = PED_NONE;
        cop.SetAttackTimer(0);
        cop.bRunToTarget = cop.bDuckAndCover = cop.bCrouchWhileFiring = false;
        cop.bStayInPlace = true;
        cop.m_bZoneDisabled = cop.m_bStopAndShoot = true;
        cop.m_bVanishWhenUnseen = cop.m_fDistanceToTarget > FAR;
    } else if(!isBorder && cop.m_bZoneDisabled) {
        cop.m_bZoneDisabled = cop.m_bStopAndShoot = cop.m_bVanishWhenUnseen = false;
        cop.bStayInPlace = cop.bCrouchWhileFiring = cop.bMovingToCover = false;
        cop.ClearPursuit();
    }
}

// ---------------------------------------------------------------- on patrol

void Chase(CCopPed &cop, CPed &crook) {
    const int LETS_HIM_GO = 20000; // ms: else half of them would be beaten to death
    cop.SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, &crook);
    cop.SetObjectiveTimer(LETS_HIM_GO);
    cop.bRunToTarget = true; // to the last step
    TakeClub(cop);
    crook.SetObjective(OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE, &cop);
    crook.bHuntedByCop = true;
}

// A blow in the back, at a run: else he would be a step ahead for ever.
void StrikeDown(const CCopPed &cop) {
    const float REACH = 1.2f; // m
    const int LIES = 2000;    // ms
    if(!cop.IsAfterCrook())
        return;
    CPed &crook = *cop.m_pedInObjective;
    if((crook.GetPosition() - cop.GetPosition()).Magnitude() < REACH)
        crook.SetFall(LIES, ANIM_KO_SKID_FRONT, false);
}

bool MayBeStopped(const CCopPed &cop, CPed &ped) {
    const float NEAR = 5.0f; // m
    return !ped.IsPlayer() && ped.m_nPedType != PEDTYPE_COP && ped.m_nObjective == OBJECTIVE_NONE &&
           ped.m_nPedState == PED_WANDER_PATH && !ped.m_pLookTarget && HasPassed(ped.m_lookTimer) &&
           (ped.GetPosition() - cop.GetPosition()).Magnitude() < NEAR &&
           CWorld::GetIsLineOfSightClear(cop.GetPosition(), ped.GetPosition(), BUILDINGS);
}

void LookRound(CCopPed &cop) {
    const int PAUSE = 100000; // ms between two people whom he stops
    for(int i = 0; i < cop.m_numNearPeds; i++) {
        CPed *ped = cop.m_nearPeds[i];
        if(!ped || ped->m_nCreatedBy != PED_CREATED_BY_POPULATION || !ped->IsPedInControl())
            continue;
        const bool fleesFromCop = ped->m_nObjective == OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE && ped->m_pedInObjective &&
                                  ped->m_pedInObjective->m_nPedType == PEDTYPE_COP;
        if(ped->m_nPedType == PEDTYPE_CRIMINAL || ped->IsGangMember()) {
            if(fleesFromCop)
                continue;
            Chase(cop, *ped);
            return;
        }
        if(!HasPassed(cop.m_nHassleTimer) || !MayBeStopped(cop, *ped))
            continue;
        cop.Say(SPEECH_STOPS_SOMEBODY);
        cop.SetObjective(OBJECTIVE_HASSLE_CHAR, ped);
        ped->SetObjective(OBJECTIVE_WAIT_ON_FOOT_FOR_COP, &cop);
        cop.m_nHassleTimer = In(PAUSE);
        return;
    }
}

void GoBackToCar(CCopPed &cop, CPlayerPed &player) {
    CVehicle &car = *cop.m_pMyVehicle;
    if(!car.IsLawEnforcementVehicle() || !CanBeDriven(car)) {
        SetReference(cop.m_pMyVehicle, nullptr);
        cop.ClearObjective();
        WanderOff(cop);
        return;
    }
    if(car.pDriver == &player) {
        player.SetWantedLevelNoDrop(1);
        return;
    }
    eObjective wish = OBJECTIVE_NONE;
    if(!car.pDriver)
        wish = OBJECTIVE_ENTER_CAR_AS_DRIVER;
    else if(car.pDriver->m_nPedType == PEDTYPE_COP)
        wish = OBJECTIVE_ENTER_CAR_AS_PASSENGER;
    if(wish != OBJECTIVE_NONE && cop.m_nObjective != wish)
        cop.SetObjective(wish, &car);
}

void Patrol(CCopPed &cop, CPlayerPed &player) {
    if(cop.m_bStopAndShoot && !cop.m_bZoneDisabled) {
        if(cop.m_nPedState != PED_AIM_GUN)
            cop.ClearPursuit();
        cop.m_bStopAndShoot = false;
        cop.bStayInPlace = cop.bDuckAndCover = cop.bCrouchWhileFiring = cop.bMovingToCover = false;
        cop.ClearDuck();
        if(cop.m_pMyVehicle)
            cop.SetObjective(OBJECTIVE_ENTER_CAR_AS_DRIVER, cop.m_pMyVehicle);
        return;
    }
    if(cop.m_nPedState == PED_AIM_GUN)
        return;
    cop.ClearPursuit();
    const bool isFree = !cop.m_pMyVehicle || cop.m_bInVehicle;
    const bool isBusy = cop.m_nObjective == OBJECTIVE_KILL_CHAR_ON_FOOT || cop.m_nObjective == OBJECTIVE_HASSLE_CHAR;
    if(!isBusy)
        cop.bRunToTarget = false;
    else if(cop.m_nObjective == OBJECTIVE_KILL_CHAR_ON_FOOT)
        StrikeDown(cop);
    if(!isFree)
        GoBackToCar(cop, player);
    else if(cop.IsPedInControl() && !isBusy && cop.m_nCreatedBy == PED_CREATED_BY_POPULATION)
        LookRound(cop);
}

// ---------------------------------------------------------------- before a road block

void LeaveRoadBlock(CCopPed &cop) {
    cop.m_bStopAndShoot = false;
    cop.bStayInPlace = cop.bDuckAndCover = cop.bMovingToCover = false;
}

void HoldRoadBlock(CCopPed &cop, CPlayerPed &player, CPhysical &target) {
    const float LOSES_HIM = 30.0f, TOO_CLOSE = 5.0f; // m
    const float STANDS = 0.000025f;                  // m in a time step, squared
    cop.SetCurrentWeapon(WEAPONTYPE_COLT45);
    FaceTarget(cop, &target);
    const bool mayFire =
        !cop.bIsDucking || (cop.bCrouchWhileFiring && (cop.GetWeapon().GetInfo()->m_nFlags & WEAPONFLAG_CROUCH_FIRE));
    if(mayFire && HasPassed(cop.m_attackTimer)) {
        if(cop.m_fDistanceToTarget < GetRange(cop)) {
            if(HasClearShot(cop, target))
                Fire(cop, target);
            cop.SetAttackTimer(DrawMs(200, 100));
        }
        cop.SetMoveState(PEDMOVE_STILL);
        if(cop.m_fDistanceToTarget < GetRange(cop))
            return;
    }
    if(cop.IsFighting() || cop.m_bZoneDisabled)
        return;
    const bool moves = player.m_bInVehicle && target.m_vecMoveSpeed.MagnitudeSqr() >= STANDS;
    if(cop.m_fDistanceToTarget > LOSES_HIM) {
        cop.ClearDuck();
        if(DotProduct(target.m_vecMoveSpeed, target.GetPosition() - cop.GetPosition()) <= 0.0f)
            return;
        LeaveRoadBlock(cop);
        cop.SetPursuit(false);
        cop.SetObjective(OBJECTIVE_KILL_CHAR_ANY_MEANS, &player);
    } else if(cop.m_fDistanceToTarget > TOO_CLOSE || moves) {
        cop.ClearDuck();
        LeaveRoadBlock(cop);
        cop.bCrouchWhileFiring = false;
        cop.SetPursuit(false);
    } else
        LeaveRoadBlock(cop);
}

// ---------------------------------------------------------------- in a chase

// He stands and fires at a car that comes for him.
void FireAtComingCar(CCopPed &cop, CPlayerPed &player, CPhysical &target) {
    const float MOVES = 0.1f, STRAIGHT = 0.8f; // m in a time step, cosine
    if(cop.m_bIsInPursuit || cop.GetWeapon().IsTypeMelee() || !player.m_bInVehicle ||
       cop.m_fDistanceToTarget >= GetRange(cop))
        return;
    CVector2D speed = target.m_vecMoveSpeed, way = cop.GetPosition() - target.GetPosition();
    const bool moves = speed.Magnitude() > MOVES;
    speed.Normalise();
    way.Normalise();
    if(!moves || DotProduct2D(speed, way) <= STRAIGHT) {
        if(cop.m_nPedState == PED_ATTACK)
            cop.RestorePreviousState();
        return;
    }
    cop.SetLookFlag(&target, true);
    cop.SetMoveState(PEDMOVE_STILL);
    if(cop.TurnBody())
        FireAgain(cop, target);
}

// He gave up, and goes when nobody looks. As long as he sees the man he wanted, he stands and fires instead.
void FireInstead(CCopPed &cop, CPhysical &target) {
    const CVector EYES(0.0f, 0.0f, 0.7f);
    const bool isBusy = cop.m_nPedState == PED_ATTACK || cop.GetWeapon().IsTypeMelee();
    if(isBusy || cop.m_fDistanceToTarget >= GetRange(cop) ||
       !CWorld::GetIsLineOfSightClear(cop.GetPosition() + EYES, target.GetPosition(), BUILDINGS))
        return;
    if(cop.m_nPedState == PED_WANDER_PATH)
        cop.SetIdle();
    cop.bStayInPlace = cop.bOnSurfaceNearTarget = true;
    cop.SetMoveState(PEDMOVE_STILL);
    FaceTarget(cop, &target);
    FireAgain(cop, target);
}

// The one furthest from the player, when that is further than this one.
CCopPed *FindFurther(const CCopPed &cop, const CWanted &wanted) {
    CCopPed *furthest = nullptr;
    float distance = cop.m_fDistanceToTarget;
    for(CCopPed *other : wanted.m_apCopsInPursuit)
        if(other && other->m_fDistanceToTarget > distance) {
            furthest = other;
            distance = other->m_fDistanceToTarget;
        }
    return furthest;
}

// Those who are nearest do the chasing.
void TakeTurns(CCopPed &cop, const CWanted &wanted) {
    const float NEAR = 10.0f; // m
    CCopPed *further = FindFurther(cop, wanted);
    const auto sendAway = [&] {
        if(further && further->m_fDistanceToTarget > NEAR)
            further->ClearPursuit();
    };
    if(cop.m_bIsInPursuit) {
        if(wanted.m_nCopsInPursuit > wanted.m_nMaxCopsInPursuit)
            sendAway();
        return;
    }
    if(wanted.m_nCopsInPursuit >= wanted.m_nMaxCopsInPursuit) {
        if(cop.m_fDistanceToTarget > NEAR && !further)
            return;
        sendAway();
    }
    cop.SetPursuit(wanted.m_nCopsInPursuit < wanted.m_nMaxCopsInPursuit);
}

// One star is answered with the club, more with the gun.
void TakeWeaponInHand(CCopPed &cop, const CPlayerPed &player) {
    if(!cop.m_bIsInPursuit || cop.GetWeapon().m_eWeaponType != WEAPONTYPE_UNARMED)
        return;
    if(player.m_pWanted->m_nWantedLevel > 1)
        cop.SetCurrentWeapon(WEAPONTYPE_COLT45);
    else if(!player.m_pCurrentPhysSurface)
        TakeClub(cop);
}

void HuntPlayer(CCopPed &cop, CPlayerPed &player, CPhysical &target) {
    const float TOO_FAST = 4.0f; // distance times speed
    FireAtComingCar(cop, player, target);
    TakeTurns(cop, *player.m_pWanted);
    if(cop.m_bIsInPursuit && cop.m_nObjective == OBJECTIVE_NONE)
        cop.SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, &player); // somebody else had kept him busy
    TakeWeaponInHand(cop, player);
    if(cop.m_bIsInPursuit && player.m_bInVehicle &&
       cop.m_fDistanceToTarget * target.m_vecMoveSpeed.Magnitude() > TOO_FAST)
        cop.ClearPursuit();
}

} // namespace

void CCopPed::CopAI() {
    CPlayerPed *player = FindPlayerPed();
    if(!player)
        return;
    const CWanted &wanted = *player->m_pWanted;
    if(wanted.m_bIgnoredByCops || wanted.m_bIgnoredByEveryone) {
        if(m_nPedState != PED_ARREST_PLAYER)
            ClearPursuit();
        return;
    }
    StopAtBorder(*this);
    CPhysical &target = GetTarget(*player);
    if(wanted.m_nWantedLevel == 0)
        Patrol(*this, *player);
    else if(m_bStopAndShoot)
        HoldRoadBlock(*this, *player, target);
    else if(m_bVanishWhenUnseen && !HasPassed(m_nPursuitResumeTime))
        FireInstead(*this, target);
    else
        HuntPlayer(*this, *player, target);
}

void CCopPed::ScanForCrimes() {
    CPlayerPed *player = FindPlayerPed();
    CVehicle *vehicle = FindPlayerVehicle();
    if(!player || !vehicle)
        return;
    if(IsPlayersAlarmHeard(GetPosition()))
        player->SetWantedLevelNoDrop(1);
    // Somebody sits in his car.
    if(!m_bIsInPursuit && ENTER_CAR_OBJECTIVES.Has(m_nObjective) && player->m_pWanted->m_nWantedLevel == 0 &&
       m_pMyVehicle == vehicle && vehicle->bIsLawEnforcer)
        player->SetWantedLevelNoDrop(1);
}
