#include "peds/population/PedRoute.h"

#include <algorithm>
#include <array>

CRouteNode gaRoutes[NUM_ROUTE_POINTS];

static const int16_t FREE = -1, NONE = -1;

static CRouteNode *FindFirst(int16_t route) { return std::ranges::find(gaRoutes, route, &CRouteNode::m_route); }

// Scripts and peds walk on to the next index; behind the table there is nothing.
static bool IsPoint(int16_t point) { return point >= 0 && point < NUM_ROUTE_POINTS; }

void CRouteNode::Initialise() { std::ranges::fill(gaRoutes, CRouteNode()); }

void CRouteNode::AddRoutePoint(int16_t route, CVector pos) {
    CRouteNode *node = FindFirst(FREE);
    if(node == std::end(gaRoutes))
        return;
    node->m_route = route;
    node->m_pos = pos;
}

void CRouteNode::RemoveRoute(int16_t route) {
    if(route == FREE)
        return;
    CRouteNode *first = FindFirst(route);
    CRouteNode *last = std::find_if(first, std::end(gaRoutes), [=](const CRouteNode &n) { return n.m_route != route; });
    std::fill(std::move(last, std::end(gaRoutes), first), std::end(gaRoutes), CRouteNode());
}

int16_t CRouteNode::GetRouteStart(int16_t route) {
    const CRouteNode *first = FindFirst(route);
    return route != FREE && first != std::end(gaRoutes) ? static_cast<int16_t>(first - gaRoutes) : NONE;
}

int16_t CRouteNode::GetRouteThisPointIsOn(int16_t point) { return IsPoint(point) ? gaRoutes[point].m_route : NONE; }

CVector CRouteNode::GetPointPosition(int16_t point) { return IsPoint(point) ? gaRoutes[point].m_pos : ZERO_VECTOR; }
