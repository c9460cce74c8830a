// Heads follow what people look at, torso and arms what they aim at.

#include "core/game/Timer.h"
#include "core/math/Random.h"
#include "peds/body/PedAnims.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/PedStats.h"
#include "peds/player/PlayerPed.h"
#include "weapons/WeaponInfo.h"

static void FreeTorso(CPed &ped) {
    if(ped.CanUseTorsoWhenLooking())
        ped.m_pedIK.bTorsoNotUsable = false;
}

// Of people the trunk, which may lean or lie.
static CVector FindMiddle(CEntity &target) {
    CVector middle = target.GetPosition();
    if(CPed *ped = As<CPed>(&target))
        ped->m_pedIK.GetComponentPosition(middle, PED_NODE_MID);
    return middle;
}

// ---------------------------------------------------------------- looking

// Who drives, crouches or wears a tight dress turns the head only.
bool CPed::CanUseTorsoWhenLooking() {
    return m_nPedState != PED_DRIVING && m_nPedState != PED_DRAG_FROM_CAR && !bIsDucking &&
           m_animGroup != ANIMGROUP_WOMAN && m_animGroup != ANIMGROUP_SEXYWOMAN;
}

static void StartLook(CPed &ped, CEntity *target, float direction, bool keepTrying) {
    ped.bIsLooking = true;
    ped.bIsRestoringLook = false;
    ped.bKeepTryingToLook = keepTrying;
    SetReference(ped.m_pLookTarget, target);
    ped.m_fLookDirection = direction;
    ped.m_lookTimer = 0;
    FreeTorso(ped);
}

void CPed::SetLookFlag(CEntity *target, bool keepTrying, bool force) {
    if(force || Now() > m_lookTimer)
        StartLook(*this, target, LOOK_AT_TARGET, keepTrying);
}

void CPed::SetLookFlag(float direction, bool keepTrying, bool force) {
    if(force || Now() > m_lookTimer)
        StartLook(*this, nullptr, direction, keepTrying);
}

void CPed::SetLookTimer(int ms) {
    if(Now() > m_lookTimer)
        m_lookTimer = Now() + ms;
}

static bool IsInLookState(const CPed &ped) {
    return ped.m_nPedState == PED_LOOK_ENTITY || ped.m_nPedState == PED_LOOK_HEADING;
}

// He does not look at the next thing at once.
static void EndLook(CPed &ped) {
    const uint32_t PLAYERS = 2000, OTHERS = 4000; // ms
    ped.bIsLooking = false;
    ped.bIsRestoringLook = true;
    ped.bGestureAtAnnoyer = false;
    FreeTorso(ped);
    ped.m_lookTimer = Now() + (ped.IsPlayer() ? PLAYERS : OTHERS);
    while(IsInLookState(ped))
        ped.RestorePreviousState();
}

void CPed::ClearLookFlag() {
    if(bIsLooking)
        EndLook(*this);
}

void CPed::ClearLook() {
    RestorePreviousState();
    EndLook(*this);
}

bool CPed::HasFreeHand() const {
    switch(m_currentWeapon) {
    case WEAPON_SLOT_FISTS:
    case WEAPON_SLOT_MELEE:
    case WEAPON_SLOT_PISTOL:
    case WEAPON_SLOT_MACHINE_PISTOL: return true;
    default: return false;
    }
}

// The player shows what he thinks only to those who would take it up; others leave it to chance.
static bool MakesGesture(CPed &ped) {
    const int8_t HOT_TEMPER = 50;
    const int MODEL_ALWAYS_MEANT = 156;
    if(!ped.HasFreeHand())
        return false;
    if(!ped.IsPlayer())
        return myrand() & 1;
    const CEntity *target = ped.m_pLookTarget;
    if(!target || !target->IsPed())
        return false;
    const CPedStats *stats = static_cast<const CPed *>(target)->m_pedStats;
    return target->m_modelIndex == MODEL_ALWAYS_MEANT || (stats && stats->temper >= HOT_TEMPER);
}

static void ShowAnnoyance(CPed &ped) {
    const uint32_t LAST_MOMENTS = 1000; // ms of the look
    const bool isBusy = ped.bIsAimingGun || ped.bIsRestoringGun || ped.m_nPedState == PED_ANSWER_MOBILE;
    if(!ped.bGestureAtAnnoyer || isBusy || ped.m_lookTimer == 0 || Now() + LAST_MOMENTS < ped.m_lookTimer)
        return;
    ped.bGestureAtAnnoyer = false;
    if(MakesGesture(ped))
        BlendAnim(ped, ANIM_FUCKU, 4.0f);
}

void CPed::MoveHeadToLook() {
    if(m_lookTimer != 0 && Now() > m_lookTimer) {
        ClearLookFlag();
        return;
    }
    if(!CanUseTorsoWhenLooking())
        m_pedIK.bTorsoNotUsable = true;
    bool canSee;
    if(m_pLookTarget)
        canSee = m_pedIK.LookAtPosition(FindMiddle(*m_pLookTarget));
    else
        canSee = m_fLookDirection != LOOK_AT_TARGET && m_pedIK.LookInDirection(m_fLookDirection, 0.0f);
    const bool isTargetGone = !m_pLookTarget && m_fLookDirection == LOOK_AT_TARGET;
    if(isTargetGone || (!canSee && !bKeepTryingToLook))
        ClearLookFlag();
    else if(canSee)
        ShowAnnoyance(*this);
}

void CPed::RestoreHeadPosition() {
    if(!CanUseTorsoWhenLooking())
        m_pedIK.bTorsoNotUsable = true;
    if(!m_pedIK.RestoreLookAt())
        return;
    bIsRestoringLook = false;
    FreeTorso(*this);
}

// ---------------------------------------------------------------- aiming

static void StartAim(CPed &ped, CEntity *target) {
    ped.bIsAimingGun = true;
    ped.bIsRestoringGun = false;
    SetReference(ped.m_pLookTarget, target);
    SetReference(ped.m_pSeekTarget, target);
    ped.m_lookTimer = 0;
}

void CPed::SetAimFlag(float direction) {
    StartAim(*this, nullptr);
    m_fLookDirection = direction;
    m_pedIK.bUseArm = !bIsDucking && (GetWeapon().GetInfo()->m_nFlags & WEAPONFLAG_AIMS_WITH_ARM);
}

void CPed::SetAimFlag(CEntity *target) { StartAim(*this, target); }

void CPed::ClearAimFlag() {
    if(bIsAimingGun) {
        bIsAimingGun = false;
        bIsRestoringGun = true;
        m_pedIK.bUseArm = false;
        m_lookTimer = 0;
    }
    if(!IsPlayer())
        return;
    CPlayerPed &player = *static_cast<CPlayerPed *>(this);
    player.m_fQuickAimPitch = 0.0f;
    player.m_bQuickAiming = false;
}

void CPed::AimGun() {
    if(IsPlayer() && bIsDucking)
        m_pedIK.bUseArm = false;
    CEntity *target = m_pSeekTarget;
    if(!target) {
        const float down = IsPlayer() ? static_cast<CPlayerPed *>(this)->m_fQuickAimPitch : 0.0f;
        bCanPointGunAtTarget = m_pedIK.PointGunInDirection(m_fLookDirection, -down);
        return;
    }
    if(!IsPlayer())
        Say(SPEECH_THREATENS);
    bCanPointGunAtTarget = m_pedIK.PointGunAtPosition(FindMiddle(*target));
    if(m_pLookTarget != target)
        StartLook(*this, target, LOOK_AT_TARGET, true);
}

void CPed::RestoreGunPosition() {
    if(bIsLooking) {
        m_pedIK.bTorsoNotUsable = false;
        m_pedIK.m_upperArm = m_pedIK.m_lowerArm = {};
        bIsRestoringGun = false;
    } else if(m_pedIK.RestoreGunPosn())
        bIsRestoringGun = false;
    else if(IsPlayer())
        static_cast<CPlayerPed *>(this)->m_fQuickAimPitch = 0.0f;
}
