#pragma once

#include "core/math/Vector2D.h"

#include <cstdint>

// A place in a lane, and the direction of those who drive there. Seen from above, as everything here.
struct LanePoint {
    CVector2D pos, dir;
};

// Where a link of the network is crossed. Directions as in CAutoPilot; an unknown link lies at the origin.
LanePoint GetLanePoint(uint32_t link, int direction, int lane);

CVector2D GetNodePlace(int node);

// Between neighbours: the connection by which a road leads from one to the other, -1 for none; and the direction of who
// drives there.
int FindRoad(int from, int to);
int8_t GetLinkDirection(int from, int to);

// Lanes from a node to its neighbour that do not end there: where a street gets narrower, everybody changes in time.
int CountLanesThatGoOn(uint32_t link, int from, int node);

// From one lane point to the next: straight on, round a bend that touches both lanes, and straight on again.
class CLaneCurve {
public:
    CLaneCurve() = default;
    CLaneCurve(const LanePoint &from, const LanePoint &to);

    float GetLength() const { return m_before + m_bend + m_after; }
    float GetBendStart() const { return m_before; }
    float GetBendEnd() const { return m_before + m_bend; }
    float GetRadius() const { return m_radius; } // 0: it has no bend

    LanePoint GetPoint(float way) const; // beyond its ends it goes on straight
    float FindNearest(const CVector2D &place) const;

private:
    LanePoint m_from, m_to;
    CVector2D m_straight; // the direction of its first part
    CVector2D m_inwards;  // from there to the middle of the bend
    float m_before = 0.0f, m_bend = 0.0f, m_after = 0.0f;
    float m_radius = 0.0f;
};
