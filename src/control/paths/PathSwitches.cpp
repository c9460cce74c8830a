#include "control/paths/PathFind.h"
#include "core/debug/Debug.h"
#include "core/math/Vector2D.h"

#include <algorithm>
#include <cstring>

// Roads that are closed, and roads that lie between two parts of the city. Both spread from a node along its road up to
// the next junction.

static bool IsJunction(const CPathNode &node) { return node.numLinks > 2; }

void CPathFind::SwitchOffNodeAndNeighbours(int index, bool off) {
    CPathNode &node = m_pathNodes[index];
    node.bDisabled = off;
    if(IsJunction(node))
        return;
    for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++) {
        const CPathNode &neighbour = GetConnectedNode(c);
        if(neighbour.bDisabled != off && !IsJunction(neighbour))
            SwitchOffNodeAndNeighbours(GetConnectedIndex(c), off);
    }
}

void CPathFind::MarkRoadsBetweenLevelsNodeAndNeighbours(int index) {
    CPathNode &node = m_pathNodes[index];
    node.bBetweenLevels = true;
    if(IsJunction(node))
        return;
    for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++) {
        const CPathNode &neighbour = GetConnectedNode(c);
        if(!neighbour.bBetweenLevels && !IsJunction(neighbour))
            MarkRoadsBetweenLevelsNodeAndNeighbours(GetConnectedIndex(c));
    }
}

void CPathFind::SwitchNodesOffInArea(uint8_t type, const CVector &min, const CVector &max, bool off) {
    for(int i = GetFirstNode(type); i < GetNodesEnd(type); i++) {
        const CVector pos = m_pathNodes[i].GetPosition();
        const bool isInside =
            pos.x >= min.x && pos.x <= max.x && pos.y >= min.y && pos.y <= max.y && pos.z >= min.z && pos.z <= max.z;
        if(isInside && m_pathNodes[i].bDisabled != off)
            SwitchOffNodeAndNeighbours(i, off);
    }
}

void CPathFind::SwitchRoadsOffInArea(float x1, float x2, float y1, float y2, float z1, float z2, bool off) {
    SwitchNodesOffInArea(PATH_CAR, CVector(x1, y1, z1), CVector(x2, y2, z2), off);
}

void CPathFind::SwitchPedRoadsOffInArea(float x1, float x2, float y1, float y2, float z1, float z2, bool off) {
    SwitchNodesOffInArea(PATH_PED, CVector(x1, y1, z1), CVector(x2, y2, z2), off);
}

void CPathFind::SwitchRoadsInAngledArea(float x1, float y1, float z1, float x2, float y2, float z2, float length,
                                        uint8_t carRoads, uint8_t on) {
    const CVector2D corner(x1, y1);
    const CVector2D side = CVector2D(x2, y2) - corner;
    CVector2D along = side;
    along.Normalise();
    const CVector2D aside(-along.y, along.x); // the area lies to the left of its first side
    const uint8_t type = carRoads ? PATH_CAR : PATH_PED;
    const bool off = !on;
    for(int i = GetFirstNode(type); i < GetNodesEnd(type); i++) {
        const CVector pos = m_pathNodes[i].GetPosition();
        const CVector2D fromCorner = CVector2D(pos) - corner;
        const float distAlong = DotProduct2D(fromCorner, along);
        const float distAside = DotProduct2D(fromCorner, aside);
        const bool isInside = pos.z >= std::min(z1, z2) && pos.z <= std::max(z1, z2) && distAlong >= 0.0f &&
                              distAlong <= side.Magnitude() && distAside >= 0.0f && distAside <= length;
        if(isInside && m_pathNodes[i].bDisabled != off)
            SwitchOffNodeAndNeighbours(i, off);
    }
}

void CPathFind::MarkNodesBetweenLevelsInArea(int first, const CVector &min, const CVector &max) {
    for(int i = first; i < m_numPathNodes; i++) {
        const CVector pos = m_pathNodes[i].GetPosition();
        if(pos.x > min.x && pos.x < max.x && pos.y > min.y && pos.y < max.y && pos.z > min.z && pos.z < max.z)
            MarkRoadsBetweenLevelsNodeAndNeighbours(i);
    }
}

void CPathFind::MarkRoadsBetweenLevelsInArea(float x1, float x2, float y1, float y2, float z1, float z2) {
    MarkNodesBetweenLevelsInArea(0, CVector(x1, y1, z1), CVector(x2, y2, z2));
}

void CPathFind::PedMarkRoadsBetweenLevelsInArea(float x1, float x2, float y1, float y2, float z1, float z2) {
    MarkNodesBetweenLevelsInArea(m_numCarPathNodes, CVector(x1, y1, z1), CVector(x2, y2, z2));
}

// A bit for each node that is disabled, then a bit for each that lies between levels.
void CPathFind::Save(uint8_t *buffer, uint32_t *size) const {
    const uint32_t half = m_numPathNodes / 8 + 1;
    *size = 2 * half;
    memset(buffer, 0, *size);
    for(int i = 0; i < m_numPathNodes; i++) {
        buffer[i / 8] |= m_pathNodes[i].bDisabled << i % 8;
        buffer[half + i / 8] |= m_pathNodes[i].bBetweenLevels << i % 8;
    }
}

// The block of another network is left alone.
void CPathFind::Load(const uint8_t *buffer, uint32_t size) {
    const uint32_t half = m_numPathNodes / 8 + 1;
    if(!KX7_CHECK(size == 2 * half))
        return;
    for(int i = 0; i < m_numPathNodes; i++) {
        m_pathNodes[i].bDisabled = buffer[i / 8] >> i % 8;
        m_pathNodes[i].bBetweenLevels = buffer[half + i / 8] >> i % 8;
    }
}
