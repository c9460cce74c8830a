// Steps of those who guard, hunt and destroy.

#include "core/world/World.h"
#include "peds/objectives/KillTactics.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/WeaponInfo.h"

#include <cmath>

static const CWeaponInfo &GetWeaponInfo(CPed &ped) { return *ped.GetWeapon().GetInfo(); }

// ---------------------------------------------------------------- on guard

static void LookOutForThreats(CPed &ped) {
    if(!HasPassed(ped.m_lookTimer))
        return;
    ped.ScanForThreats();
    ped.m_lookTimer = In(DrawMs(500, 1000));
    CEntity *threat = ped.m_threatEntity;
    if(threat && threat->IsPed() && !static_cast<CPed *>(threat)->IsDyingOrDead())
        ped.SetObjective(OBJECTIVE_KILL_CHAR_ON_FOOT, threat);
}

bool GuardSpot(CPed &ped, const ObjectiveTarget &) {
    CPed *target = ped.m_pedInObjective;
    if(target) {
        ped.SetLookFlag(target, true);
        FaceTarget(ped, target);
    }
    const float distance = (ped.m_vecGuardPos - ped.GetPosition()).Magnitude(), radius = ped.m_fGuardRadius;
    const bool hasLiveTarget = target && target->m_nPedState != PED_DEAD;
    if(distance > 2.0f * radius || (hasLiveTarget && distance > radius))
        ped.SetSeek(ped.m_vecGuardPos, radius);
    else if(hasLiveTarget)
        ped.SetIdle();
    else
        LookOutForThreats(ped);
    return true;
}

bool GuardByAttack(CPed &ped, const ObjectiveTarget &target) {
    const float LETS_GO = 20.0f, REACH = 2.0f; // m
    CPed *intruder = ped.m_pedInObjective;
    if(!intruder) {
        ped.RestorePreviousObjective();
        return true;
    }
    ped.m_lookTimer = ped.m_attackTimer;
    FaceTarget(ped, intruder);
    if(target.distance >= LETS_GO) {
        ped.RestorePreviousObjective();
        return true;
    }
    if(!HasPassed(ped.m_attackTimer))
        return true;
    if(target.distance >= REACH && ped.m_nPedState != PED_SEEK_ENTITY)
        ped.SetSeek(intruder, 1.0f);
    else {
        ped.SetAttack(intruder);
        ped.SetShootTimer(DrawMs(500, 1000));
    }
    ped.SetAttackTimer(1000);
    return true;
}

bool AimAtSomebody(CPed &ped, const ObjectiveTarget &) {
    CPed *target = ped.m_pedInObjective;
    if(!target) {
        ped.ClearObjective();
        return true;
    }
    if(!ped.bAttackInProgress)
        ped.SetPointGunAt(target);
    if(ped.m_nMoveState == PEDMOVE_STILL && ped.IsPedInControl())
        FaceTarget(ped, target);
    return true;
}

// ---------------------------------------------------------------- after somebody on foot

bool HuntOnFoot(CPed &ped, const ObjectiveTarget &target) {
    if(ped.m_bInVehicle && ped.m_nObjective == OBJECTIVE_KILL_CHAR_ON_FOOT) {
        ped.SetObjective(OBJECTIVE_LEAVE_CAR, ped.m_pMyVehicle);
        return true;
    }
    const CPed *victim = ped.m_pedInObjective;
    if(!victim || victim->IsDyingOrDead()) {
        ped.bObjectiveCompleted = true;
        ped.ClearLookFlag();
        ped.SetMoveAnim();
        return true;
    }
    CVector unused(0.0f, 0.0f, 0.0f), way = target.way;
    const int answer = ped.GetWeapon().IsTypeMelee() ? ped.KillCharOnFootMelee(unused, unused, way)
                                                     : ped.KillCharOnFootArmed(unused, unused, way);
    if(answer == TACTIC_CARRY_ON)
        ped.SetMoveAnim();
    return answer != TACTIC_STOP;
}

// ---------------------------------------------------------------- against things

bool DestroyObject(CPed &ped, const ObjectiveTarget &) {
    if(!ped.m_pPointGunAt) {
        ped.bObjectiveDoneForScript = true;
        ped.RestorePreviousObjective();
    } else if(ped.m_nPedState != PED_ATTACK && !ped.m_bInVehicle)
        ped.SetAttack(ped.m_pPointGunAt);
    return true;
}

static void ShootAtCar(CPed &ped, CVehicle &car, float distance) {
    const float COMES_CLOSER = 10.0f; // m
    ped.SetAttack(&car);
    ped.SetWeaponLockOnTarget(&car);
    ped.SetShootTimer(DrawMs(500, 1500));
    if(distance > COMES_CLOSER && !ped.bStayInPlace) {
        ped.SetAttackTimer(DrawMs(2000, 3000));
    } else {
        ped.SetAttackTimer(DrawMs(50, 250));
        ped.SetMoveState(PEDMOVE_STILL);
    }
}

static void GoCloserToCar(CPed &ped, CVehicle &car, const CVector &way, float range) {
    const float MELEE_RANGE = 5.0f; // m
    if(range > MELEE_RANGE) {
        ped.SetSeek(&car, range * 0.25f);
        return;
    }
    ped.SetSeek(&car, 3.0f);
    const bool isBeside = std::fabs(way.x) <= range && std::fabs(way.y) <= range;
    if(isBeside && (way.z <= -1.0f || way.z >= 0.3f))
        ped.SetIdle();
}

bool DestroyCar(CPed &ped, const ObjectiveTarget &) {
    CVehicle *car = ped.m_carInObjective;
    if(!car) {
        ped.ClearLookFlag();
        ped.bObjectiveCompleted = true;
        return true;
    }
    const float range = GetWeaponInfo(ped).m_fRange;
    SetReference(ped.m_pSeekTarget, car);
    FaceTarget(ped, car);
    if(car->m_fHealth <= 0.0f) {
        ped.ClearLookFlag();
        ped.bObjectiveDoneForScript = true;
        return true;
    }
    const CVector way = car->GetPosition() - ped.GetPosition();
    const float distance = way.Magnitude();
    if(HasPassed(ped.m_attackTimer) && distance < range && HasClearShot(ped, *car))
        ShootAtCar(ped, *car, distance);
    else if(ped.m_nPedState != PED_ATTACK && !ped.bStayInPlace)
        GoCloserToCar(ped, *car, way, range);
    ped.SetLookFlag(car, false);
    ped.TurnBody();
    return true;
}
