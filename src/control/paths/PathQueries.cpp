#include "control/paths/PathFind.h"
#include "core/camera/Camera.h"
#include "core/math/General.h"
#include "core/math/Matrix.h"
#include "core/math/Random.h"
#include "core/math/Vector2D.h"
#include "core/world/World.h"

#include <algorithm>

const float SEARCH_LIMIT = 10000.0f;    // m; no node is wanted from further away
const float SCATTER_STEP = 0.00775f;    // m for each eighth of a metre of width, and for each of the 16 random steps
const float LANE_WIDTH = 5.0f;          // m
const float CAR_DENSITY_RANGE = 80.0f;  // m
const float CAR_DENSITY_UNIT = 2500.0f; // m of lane that count as 1
const int MAX_CAR_CREATION_TRIES = 500;
const int MAX_PED_NODE_STEPS = 230;
const int MAX_PED_CREATION_TRIES = 5;

// How far away a node is for all that look for the nearest one: a storey up or down is as good as a street away.
static float Measure(const CPathNode &node, const CVector &pos) {
    const CVector away = node.GetPosition() - pos;
    return std::fabs(away.x) + std::fabs(away.y) + 3.0f * std::fabs(away.z);
}

// From one node to another on the map, of unit length.
static CVector2D DirectionTo(const CPathNode &from, const CPathNode &to) {
    CVector2D direction(to.GetPosition() - from.GetPosition());
    direction.Normalise();
    return direction;
}

static float HeadingInDegrees(const CVector2D &direction) { return RadToDeg(direction.Heading()); }

static float DistanceOnMap(const CPathNode &node, float x, float y) {
    return (CVector2D(node.GetPosition()) - CVector2D(x, y)).Magnitude();
}

int CPathFind::FindNodeClosestToCoors(CVector pos, uint8_t type, float maxDist, bool ignoreDisabled,
                                      bool ignoreBetweenLevels, bool ignoreMarked, bool water) const {
    int nearest = -1;
    float best = std::min(maxDist, SEARCH_LIMIT);
    for(int i = GetFirstNode(type); i < GetNodesEnd(type); i++) {
        const CPathNode &node = m_pathNodes[i];
        const float distance = Measure(node, pos);
        if(distance >= best || node.bWaterPath != water || (ignoreDisabled && node.bDisabled) ||
           (ignoreBetweenLevels && node.bBetweenLevels) || (ignoreMarked && node.bSearchMark))
            continue;
        best = distance;
        nearest = i;
    }
    return nearest;
}

int CPathFind::FindNodeClosestToCoorsFavourDirection(CVector pos, uint8_t type, float dirX, float dirY) const {
    const float TURN_COST = 20.0f; // m for a quarter turn, twice as much for a half one
    CVector2D wanted(dirX, dirY);
    wanted.Normalise();
    int nearest = 0;
    float best = SEARCH_LIMIT;
    for(int i = GetFirstNode(type); i < GetNodesEnd(type); i++) {
        const float distance = Measure(m_pathNodes[i], pos);
        if(distance >= best)
            continue;
        CVector2D way(m_pathNodes[i].GetPosition() - pos);
        way.Normalise();
        const float score = distance + TURN_COST * (1.0f - DotProduct2D(way, wanted));
        if(score < best) {
            best = score;
            nearest = i;
        }
    }
    return nearest;
}

void CPathFind::FindNodePairClosestToCoors(CVector pos, uint8_t type, int *node1, int *node2, float *heading,
                                           float minDist, float maxDist, bool ignoreDisabled, bool ignoreBetweenLevels,
                                           bool water) const {
    const auto isWanted = [&](const CPathNode &node) {
        return node.bWaterPath == water && !(ignoreDisabled && node.bDisabled) &&
               !(ignoreBetweenLevels && node.bBetweenLevels);
    };
    *node1 = *node2 = -1;
    *heading = 0.0f;
    float best = std::min(maxDist, SEARCH_LIMIT);
    for(int i = GetFirstNode(type); i < GetNodesEnd(type); i++) {
        const CPathNode &node = m_pathNodes[i];
        const float distance = Measure(node, pos);
        if(distance >= best || !isWanted(node))
            continue;
        for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++) {
            const CPathNode &neighbour = GetConnectedNode(c);
            if(!isWanted(neighbour) || (neighbour.GetPosition() - node.GetPosition()).Magnitude() <= minDist)
                continue;
            best = distance;
            *node1 = i;
            *node2 = GetConnectedIndex(c);
        }
    }
    if(*node1 >= 0)
        *heading = HeadingInDegrees(DirectionTo(m_pathNodes[*node1], m_pathNodes[*node2]));
}

int CPathFind::FindNthNodeClosestToCoors(CVector pos, uint8_t type, float maxDist, bool ignoreDisabled,
                                         bool ignoreBetweenLevels, int n, bool water) {
    for(int i = GetFirstNode(type); i < GetNodesEnd(type); i++)
        m_pathNodes[i].bSearchMark = false;
    for(; n > 0; n--) {
        const int node = FindNodeClosestToCoors(pos, type, maxDist, ignoreDisabled, ignoreBetweenLevels, true, water);
        if(node < 0)
            return -1;
        m_pathNodes[node].bSearchMark = true;
    }
    return FindNodeClosestToCoors(pos, type, maxDist, ignoreDisabled, ignoreBetweenLevels, true, water);
}

CVector CPathFind::FindNodeCoorsForScript(int index) const {
    const CPathNode &node = m_pathNodes[index];
    CVector pos = node.GetPosition();
    if(node.width == 0 || node.numLinks == 0)
        return pos;
    // Beside the strip in the middle of the road, in the lane next to it.
    CVector2D along = DirectionTo(node, GetConnectedNode(node.firstLink));
    if(along.x < 0.0f)
        along = -along;
    const float aside = node.width / 16.0f + LANE_WIDTH / 2.0f;
    pos.x -= aside * along.y;
    pos.y += aside * along.x;
    return pos;
}

float CPathFind::FindNodeOrientationForCarPlacement(int index) const {
    const CPathNode &node = m_pathNodes[index];
    return node.numLinks == 0 ? 0.0f : HeadingInDegrees(DirectionTo(node, GetConnectedNode(node.firstLink)));
}

float CPathFind::FindNodeOrientationForCarPlacementFacingDestination(int index, float x, float y, bool towards) const {
    const CPathNode &node = m_pathNodes[index];
    if(node.numLinks == 0)
        return 0.0f;
    CVector2D wanted = CVector2D(x, y) - CVector2D(node.GetPosition());
    wanted.Normalise();
    if(!towards)
        wanted = -wanted;
    CVector2D chosen(0.0f, 1.0f);
    float best = -2.0f; // below every cosine
    for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++) {
        const CVector2D way = DirectionTo(node, GetConnectedNode(c));
        const float score = DotProduct2D(way, wanted);
        if(score > best) {
            best = score;
            chosen = way;
        }
    }
    return HeadingInDegrees(chosen);
}

bool CPathFind::GenerateCarCreationCoors(float x, float y, float dirX, float dirY, float range, float dotLimit,
                                         bool inFront, CVector *pos, int *node1, int *node2, float *fraction,
                                         bool allowDisabled) const {
    if(m_numCarPathNodes == 0)
        return false;
    const float maxDist = std::max(range + 70.0f, range * 1.7f);
    // How far a node lies outside the circle on which cars appear. Boats are seen from further away.
    const auto outside = [&](const CPathNode &node) {
        return DistanceOnMap(node, x, y) - (node.bWaterPath ? 1.5f * range : range);
    };

    for(int tries = 0; tries < MAX_CAR_CREATION_TRIES; tries++) {
        const int i = ((myrand() >> 3) & 0x1FFF) % m_numCarPathNodes;
        const CPathNode &node = m_pathNodes[i];
        if((node.bDisabled && !allowDisabled) || DistanceOnMap(node, x, y) >= maxDist)
            continue;
        const float outsideHere = outside(node);
        for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++) {
            const CPathNode &neighbour = GetConnectedNode(c);
            const float outsideThere = outside(neighbour);
            if((neighbour.bDisabled && !allowDisabled) || outsideHere * outsideThere >= 0.0f)
                continue;
            const float along = std::fabs(outsideHere) / (std::fabs(outsideHere) + std::fabs(outsideThere));
            const CVector point = node.GetPosition() + along * (neighbour.GetPosition() - node.GetPosition());
            CVector2D way = CVector2D(point) - CVector2D(x, y);
            way.Normalise();
            const bool isInFront = way.x * dirX + way.y * dirY > dotLimit;
            if(isInFront != inFront)
                continue;
            *pos = point;
            *node1 = i;
            *node2 = GetConnectedIndex(c);
            *fraction = along;
            return true;
        }
    }
    return false;
}

bool CPathFind::GeneratePedCreationCoors(float x, float y, float minDist, float maxDist, float minDistOffScreen,
                                         float maxDistOffScreen, CVector *pos, int *node1, int *node2, float *fraction,
                                         const CMatrix *camMatrix) {
    if(m_numPedPathNodes == 0)
        return false;

    const CPathNode *node = nullptr;
    for(int steps = 0; steps < MAX_PED_NODE_STEPS && !node; steps++) {
        m_lastPedNodeTried = (m_lastPedNodeTried + 1) % m_numPedPathNodes;
        const CPathNode &candidate = m_pathNodes[m_numCarPathNodes + m_lastPedNodeTried];
        if(candidate.numLinks > 0 && DistanceOnMap(candidate, x, y) < maxDist + 30.0f)
            node = &candidate;
    }
    if(!node || node->bDisabled)
        return false;

    const float distHere = DistanceOnMap(*node, x, y);
    const auto reachesRing = [&](int connection) {
        const CPathNode &neighbour = GetConnectedNode(connection);
        const float distThere = DistanceOnMap(neighbour, x, y);
        return !(m_connections[connection] & CONNECTION_CROSSES_ROAD) && !neighbour.bDisabled &&
               maxDist > std::min(distHere, distThere) && minDistOffScreen < std::max(distHere, distThere);
    };
    int connection = node->firstLink;
    const int end = node->firstLink + node->numLinks;
    while(connection < end && !reachesRing(connection))
        connection++;
    if(connection == end)
        return false;

    const CVector way = GetConnectedNode(connection).GetPosition() - node->GetPosition();
    for(int tries = 0; tries < MAX_PED_CREATION_TRIES; tries++) {
        const float along = (myrand() & 255) / 256.0f;
        CVector point = node->GetPosition() + along * way;
        if((CVector2D(point) - CVector2D(x, y)).Magnitude() < maxDist + 20.0f) {
            point.x += ((myrand() & 255) - 128) * 0.01f;
            point.y += ((myrand() & 255) - 128) * 0.01f;
        }
        const bool isVisible =
            camMatrix ? TheCamera.IsSphereVisible(point, 2.0f, camMatrix) : TheCamera.IsSphereVisible(point, 2.0f);
        const float dist = (CVector2D(point) - CVector2D(x, y)).Magnitude();
        if(dist <= (isVisible ? minDist : minDistOffScreen) || dist >= (isVisible ? maxDist : maxDistOffScreen))
            continue;

        bool foundGround = false;
        const float ground = CWorld::FindGroundZFor3DCoord(point.x, point.y, point.z + 2.0f, &foundGround);
        *node1 = node - m_pathNodes;
        *node2 = GetConnectedIndex(connection);
        *fraction = along;
        *pos = point;
        if(!foundGround || std::fabs(ground - point.z) > 3.0f)
            return false;
        pos->z = ground;
        return true;
    }
    return false;
}

float CPathFind::CalcRoadDensity(float x, float y) const {
    float metres = 0.0f; // of all lanes, each stretch from both of its ends
    for(int i = 0; i < m_numCarPathNodes; i++) {
        const CPathNode &node = m_pathNodes[i];
        const CVector pos = node.GetPosition();
        if(std::fabs(pos.x - x) >= CAR_DENSITY_RANGE || std::fabs(pos.y - y) >= CAR_DENSITY_RANGE)
            continue;
        for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++) {
            const CCarPathLink &link = m_carPathLinks[m_carPathConnections[c]];
            metres +=
                (GetConnectedNode(c).GetPosition() - pos).Magnitude2D() * (link.numLeftLanes + link.numRightLanes);
        }
    }
    return metres / CAR_DENSITY_UNIT;
}

bool CPathFind::TestCoorsCloseness(CVector target, uint8_t type, CVector start) {
    CPathNode *nodes[32];
    int16_t numNodes;
    float distance;
    const bool isCar = type == PATH_CAR;
    DoPathSearch(type, start, -1, target, nodes, &numNodes, isCar ? 32 : 0, nullptr, &distance,
                 isCar ? WHOLE_MAP : 50.0f, -1);
    return distance < TheCamera.m_fGenerationDistMultiplier * (isCar ? 150.0f : 100.0f);
}

static void Scatter(uint8_t width, uint16_t random, float &x, float &y) {
    x += width * SCATTER_STEP * ((random & 15) - 7);
    y += width * SCATTER_STEP * (((random >> 4) & 15) - 7);
}

CVector CPathFind::TakeWidthIntoAccountForWandering(const CPathNode *node, uint16_t random) const {
    CVector pos = node->GetPosition();
    Scatter(node->width, random, pos.x, pos.y);
    return pos;
}

void CPathFind::TakeWidthIntoAccountForCoors(const CPathNode *node1, const CPathNode *node2, uint16_t random, float *x,
                                             float *y) const {
    Scatter(std::min(node1->width, node2->width), random, *x, *y);
}

uint16_t CPathFind::FindConnection(const CPathNode *from, const CPathNode *to) const {
    if(from && to)
        for(int c = from->firstLink; c < from->firstLink + from->numLinks; c++)
            if(&GetConnectedNode(c) == to)
                return m_connections[c];
    return 0;
}

bool CPathFind::TestForPedTrafficLight(const CPathNode *from, const CPathNode *to) const {
    return FindConnection(from, to) & CONNECTION_PED_LIGHT;
}

bool CPathFind::TestCrossesRoad(const CPathNode *from, const CPathNode *to) const {
    return FindConnection(from, to) & CONNECTION_CROSSES_ROAD;
}
