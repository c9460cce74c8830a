#include "control/steering/LaneWay.h"

#include "control/paths/PathFind.h"
#include "control/traffic/CarCtrl.h"
#include "control/traffic/TrafficLights.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

static const float LANE_WIDTH = 5.0f; // m

LanePoint GetLanePoint(uint32_t index, int direction, int lane) {
    if(index >= static_cast<uint32_t>(ThePaths.m_numCarPathLinks))
        return { CVector2D(0.0f, 0.0f), CVector2D(1.0f, 0.0f) };
    const CCarPathLink &link = ThePaths.m_carPathLinks[index];
    CVector2D dir = CVector2D(link.dirX, link.dirY) * static_cast<float>(direction);
    dir.Normalise();
    const CVector2D right(dir.y, -dir.x);
    const float aside = (link.OneWayLaneOffset() + static_cast<float>(lane)) * LANE_WIDTH;
    return { CVector2D(link.x / 8.0f, link.y / 8.0f) + right * aside, dir };
}

CVector2D GetNodePlace(int node) { return ThePaths.m_pathNodes[node].GetPosition(); }

int FindRoad(int from, int to) {
    const CPathNode &here = ThePaths.m_pathNodes[from];
    for(int i = here.firstLink; i < here.firstLink + here.numLinks; i++)
        if(ThePaths.GetConnectedIndex(i) == to && ThePaths.m_carPathConnections[i] >= 0)
            return i;
    return -1;
}

// Links are counted from their lower node.
int8_t GetLinkDirection(int from, int to) { return from < to ? -1 : 1; }

// ---------------------------------------------------------------- from lane to lane

CLaneCurve::CLaneCurve(const LanePoint &from, const LanePoint &to)
    : m_from(from), m_to(to), m_straight(from.dir), m_inwards(0.0f, 0.0f) {
    const float PARALLEL = 0.05f, SHORTEST = 0.5f; // m
    const CVector2D across = to.pos - from.pos;
    const float turn = CrossProduct2D(from.dir, to.dir);
    const bool isBent = std::abs(turn) > PARALLEL;
    const float toCorner = isBent ? CrossProduct2D(across, to.dir) / turn : 0.0f;
    const float fromCorner = isBent ? CrossProduct2D(from.dir, across) / turn : 0.0f;
    if(toCorner < SHORTEST || fromCorner < SHORTEST) {
        m_before = across.Magnitude();
        if(m_before > 0.01f)
            m_straight = across / m_before;
        return;
    }
    const float angle = std::atan2(std::abs(turn), DotProduct2D(from.dir, to.dir));
    const float leg = std::min(toCorner, fromCorner);
    m_radius = leg / std::tan(angle * 0.5f);
    m_inwards = CVector2D(-from.dir.y, from.dir.x) * (turn > 0.0f ? 1.0f : -1.0f);
    m_before = toCorner - leg;
    m_bend = m_radius * angle;
    m_after = fromCorner - leg;
}

LanePoint CLaneCurve::GetPoint(float way) const {
    if(way > m_before + m_bend)
        return { m_to.pos + m_to.dir * (way - GetLength()), m_to.dir };
    if(way <= m_before || m_radius <= 0.0f)
        return { m_from.pos + m_straight * way, m_straight };
    const float angle = (way - m_before) / m_radius;
    const float sine = std::sin(angle), cosine = std::cos(angle);
    return { m_from.pos + m_straight * (m_before + m_radius * sine) + m_inwards * (m_radius * (1.0f - cosine)),
             m_straight * cosine + m_inwards * sine };
}

float CLaneCurve::FindNearest(const CVector2D &place) const {
    float best = 0.0f, bestDistance = 1e12f;
    const auto consider = [&](float way) {
        const float distance = (GetPoint(way).pos - place).MagnitudeSqr();
        if(distance < bestDistance) {
            best = way;
            bestDistance = distance;
        }
    };
    consider(std::min(DotProduct2D(place - m_from.pos, m_straight), m_before));
    consider(GetLength() + std::max(DotProduct2D(place - m_to.pos, m_to.dir), -m_after));
    if(m_radius > 0.0f) {
        const CVector2D offset = place - m_from.pos - m_straight * m_before;
        const float angle = std::atan2(DotProduct2D(offset, m_straight), m_radius - DotProduct2D(offset, m_inwards));
        consider(m_before + std::clamp(angle * m_radius, 0.0f, m_bend));
    }
    return best;
}

// ---------------------------------------------------------------- the way ahead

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
