// Away from a danger: along the pavements as long as they lead away from it, else straight on.

#include "peds/moves/Ways.h"

#include "control/paths/PathFind.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "peds/body/PedSpeech.h"

#include <cmath>
#include <utility>

CVector2D CPed::ms_vec2DFleePosition(0.0f, 0.0f);

// The same heading, no more than half a turn from where he looks.
static void TurnTo(CPed &ped, float heading) {
    ped.m_fRotationDest = ped.m_fRotationCur + CGeneral::LimitRadianAngle(heading - ped.m_fRotationCur);
}
static void TurnAwayFrom(CPed &ped, const CVector2D &danger) {
    TurnTo(ped, (CVector2D(ped.GetPosition()) - danger).Heading());
}

// ---------------------------------------------------------------- starting to flee

void CPed::SetFlee(const CVector2D &from, int ms) {
    if(Now() < m_nPedStateTimer || !IsPedInControl() || bStayInPlace)
        return;
    if(m_nPedState != PED_FLEE_ENTITY) {
        SetStoredState();
        SetPedState(PED_FLEE_POS);
        SetMoveState(PEDMOVE_RUN);
        m_fleeFrom = from;
    }
    bMoveAlongPathNodes = true;
    m_pNextPathNode = nullptr;
    m_fleeTimer = Now() + ms;
    TurnAwayFrom(*this, from);
}

void CPed::SetFlee(CEntity *from, int ms) {
    if(!from || !IsPedInControl() || bStayInPlace)
        return;
    SetStoredState();
    SetPedState(PED_FLEE_ENTITY);
    bMoveAlongPathNodes = true;
    SetMoveState(PEDMOVE_RUN);
    SetReference(m_fleeFromEnt, from);
    m_fleeTimer = ms > 0 ? Now() + ms : 0;
    TurnAwayFrom(*this, from->GetPosition());
}

void CPed::ClearFlee() {
    if(m_nPedState == PED_FLEE_ENTITY)
        SetPedState(PED_NONE); // nobody turns idle straight out of a flight
    if(IsFlight(m_nLastPedState))
        m_nLastPedState = PED_NONE; // he was frightened once more on the run: that is over too
    RestorePreviousState();
    bMoveAlongPathNodes = false;
    m_chatTimer = 0;
    m_fleeTimer = 0;
}

// ---------------------------------------------------------------- fleeing

static void EndFlight(CPed &ped) {
    const eMoveState pace = ped.m_nMoveState;
    const eObjective objective = ped.m_nObjective;
    ped.bFleesInPanic = false;
    ped.ClearFlee();
    if(objective == OBJECTIVE_FLEE_CHAR_ON_FOOT_TILL_SAFE || objective == OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS)
        ped.RestorePreviousObjective();
    const bool isFree = ped.m_nPedState == PED_IDLE || ped.m_nPedState == PED_WANDER_PATH;
    if(isFree && (myrand() & 1))
        ped.SetWaitState(pace < PEDMOVE_JOG ? WAITSTATE_LOOK_CROSSROAD : WAITSTATE_FINISH_FLEE);
}

static uint8_t GetWayOut(const CPed &ped) {
    const CVector2D way = CVector2D(ped.GetPosition()) - CPed::ms_vec2DFleePosition;
    return static_cast<uint8_t>(CGeneral::GetNodeHeadingFromVector(way.x, way.y)) & 7;
}

// True when he has arrived.
static bool RunToNode(CPed &ped) {
    const eMoveState pace = ped.m_nMoveState;
    ped.bRunToTarget = pace == PEDMOVE_RUN;
    const bool hasArrived = SeekNextNode(ped);
    ped.bRunToTarget = false;
    ped.SetMoveState(pace);
    return hasArrived;
}

// Along the pavements as long as they lead away. False when he has to find his own way.
static bool FleeAlongPaths(CPed &ped) {
    const uint32_t KEEPS_WAY = 2000;   // ms
    const CPathNode *before = nullptr; // whence he came to the node that he has reached
    if(ped.m_pNextPathNode) {
        if(Now() <= ped.m_nPedStateTimer || Now() <= ped.m_collidingThingTimer)
            return true;
        const bool leadsBack =
            Now() > ped.m_chatTimer && GetTurn(static_cast<uint8_t>(ped.m_nPathDir), GetWayOut(ped)) >= 3;
        if(!leadsBack && !RunToNode(ped))
            return true;
        if(!leadsBack)
            before = ped.m_pLastPathNode;
        ped.m_pLastPathNode = std::exchange(ped.m_pNextPathNode, nullptr);
    }
    const CPathNode *const last = ped.m_pLastPathNode;
    const uint8_t wayOut = GetWayOut(ped);
    uint8_t direction = 0;
    CPathNode *next = nullptr;
    ThePaths.FindNextNodeWandering(PATH_PED, ped.GetPosition(), &ped.m_pLastPathNode, &next, wayOut, &direction);
    if(!next || next == last || next == before || GetTurn(direction, wayOut) == 4)
        return false;
    ped.m_pNextPathNode = next;
    ped.m_nPathDir = static_cast<int8_t>(direction);
    ped.m_chatTimer = Now() + KEEPS_WAY;
    return true;
}

// Off the wall, but not into the arms of the one he flees from: rather along it.
static float GetWayOffWall(const CPed &ped) {
    const float ASIDE = DegToRad(75.0f);
    const float offWall = ped.m_vecDamageNormal.Heading();
    const float toDanger = (CPed::ms_vec2DFleePosition - CVector2D(ped.GetPosition())).Heading();
    const float turn = CGeneral::LimitRadianAngle(toDanger - offWall);
    if(std::abs(turn) >= ASIDE)
        return offWall;
    return turn > 0.0f || (turn == 0.0f && (ped.m_randomSeed & 1)) ? toDanger - ASIDE : toDanger + ASIDE;
}

// For a while he keeps clear of what he ran into: first straight off it, then more and more where he wants to go.
static void SteerOffObstacle(CPed &ped) {
    const float MEMORY = 2500.0f; // ms
    if(Now() >= ped.m_collidingThingTimer || !ped.m_pCollidingEntity)
        return;
    const float age = static_cast<float>(ped.m_collidingThingTimer - Now()) * 2.0f / MEMORY;
    const float offWall = GetWayOffWall(ped);
    const float offThing = (ped.GetPosition() - ped.m_pCollidingEntity->GetPosition()).Heading();
    const auto mix = [](float from, float to, float share) {
        return from + share * CGeneral::LimitRadianAngle(to - from);
    };
    float heading;
    if(age > 1.5f)
        heading = offWall;
    else if(age > 1.0f)
        heading = mix(offThing, offWall, 2.0f * (age - 1.0f));
    else
        heading = mix(ped.m_fRotationDest, mix(offThing, offWall, 0.5f), age);
    ped.m_fRotationCur = CGeneral::LimitRadianAngle(ped.m_fRotationCur);
    TurnTo(ped, heading);
}

void CPed::Flee() {
    const float SAFE = 30.0f; // m
    if(m_fleeTimer != 0 && Now() > m_fleeTimer) {
        if(m_nPedState != PED_FLEE_ENTITY || DistanceTo(*this, ms_vec2DFleePosition) > SAFE) {
            EndFlight(*this);
            return;
        }
        m_fleeTimer = Now() + 5000;
    }
    if(bFleesInPanic && CTimer::IsTurn(m_randomSeed, 8)) {
        Say(SPEECH_FLEES);
        bFleesInPanic = false;
    }
    if(bMoveAlongPathNodes) {
        if(FleeAlongPaths(*this))
            return;
        bMoveAlongPathNodes = false;
        SetMoveState(PEDMOVE_RUN);
    }
    if((m_nPedState == PED_FLEE_ENTITY || m_nPedState == PED_ON_FIRE) && Now() > m_nPedStateTimer)
        TurnAwayFrom(*this, ms_vec2DFleePosition);
    SteerOffObstacle(*this);
}
