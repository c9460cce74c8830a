// Where cars join the streets, and where they leave them for a place beside them.

#include "control/paths/PathFind.h"
#include "control/steering/LaneWay.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

static const int NO_WAY = -1;

static CVector2D FindNearestOnLine(const CVector2D &place, const CVector2D &from, const CVector2D &to) {
    CVector2D along = to - from;
    const float length = along.Magnitude();
    along.Normalise();
    return from + along * std::clamp(DotProduct2D(place - from, along), 0.0f, length);
}

StreetExit CCarCtrl::FindStreetExit(const CVector &goal) {
    const int node = ThePaths.FindNodeClosestToCoors(goal, PATH_CAR, WHOLE_MAP);
    StreetExit exit = { goal, node, node };
    if(node < 0)
        return exit;
    exit.place = GetNodePlace(node);
    const CPathNode &here = ThePaths.m_pathNodes[node];
    for(int i = here.firstLink; i < here.firstLink + here.numLinks; i++) {
        const int other = ThePaths.GetConnectedIndex(i);
        const CVector2D place = FindNearestOnLine(goal, GetNodePlace(node), GetNodePlace(other));
        if((place - CVector2D(goal)).MagnitudeSqr() < (exit.place - CVector2D(goal)).MagnitudeSqr())
            exit = { place, node, other };
    }
    return exit;
}

// ---------------------------------------------------------------- onto them

// Its nodes are known: the links follow. The one behind it is that of the street on which it stands.
void CCarCtrl::FindLinksToGoWithTheseNodes(CVehicle *vehicle) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    const CPathNode &here = ThePaths.m_pathNodes[pilot.m_nCurNode];
    const int end = here.firstLink + here.numLinks;
    int onwards = NO_WAY, behind = NO_WAY;
    float nearest = 1e9f;
    for(int i = here.firstLink; i < end; i++) {
        const int other = ThePaths.GetConnectedIndex(i);
        if(ThePaths.m_carPathConnections[i] < 0)
            continue;
        if(other == pilot.m_nNextNode) {
            if(onwards == NO_WAY)
                onwards = i;
            continue;
        }
        const CVector2D place = vehicle->GetPosition();
        const float distance =
            (FindNearestOnLine(place, GetNodePlace(pilot.m_nCurNode), GetNodePlace(other)) - place).Magnitude();
        if(distance < nearest) {
            nearest = distance;
            behind = i;
        }
    }
    if(behind == NO_WAY)
        behind = onwards;
    const auto getLink = [](int connection) {
        return connection == NO_WAY ? 0u : static_cast<uint32_t>(ThePaths.m_carPathConnections[connection]);
    };
    pilot.m_nNextLink = getLink(onwards);
    pilot.m_nNextDir = GetLinkDirection(pilot.m_nCurNode, pilot.m_nNextNode);
    pilot.m_nCurLink = getLink(behind);
    pilot.m_nCurDir =
        behind == NO_WAY ? int8_t(1) : GetLinkDirection(ThePaths.GetConnectedIndex(behind), pilot.m_nCurNode);
    pilot.m_nPrevLink = pilot.m_nCurLink;
    pilot.m_nPrevNode = pilot.m_nCurNode;
    pilot.m_nPrevLane = -1;
    pilot.m_nCurLane = pilot.m_nNextLane = 0;
    pilot.bHasRightOfWay = false;
    pilot.StartStretch();
}

void CCarCtrl::TurnRound(CVehicle *vehicle) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    const CPathNode &here = ThePaths.m_pathNodes[pilot.m_nCurNode];
    int from = NO_WAY;
    for(int i = here.firstLink; i < here.firstLink + here.numLinks; i++)
        if(ThePaths.m_carPathConnections[i] == static_cast<int>(pilot.m_nCurLink))
            from = ThePaths.GetConnectedIndex(i);
    const int8_t back = static_cast<int8_t>(-pilot.m_nCurDir);
    if(from == NO_WAY || from == pilot.m_nNextNode || ThePaths.m_carPathLinks[pilot.m_nCurLink].GetNumLanes(back) == 0)
        return;
    pilot.m_nNextNode = from;
    pilot.m_nPrevNode = pilot.m_nCurNode;
    std::swap(pilot.m_nCurLink, pilot.m_nNextLink);
    pilot.m_nCurDir = static_cast<int8_t>(-pilot.m_nNextDir);
    pilot.m_nNextDir = back;
    pilot.m_nPrevLink = pilot.m_nCurLink;
    pilot.m_nPrevLane = -1;
    pilot.m_nCurLane = pilot.m_nNextLane = 0;
    pilot.m_nPathNodeCount = 0;
    pilot.bHasRightOfWay = false;
    pilot.StartStretch();
    pilot.m_nMoveTime = Now(); // it has found a way out
}

void CCarCtrl::JoinCarWithRoadSystem(CVehicle *vehicle) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    pilot.m_nPrevNode = pilot.m_nCurNode = pilot.m_nNextNode = 0;
    pilot.m_nPrevLink = pilot.m_nCurLink = pilot.m_nNextLink = 0;
    pilot.m_nPathNodeCount = 0;
    if(ThePaths.m_numCarPathNodes == 0)
        return;
    CVector2D forward = vehicle->GetForward();
    forward.Normalise();
    const CVector2D place = vehicle->GetPosition();
    const int node =
        ThePaths.FindNodeClosestToCoorsFavourDirection(vehicle->GetPosition(), PATH_CAR, forward.x, forward.y);
    const CPathNode &here = ThePaths.m_pathNodes[node];
    int neighbour = NO_WAY;
    float nearest = 1e9f;
    for(int i = here.firstLink; i < here.firstLink + here.numLinks; i++) {
        const int other = ThePaths.GetConnectedIndex(i);
        const float distance = (GetNodePlace(other) - place).Magnitude();
        if(distance < nearest) {
            nearest = distance;
            neighbour = other;
        }
    }
    if(neighbour == NO_WAY)
        return;
    const bool leadsAway = DotProduct2D(GetNodePlace(node) - GetNodePlace(neighbour), forward) < 0.0f;
    pilot.m_nCurNode = leadsAway ? node : neighbour;
    pilot.m_nNextNode = leadsAway ? neighbour : node;
    FindLinksToGoWithTheseNodes(vehicle);
}

bool CCarCtrl::JoinCarWithRoadSystemGotoCoors(CVehicle *vehicle, CVector target, bool) {
    CAutoPilot &pilot = vehicle->AutoPilot;
    pilot.m_vecDestination = target;
    pilot.m_nPathNodeCount = 0;
    ThePaths.DoPathSearch(PATH_CAR, vehicle->GetPosition(), -1, target, pilot.m_apPathNodes, &pilot.m_nPathNodeCount,
                          NUM_AUTOPILOT_PATH_NODES, vehicle, nullptr, WHOLE_MAP, -1);
    CPathFind::RemoveBadStartNode(vehicle->GetPosition(), pilot.m_apPathNodes, &pilot.m_nPathNodeCount);
    if(pilot.m_nPathNodeCount < 2) {
        pilot.m_nPathNodeCount = 0;
        return true;
    }
    pilot.m_nCurNode = static_cast<int32_t>(pilot.m_apPathNodes[0] - ThePaths.m_pathNodes);
    pilot.m_nNextNode = static_cast<int32_t>(pilot.m_apPathNodes[1] - ThePaths.m_pathNodes);
    pilot.RemoveOnePathNode();
    pilot.RemoveOnePathNode();
    FindLinksToGoWithTheseNodes(vehicle);
    return false;
}
