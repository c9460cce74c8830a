/*
 * Stores single path records and checks how their values are scaled, limited or dropped, and which
 * records are refused. Records of models go to a place given by model and record number, while
 * detached ones fill the next free group, which is complete once all NUM_PATHRECORDS records have
 * been stored. The fixture allocates the tables first, since the store methods write into them.
 */
#include "control/paths/PathFind.h"

#include "Reports.h"

#include <gtest/gtest.h>

static void StorePedGroup(float width = 1.0f) {
    for(int node = 0; node < NUM_PATHRECORDS; node++)
        ThePaths.StoreDetachedNodeInfoPed(node, PATHRECORD_UNUSED, -1, 160, 0, 0, width, false, false, false, 15);
}

static void StoreCarRecord(int node, int8_t type, int next) {
    ThePaths.StoreDetachedNodeInfoCar(node, type, next, 0, 0, 0, 0, 1, 1, false, false, 0, false, false, 15, false);
}

class PathRecords : public testing::Test {
protected:
    void SetUp() override { ThePaths.AllocatePathFindInfoMem(NUM_PATHMODELS); }
};

TEST_F(PathRecords, TakeWhatTheirKindHas) {
    StorePedGroup(20.0f);
    EXPECT_EQ(DetachedInfoForTilePeds[0].x, 10.0f);
    // Positions are given in sixteenths, so 160 becomes 10.0, while widths are kept in eighths, so
    // 20.0 becomes 160.
    EXPECT_EQ(DetachedInfoForTilePeds[0].width, 160);
    ThePaths.StoreNodeInfoPed(4499, 11, PATHRECORD_INTERNAL, -1, 16, 32, -16, 20.0f, true, 99);
    const CPathInfoForObject &last = InfoForTilePeds[4499 * NUM_PATHRECORDS + 11];
    // On a model the same width is capped at 120, which is 15 m, and the spawn rate of 99 at 15.
    EXPECT_TRUE(last.width == 120 && last.crossing && last.spawnRate == 15 && last.z == -1.0f);

    ThePaths.StoreNodeInfoCar(5, 0, PATHRECORD_INTERNAL, -1, 0, 0, 0, 0, 2, 1, true, true, 3, true, true, 7);
    const CPathInfoForObject &car = InfoForTileCars[5 * NUM_PATHRECORDS];
    EXPECT_TRUE(car.numLeftLanes == 2 && car.numRightLanes == 1 && car.spawnRate == 7);
    // A car record of a model keeps its lanes and spawn rate but drops the flags and the speed
    // limit, all of which the detached record below keeps.
    EXPECT_TRUE(!car.bDisabled && !car.bBetweenLevels && !car.bUseInRoadBlock && !car.bWaterPath && !car.speedLimit);
    ThePaths.StoreDetachedNodeInfoCar(0, PATHRECORD_INTERNAL, 300, 0, 0, 0, 2, 2, 1, true, true, 3, true, true, 7,
                                      true);
    const CPathInfoForObject &road = DetachedInfoForTileCars[0];
    EXPECT_TRUE(road.bDisabled && road.bBetweenLevels && road.bUseInRoadBlock && road.bWaterPath && road.bReservedFlag);
    // A next number of 300 lies outside the group and becomes -1.
    EXPECT_TRUE(road.speedLimit == 3 && road.next == -1 && road.width == 16);
}

TEST_F(PathRecords, AreLeftOutWhenTheyDoNotFit) {
    ThePaths.StoreNodeInfoPed(NUM_PATHMODELS, 0, PATHRECORD_INTERNAL, -1, 0, 0, 0, 0, false, 15);
    ThePaths.StoreNodeInfoPed(0, NUM_PATHRECORDS, PATHRECORD_INTERNAL, -1, 0, 0, 0, 0, false, 15);
    // Both bad calls together make one report.
    EXPECT_EQ(TakeReports(), 1);
    for(int group = 0; group <= NUM_DETACHED_PED_GROUPS; group++)
        StorePedGroup();
    EXPECT_EQ(NumDetachedPedNodeGroups, NUM_DETACHED_PED_GROUPS);
}

TEST_F(PathRecords, ExternalPointsNameTheirInternalOne) {
    StoreCarRecord(0, PATHRECORD_INTERNAL, 2);
    StoreCarRecord(1, PATHRECORD_INTERNAL, 0);
    StoreCarRecord(2, PATHRECORD_EXTERNAL, -1);
    // Set by hand before the group is full, because its last record triggers the rearranging
    // checked below.
    DetachedInfoForTileCars[0].crossing = true;
    for(int node = 3; node < NUM_PATHRECORDS; node++)
        StoreCarRecord(node, PATHRECORD_UNUSED, -1);
    EXPECT_EQ(NumDetachedCarNodeGroups, 1);
    const CPathInfoForObject *records = DetachedInfoForTileCars;
    // The link is turned round: record 0 named the external record 2, and now 2 names 0 and has
    // taken over the crossing. Record 1 names an internal record and stays as it was.
    EXPECT_TRUE(records[2].next == 0 && records[2].crossing);
    EXPECT_TRUE(records[0].next == -1 && !records[0].crossing);
    EXPECT_EQ(records[1].next, 0);
}
