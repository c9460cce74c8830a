/*
 * Asks a finished network for nearest nodes, places and headings for cars, and random places where
 * cars and pedestrians appear, then switches parts of it off and on and saves those switches. Each
 * test builds its own small network first, since the queries read the nodes in ThePaths and not
 * the records. Expected nodes are given by index, so the order of the records in a group matters.
 * The random tests count their successes, because an attempt may fail.
 */
#include "TestModels.h"
#include "TestWorld.h"
#include "control/paths/TestPaths.h"
#include "entities/Building.h"

static bool IsOff(int node) { return ThePaths.m_pathNodes[node].bDisabled; }

TEST(PathQueries, TheNearestNodeIsMeasuredOnFoot) {
    CTestWorld world;
    TestPaths paths;
    paths.AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, -1, { 1, 0, 0 } },
                               { PATHRECORD_INTERNAL, -1, { 0, 1, 0 } },
                               { PATHRECORD_INTERNAL, -1, { 0, 0, 20 } } });
    paths.AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, -1, { 1, 1, 0 } } }, true);
    paths.Build();
    const CVector below(0, 0, 1);
    // Node 0 is one metre aside and one metre down, yet a limit of 4.0 misses it and 4.1 reaches
    // it: height weighs more than ground.
    EXPECT_EQ(ThePaths.FindNodeClosestToCoors(below, PATH_CAR, 4.0f), -1);
    EXPECT_EQ(ThePaths.FindNodeClosestToCoors(below, PATH_CAR, 4.1f), 0); // the lower of two
    // The last argument asks for water nodes, and node 3 is the one from the group added as water.
    EXPECT_EQ(ThePaths.FindNodeClosestToCoors(below, PATH_CAR, 99.0f, false, false, false, true), 3);
    EXPECT_EQ(ThePaths.FindNodeClosestToCoors(below, PATH_PED, WHOLE_MAP), -1);
    ThePaths.m_pathNodes[0].bDisabled = true;
    ThePaths.m_pathNodes[1].bBetweenLevels = true;
    // The first flag passes over disabled nodes, which leaves node 1. The second also passes over
    // nodes between levels, which leaves node 2.
    EXPECT_EQ(ThePaths.FindNodeClosestToCoors(below, PATH_CAR, 99.0f, true), 1);
    EXPECT_EQ(ThePaths.FindNodeClosestToCoors(below, PATH_CAR, 99.0f, true, true), 2);
    // The count starts at 0. With both flags false the marked nodes count again, but the water
    // node does not, so the fourth place is already empty.
    const int nth[] = { 0, 1, 2, -1, -1 };
    for(int n = 0; n < 5; n++)
        EXPECT_EQ(ThePaths.FindNthNodeClosestToCoors(below, PATH_CAR, 99.0f, false, false, n, false), nth[n]);
    // Node 0 is just as far away, but (0, 5) points towards node 1.
    EXPECT_EQ(ThePaths.FindNodeClosestToCoorsFavourDirection(below, PATH_CAR, 0, 5), 1);
}

// A road from west to east with a strip of 4 m in its middle.
TEST(PathQueries, CarsStandInTheirLane) {
    CTestWorld world;
    TestPaths paths;
    paths.AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, 1, { 0, 0, 0 }, 1, 1, 4 },
                               { PATHRECORD_INTERNAL, 2, { 50, 0, 0 }, 1, 1, 4 },
                               { PATHRECORD_INTERNAL, -1, { 50, 50, 0 } } });
    paths.Build();
    const CVector place = ThePaths.FindNodeCoorsForScript(0);
    // Half of the 4 m strip gives 2 m, and the car stands another 2.5 m out from it, which makes
    // 4.5.
    EXPECT_TRUE(place.x == 0.0f && place.y == 4.5f);
    EXPECT_EQ(ThePaths.FindNodeCoorsForScript(1).y, 4.5f); // whichever way its first neighbour lies
    EXPECT_EQ(ThePaths.FindNodeCoorsForScript(2).x, 50.0f);
    EXPECT_EQ(ThePaths.FindNodeOrientationForCarPlacement(0), -90.0f);
    // Headings are in degrees, 0 being north and positive to the left. Towards (60, 99) node 1
    // leads north to node 2; away from it, west to node 0, hence 90.
    EXPECT_EQ(ThePaths.FindNodeOrientationForCarPlacementFacingDestination(1, 60, 99, true), 0.0f);
    EXPECT_EQ(ThePaths.FindNodeOrientationForCarPlacementFacingDestination(1, 60, 99, false), 90.0f);

    int node1, node2;
    float heading;
    ThePaths.FindNodePairClosestToCoors({ 1, 0, 0 }, PATH_CAR, &node1, &node2, &heading, 5, 99, false, false, false);
    EXPECT_TRUE(node1 == 0 && node2 == 1 && heading == -90.0f);
    // Both roads are 50 m long, so they pass with a minimum of 5 and fail with 50. A failed search
    // still sets all three results.
    ThePaths.FindNodePairClosestToCoors({ 1, 0, 0 }, PATH_CAR, &node1, &node2, &heading, 50, 99, false, false, false);
    EXPECT_TRUE(node1 == -1 && node2 == -1 && heading == 0.0f);
}

TEST(PathQueries, CarsAppearOnACircle) {
    CTestWorld world;
    TestPaths paths;
    paths.AddTown(PATH_CAR, 10, 3);
    paths.Build();
    int found[2] = {};
    for(int i = 0; i < 400; i++) {
        // Half of the 400 attempts ask for a place ahead, so neither counter can exceed 200.
        const bool inFront = i & 1;
        CVector pos;
        int node1, node2;
        float fraction;
        if(!ThePaths.GenerateCarCreationCoors(10, 20, 0, 1, 110, 0.7f, inFront, &pos, &node1, &node2, &fraction, false))
            continue;
        found[inFront]++;
        const CVector way = pos - CVector(10, 20, 0);
        EXPECT_NEAR(way.Magnitude2D(), 110.0f, 12.0f); // the place is measured along the road
        // Ahead means that the cosine of the angle to the direction (0, 1) is above 0.7; the other
        // attempts must land outside that cone.
        EXPECT_EQ(way.y / way.Magnitude2D() > 0.7f, inFront);
        const CVector from = ThePaths.m_pathNodes[node1].GetPosition();
        const CVector to = ThePaths.m_pathNodes[node2].GetPosition();
        // The fraction runs from node1 to node2, so the three results together must give the
        // returned place again.
        EXPECT_LT((from + (to - from) * fraction - pos).Magnitude(), 0.01f);
    }
    EXPECT_GT(found[0], 190);
    EXPECT_GT(found[1], 150);
    EXPECT_GT(ThePaths.CalcRoadDensity(0, 0), ThePaths.CalcRoadDensity(-500, -500) * 1.5f);
    EXPECT_EQ(ThePaths.CalcRoadDensity(900, 900), 0.0f);
}

TEST(PathQueries, PeopleAppearOnTheGround) {
    CTestWorld world;
    CTestCity city;
    CTestModel ground(300, { 1000.0f, 1000.0f, 1.0f });
    CTestCity::Place(new CBuilding, 300, { 0, 0, -0.5f });
    TestPaths paths;
    paths.AddTown(PATH_PED, 10, 3);
    paths.Build();
    CMatrix camera; // looks along +y
    camera.SetUnity();
    int found = 0, foundSeen = 0;
    for(int i = 0; i < 2000; i++) {
        CVector pos;
        int node1, node2;
        float fraction;
        if(!ThePaths.GeneratePedCreationCoors(0, 0, 40, 50, 10, 20, &pos, &node1, &node2, &fraction, &camera))
            continue;
        const bool isSeen = TheCamera.IsSphereVisible(pos, 2.0f, &camera);
        found++;
        foundSeen += isSeen;
        const float dist = pos.Magnitude2D();
        // The first two distances hold for places the camera sees, the last two for those it does
        // not, which may therefore be much nearer.
        EXPECT_TRUE(isSeen ? dist > 40 && dist < 50 : dist > 10 && dist < 20) << dist;
        // The height comes from the ground: its middle is at -0.5 and it reaches 1 m further up,
        // to 0.5.
        EXPECT_NEAR(pos.z, 0.5f, 0.01f);
    }
    EXPECT_GT(found, 50);
    EXPECT_GT(foundSeen, 5);
}

// 0 - 1 - 2 - 3 - 4, where 2 is a junction with 5 and 6.
static void MakeCrossing(TestPaths &paths) {
    // The next numbers of records 5 and 6 name node 2, which gives it four connections: 1, 3, 5
    // and 6.
    paths.AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, 1, { 0, 0, 0 } },
                               { PATHRECORD_INTERNAL, 2, { 10, 0, 0 } },
                               { PATHRECORD_INTERNAL, 3, { 20, 0, 0 } },
                               { PATHRECORD_INTERNAL, 4, { 30, 0, 0 } },
                               { PATHRECORD_INTERNAL, -1, { 40, 0, 0 } },
                               { PATHRECORD_INTERNAL, 2, { 20, 10, 0 } },
                               { PATHRECORD_INTERNAL, 2, { 20, -10, 0 } } });
    paths.Build();
}

TEST(PathSwitches, SpreadToTheNextJunction) {
    CTestWorld world;
    TestPaths paths;
    MakeCrossing(paths);
    // The area touches node 0 alone. Node 1 goes off because the switch spreads along the road,
    // and the junction at node 2 stops it.
    ThePaths.SwitchRoadsOffInArea(0, 0, -1, 1, -1, 1, true);
    EXPECT_TRUE(IsOff(0) && IsOff(1) && !IsOff(2) && !IsOff(3));
    // A switch that starts on a junction stays there and does not run into its arms.
    ThePaths.SwitchRoadsOffInArea(20, 20, 0, 0, 0, 0, true);
    EXPECT_TRUE(IsOff(2) && !IsOff(3) && !IsOff(5));
    // The area reaches from node 1 to node 2, and node 0 comes back on by spreading from node 1.
    ThePaths.SwitchRoadsInAngledArea(10, 0, 1, 20, 0, -1, 5, true, true);
    EXPECT_TRUE(!IsOff(0) && !IsOff(1) && !IsOff(2));
    ThePaths.SwitchRoadsInAngledArea(0, -5, -1, 20, -5, 1, 4, true, false); // up to y = -1
    for(int i = 0; i < 7; i++)
        EXPECT_FALSE(IsOff(i));

    // Node 3 lies on the edge at x = 30, so it gets its mark from node 4, which lies inside.
    // Junction 2 ends the spread.
    ThePaths.MarkRoadsBetweenLevelsInArea(30, 41, -1, 1, -1, 1); // its edge does not count
    for(int i = 0; i < 7; i++)
        EXPECT_EQ(ThePaths.m_pathNodes[i].bBetweenLevels, i == 3 || i == 4) << i;
}

TEST(PathSwitches, AreSaved) {
    CTestWorld world;
    TestPaths paths;
    paths.AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, -1, { 0, 0, 0 } }, { PATHRECORD_INTERNAL, -1, { 0, 0, 0 } } });
    MakeCrossing(paths);
    ASSERT_EQ(ThePaths.m_numPathNodes, 9);
    ThePaths.m_pathNodes[8].bDisabled = true;
    ThePaths.m_pathNodes[3].bBetweenLevels = true;
    // Nine nodes need two bytes for each of the two flags, so four bytes are enough.
    uint8_t block[4];
    uint32_t size;
    ThePaths.Save(block, &size);
    EXPECT_EQ(size, 4u);
    // The disabled bits come first, lowest bit first: node 8 is bit 0 of the second byte, value 1.
    // The bits for between levels follow, where node 3 gives 1 << 3 = 8.
    EXPECT_TRUE(block[0] == 0 && block[1] == 1 && block[2] == 8 && block[3] == 0);
    const uint8_t other[] = { 1, 0, 0, 1 };
    // A block of the wrong size is reported and changes nothing, so node 8 stays off.
    ThePaths.Load(other, 3);
    world.ExpectReports(1);
    EXPECT_TRUE(IsOff(8) && !IsOff(0));
    ThePaths.Load(other, 4);
    EXPECT_TRUE(!IsOff(8) && IsOff(0) && ThePaths.m_pathNodes[8].bBetweenLevels);
}
