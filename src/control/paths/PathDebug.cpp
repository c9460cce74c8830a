/*
 * Draws the path network near the camera as coloured lines. DisplayPathData() checks three global
 * switches, each of which turns on one layer: car nodes, car links or pedestrian nodes. The layers
 * only read the network's arrays, and walk their whole range on each call, skipping what starts
 * more than 50 m from the camera.
 */
#include "control/paths/PathFind.h"
#include "core/camera/Camera.h"
#include "renderer/scene/Lines.h"

bool gbShowCarPaths;
bool gbShowCarPathsLinks;
bool gbShowPedPaths;

const float VIEW_DIST_SQR = 50.0f * 50.0f; // m^2
// Colours are red, green, blue, alpha from the highest byte down.
const uint32_t WHITE = 0xFFFFFFFF;
const uint32_t BLUE = 0x0000FFFF;
const uint32_t RED = 0xFF0000FF;
const uint32_t MAGENTA = 0xFF00FFFF;

static void DrawLine(const CVector &from, const CVector &to, uint32_t colour) {
    CLines::RenderLineWithClipping(from.x, from.y, from.z, to.x, to.y, to.z, colour, colour);
}

static void DrawPole(const CVector &foot, float height, uint32_t colour) {
    DrawLine(foot, foot + CVector(0.0f, 0.0f, height), colour);
}

void CPathFind::DisplayNodes(uint8_t type) const {
    const CVector aboveGround(0.0f, 0.0f, 0.3f);
    for(int i = GetFirstNode(type); i < GetNodesEnd(type); i++) {
        const CPathNode &node = m_pathNodes[i];
        const CVector pos = node.GetPosition() + aboveGround;
        // Only this end is tested, so a line may run on to a neighbour out of range.
        if((pos - TheCamera.GetPosition()).MagnitudeSqr() > VIEW_DIST_SQR)
            continue;
        DrawPole(pos, 1.0f, WHITE);
        for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++) {
            const CVector neighbour = GetConnectedNode(c).GetPosition() + aboveGround;
            DrawLine(pos, neighbour, WHITE);
            if(type == PATH_CAR)
                continue;
            const bool crosses = m_connections[c] & CONNECTION_CROSSES_ROAD;
            const bool hasLight = m_connections[c] & CONNECTION_PED_LIGHT;
            // A light wins over a crossing: a connection with both bits gets a red pole.
            DrawPole((pos + neighbour) * 0.5f, 1.0f, hasLight ? RED : crosses ? MAGENTA : BLUE);
        }
    }
}

void CPathFind::DisplayCarPathLinks() const {
    // Indexed by the two-bit trafficLightType, so four entries cover every value; 0, no light, is
    // blue.
    const uint32_t lightColours[] = { BLUE, RED, MAGENTA, MAGENTA };
    const auto place = [&](const CCarPathLink &link) {
        // A link stores no height, so it borrows that of its node.
        const float height = m_pathNodes[link.pathNodeIndex].GetPosition().z + 0.6f;
        // Eighths of a metre: x = 804 gives 100.5 m.
        return CVector(link.x / 8.0f, link.y / 8.0f, height);
    };
    for(int i = 0; i < m_numCarPathLinks; i++) {
        const CCarPathLink &link = m_carPathLinks[i];
        const CVector pos = place(link);
        if((pos - TheCamera.GetPosition()).MagnitudeSqr2D() > VIEW_DIST_SQR)
            continue;
        const CPathNode &node = m_pathNodes[link.pathNodeIndex];
        const CVector top = pos + CVector(0.0f, 0.0f, 0.5f);
        DrawPole(pos, 0.5f, WHITE);
        DrawLine(top, top + CVector(link.dirX / 100.0f, link.dirY / 100.0f, 0.0f), WHITE);
        DrawLine(pos, node.GetPosition() + CVector(0.0f, 0.0f, 0.3f), WHITE);
        // Set 0.2 m aside, or it would coincide with the white pole.
        DrawPole(pos + CVector(0.2f, 0.0f, 0.0f), 0.5f, lightColours[link.trafficLightType]);
        // m_carPathConnections shares its index with m_connections, so the node's connection range
        // also finds the links.
        for(int c = node.firstLink; c < node.firstLink + node.numLinks; c++)
            DrawLine(pos, place(m_carPathLinks[m_carPathConnections[c]]), WHITE);
    }
}

void CPathFind::DisplayPathData() const {
    if(gbShowCarPaths)
        DisplayNodes(PATH_CAR);
    if(gbShowCarPathsLinks)
        DisplayCarPathLinks();
    if(gbShowPedPaths)
        DisplayNodes(PATH_PED);
}
