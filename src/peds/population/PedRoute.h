#pragma once

#include "core/math/Vector.h"

#include <cstdint>

const int NUM_ROUTE_POINTS = 200;

// The points of the routes that scripts let peds walk. Those of one route follow each other; free ones come last.
class CRouteNode {
public:
    int16_t m_route = -1; // -1: free
    CVector m_pos = { 0.0f, 0.0f, 0.0f };

    static void Initialise();
    static void AddRoutePoint(int16_t route, CVector pos); // nothing happens when all are taken
    static void RemoveRoute(int16_t route);
    static int16_t GetRouteStart(int16_t route); // -1 when it has no point
    static int16_t GetRouteThisPointIsOn(int16_t point);
    static CVector GetPointPosition(int16_t point);
};

extern CRouteNode gaRoutes[NUM_ROUTE_POINTS];
