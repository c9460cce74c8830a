#include "control/steering/Lanes.h"
#include "control/traffic/TrafficWatch.h"
#include "renderer/water/WaterLevel.h"

// From the quay over the harbour.
TEST_F(Traffic, BoatsGoTheirWayOnTheWater) {
    LookFrom({ 160.0f, 190.0f, 12.0f }, -0.9f);
    CWaterLevel::Initialise("DATA\\WATER.DAT");
    const int SECONDS = 60, FRAMES = 50;
    int seen = 0, drives = 0, inTrouble = 0;
    for(int i = 0; i < SECONDS * FRAMES; i++) {
        Frame();
        if(i % FRAMES != 0)
            continue;
        ForEach([&](const CVehicle &vehicle) {
            if(!vehicle.IsBoat())
                return;
            seen++;
            drives += vehicle.m_vecMoveSpeed.Magnitude() > 0.04f; // 2 m/s; behind a trawler they wait
            inTrouble += !vehicle.bIsInWater || vehicle.GetUp().z < 0.8f;
        });
    }
    EXPECT_GT(seen, SECONDS / 2);
    EXPECT_GT(drives, seen / 4);
    EXPECT_LT(inTrouble, seen / 5); // on the crest of a wave a hull is out of it
}

// They swing wide in bends, and have no brake.
TEST_F(Traffic, BoatsPassEachOtherWithRoom) {
    const float LONGEST = 14.0f; // m
    int numLinks = 0;
    for(int i = 0; i < ThePaths.m_numCarPathLinks; i++) {
        if(!ThePaths.m_pathNodes[ThePaths.m_carPathLinks[i].pathNodeIndex].bWaterPath)
            continue;
        const auto link = static_cast<uint32_t>(i);
        numLinks++;
        EXPECT_GT((GetLanePoint(link, 1, 0).pos - GetLanePoint(link, -1, 0).pos).Magnitude(), LONGEST);
    }
    EXPECT_GT(numLinks, 50);
}
