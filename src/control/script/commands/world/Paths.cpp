// Streets: which are closed, and where one stands on them.
#include "control/paths/PathFind.h"
#include "control/script/Command.h"
#include "control/traffic/RoadBlocks.h"
#include "control/traffic/SetPieces.h"
#include "core/world/World.h"

#include <algorithm>

// Lets scripts open and close streets for cars or for walkers inside a box, find the height of the
// ground, and ask for the path nodes nearest to a place. The commands that look for one car node
// share two steps: the index from the search goes through the script's check, and FindCarPlace
// then turns it into a point. A search without a result therefore ends as the origin instead of
// indexing the node array. Road blocks and set pieces are passed straight on to their own classes.
static void SwitchRoadsOff(const Box &area, bool off) {
    ThePaths.SwitchRoadsOffInArea(area.low.x, area.high.x, area.low.y, area.high.y, area.low.z, area.high.z, off);
}
// The same box, but for the paths of people on foot, so a street can be closed to one kind of
// traffic and stay open to the other.
static void SwitchPedRoadsOff(const Box &area, bool off) {
    ThePaths.SwitchPedRoadsOffInArea(area.low.x, area.high.x, area.low.y, area.high.y, area.low.z, area.high.z, off);
}
COMMAND(void, SWITCH_ROADS_ON, Box area) { SwitchRoadsOff(area, false); }
COMMAND(void, SWITCH_ROADS_OFF, Box area) { SwitchRoadsOff(area, true); }
COMMAND(void, SWITCH_PED_ROADS_ON, Box area) { SwitchPedRoadsOff(area, false); }
COMMAND(void, SWITCH_PED_ROADS_OFF, Box area) { SwitchPedRoadsOff(area, true); }

COMMAND(float, GET_GROUND_Z_FOR_3D_COORD, CVector from) {
    bool found;
    // The script gets the height alone; found is there because the call needs somewhere to write
    // it.
    return CWorld::FindGroundZFor3DCoord(from.x, from.y, from.z, &found);
}

COMMAND(CVector, GET_CLOSEST_CHAR_NODE, CRunningScript &script, Place place) {
    const int found = ThePaths.FindNodeClosestToCoors(place, PATH_PED, WHOLE_MAP, true);
    // The limit is the number of all path nodes, while car searches use m_numCarPathNodes. A
    // negative index means no node, and the next line must test for it before it touches
    // m_pathNodes.
    const int node = script.ArgIndex(found, ThePaths.m_numPathNodes, "node != -1");
    return node >= 0 ? ThePaths.m_pathNodes[node].GetPosition() : ZERO_VECTOR;
}

// Where a car stands in its lane; the origin for no node.
static CVector FindCarPlace(int node) { return node >= 0 ? ThePaths.FindNodeCoorsForScript(node) : ZERO_VECTOR; }

static int FindCarNode(CRunningScript &script, const CVector &place) {
    const int found = ThePaths.FindNodeClosestToCoors(place, PATH_CAR, WHOLE_MAP, true, true);
    return script.ArgIndex(found, ThePaths.m_numCarPathNodes, "node != -1");
}

COMMAND(CVector, GET_CLOSEST_CAR_NODE, CRunningScript &script, Place place) {
    return FindCarPlace(FindCarNode(script, place));
}

COMMAND(Floats<4>, GET_CLOSEST_CAR_NODE_WITH_HEADING, CRunningScript &script, Place place) {
    const int node = FindCarNode(script, place);
    const CVector lane = FindCarPlace(node);
    // The heading is asked for only with a valid node, so without one all four numbers are 0.
    return { lane.x, lane.y, lane.z, node >= 0 ? ThePaths.FindNodeOrientationForCarPlacement(node) : 0.0f };
}

COMMAND(Floats<7>, GET_CLOSEST_CAR_NODE_PAIR, Place place, float minDistance, float maxDistance) {
    int node1, node2;
    float heading;
    // This call has to fill node1, node2 and heading, which have no starting values. Each node is
    // turned into a place by itself, so if only one is missing, only its three numbers are 0.
    ThePaths.FindNodePairClosestToCoors(place, PATH_CAR, &node1, &node2, &heading, minDistance, maxDistance, true, true,
                                        false);
    const CVector lane1 = FindCarPlace(node1), lane2 = FindCarPlace(node2);
    return { lane1.x, lane1.y, lane1.z, lane2.x, lane2.y, lane2.z, heading };
}

COMMAND(CVector, GET_NTH_CLOSEST_CAR_NODE, CRunningScript &script, Place place, int n) {
    // Scripts count from 1 and the search from 0, so n = 1 asks for the nearest node. The cap
    // keeps a huge n just past the end: with 500 car nodes, 9000 becomes 501 and the search is
    // asked for number 500, one beyond the last.
    n = std::min(n, ThePaths.m_numCarPathNodes + 1);
    const int found = ThePaths.FindNthNodeClosestToCoors(place, PATH_CAR, WHOLE_MAP, true, true, n - 1, false);
    return FindCarPlace(script.ArgIndex(found, ThePaths.m_numCarPathNodes, "node != -1"));
}

// ---------------------------------------------------------------- where the police wait

COMMAND(void, ADD_SCRIPT_ROAD_BLOCK, CVector end1, CVector end2) { CRoadBlocks::RegisterScriptRoadBlock(end1, end2); }
COMMAND(void, CLEAR_SCRIPT_ROAD_BLOCKS) { CRoadBlocks::ClearScriptRoadBlocks(); }
// The + 1 makes a count out of the last type, the form that Index takes elsewhere, as in
// Index<NUM_GARAGES>.
COMMAND(void, ADD_SET_PIECE, Index<SETPIECE_CAR_TWO_RAMMERS + 1> type, CVector2D corner1, CVector2D corner2,
        CVector2D spawn1, CVector2D target1, CVector2D spawn2, CVector2D target2) {
    // The order of the points matters: the two corners first, then each spawn followed by its own
    // target.
    CSetPieces::AddOne(static_cast<uint8_t>(type), corner1, corner2, spawn1, target1, spawn2, target2);
}
