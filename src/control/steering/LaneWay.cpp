#include "control/steering/LaneWay.h"

#include "control/paths/PathFind.h"
#include "control/traffic/CarCtrl.h"
#include "control/traffic/TrafficLights.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

CLaneWay::CLaneWay(const CVehicle &vehicle) {
    const CAutoPilot &pilot = vehicle.AutoPilot;
    const CVector2D place = vehicle.GetPosition();
    const LanePoint start = GetLanePoint(pilot.m_nCurLink, pilot.m_nCurDir, pilot.m_nCurLane);
    const CLaneCurve here(start, GetLanePoint(pilot.m_nNextLink, pilot.m_nNextDir, pilot.m_nNextLane));
    m_progress = here.FindNearest(place);
    // It chose its turn before it came there: the bend before that one is not over.
    if(m_progress <= 0.0f && pilot.m_nPrevLane >= 0) {
        const CLaneCurve before(GetLanePoint(pilot.m_nPrevLink, pilot.m_nPrevDir, pilot.m_nPrevLane), start);
        m_end = -before.GetLength();
        m_progress = std::min(m_end + before.FindNearest(place), 0.0f);
        Add(before, pilot.m_nCurLink, pilot.m_nCurNode);
        m_end = 0.0f;
    }
    Add(here, pilot.m_nNextLink, pilot.m_nNextNode);
    m_next = m_end;
    GoOn(vehicle);
    for(int i = 0; i < NUM_POINTS; i++)
        m_steps[i] = GetPoint(static_cast<float>(i) * STEP);
}

void CLaneWay::Add(const CLaneCurve &curve, uint32_t link, int32_t node) {
    m_stretches[m_numStretches++] = { curve, m_end, link, node };
    m_end += curve.GetLength();
}

int GetTurnAt(const CVehicle &vehicle, int node) {
    const CAutoPilot &pilot = vehicle.AutoPilot;
    if(pilot.m_nPathNodeCount != 1 || !pilot.m_apPathNodes[0] || !CCarCtrl::ChoosesTurnsAhead(pilot))
        return -1;
    const int turn = static_cast<int>(pilot.m_apPathNodes[0] - ThePaths.m_pathNodes);
    return FindRoad(node, turn) >= 0 ? turn : -1;
}

int GetTurnAhead(const CVehicle &vehicle) { return GetTurnAt(vehicle, vehicle.AutoPilot.m_nNextNode); }

// As long as there is only one way on, or the vehicle has chosen.
void CLaneWay::GoOn(const CVehicle &vehicle) {
    int from = vehicle.AutoPilot.m_nCurNode, node = vehicle.AutoPilot.m_nNextNode, lane = vehicle.AutoPilot.m_nNextLane;
    while(m_end - m_progress < NUM_POINTS * STEP && m_numStretches < MAX_STRETCHES) {
        if(node < 0 || node >= ThePaths.m_numCarPathNodes)
            return;
        const CPathNode &here = ThePaths.m_pathNodes[node];
        int turn = -1;
        if(here.numLinks > 2 && m_junction < 0) {
            m_junction = node;
            m_beforeJunction = from;
            m_entry = m_end;
            turn = GetTurnAt(vehicle, node);
        }
        int onwards = here.firstLink;
        const int end = here.firstLink + here.numLinks;
        const bool isKnown = here.numLinks == 2 || turn >= 0;
        while(isKnown && onwards < end &&
              (turn >= 0 ? ThePaths.GetConnectedIndex(onwards) != turn : ThePaths.GetConnectedIndex(onwards) == from))
            onwards++;
        if(!isKnown || onwards == end)
            return;
        const int next = ThePaths.GetConnectedIndex(onwards), link = ThePaths.m_carPathConnections[onwards];
        const int direction = GetLinkDirection(node, next);
        const int lanes = link < 0 ? 0 : ThePaths.m_carPathLinks[link].GetNumLanes(direction);
        if(lanes == 0)
            return;
        lane = std::min(lane, lanes - 1);
        const Stretch &last = m_stretches[m_numStretches - 1];
        const LanePoint start = last.curve.GetPoint(last.curve.GetLength() + 0.001f);
        Add(CLaneCurve(start, GetLanePoint(static_cast<uint32_t>(link), direction, lane)), static_cast<uint32_t>(link),
            next);
        from = node;
        node = next;
    }
}

LanePoint CLaneWay::GetPoint(float ahead) const {
    const float way = m_progress + ahead;
    int i = m_numStretches - 1;
    while(i > 0 && way < m_stretches[i].start)
        i--;
    return m_stretches[i].curve.GetPoint(way - m_stretches[i].start);
}

float CLaneWay::GetSpeedInBends(float grip, float braking) const {
    float square = 1e6f;
    for(int i = 0; i < m_numStretches; i++) {
        const Stretch &stretch = m_stretches[i];
        const CLaneCurve &curve = stretch.curve;
        if(curve.GetRadius() <= 0.0f || stretch.start + curve.GetBendEnd() < m_progress)
            continue;
        const float distance = std::max(stretch.start + curve.GetBendStart() - m_progress, 0.0f);
        square = std::min(square, grip * curve.GetRadius() + 2.0f * braking * distance);
    }
    return std::sqrt(square);
}

float CLaneWay::GetDistanceToRedLight() const {
    for(int i = 0; i < m_numStretches; i++) {
        const Stretch &stretch = m_stretches[i];
        const float distance = stretch.start + stretch.curve.GetLength() - m_progress;
        if(distance > 0.0f && CTrafficLights::IsLinkClosed(stretch.link, stretch.node))
            return distance;
    }
    return 1e6f;
}
