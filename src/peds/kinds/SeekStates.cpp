#include "peds/kinds/SeekStates.h"

#include "control/places/Phones.h"
#include "peds/moves/Ways.h"
#include "peds/objectives/ObjectiveSteps.h"

// Those with a place as their goal: the objective looks after the rest.
const ObjectiveSet TO_A_PLACE = FOOT_TO_AREA_OBJECTIVES | ATTRACTOR_OBJECTIVES;

static void StandLike(CPed &ped, const CPed &leader) {
    const bool stands = ped.m_vecMoveAnimDisplacement == CVector2D(0.0f, 0.0f);
    if(stands && leader.m_nMoveState == PEDMOVE_STILL)
        ped.m_fRotationDest = leader.m_fRotationCur;
}

// Somebody else may have been faster.
static void TakePhone(CPed &ped) {
    ped.m_bRunningToPhone = false;
    const bool isPhone = ped.m_phoneId >= 0 && ped.m_phoneId < NUM_PHONES;
    if(!isPhone || gPhoneInfo.m_aPhones[ped.m_phoneId].m_nState != PHONE_STATE_FREE) {
        ped.m_phoneId = -1;
        ped.RestorePreviousState();
        return;
    }
    gPhoneInfo.m_aPhones[ped.m_phoneId].m_nState = PHONE_STATE_USED_BY_PED;
    ped.SetPedState(PED_FACE_PHONE);
}

static void Arrive(CPed &ped) {
    const CPed *target = ped.m_pedInObjective;
    const bool isAtCorner = ped.m_nPedState == PED_SEEK_POS && ped.m_nObjective == OBJECTIVE_GOTO_CHAR_ON_FOOT;
    if(TO_A_PLACE.Has(ped.m_nObjective)) {
        if(ped.m_pNextPathNode)
            ped.m_pNextPathNode = nullptr;
        else
            ped.SetIdle();
    } else if(ped.m_bRunningToPhone)
        TakePhone(ped);
    else if(KILL_OBJECTIVES.Has(ped.m_nObjective) || isAtCorner)
        return;
    else if(ped.m_nObjective == OBJECTIVE_FOLLOW_CHAR_IN_FORMATION && target)
        StandLike(ped, *target);
    else if(ped.m_nObjective == OBJECTIVE_GOTO_CHAR_ON_FOOT && target && target->m_nMoveState != PEDMOVE_STILL)
        ped.SetMoveState(target->m_nMoveState);
    else
        ped.RestorePreviousState();
}

void ProcessSeekStates(CPed &ped) {
    if(ped.m_nPedState == PED_SEEK_ENTITY) {
        if(!ped.m_pSeekTarget) {
            ped.RestorePreviousState();
            return;
        }
        ped.m_vecSeekPos = ped.m_pSeekTarget->GetPosition();
    } else if(ped.m_nPedState != PED_SEEK_POS)
        return;
    // On his way to cover the tactics of a fight lead him.
    if(ped.bMovingToCover)
        return;
    const bool isOnHisOwn = ped.m_nObjective == OBJECTIVE_NONE; // whom he followed may be gone
    if(ped.Seek())
        Arrive(ped);
    else if(isOnHisOwn && IsKeptFrom(ped, nullptr, DistanceTo(ped, ped.m_vecSeekPos)))
        ped.RestorePreviousState();
}
