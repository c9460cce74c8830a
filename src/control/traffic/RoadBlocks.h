#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CVehicle;

const int MAX_ROAD_BLOCKS = 300;
const int MAX_SCRIPT_ROAD_BLOCKS = 16;

// Police cars across the road of somebody who is wanted and drives.
class CRoadBlocks {
public:
    struct ScriptRoadBlock {
        CVector m_vecEnd1;
        CVector m_vecEnd2;
        bool m_bActive; // waits for the player
    };
    static int16_t NumRoadBlocks;
    static int16_t RoadBlockNodes[MAX_ROAD_BLOCKS]; // of the car network
    static bool InOrOut[MAX_ROAD_BLOCKS];           // the player was near when it was looked at
    static ScriptRoadBlock aScriptRoadBlocks[MAX_SCRIPT_ROAD_BLOCKS];

    static void Init();               // once the network is built
    static void GenerateRoadBlocks(); // once a frame
    static void CreateRoadBlockBetween2Points(CVector a, CVector b);
    static void GenerateRoadBlockCopsForCar(CVehicle *vehicle, int side);

    static void RegisterScriptRoadBlock(CVector inf, CVector sup);
    static void ClearScriptRoadBlocks();
};
