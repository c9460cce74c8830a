// To a place or to somebody, round what stands in the way.

#include "peds/moves/Ways.h"

#include "collision/ColModel.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>

void CPed::SetSeek(CVector pos, float distance) {
    const bool isOnWay = m_nPedState == PED_SEEK_POS && m_vecSeekPos.x == pos.x && m_vecSeekPos.y == pos.y;
    if(!IsPedInControl() || m_nPedState == PED_FOLLOW_PATH || isOnWay)
        return;
    if(!CanWeRunAndFireWithWeapon())
        ClearPointGunAt();
    if(m_nPedState != PED_SEEK_POS)
        SetStoredState();
    SetPedState(PED_SEEK_POS);
    m_distanceToCountSeekDone = distance;
    m_vecSeekPos = pos;
}

void CPed::SetSeek(CEntity *target, float distance) {
    const bool isOnWay = m_nPedState == PED_SEEK_ENTITY && m_pSeekTarget == target;
    if(!IsPedInControl() || !target || m_nPedState == PED_FOLLOW_PATH || isOnWay)
        return;
    if(m_nPedState != PED_SEEK_ENTITY)
        SetStoredState();
    SetPedState(PED_SEEK_ENTITY);
    m_distanceToCountSeekDone = distance;
    SetReference(m_pSeekTarget, target);
    SetMoveState(PEDMOVE_STILL);
}

void CPed::ClearSeek() {
    SetIdle();
    m_bRunningToPhone = false;
}

CVector *CPed::SeekFollowingPath() {
    static CVector point;
    if(m_nCurPathNode >= m_nPathNodes || !m_apFollowPathNodes[m_nCurPathNode])
        return nullptr;
    point = m_apFollowPathNodes[m_nCurPathNode]->GetPosition();
    if(DistanceTo(*this, point) < m_distanceToCountSeekDone) {
        m_nCurPathNode++;
        m_pCurPathNode = m_nCurPathNode < m_nPathNodes ? m_apFollowPathNodes[m_nCurPathNode] : nullptr;
    }
    return m_nCurPathNode < m_nPathNodes ? &point : nullptr;
}

static bool IsBoundForVehicle(const CPed &ped) {
    return ENTER_CAR_OBJECTIVES.Has(ped.m_nObjective) || ped.m_nObjective == OBJECTIVE_SOLICIT_VEHICLE;
}

// A car may stand on the very place, or somebody: then it is enough to get to the car, or to him.
static float GetArrivalDistance(CPed &ped) {
    const bool wantsVehicle = IsBoundForVehicle(ped) || ped.m_nPedState == PED_SEEK_IN_BOAT ||
                              ped.m_nPedState == PED_ENTER_TRAIN || ped.m_nPedState == PED_EXIT_TRAIN ||
                              (ped.m_pedInObjective && ped.m_pedInObjective->m_bInVehicle);
    if(wantsVehicle || ped.bMovingToCover || !CTimer::IsTurn(ped.m_randomSeed, 32, 4))
        return ped.m_distanceToCountSeekDone;
    const eKinds kinds = ped.m_nPedState == PED_WANDER_PATH ? VEHICLES | PEDS : VEHICLES;
    const CEntity *car = CWorld::TestSphereAgainstWorld(ped.m_vecSeekPos, 0.4f, &ped, kinds);
    if(!car)
        return ped.m_distanceToCountSeekDone;
    if(car->IsPed())
        return 1.5f;
    const CColModel *model = car->GetColModel();
    if(car->m_entityStatus == STATUS_PLAYER || !model)
        return 2.5f;
    return 0.55f * (model->boundingBox.max.y - model->boundingBox.min.y);
}

// To drive or to ride along he runs up to it; for an ice cream he walks, unless the van rolls away.
static bool HurriesToVehicle(const CPed &ped) {
    const float ROLLS = 0.01f; // m in a time step
    const CVehicle *vehicle = ped.m_carInObjective;
    if(ped.m_nPedState != PED_SEEK_CAR || !vehicle)
        return false;
    const CVector &speed = vehicle->m_vecMoveSpeed;
    const bool isRolling = std::abs(speed.x) > ROLLS || std::abs(speed.y) > ROLLS;
    return ENTER_CAR_OBJECTIVES.Has(ped.m_nObjective) || (vehicle->pDriver && isRolling);
}

// As fast as whatever he wants there calls for; the last metres are walked. This alone decides about the pace of
// whoever seeks something: a move state set from outside lasts until his next step.
static eMoveState GetPaceOfSeek(const CPed &ped, float distance) {
    const bool isNear = distance < 2.0f;
    if(ped.IsAfterCrook())
        return PEDMOVE_SPRINT; // to the last step
    switch(ped.m_nObjective) {
    case OBJECTIVE_FOLLOW_CHAR_IN_FORMATION: {
        const eMoveState leader = ped.m_pedInObjective ? ped.m_pedInObjective->m_nMoveState : PEDMOVE_WALK;
        if(isNear)
            return leader == PEDMOVE_STILL ? PEDMOVE_NONE : leader;
        return PEDMOVE_RUN;
    }
    case OBJECTIVE_GOTO_AREA_ON_FOOT: return PEDMOVE_WALK;
    case OBJECTIVE_SPRINT_TO_AREA: return isNear ? PEDMOVE_WALK : PEDMOVE_SPRINT;
    case OBJECTIVE_KILL_CHAR_ON_FOOT:
    case OBJECTIVE_KILL_CHAR_ANY_MEANS:
    case OBJECTIVE_DESTROY_CAR:
    case OBJECTIVE_RUN_TO_AREA: return isNear ? PEDMOVE_WALK : PEDMOVE_RUN;
    default: {
        const bool hurries = ped.bRunToTarget || ped.m_bRunningToPhone || HurriesToVehicle(ped);
        return hurries && !isNear ? PEDMOVE_RUN : PEDMOVE_WALK;
    }
    }
}

static void Arrive(CPed &ped) {
    const bool follows = ped.m_nObjective == OBJECTIVE_FOLLOW_CHAR_IN_FORMATION && ped.m_pedInObjective &&
                         ped.m_pedInObjective->m_nMoveState > PEDMOVE_STILL;
    if(follows)
        return;
    if(ped.m_nMoveState != PEDMOVE_STILL) {
        ped.m_nPedStateTimer = 0;
        ped.m_vecOffsetSeek = CVector2D(0.0f, 0.0f);
    }
    if(!(AREA_OBJECTIVES | ATTRACTOR_OBJECTIVES).Has(ped.m_nObjective))
        return;
    if(ped.m_pNextPathNode)
        ped.m_pNextPathNode = nullptr;
    else
        ped.bObjectiveDoneForScript = true;
    ped.bMoveAlongPathNodes = true;
}

// Turns towards his goal, or the corner of a detour, and answers how fast he may go meanwhile: sharp turns are made
// standing, or near the goal he would run in circles round it.
static eMoveState Steer(CPed &ped, const CVector2D &goal, float distance, eMoveState pace) {
    const float CORNER_REACHED = 0.5f; // m
    const auto turnTo = [&ped](const CVector2D &place) {
        ped.m_fRotationDest = (place - CVector2D(ped.GetPosition())).Heading();
        return std::abs(CGeneral::LimitRadianAngle(ped.m_fRotationDest - ped.m_fRotationCur));
    };
    if(Now() > ped.m_nPedStateTimer) {
        const float turn = turnTo(goal);
        if(turn <= HALFPI)
            return pace;
        if(distance < 1.0f || turn > 1.5f * HALFPI)
            return PEDMOVE_STILL;
        return distance < 2.0f ? PEDMOVE_WALK : pace;
    }
    const CVector2D corner = ped.m_vecOffsetSeek;
    if(corner.x == 0.0f || corner.y == 0.0f)
        return pace;
    if(turnTo(corner) > HALFPI && distance < 2.0f)
        pace = distance < 1.0f ? PEDMOVE_STILL : ped.bRunToTarget ? PEDMOVE_RUN : PEDMOVE_WALK;
    if(DistanceTo(ped, corner) < CORNER_REACHED) {
        ped.m_nPedStateTimer = 0;
        ped.m_vecOffsetSeek = CVector2D(0.0f, 0.0f);
    }
    return pace;
}

bool CPed::Seek() {
    float arrival = GetArrivalDistance(*this);
    if(m_nPedState == PED_SEEK_ENTITY && !m_pSeekTarget)
        ClearSeek();
    if(m_nObjective == OBJECTIVE_FOLLOW_CHAR_IN_FORMATION && !m_pedInObjective) {
        ClearObjective();
        SetWanderPath(0);
        return false;
    }
    const float distance = DistanceTo(*this, m_vecSeekPos);
    eMoveState pace = GetPaceOfSeek(*this, distance);
    const bool seeksPed = m_nPedState == PED_SEEK_ENTITY && m_pSeekTarget && m_pSeekTarget->IsPed();
    if(seeksPed && static_cast<CPed *>(m_pSeekTarget)->m_bInVehicle)
        arrival += 2.0f;

    const CVector *point = SeekFollowingPath();
    if(!point && distance < arrival) {
        Arrive(*this);
        return true;
    }
    if(bRunToTarget && pace != PEDMOVE_SPRINT)
        pace = PEDMOVE_RUN;
    pace = Steer(*this, point ? *point : m_vecSeekPos, distance, pace);
    const bool flees = IsFlight(m_nPedState);
    const bool choosesPace = !flees && m_nPedState != PED_FOLLOW_PATH && m_nObjective != OBJECTIVE_GOTO_CHAR_ON_FOOT &&
                             m_nWaitState == WAITSTATE_NONE;
    if(choosesPace || (flees && m_nMoveState < pace))
        SetMoveState(pace);
    SetMoveAnim();
    return false;
}
