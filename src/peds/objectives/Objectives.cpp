// How people come to want something, what they go back to afterwards, and how they give up.

#include "core/input/Pad.h"
#include "peds/kinds/PedAttractor.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>
#include <cmath>

uint16_t CPed::nEnterCarRangeMultiplier = 1;

// ---------------------------------------------------------------- what is remembered

// A moment between two others: what comes next waits for its end.
const ObjectiveSet TEMPORARY{ OBJECTIVE_LEAVE_CAR, OBJECTIVE_ENTER_CAR_AS_PASSENGER, OBJECTIVE_ENTER_CAR_AS_DRIVER,
                              OBJECTIVE_SET_LEADER, OBJECTIVE_LEAVE_CAR_AND_DIE };

// Nobody goes back to these: their reason has passed by then.
const ObjectiveSet FORGOTTEN = KILL_OBJECTIVES | ENTER_CAR_OBJECTIVES | FOOT_TO_AREA_OBJECTIVES | ATTRACTOR_OBJECTIVES |
                               ObjectiveSet{ OBJECTIVE_FLEE_ON_FOOT_TILL_SAFE,    OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE,
                                             OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS,  OBJECTIVE_GOTO_CHAR_ON_FOOT,
                                             OBJECTIVE_GOTO_CHAR_ON_FOOT_WALKING, OBJECTIVE_HASSLE_CHAR,
                                             OBJECTIVE_FOLLOW_CHAR_IN_FORMATION,  OBJECTIVE_LEAVE_CAR };

// But a car may be the way to them.
const ObjectiveSet RESUMED_IN_CAR{ OBJECTIVE_KILL_CHAR_ANY_MEANS, OBJECTIVE_FOLLOW_CHAR_IN_FORMATION,
                                   OBJECTIVE_LEAVE_CAR };

bool CPed::IsTemporaryObjective(eObjective objective) { return TEMPORARY.Has(objective); }

void CPed::SetObjectiveTimer(int ms) {
    if(ms == 0)
        m_objectiveTimer = 0;
    else if(m_objectiveTimer == 0 || HasPassed(m_objectiveTimer))
        m_objectiveTimer = In(ms);
}

void CPed::SetStoredObjective() {
    if(!FORGOTTEN.Has(m_nObjective))
        m_nPrevObjective = m_nObjective;
}

void CPed::ForceStoredObjective(eObjective next) {
    const bool forgets =
        ENTER_CAR_OBJECTIVES.Has(next) && FORGOTTEN.Has(m_nObjective) && !RESUMED_IN_CAR.Has(m_nObjective);
    if(!forgets)
        m_nPrevObjective = m_nObjective;
}

static void Take(CPed &ped, eObjective next) {
    if(CPed::IsTemporaryObjective(ped.m_nObjective)) {
        ped.m_nPrevObjective = next; // its turn comes
        return;
    }
    if(ped.m_nObjective == next)
        return;
    ped.SetStoredObjective();
    ped.m_nObjective = next;
}

static void TakeAboutEntity(CPed &ped, eObjective next) {
    if(!CPed::IsTemporaryObjective(next)) {
        Take(ped, next);
        return;
    }
    if(ped.m_nObjective == next)
        return;
    ped.ForceStoredObjective(next);
    ped.m_nObjective = next;
}

static bool IsComingAnyway(const CPed &ped, eObjective objective) {
    return objective != OBJECTIVE_NONE && objective == ped.m_nPrevObjective;
}

static void BeginAfresh(CPed &ped) {
    ped.bObjectiveCompleted = false;
    ped.ClearPointGunAt();
    ped.m_objectiveTimer = 0;
}

// ---------------------------------------------------------------- without a target

void CPed::SetObjective(eObjective objective) {
    if(IsDyingOrDead() || m_attachedTo)
        return;
    if(objective == OBJECTIVE_NONE) {
        const bool isAtCar = TEMPORARY.Has(m_nObjective) && m_nObjective != OBJECTIVE_SET_LEADER;
        if(isAtCar && !IsPlayer() && !IsPedInControl())
            bStartWanderPathOnFoot = true; // once he has his hands free
        else
            m_nObjective = m_nPrevObjective = OBJECTIVE_NONE;
        return;
    }
    if(IsComingAnyway(*this, objective))
        return;
    m_objectiveTimer = 0;
    if(objective == m_nObjective)
        return;
    Take(*this, objective);
    bObjectiveCompleted = false;
    if(objective == OBJECTIVE_TAKE_TAXI) {
        m_nWaitTimer = 0;
        SetIdle();
        SetMoveState(PEDMOVE_STILL);
    }
}

// ---------------------------------------------------------------- about somebody or something

// He does it already, to the same one.
static bool IsRepeat(const CPed &ped, eObjective objective, const CEntity *target) {
    switch(objective) {
    case OBJECTIVE_LEAVE_CAR:
    case OBJECTIVE_LEAVE_CAR_AND_DIE:
    case OBJECTIVE_FLEE_CAR: return true;
    case OBJECTIVE_KILL_CHAR_ON_FOOT:
    case OBJECTIVE_KILL_CHAR_ANY_MEANS:
    case OBJECTIVE_GOTO_CHAR_ON_FOOT:
    case OBJECTIVE_GOTO_CHAR_ON_FOOT_WALKING:
    case OBJECTIVE_HASSLE_CHAR:
    case OBJECTIVE_FOLLOW_CHAR_IN_FORMATION:
    case OBJECTIVE_GOTO_AREA_ANY_MEANS:
    case OBJECTIVE_GUARD_ATTACK:
    case OBJECTIVE_AIM_GUN_AT:
    case OBJECTIVE_KILL_CHAR_ON_BOAT:
    case OBJECTIVE_SOLICIT_PED: return target == ped.m_pedInObjective;
    case OBJECTIVE_BUY_ICECREAM:
        if(ped.bGivenUpOnIceCream)
            return true;
        [[fallthrough]];
    case OBJECTIVE_ENTER_CAR_AS_PASSENGER:
    case OBJECTIVE_ENTER_CAR_AS_DRIVER:
    case OBJECTIVE_DESTROY_CAR:
    case OBJECTIVE_SOLICIT_VEHICLE: return target == ped.m_carInObjective;
    default: return false;
    }
}

// Everybody leaves a bus by the same door.
static void WaitForOthersInBus(CPed &ped) {
    const int GAP = 1200; // ms
    const CVehicle *bus = ped.m_carInObjective;
    if(!bus || !bus->bIsBus || bus->m_numPassengers == 0 || ped.m_leaveCarTimer != 0)
        return;
    CPed *const *seat = std::find(std::begin(bus->pPassengers), std::end(bus->pPassengers), &ped);
    if(seat != std::end(bus->pPassengers))
        ped.m_leaveCarTimer = In(GAP * static_cast<int>(seat - std::begin(bus->pPassengers)));
}

static void HeadFor(CPed &ped, CVehicle *vehicle) {
    SetReference(ped.m_carInObjective, vehicle);
    SetReference(ped.m_pSeekTarget, vehicle);
    ped.m_vecSeekPos = ZERO_VECTOR;
}

static void HeadForSeat(CPed &ped, CVehicle *vehicle) {
    const int PATIENCE = 14000; // ms; a scene goes on then, whatever stands in his way
    if(ped.m_nMoveState == PEDMOVE_STILL)
        ped.SetMoveState(PEDMOVE_RUN);
    if(vehicle && vehicle->IsBoat() && !ped.IsPlayer() && ped.m_pCurrentPhysSurface != vehicle) {
        ped.RestorePreviousObjective(); // nobody swims after a boat
        return;
    }
    HeadFor(ped, vehicle);
    const bool isScene =
        CPad::GetPad(0)->ArePlayerControlsDisabled() || (vehicle && vehicle->m_entityStatus == STATUS_PLAYER_DISABLED);
    if(ped.m_nObjective == OBJECTIVE_ENTER_CAR_AS_PASSENGER && ped.m_nCreatedBy == PED_CREATED_BY_MISSION && isScene)
        ped.m_objectiveTimer = In(PATIENCE);
}

static void PrepareHunt(CPed &ped, CPed *victim) {
    ped.m_pNextPathNode = nullptr;
    ped.bMoveAlongPathNodes = false;
    SetReference(ped.m_pedInObjective, victim);
    SetReference(ped.m_pLookTarget, victim);
    ped.m_vecSeekPos = ZERO_VECTOR;
}

static void Prepare(CPed &ped, eObjective objective, CEntity *target) {
    const int TAXI_PATIENCE = 10000; // ms
    switch(objective) {
    case OBJECTIVE_WAIT_ON_FOOT_FOR_COP:
        SetReference(ped.m_pedInObjective, As<CPed>(target));
        ped.SetIdle();
        ped.SetLook(target);
        break;
    case OBJECTIVE_KILL_CHAR_ON_FOOT:
    case OBJECTIVE_KILL_CHAR_ANY_MEANS:
    case OBJECTIVE_MUG_CHAR:
    case OBJECTIVE_KILL_CHAR_ON_BOAT: PrepareHunt(ped, As<CPed>(target)); break;
    case OBJECTIVE_FOLLOW_CHAR_IN_FORMATION: ped.m_nPedFormation = FORMATION_REAR; [[fallthrough]];
    case OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE:
    case OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS:
    case OBJECTIVE_GOTO_CHAR_ON_FOOT:
    case OBJECTIVE_GOTO_CHAR_ON_FOOT_WALKING:
    case OBJECTIVE_HASSLE_CHAR:
    case OBJECTIVE_GUARD_ATTACK:
        SetReference(ped.m_pedInObjective, As<CPed>(target));
        ped.m_vecSeekPos = ZERO_VECTOR;
        break;
    case OBJECTIVE_LEAVE_CAR:
    case OBJECTIVE_LEAVE_CAR_AND_DIE:
    case OBJECTIVE_FLEE_CAR:
        SetReference(ped.m_carInObjective, As<CVehicle>(target));
        WaitForOthersInBus(ped);
        break;
    case OBJECTIVE_ENTER_CAR_AS_PASSENGER:
    case OBJECTIVE_ENTER_CAR_AS_DRIVER: HeadForSeat(ped, As<CVehicle>(target)); break;
    case OBJECTIVE_SOLICIT_VEHICLE: ped.m_objectiveTimer = In(TAXI_PATIENCE); [[fallthrough]];
    case OBJECTIVE_DESTROY_CAR:
    case OBJECTIVE_BUY_ICECREAM: HeadFor(ped, As<CVehicle>(target)); break;
    case OBJECTIVE_DESTROY_OBJ: ped.SetWeaponLockOnTarget(target); break;
    case OBJECTIVE_SET_LEADER:
        ped.SetLeader(target);
        ped.RestorePreviousObjective();
        break;
    case OBJECTIVE_AIM_GUN_AT:
    case OBJECTIVE_SOLICIT_PED: SetReference(ped.m_pedInObjective, As<CPed>(target)); break;
    default: break; // without a target of their own
    }
}

void CPed::SetObjective(eObjective objective, CEntity *target) {
    // A gunner who is fixed to his place can only shoot.
    const ObjectiveSet GUNNERS{ OBJECTIVE_KILL_CHAR_ON_FOOT, OBJECTIVE_KILL_CHAR_ANY_MEANS, OBJECTIVE_DESTROY_OBJ,
                                OBJECTIVE_DESTROY_CAR };
    if(IsDyingOrDead() || target == this || IsComingAnyway(*this, objective))
        return;
    if(m_attachedTo && !GUNNERS.Has(objective))
        return;
    if(objective == m_nObjective && IsRepeat(*this, objective, target))
        return;
    if(objective == OBJECTIVE_SET_LEADER && target && target == m_leader)
        return;
    const bool leaves = objective == OBJECTIVE_LEAVE_CAR || objective == OBJECTIVE_LEAVE_CAR_AND_DIE;
    if(leaves && !m_bInVehicle)
        return;
    BeginAfresh(*this);
    TakeAboutEntity(*this, objective);
    Prepare(*this, objective, target);
}

void CPed::SetObjective(eObjective objective, int32_t ms) {
    if(IsDyingOrDead() || IsComingAnyway(*this, objective) || m_attachedTo)
        return;
    BeginAfresh(*this);
    TakeAboutEntity(*this, objective);
    if(objective == OBJECTIVE_WAIT_IN_CAR_THEN_GETOUT && ms != 0 && Now() != 0)
        m_objectiveTimer = In(ms);
}

// ---------------------------------------------------------------- about a route

void CPed::SetObjective(eObjective objective, int16_t route, int16_t type) {
    if(IsDyingOrDead() || IsComingAnyway(*this, objective))
        return;
    const bool isOnIt = m_nObjective == OBJECTIVE_FOLLOW_ROUTE && m_nRouteId == route && m_nRouteType == type;
    if(objective == OBJECTIVE_FOLLOW_ROUTE && isOnIt)
        return;
    BeginAfresh(*this);
    Take(*this, objective);
    if(objective == OBJECTIVE_FOLLOW_ROUTE)
        SetFollowRoute(route, type);
}

// ---------------------------------------------------------------- about a place

static bool IsWithin(const CPed &ped, const CVector &place, float distance) {
    return (place - ped.GetPosition()).MagnitudeSqr2D() < distance * distance;
}

static void AimFor(CPed &ped, const CVector &place) {
    const float CLOSE = 0.5f; // m
    ped.m_vecObjectiveTarget = place;
    ped.m_vecSeekPos = place;
    ped.m_distanceToCountSeekDone = CLOSE;
    ped.m_pNextPathNode = nullptr;
}

// How exactly he has to stand there.
static void TakeTolerance(CPed &ped) {
    if(!ped.m_attractor)
        return;
    ped.m_distanceToCountSeekDone = ped.m_attractor->m_fArriveRange;
    ped.m_fAcceptableHeadingOffset = ped.m_attractor->m_fHeadingRange;
}

static bool StandsAsWanted(const CPed &ped) {
    const float offset = CGeneral::LimitRadianAngle(ped.m_fObjectiveAngle - ped.m_fRotationCur);
    return std::fabs(offset) < ped.m_fAcceptableHeadingOffset;
}

void CPed::SetObjective(eObjective objective, CVector place) {
    const float GUARD_RADIUS = 5.0f; // m
    if(IsDyingOrDead() || IsComingAnyway(*this, objective))
        return;
    if(objective == m_nObjective) {
        const bool goesThere = AREA_OBJECTIVES.Has(objective) && place == m_vecObjectiveTarget;
        if(goesThere || (objective == OBJECTIVE_GUARD_SPOT && place == m_vecGuardPos))
            return;
    }
    BeginAfresh(*this);
    if(objective == OBJECTIVE_RUN_TO_AREA || objective == OBJECTIVE_SPRINT_TO_AREA) {
        AimFor(*this, place);
        bRunToTarget = true;
        bMoveAlongPathNodes = true;
        if(IsWithin(*this, place, m_distanceToCountSeekDone))
            return;
    } else if(AREA_OBJECTIVES.Has(objective) || ATTRACTOR_OBJECTIVES.Has(objective)) {
        AimFor(*this, place);
        bRunToTarget = objective == OBJECTIVE_GOTO_SHELTER ||
                       objective == OBJECTIVE_GOTO_ICE_CREAM_VAN_ON_FOOT; // it rains, it leaves
        bMoveAlongPathNodes = false;
        if(ATTRACTOR_OBJECTIVES.Has(objective))
            TakeTolerance(*this);
        const bool isThere = IsWithin(*this, place, m_distanceToCountSeekDone);
        if(isThere && ATTRACTOR_OBJECTIVES.Has(m_nObjective) && StandsAsWanted(*this))
            return;
    } else if(objective == OBJECTIVE_GUARD_SPOT) {
        m_vecGuardPos = place;
        m_fGuardRadius = GUARD_RADIUS;
        SetMoveState(PEDMOVE_STILL);
    }
    Take(*this, objective);
}

void CPed::SetObjective(eObjective objective, float heading, const CVector &place) {
    if(!ATTRACTOR_OBJECTIVES.Has(objective))
        return;
    m_fObjectiveAngle = heading;
    SetObjective(objective, place);
}

// ---------------------------------------------------------------- the end of one

void CPed::RestorePreviousObjective() {
    if(m_nObjective == OBJECTIVE_NONE)
        return;
    const eObjective previous = m_nPrevObjective;
    const bool isAtCar = m_nObjective == OBJECTIVE_LEAVE_CAR || ENTER_CAR_OBJECTIVES.Has(m_nObjective);
    if(!isAtCar && m_nPedState != PED_CARJACK)
        SetReference(m_pedInObjective, nullptr);
    if(m_nObjective == OBJECTIVE_WAIT_IN_CAR_THEN_GETOUT) {
        m_nObjective = OBJECTIVE_NONE;
        if(m_pMyVehicle)
            SetObjective(OBJECTIVE_LEAVE_CAR, m_pMyVehicle);
        m_nPrevObjective = previous; // for when he is out
    } else {
        m_nObjective = previous;
        m_nPrevObjective = OBJECTIVE_NONE;
    }
    bObjectiveCompleted = false;
}

void CPed::ClearObjective() {
    const bool isDriving = m_nPedState == PED_DRIVING;
    if(!IsPedInControl() && !isDriving) {
        bClearObjectiveWhenFree = true;
        return;
    }
    m_nObjective = OBJECTIVE_NONE;
    SetReference(m_pedInObjective, nullptr);
    SetReference(m_carInObjective, nullptr);
    if(!isDriving || !m_pMyVehicle) {
        SetIdle();
        SetMoveState(PEDMOVE_STILL);
    } else if(m_pMyVehicle->pDriver != this) {
        SetObjective(OBJECTIVE_LEAVE_CAR, m_pMyVehicle);
        bWanderAfterLeavingCar |= !IsPlayer();
    }
    if(isDriving)
        m_nLastPedState = PED_NONE;
}
