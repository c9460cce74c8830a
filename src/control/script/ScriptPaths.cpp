// What scripts ask of the path network: closed roads, and places on them.
#include "control/paths/PathFind.h"
#include "control/script/Script.h"

#include <algorithm>

// Puts the place of a car in the lane of a node behind the answers that are there; 0, 0, 0 for none.
static void AddPlace(int &numAnswers, int node) {
    // A negative node is never looked up. Three zeros are stored instead, so the number of answers
    // stays what the script expects.
    const CVector place = node >= 0 ? ThePaths.FindNodeCoorsForScript(node) : CVector(0.0f, 0.0f, 0.0f);
    for(const float value : { place.x, place.y, place.z })
        ScriptParams[numAnswers++].f = value;
}

eScriptResult CRunningScript::ProcessPathCommand(int32_t command) {
    int numAnswers = 0;
    switch(command) {
    case 487:   // SWITCH_ROADS_ON
    case 488:   // SWITCH_ROADS_OFF
    case 554:   // SWITCH_PED_ROADS_ON
    case 555: { // SWITCH_PED_ROADS_OFF
        CollectParameters(&m_nIp, 6);
        float low[3], high[3];
        // The corners may come in any order; each axis is sorted on its own, so 20 and -5 become
        // low -5 and high 20.
        for(int axis = 0; axis < 3; axis++) {
            low[axis] = std::min(ScriptParams[axis].f, ScriptParams[axis + 3].f);
            high[axis] = std::max(ScriptParams[axis].f, ScriptParams[axis + 3].f);
        }
        // The two road commands have the lower numbers, 487 and 488. The last argument says
        // whether to switch off, so the same call also switches on.
        if(command <= 488)
            ThePaths.SwitchRoadsOffInArea(low[0], high[0], low[1], high[1], low[2], high[2], command == 488);
        else
            ThePaths.SwitchPedRoadsOffInArea(low[0], high[0], low[1], high[1], low[2], high[2], command == 555);
        return SCRIPT_CONTINUE;
    }
    case 704: { // GET_CLOSEST_CHAR_NODE
        CollectParameters(&m_nIp, 3);
        const int found = ThePaths.FindNodeClosestToCoors(FindPoint(0), PATH_PED, WHOLE_MAP, true);
        // The search may find nothing. The index is checked against the number of nodes before it
        // is used on m_pathNodes.
        const int node = ArgIndex(found, ThePaths.m_numPathNodes, "node != -1");
        return Answer(node >= 0 ? ThePaths.m_pathNodes[node].GetPosition() : CVector(0.0f, 0.0f, 0.0f));
    }
    case 705:   // GET_CLOSEST_CAR_NODE
    case 979: { // GET_CLOSEST_CAR_NODE_WITH_HEADING
        CollectParameters(&m_nIp, 3);
        const int found = ThePaths.FindNodeClosestToCoors(FindPoint(0), PATH_CAR, WHOLE_MAP, true, true);
        const int node = ArgIndex(found, ThePaths.m_numCarPathNodes, "node != -1");
        AddPlace(numAnswers, node);
        // The heading follows the three coordinates as a fourth answer, and is 0 when there is no
        // node.
        if(command == 979)
            ScriptParams[numAnswers++].f = node >= 0 ? ThePaths.FindNodeOrientationForCarPlacement(node) : 0.0f;
        break;
    }
    case 1209: { // GET_CLOSEST_CAR_NODE_PAIR
        CollectParameters(&m_nIp, 5);
        int node1, node2;
        float heading;
        ThePaths.FindNodePairClosestToCoors(FindPoint(0), PATH_CAR, &node1, &node2, &heading, ScriptParams[3].f,
                                            ScriptParams[4].f, true, true, false);
        // Seven answers in all: two places of three values each, then the heading. The order is
        // what the script reads back.
        AddPlace(numAnswers, node1);
        AddPlace(numAnswers, node2);
        ScriptParams[numAnswers++].f = heading;
        break;
    }
    case 1235: { // GET_NTH_CLOSEST_CAR_NODE
        CollectParameters(&m_nIp, 4);
        // Scripts count from 1 and the search from 0, so 1 asks for the closest node. A huge
        // number is cut to one more than there are nodes, which is enough to ask beyond the last.
        const int n = std::min(ScriptParams[3].i, ThePaths.m_numCarPathNodes + 1);
        const int found =
            ThePaths.FindNthNodeClosestToCoors(FindPoint(0), PATH_CAR, WHOLE_MAP, true, true, n - 1, false);
        AddPlace(numAnswers, ArgIndex(found, ThePaths.m_numCarPathNodes, "node != -1"));
        break;
    }
    default: return ReportUnknownCommand(command);
    }
    // The answers overwrite ScriptParams from the start, so operands have to be used before the
    // first AddPlace.
    StoreParameters(&m_nIp, static_cast<int16_t>(numAnswers));
    return SCRIPT_CONTINUE;
}
