// The player's legs. Other people have one gait at a time; his blend with the stick, and he brakes after a sprint.

#include "animation/AnimBlendHierarchy.h"
#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "peds/body/PedAnims.h"
#include "peds/player/Facing.h"
#include "peds/player/PlayerPed.h"
#include "weapons/WeaponInfo.h"
#include "weapons/WeaponTraits.h"

#include <array>
#include <cmath>

using Anim = CAnimBlendAssociation;

static const float SLOWS_DOWN = 0.4f; // of m_fMoveSpeed: below it a sprint ends in a stop

// What moves him at the moment; null for what does not play.
struct CPlayerPed::Legs {
    Anim *walk, *run, *sprint, *start, *idle, *stop, *stopRight;
};

static Anim *Find(rw::Clump *clump, AnimationId id) { return RpAnimBlendClumpGetAssociation(clump, id); }

static void Delete(Anim *&anim) {
    delete anim;
    anim = nullptr;
}

// It keeps its place, ready to go on.
static void Halt(Anim &anim) {
    anim.flags &= ~ASSOC_RUNNING;
    anim.SetBlend(0.0f, 0.0f);
}

static const AnimationId otherIdles[] = { ANIM_IDLE_TIRED, ANIM_FIGHTIDLE, ANIM_ATTACK_EXTRA_2 };

static Anim *FindIdle(rw::Clump *clump) {
    Anim *stance = Find(clump, ANIM_IDLE_STANCE);
    if(stance && stance->blendDelta >= 0.0f)
        return stance;
    for(const AnimationId id : otherIdles)
        if(Anim *other = Find(clump, id))
            return other;
    return stance;
}

// ---------------------------------------------------------------- standing

bool CPlayerPed::IsOutOfBreath() const {
    const float ROOM = 0.5f; // m: who is tired leans forward
    return m_fSprintEnergy < 0.0f && !bIsAimingGun &&
           !CWorld::TestSphereAgainstWorld(GetPosition(), ROOM, nullptr, BUILDINGS);
}

Anim *CPlayerPed::StartIdle(float delta) {
    m_nWaitTimer = Now() + CGeneral::GetRandomNumberInRange(2500, 4000);
    return IsOutOfBreath() ? CAnimManager::BlendAnimation(GetClump(), ANIMGROUP_MAN, ANIM_IDLE_TIRED, delta)
                           : CAnimManager::BlendAnimation(GetClump(), m_animGroup, ANIM_IDLE_STANCE, delta);
}

void CPlayerPed::Stand(Legs &legs) {
    const float DELTA = 4.0f;
    SetMoveState(PEDMOVE_STILL);
    if(!legs.idle)
        legs.idle = StartIdle(DELTA);
    if(!legs.idle)
        return;
    if(legs.idle->animId == ANIM_IDLE_TIRED) {
        if(m_fSprintEnergy > 0.0f || bIsAimingGun)
            CAnimManager::BlendAnimation(GetClump(), m_animGroup, ANIM_IDLE_STANCE, DELTA);
    } else if(m_nPedState != PED_FIGHT) {
        if(IsOutOfBreath())
            CAnimManager::BlendAnimation(GetClump(), ANIMGROUP_MAN, ANIM_IDLE_TIRED, DELTA);
        else if(legs.idle->animId != ANIM_IDLE_STANCE)
            CAnimManager::BlendAnimation(GetClump(), m_animGroup, ANIM_IDLE_STANCE, DELTA);
    }
}

// He has braked and comes to rest.
void CPlayerPed::EndStop(Legs &legs, Anim &stop) {
    const float DELTA = 8.0f;
    RestoreHeadingRate();
    if(!legs.idle)
        legs.idle = StartIdle(DELTA);
    FadeOut(&stop, DELTA);
    stop.blendAmount = 1.0f;
    if(legs.idle)
        legs.idle->SetBlend(0.0f, DELTA);
}

// ---------------------------------------------------------------- moving

void CPlayerPed::StartWalking(Legs &legs) {
    if(legs.start) // left over from a step that he broke off
        Delete(legs.start);
    legs.start = CAnimManager::AddAnimation(GetClump(), m_animGroup, ANIM_WALK_START);
    if(legs.start)
        legs.start->SetBlend(1.0f, 0.0f);
    for(Anim *gait : { legs.walk, legs.run })
        if(gait)
            gait->SetCurrentTime(0.0f);
    for(const AnimationId id : { ANIM_IDLE_STANCE, ANIM_IDLE_TIRED, ANIM_FIGHTIDLE, ANIM_ATTACK_EXTRA_2 })
        if(Anim *idle = Find(GetClump(), id))
            Delete(idle);
    if(legs.sprint)
        Delete(legs.sprint);
    legs.idle = nullptr;
    SetMoveState(PEDMOVE_WALK);
}

// He goes on until he has no breath left, but does not begin without any.
bool CPlayerPed::HasBreathToSprint(const Legs &legs) const {
    const bool isUnderWay = legs.sprint && legs.sprint->blendDelta >= 0.0f;
    return m_fSprintEnergy >= 0.0f || (m_fSprintEnergy > LEAST_SPRINT_ENERGY && isUnderWay);
}

void CPlayerPed::EndSprint(Legs &legs) {
    Anim &sprint = *legs.sprint;
    if(sprint.blendAmount == 0.0f)
        return FadeOut(&sprint, AT_ONCE);
    if(sprint.blendAmount < 0.8f && sprint.blendDelta < 0.0f) {
        if(m_fMoveSpeed < 1.0f) {
            sprint.blendDelta = -8.0f;
            legs.run->blendDelta = 8.0f;
        }
        return;
    }
    if(m_fMoveSpeed >= SLOWS_DOWN) {
        if(sprint.blendDelta >= 0.0f) {
            FadeOut(&sprint, 1.0f);
            legs.run->blendDelta = 1.0f;
        }
        return;
    }
    const bool isRightFoot = sprint.currentTime >= sprint.hierarchy->totalLength * 0.5f;
    Anim *stop = CAnimManager::AddAnimation(GetClump(), ANIMGROUP_MAN, isRightFoot ? ANIM_RUN_STOPR : ANIM_RUN_STOP);
    if(stop) {
        stop->SetBlend(1.0f, 0.0f);
        stop->SetDeleteCallback(RestoreHeadingRateCB, this);
        m_fHeadingRate = 0.0f;
    }
    FadeOut(&sprint, AT_ONCE);
    Halt(*legs.walk);
    Halt(*legs.run);
}

void CPlayerPed::Sprint(Legs &legs) {
    const float DELTA = 2.0f;
    if(!legs.sprint) {
        legs.walk->blendAmount = 0.0f;
        legs.run->blendAmount = 1.0f;
        CAnimManager::BlendAnimation(GetClump(), m_animGroup, ANIM_SPRINT, DELTA);
    } else if(legs.sprint->blendDelta < 0.0f) {
        legs.sprint->blendDelta = DELTA;
        legs.run->blendDelta = -DELTA;
    }
    UseSprintEnergy();
}

void CPlayerPed::WalkOrRun(Legs &legs) {
    const float run = std::fmin(std::fmax(m_fMoveSpeed - 1.0f, 0.0f), 1.0f);
    legs.walk->SetBlend(1.0f - run, 0.0f);
    legs.run->SetBlend(run, 0.0f);
    SetMoveState(m_fMoveSpeed < 1.0f ? PEDMOVE_WALK : PEDMOVE_RUN);
}

// An animation says that it is over one frame after its end: until then he would stand, in the middle of a step.
static bool IsNearlyOver(const Anim &anim) {
    const float halfFrame = 0.5f * CTimer::ms_fTimeStep / STEPS_PER_SECOND; // s
    return !anim.IsRunning() || anim.hierarchy->totalLength - anim.currentTime < halfFrame;
}

void CPlayerPed::Move(Legs &legs) {
    if(legs.idle)
        StartWalking(legs);
    for(Anim **stop : { &legs.stop, &legs.stopRight })
        if(*stop) {
            Delete(*stop);
            RestoreHeadingRate();
        }
    if(!legs.walk && (legs.walk = CAnimManager::AddAnimation(GetClump(), m_animGroup, ANIM_WALK)))
        legs.walk->SetBlend(0.0f, 0.0f);
    if(!legs.run && (legs.run = CAnimManager::AddAnimation(GetClump(), m_animGroup, ANIM_RUN)))
        legs.run->SetBlend(0.0f, 0.0f);
    if(!legs.walk || !legs.run)
        return; // a group without gaits
    if(legs.start && IsNearlyOver(*legs.start)) {
        Delete(legs.start);
        legs.walk->flags |= ASSOC_RUNNING;
        legs.run->flags |= ASSOC_RUNNING;
    }

    if(m_nMoveState == PEDMOVE_SPRINT && (!HasBreathToSprint(legs) || legs.start))
        SetMoveState(PEDMOVE_STILL);
    const bool sprints = m_nMoveState == PEDMOVE_SPRINT;
    if(legs.sprint && (!sprints || m_fMoveSpeed < SLOWS_DOWN))
        EndSprint(legs);
    else if(legs.start) {
        Halt(*legs.walk);
        Halt(*legs.run);
    } else if(sprints)
        Sprint(legs);
    else
        WalkOrRun(legs);
}

// ---------------------------------------------------------------- pace

// Adrenaline: the world goes at a third, and he twice as fast in it.
void CPlayerPed::SetPaceOfLegs() {
    float pace = 1.0f;
    if(m_bAdrenalineActive) {
        const bool isOver = Now() > m_nAdrenalineEndTime;
        m_bAdrenalineActive = !isOver;
        CTimer::ms_fTimeScale = isOver ? 1.0f : 1.0f / 3.0f;
        pace = isOver ? 1.0f : 2.0f;
        for(const AnimationId id : { ANIM_WALK_START, ANIM_WALK, ANIM_RUN, ANIM_SPRINT })
            if(Anim *gait = Find(GetClump(), id))
                gait->speed = pace;
    } else if(Anim *sprint = Find(GetClump(), ANIM_SPRINT))
        sprint->speed = TheCamera.GetActiveCam().Mode == MODE_FIXED ? 0.7f : 1.0f;
}

void CPlayerPed::SetRealMoveAnim() {
    if(!m_rwObject)
        return;
    rw::Clump *clump = GetClump();
    Legs legs = { Find(clump, ANIM_WALK),       Find(clump, ANIM_RUN), Find(clump, ANIM_SPRINT),
                  Find(clump, ANIM_WALK_START), FindIdle(clump),       Find(clump, ANIM_RUN_STOP),
                  Find(clump, ANIM_RUN_STOPR) };
    if(bLandedFromJump) {
        for(Anim *gait : { legs.walk, legs.run, legs.sprint })
            if(gait)
                gait->SetCurrentTime(0.0f);
        bLandedFromJump = false;
    }

    const auto brakes = [](const Anim *stop) { return stop && stop->IsRunning(); };
    const auto hasBraked = [](const Anim *stop) { return stop && !stop->IsRunning() && stop->blendDelta >= 0.0f; };
    if(!brakes(legs.stop) && !brakes(legs.stopRight)) {
        if(hasBraked(legs.stop))
            EndStop(legs, *legs.stop);
        else if(hasBraked(legs.stopRight))
            EndStop(legs, *legs.stopRight);
        else if(m_fMoveSpeed != 0.0f || legs.sprint)
            Move(legs);
        else {
            Stand(legs);
            if(!m_bAdrenalineActive)
                return;
        }
    }
    SetPaceOfLegs();
}

// ---------------------------------------------------------------- what he carries changes how he walks

void CPlayerPed::ReApplyMoveAnims() {
    if(!m_rwObject)
        return;
    static const AnimationId moveAnims[] = { ANIM_WALK, ANIM_RUN, ANIM_SPRINT, ANIM_IDLE_STANCE, ANIM_WALK_START };
    for(const AnimationId id : moveAnims) {
        Anim *old = Find(GetClump(), id);
        const Anim *wanted = CAnimManager::GetAnimAssociation(m_animGroup, id);
        if(!old || !wanted || old->hierarchy == wanted->hierarchy)
            continue;
        Anim *next = CAnimManager::AddAnimation(GetClump(), m_animGroup, id);
        if(!next)
            continue;
        next->SetBlend(old->blendAmount, old->blendDelta);
        next->SetCurrentTime(old->currentTime);
        next->flags = (next->flags & ~ASSOC_RUNNING) | (old->flags & (ASSOC_RUNNING | ASSOC_DELETE_FADED_OUT));
        FadeOut(old, AT_ONCE);
    }
}

// One row for each way to hold something.
static const struct WaysToWalk {
    AssocGroupId ahead, left, right, back;
} waysToWalk[] = {
    { ANIMGROUP_PLAYER, ANIMGROUP_PLAYERLEFT, ANIMGROUP_PLAYERRIGHT, ANIMGROUP_PLAYERBACK },
    { ANIMGROUP_PLAYER1ARMED, ANIMGROUP_PLAYERLEFT, ANIMGROUP_PLAYERRIGHT, ANIMGROUP_PLAYERBACK },
    { ANIMGROUP_PLAYERBBBAT, ANIMGROUP_PLAYERLEFT, ANIMGROUP_PLAYERRIGHT, ANIMGROUP_PLAYERBACK },
    { ANIMGROUP_PLAYER2ARMED, ANIMGROUP_PLAYERLEFT, ANIMGROUP_PLAYERRIGHT, ANIMGROUP_PLAYERBACK },
    { ANIMGROUP_PLAYERROCKET, ANIMGROUP_ROCKETLEFT, ANIMGROUP_ROCKETRIGHT, ANIMGROUP_ROCKETBACK },
    { ANIMGROUP_PLAYERCSAW, ANIMGROUP_CSAWLEFT, ANIMGROUP_CSAWRIGHT, ANIMGROUP_CSAWBACK },
};
static_assert(std::size(waysToWalk) == NUM_HOLDS, "in the order of eHold");

static AssocGroupId FindGroupToStrafe(const WaysToWalk &ways, float angle) {
    return std::abs(angle) > DegToRad(130.0f) ? ways.back : angle > 0.0f ? ways.left : ways.right;
}

void CPlayerPed::ProcessAnimGroups() {
    const bool mayStrafe =
        FindWayOfLegs(*this) || (TheCamera.GetActiveCam().Using3rdPersonMouseCam() && CanStrafeOrMouseControl());
    const bool strafes = mayStrafe && std::abs(m_fMoveAngleToCamera) >= DegToRad(50.0f);
    const WaysToWalk &ways = waysToWalk[GetWeaponTraits(GetWeapon()).hold];
    const bool jumpsBackwards = m_nPedState == PED_JUMP && m_animGroup == ways.back;
    const AssocGroupId group = strafes          ? FindGroupToStrafe(ways, m_fMoveAngleToCamera)
                               : jumpsBackwards ? ways.back
                                                : ways.ahead;
    if(group == m_animGroup)
        return;
    m_animGroup = group;
    ReApplyMoveAnims();
}

// ---------------------------------------------------------------- turning while he fires

float CPlayerPed::DoWeaponSmoothSpray() {
    const float SLOW = PI / 176.0f, DUCKING = PI / 112.0f, SAWING = PI / 128.0f, NONE = -1.0f; // radians a time step
    if(m_nPedState != PED_ATTACK || m_pPointGunAt)
        return bIsDucking ? DUCKING : NONE;
    const uint32_t flags = GetWeaponInfo().m_nFlags;
    const auto plays = [this](AnimationId id) { return Find(GetClump(), id) != nullptr; };
    const bool hasGroundAttack = flags & (WEAPONFLAG_GROUND_ATTACK_2 | WEAPONFLAG_GROUND_ATTACK_3);
    const bool strikesDown =
        hasGroundAttack && plays(flags & WEAPONFLAG_GROUND_ATTACK_2 ? ANIM_ATTACK_2 : ANIM_ATTACK_3);
    const bool saws = GetWeapon().m_eWeaponType == WEAPONTYPE_CHAINSAW && (flags & WEAPONFLAG_HELD_ATTACK) &&
                      plays(ANIM_ATTACK_EXTRA_1);
    if(saws)
        return TheCamera.GetActiveCam().Using3rdPersonMouseCam() ? NONE : SAWING;
    const WeaponTraits &traits = GetWeaponTraits(GetWeapon());
    return strikesDown && traits.strikesDownSlowly ? SLOW : traits.turnSpeed;
}
