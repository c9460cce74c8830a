// Ways through the city: the routes that scripts lay, and the pavements when a house is in the way.

#include "control/paths/PathFind.h"
#include "core/world/World.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "peds/population/PedRoute.h"

#include <algorithm>

// ---------------------------------------------------------------- scripted routes

enum RouteType { ROUTE_RUNS_ON, ROUTE_STOPS, ROUTE_TURNS_BACK, ROUTE_LOOPS };

void CPed::SetFollowRoute(int16_t route, int16_t type) {
    m_nRouteId = route;
    m_nRouteType = static_cast<uint16_t>(type);
    m_nRouteDirection = 1;
    m_nRoutePoint = 0;
    m_nObjective = OBJECTIVE_FOLLOW_ROUTE;
    m_nRouteStartPoint = CRouteNode::GetRouteStart(route);
    const int16_t next = GetNextPointOnRoute();
    if(next >= 0)
        m_vecObjectiveTarget = CRouteNode::GetPointPosition(next);
}

bool CPed::HaveReachedNextPointOnRoute(float radius) {
    if((m_vecObjectiveTarget - GetPosition()).MagnitudeSqr2D() >= radius * radius)
        return false;
    m_nRoutePoint += m_nRouteDirection;
    return true;
}

// Nothing for a place in the table that holds no point.
static int16_t CheckPoint(int point) {
    const int16_t NONE = -1;
    const bool isPoint = point >= 0 && point < NUM_ROUTE_POINTS &&
                         CRouteNode::GetRouteThisPointIsOn(static_cast<int16_t>(point)) != NONE;
    return isPoint ? static_cast<int16_t>(point) : NONE;
}

int16_t CPed::GetNextPointOnRoute() {
    if(m_nRouteStartPoint < 0)
        return -1; // there is no such route
    const int16_t next = CheckPoint(m_nRouteStartPoint + m_nRoutePoint + m_nRouteDirection);
    if(next >= 0 && CRouteNode::GetRouteThisPointIsOn(next) == m_nRouteId)
        return next;
    switch(m_nRouteType) {
    case ROUTE_RUNS_ON: return next;
    case ROUTE_TURNS_BACK:
        m_nRouteDirection = -m_nRouteDirection;
        return CheckPoint(m_nRouteStartPoint + m_nRoutePoint + m_nRouteDirection);
    case ROUTE_LOOPS: m_nRoutePoint = -1; return CheckPoint(m_nRouteStartPoint + m_nRouteDirection - 1);
    default: return -1;
    }
}

// ---------------------------------------------------------------- round houses

static const float REACHED = 1.0f; // m from a node

static CVector GetPlaceAt(const CPed &ped, const CPathNode *node) {
    return ThePaths.TakeWidthIntoAccountForWandering(node, ped.m_randomSeed);
}

static bool IsWayClear(const CPed &ped, const CVector &place) {
    return CWorld::GetIsLineOfSightClear(ped.GetPosition(), place + CVector(0.0f, 0.0f, 1.0f), true, false, false, true,
                                         false, false);
}

static bool IsAt(const CPed &ped, const CVector &place) {
    return (place - ped.GetPosition()).MagnitudeSqr2D() < REACHED * REACHED;
}

// The next node on the way to m_vecSeekPos. False when he can walk straight there, or no pavement leads nearer.
bool CPed::FindBestCoordsFromNodes(CVector, CVector *out) {
    const int16_t MAX_NODES = 4;
    if(m_pNextPathNode || !bMoveAlongPathNodes)
        return false;
    if(IsWayClear(*this, m_vecSeekPos))
        return false;
    CPathNode *nodes[MAX_NODES];
    int16_t count = 0;
    float length;
    ThePaths.DoPathSearch(PATH_PED, GetPosition(), -1, m_vecSeekPos, nodes, &count, MAX_NODES, nullptr, &length,
                          WHOLE_MAP, -1);
    CPathFind::RemoveBadStartNode(GetPosition(), nodes, &count);
    CPathNode **next =
        std::find_if(nodes, nodes + count, [&](CPathNode *node) { return !IsAt(*this, GetPlaceAt(*this, node)); });
    if(next == nodes + count) {
        bMoveAlongPathNodes = false; // the rest he walks as he can
        return false;
    }
    m_pNextPathNode = *next;
    *out = GetPlaceAt(*this, *next);
    return true;
}

CVector GetNextStop(CPed &ped, const CVector &place) {
    const uint32_t LOOKS_EVERY = 8; // frames
    if(!ped.bMoveAlongPathNodes)
        return place;
    if(ped.m_pNextPathNode) {
        const CVector node = GetPlaceAt(ped, ped.m_pNextPathNode);
        const bool looks = (CTimer::m_FrameCounter + ped.m_randomSeed) % LOOKS_EVERY == 0;
        if(!IsAt(ped, node) && !(looks && IsWayClear(ped, place)))
            return node;
        ped.m_pNextPathNode = nullptr;
    }
    const CVector before = ped.m_vecSeekPos;
    ped.m_vecSeekPos = place;
    CVector next;
    const bool isRoundCorner = ped.FindBestCoordsFromNodes(place, &next);
    ped.m_vecSeekPos = before; // SetSeek() looks whether it is new
    return isRoundCorner ? next : place;
}
