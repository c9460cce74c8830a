#include "control/paths/PathFind.h"
#include "core/math/General.h"
#include "core/math/Vector2D.h"
#include "core/world/World.h"

#include <algorithm>
#include <array>

const float NO_ROUTE = 100000.0f;               // the length of a route that does not exist
const float MAX_DIST_FROM_LAST_NODE_SQR = 7.0f; // m^2; a ped that strayed further goes on from the nearest node
const float EYE_HEIGHT = 1.0f;                  // m above the pavement, to look over kerbs

// The nodes that the search under way has given a distance.
static CPathNode *apNodesToBeCleared[NUM_PATHNODES];
static int numNodesToBeCleared;

CPathNode *CPathFind::GetNode(int16_t code) {
    if(code < 0)
        return nullptr;
    return code < NUM_PATHSEARCHBUCKETS ? &m_searchNodes[code] : &m_pathNodes[code - NUM_PATHSEARCHBUCKETS];
}

int16_t CPathFind::GetIndex(const CPathNode *node) const {
    if(!node)
        return -1;
    const bool isBucket = node >= std::begin(m_searchNodes) && node < std::end(m_searchNodes);
    return isBucket ? node - m_searchNodes : node - m_pathNodes + NUM_PATHSEARCHBUCKETS;
}

void CPathFind::AddNodeToList(CPathNode *node, int distance) {
    const int16_t bucket = distance % NUM_PATHSEARCHBUCKETS;
    const int16_t index = GetIndex(node);
    node->distance = distance;
    node->prevIndex = bucket;
    node->nextIndex = m_searchNodes[bucket].nextIndex;
    if(CPathNode *next = GetNode(node->nextIndex))
        next->prevIndex = index;
    m_searchNodes[bucket].nextIndex = index;
}

void CPathFind::RemoveNodeFromList(CPathNode *node) {
    GetNode(node->prevIndex)->nextIndex = node->nextIndex;
    if(CPathNode *next = GetNode(node->nextIndex))
        next->prevIndex = node->prevIndex;
}

// Every step is at least a metre here: between two nodes at one place, a step of 0 could be taken back for ever.
int CPathFind::GetStepLength(int connection) const { return std::max<int>(m_distances[connection], 1); }

// Gives each node its distance from the target, nearest first, until `start` has its own. The ring of buckets is longer
// than any step, so that it never holds two rounds at once. Answers whether the start was reached.
bool CPathFind::SpreadDistances(CPathNode *target, const CPathNode *start) {
    for(CPathNode &bucket : m_searchNodes)
        bucket.nextIndex = -1;
    AddNodeToList(target, 0);
    apNodesToBeCleared[0] = target;
    numNodesToBeCleared = 1;

    int numWaiting = 1;
    for(int distance = 0; numWaiting > 0 && start->distance >= distance; distance++) {
        const CPathNode &bucket = m_searchNodes[distance % NUM_PATHSEARCHBUCKETS];
        while(CPathNode *node = GetNode(bucket.nextIndex)) {
            RemoveNodeFromList(node);
            numWaiting--;
            for(int i = node->firstLink; i < node->firstLink + node->numLinks; i++) {
                CPathNode &neighbour = GetConnectedNode(i);
                const int newDistance = distance + GetStepLength(i);
                if(newDistance >= neighbour.distance)
                    continue;
                if(neighbour.distance == PATHDISTANCE_NONE) {
                    apNodesToBeCleared[numNodesToBeCleared++] = &neighbour;
                    numWaiting++;
                } else
                    RemoveNodeFromList(&neighbour);
                AddNodeToList(&neighbour, newDistance);
            }
        }
    }
    return start->distance != PATHDISTANCE_NONE;
}

// The neighbour from which the node got its distance.
CPathNode *CPathFind::FindNextOnRoute(const CPathNode &node) {
    for(int i = node.firstLink; i < node.firstLink + node.numLinks; i++)
        if(GetConnectedNode(i).distance == node.distance - GetStepLength(i))
            return &GetConnectedNode(i);
    return nullptr;
}

void CPathFind::DoPathSearch(uint8_t type, CVector start, int startNode, CVector target, CPathNode **intermediateNodes,
                             int16_t *numNodes, int16_t maxNumNodes, CVehicle *, float *distance, float maxDistance,
                             int targetNode) {
    float length = NO_ROUTE;
    *numNodes = 0;
    if(targetNode < 0)
        targetNode = FindNodeClosestToCoors(target, type, maxDistance);
    if(startNode < 0)
        startNode = FindNodeClosestToCoors(start, type, WHOLE_MAP);
    const bool haveNodes =
        startNode >= 0 && startNode < m_numPathNodes && targetNode >= 0 && targetNode < m_numPathNodes;

    if(haveNodes && startNode == targetNode)
        length = 0.0f;
    else if(haveNodes && m_pathNodes[startNode].group == m_pathNodes[targetNode].group) {
        CPathNode *const first = &m_pathNodes[startNode];
        CPathNode *const last = &m_pathNodes[targetNode];
        if(SpreadDistances(last, first)) {
            length = first->distance;
            for(CPathNode *node = first; node && *numNodes < maxNumNodes; node = FindNextOnRoute(*node))
                intermediateNodes[(*numNodes)++] = node;
        }
        for(int i = 0; i < numNodesToBeCleared; i++)
            apNodesToBeCleared[i]->distance = PATHDISTANCE_NONE;
    }
    if(distance)
        *distance = length;
}

void CPathFind::RemoveBadStartNode(CVector pos, CPathNode **nodes, int16_t *numNodes) {
    if(*numNodes < 2)
        return;
    const CVector2D toFirst(nodes[0]->GetPosition() - pos);
    const CVector2D toSecond(nodes[1]->GetPosition() - pos);
    if(DotProduct2D(toFirst, toSecond) < 0.0f) {
        std::copy(nodes + 1, nodes + *numNodes, nodes);
        --*numNodes;
    }
}

// North is 0, and so on clockwise in eighths of a turn. The four main directions are narrower than the others.
static uint8_t GetCompassCode(const CVector2D &direction) {
    const float side = std::fabs(direction.x);
    const bool isEast = direction.x >= 0.0f;
    if(2.0f * std::fabs(direction.y) < side)
        return isEast ? 2 : 6;
    if(direction.y > 2.0f * side)
        return 0;
    if(direction.y < -2.0f * side)
        return 4;
    if(direction.y > 0.0f)
        return isEast ? 1 : 7;
    return isEast ? 3 : 5;
}

void CPathFind::FindNextNodeWandering(uint8_t type, CVector pos, CPathNode **lastNode, CPathNode **nextNode,
                                      uint8_t direction, uint8_t *nextDirection) {
    *nextNode = nullptr;
    *nextDirection = 0;
    const CPathNode *current = *lastNode;
    if(!current || (current->GetPosition() - pos).MagnitudeSqr() > MAX_DIST_FROM_LAST_NODE_SQR) {
        const int nearest = FindNodeClosestToCoors(pos, type, WHOLE_MAP);
        if(nearest < 0)
            return;
        current = &m_pathNodes[nearest];
    }
    *nextNode = const_cast<CPathNode *>(current); // a dead end

    const float angle = direction * PI / 4.0f;
    const CVector2D wanted(std::sin(angle), std::cos(angle));
    const CVector eyeHeight(0.0f, 0.0f, EYE_HEIGHT);
    float best = -2.0f; // below every cosine
    for(int i = current->firstLink; i < current->firstLink + current->numLinks; i++) {
        CPathNode &neighbour = GetConnectedNode(i);
        if(neighbour.bDisabled && !current->bDisabled)
            continue;
        CVector2D way(neighbour.GetPosition() - current->GetPosition());
        if(way.MagnitudeSqr() > 0.0f)
            way.Normalise();
        else
            way = CVector2D(0.0f, 1.0f);
        const float score = DotProduct2D(way, wanted);
        if(score < best ||
           !CWorld::GetIsLineOfSightClear(pos + eyeHeight, neighbour.GetPosition() + eyeHeight, BUILDINGS))
            continue;
        best = score;
        *nextNode = &neighbour;
        *nextDirection = GetCompassCode(way);
    }
}
