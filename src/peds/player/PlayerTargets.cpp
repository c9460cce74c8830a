// Locking on: with a button held, the player's gun stays on one target, and he turns with it. Only while the mouse does
// not turn the camera.

#include "core/camera/Camera.h"
#include "core/game/GameInfo.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "objects/Object.h"
#include "peds/body/PedSpeech.h"
#include "peds/objectives/ObjectiveSet.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/WeaponEffects.h"
#include "weapons/WeaponInfo.h"

#include <cmath>

static const float NO_SCORE = -10000.0f;

static float AngleTo(const CVector &from, const CVector &to) {
    return CGeneral::GetATanOfXY(to.x - from.x, to.y - from.y);
}

static bool SitsInside(const CPed &ped) { return ped.m_bInVehicle && ped.m_pMyVehicle && !ped.m_pMyVehicle->IsBike(); }

// ---------------------------------------------------------------- whom he can aim at

bool CPlayerPed::CanIKReachThisTarget(CVector pos, CWeapon *weapon, bool checkAngle) {
    const bool usesArm = weapon->GetInfo()->m_nFlags & WEAPONFLAG_AIMS_WITH_ARM;
    if(usesArm)
        return true;
    const CVector way = pos - GetPosition();
    const float angle = CGeneral::LimitRadianAngle(way.Heading() - m_fRotationCur);
    return (!checkAngle || std::abs(angle) <= HALFPI) && std::abs(way.z) <= way.Magnitude2D();
}

bool CPlayerPed::IsThisPedAnAimingPriority(CPed *ped) {
    const bool huntsMe = ped->m_pedInObjective == this && KILL_OBJECTIVES.Has(ped->m_nObjective);
    return !ped->bReactsToPlayerThreats || ped->m_pPointGunAt == this || huntsMe || ped->m_nPedState == PED_ABSEIL;
}

bool CPlayerPed::DoesTargetHaveToBeBroken(CVector pos, CWeapon *weapon) {
    return (pos - GetPosition()).Magnitude() > weapon->GetInfo()->m_fRange;
}

// Shows each of them to `visit`, with whether it goes before others.
template <class Visit>
void CPlayerPed::ForEachTarget(const CEntity *except, bool throughStuff, Visit visit) {
    const auto isReachable = [this, except](const CEntity &target) {
        return &target != except && CanIKReachThisTarget(target.GetPosition(), &GetWeapon(), true);
    };
    for(CPed *ped : CPools::ms_pPedPool->Backwards()) {
        if(ped != this && !ped->IsDyingOrDead() && !SitsInside(*ped) && ped->m_leader != this &&
           !ped->bCannotBeLockedOn && isReachable(*ped) && OurPedCanSeeThisOne(ped, throughStuff))
            visit(ped, IsThisPedAnAimingPriority(ped));
    }
    for(const int32_t handle : m_nTargettableObjects) {
        CObject *object = CPools::GetObject(handle);
        if(object && !object->bCannotBeLockedOn && isReachable(*object))
            visit(object, true);
    }
}

static bool IsInRange(const CPlayerPed &player, const CWeapon &weapon, const CEntity &target, float maxDist) {
    const CVector way = target.GetPosition() - player.GetPosition();
    return way.Magnitude2D() <= maxDist && way.Magnitude() <= weapon.GetInfo()->m_fRange;
}

void CPlayerPed::EvaluateTarget(CEntity *target, CEntity **best, float *bestScore, float maxDist, float heading,
                                bool priority) {
    const float RADIAN = 15.0f, PRIORITY = 30.0f; // m; at 5 one behind his back wins too often
    if(!IsInRange(*this, GetWeapon(), *target, maxDist))
        return;
    const float angle = CGeneral::LimitRadianAngle(AngleTo(GetPosition(), target->GetPosition()) - heading);
    const float score = -RADIAN * std::abs(angle) - (target->GetPosition() - GetPosition()).Magnitude2D() +
                        (priority ? PRIORITY : 0.0f);
    if(score <= *bestScore)
        return;
    *best = target;
    *bestScore = score;
}

void CPlayerPed::EvaluateNeighbouringTarget(CEntity *target, CEntity **best, float *bestScore, float maxDist,
                                            float heading, bool left, bool) {
    if(!IsInRange(*this, GetWeapon(), *target, maxDist))
        return;
    const float angle = CGeneral::LimitRadianAngle(AngleTo(TheCamera.GetPosition(), target->GetPosition()) - heading);
    if((angle > 0.0f) != left || -std::abs(angle) <= *bestScore)
        return;
    *best = target;
    *bestScore = -std::abs(angle);
}

// ---------------------------------------------------------------- taking one

void CPlayerPed::LockOnTo(CEntity *target) {
    SetReference(m_pPointGunAt, target);
    bDontAllowWeaponChange = true;
    SetPointGunAt(target);
}

bool CPlayerPed::FindWeaponLockOnTarget() {
    const float range = GetWeaponInfo().m_fRange;
    if(m_pPointGunAt) {
        if((m_pPointGunAt->GetPosition() - GetPosition()).Magnitude2D() <= range)
            return true;
        SetReference(m_pPointGunAt, nullptr);
        return false;
    }
    CEntity *best = nullptr;
    float bestScore = NO_SCORE;
    const float heading = CGeneral::GetATanOfXY(GetForward().x, GetForward().y);
    ForEachTarget(nullptr, false, [&](CEntity *target, bool priority) {
        EvaluateTarget(target, &best, &bestScore, range, heading, priority);
    });
    if(!best)
        return false;
    LockOnTo(best);
    Say(SPEECH_LOCKS_ON);
    return true;
}

bool CPlayerPed::FindNextWeaponLockOnTarget(CEntity *current, bool left) {
    CEntity *best = nullptr;
    float bestScore = NO_SCORE;
    const float heading = AngleTo(TheCamera.GetPosition(), current->GetPosition());
    ForEachTarget(current, true, [&](CEntity *target, bool priority) {
        EvaluateNeighbouringTarget(target, &best, &bestScore, GetWeaponInfo().m_fRange, heading, left, priority);
    });
    if(!best)
        return false;
    LockOnTo(best);
    return true;
}

void CPlayerPed::ClearWeaponTarget() {
    if(m_nPedType == PEDTYPE_PLAYER1) {
        SetReference(m_pPointGunAt, nullptr);
        TheCamera.ClearPlayerWeaponMode();
        CWeaponEffects::ClearCrossHair();
    }
    ClearPointGunAt();
}

// ---------------------------------------------------------------- keeping it

bool CPlayerPed::MovementDisabledBecauseOfTargeting() {
    return m_pPointGunAt && !(GetWeaponInfo().m_nFlags & WEAPONFLAG_AIMS_WITH_ARM);
}

// The arms reach a little to each side; the rest is up to the feet.
void CPlayerPed::RotatePlayerToTrackTarget() {
    const float REACH = DegToRad(25.0f);
    if(GetWeaponInfo().m_nFlags & WEAPONFLAG_AIMS_WITH_ARM)
        return;
    const CVector way = m_pPointGunAt->GetPosition() - GetPosition();
    const float off = CGeneral::LimitRadianAngle(m_fRotationCur - way.Heading());
    if(std::abs(off) <= REACH)
        return;
    const float turn = off - std::copysign(REACH, off);
    m_fRotationCur -= turn;
    m_fRotationDest -= turn;
}

bool CPlayerPed::HasLostTarget() {
    if(CCamera::m_bUseMouse3rdPerson && !CCamera::bFreeCam)
        return true;
    if(const CPed *ped = As<CPed>(m_pPointGunAt)) {
        if(SitsInside(*ped) || (!CGameInfo::nastyGame && ped->IsDyingOrDead()))
            return true;
    }
    return DoesTargetHaveToBeBroken(m_pPointGunAt->GetPosition(), &GetWeapon()) ||
           (!bCanPointGunAtTarget && !(GetWeaponInfo().m_nFlags & WEAPONFLAG_AIMS_WITH_ARM));
}

void CPlayerPed::ProcessLockOn(const CPad &pad) {
    const bool mayHold = pad.GetTarget() && m_nSelectedWepSlot == m_currentWeapon && m_nMoveState != PEDMOVE_SPRINT &&
                         !TheCamera.Using1stPersonWeaponMode() && (GetWeaponInfo().m_nFlags & WEAPONFLAG_CAN_AIM);
    if(!m_pPointGunAt) {
        const bool isAsked = pad.TargetJustDown() || TheCamera.m_bTargetPressedWhileLookingAround;
        if(mayHold && isAsked && !CCamera::m_bUseMouse3rdPerson)
            FindWeaponLockOnTarget();
        return;
    }
    if(!mayHold || HasLostTarget()) {
        ClearWeaponTarget();
        return;
    }
    RotatePlayerToTrackTarget();
    if(pad.ShiftTargetLeftJustDown())
        FindNextWeaponLockOnTarget(m_pPointGunAt, true);
    else if(pad.ShiftTargetRightJustDown())
        FindNextWeaponLockOnTarget(m_pPointGunAt, false);
    TheCamera.SetNewPlayerWeaponMode(MODE_SYPHON, 0, 0);
    TheCamera.UpdateAimingCoors(m_pPointGunAt->GetPosition());
}
