/*
 * Stores path records through TestPaths, lets Build turn them into a network, and then reads the
 * nodes, connections and car links of the global ThePaths. Internal records become nodes, while
 * external ones are the points where separate groups meet. Car nodes are numbered before
 * pedestrian nodes, in the order their groups were added, and the tests rely on that when they
 * name nodes by index. The last test overfills the limits and checks that what remains still hangs
 * together.
 */
#include "TestModels.h"
#include "TestWorld.h"
#include "control/paths/TestPaths.h"
#include "entities/Building.h"

#include <algorithm>
#include <set>

// Every connection has its way back, and both share one link.
static void ExpectSoundNetwork() {
    // A multiset, because two nodes may be connected more than once; the counts must then agree in
    // both directions.
    std::multiset<std::pair<int, int>> ways;
    int numConnections = 0;
    for(int i = 0; i < ThePaths.m_numPathNodes; i++) {
        const CPathNode &node = ThePaths.m_pathNodes[i];
        // The connections of a node follow directly on those of the node before it, so a running
        // total gives the expected start.
        ASSERT_EQ(node.firstLink, numConnections);
        numConnections += node.numLinks;
        for(int c = node.firstLink; c < numConnections; c++)
            ways.insert({ i, ThePaths.GetConnectedIndex(c) });
    }
    ASSERT_EQ(numConnections, ThePaths.m_numConnections);
    for(const auto &[from, to] : ways)
        ASSERT_EQ(ways.count({ from, to }), ways.count({ to, from })) << from << " to " << to;
}

// The connection counts from 0 within the node and must stay below its numLinks. Both directions
// of a road lead to the same link object, so changing it affects both.
static const CCarPathLink &LinkOf(const CPathNode &node, int connection) {
    return ThePaths.m_carPathLinks[ThePaths.m_carPathConnections[node.firstLink + connection]];
}

TEST(PathBuild, FourRoadsMakeASquare) {
    CTestWorld world;
    TestPaths paths;
    const CVector corners[] = { { -100, -100, 10 }, { 100, -100, 10 }, { 100, 100, 10 }, { -100, 100, 10 } };
    for(int i = 0; i < 4; i++) {
        const CVector &from = corners[i], &to = corners[(i + 1) % 4];
        // A side is 200 m long, so its two nodes lie 50 m either way from its middle, 100 m apart.
        // The external points sit on the corners, where the next side begins.
        const CVector middle = (from + to) * 0.5f, quarter = (to - from) * 0.25f;
        paths.AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, 1, middle - quarter },
                                   { PATHRECORD_INTERNAL, -1, middle + quarter },
                                   { PATHRECORD_EXTERNAL, 0, from },
                                   { PATHRECORD_EXTERNAL, 1, to } });
    }
    paths.Build();
    ExpectSoundNetwork();
    EXPECT_EQ(ThePaths.m_numCarPathNodes, 8);
    EXPECT_EQ(ThePaths.m_numConnections, 16);
    EXPECT_EQ(ThePaths.m_numCarPathLinks, 8);
    EXPECT_EQ(ThePaths.m_numGroups[PATH_CAR], 1);
    // Inside a side the step is 100. Around a corner, as from (50, -100) to (100, -50), it is
    // 70.7, which is cut to 70. Each of the 8 steps is stored once for each direction.
    EXPECT_EQ(std::count(ThePaths.m_distances, ThePaths.m_distances + 16, 100), 8);
    EXPECT_EQ(std::count(ThePaths.m_distances, ThePaths.m_distances + 16, 70), 8);
    for(int i = 0; i < 8; i++) {
        const CCarPathLink &link = ThePaths.m_carPathLinks[i];
        EXPECT_TRUE(link.numLeftLanes == 1 && link.numRightLanes == 1 && !ThePaths.m_pathNodes[i].bDeadEnd);
        // Towards the lower of its nodes, which is the one that it knows.
        const CPathNode &node = ThePaths.m_pathNodes[link.pathNodeIndex];
        EXPECT_GT((node.x - link.x) * link.dirX + (node.y - link.y) * link.dirY, 0);
    }
    // Build leaves no record table behind, so records have to be stored before it.
    EXPECT_EQ(InfoForTileCars, nullptr);
}

TEST(PathBuild, EndsMeetWithinAMetre) {
    CTestWorld world;
    // A road alone gives one link, so two roads give 2, and 3 once their ends have joined. An
    // offset of exactly one metre no longer joins, while the 50 m between their heights makes no
    // difference.
    const struct {
        float x, y;
        int numLinks;
    } cases[] = { { 0.9f, 0.3f, 3 }, { 1.0f, 0.0f, 2 }, { 0.0f, -1.0f, 2 } };
    for(const auto &c : cases) {
        TestPaths paths;
        paths.AddRoad({ 0, 0, 0 }, { 100, 0, 0 });
        paths.AddRoad({ 100 + c.x, c.y, 50 }, { 200, 0, 50 });
        paths.Build();
        EXPECT_EQ(ThePaths.m_numCarPathLinks, c.numLinks) << c.x << " " << c.y;
    }
}

// A ring of one-way roads: what arrives at a node leaves it on the other side.
TEST(PathBuild, LanesSpreadAlongTheRoad) {
    CTestWorld world;
    TestPaths paths;
    paths.AddGroup(PATH_CAR, { { PATHRECORD_INTERNAL, 1, { 20, 0, 0 } },
                               { PATHRECORD_INTERNAL, 2, { 40, 0, 0 } },
                               { PATHRECORD_INTERNAL, 3, { 60, 0, 0 } },
                               { PATHRECORD_INTERNAL, -1, { 80, 0, 0 } },
                               { PATHRECORD_EXTERNAL, 0, { 0, 0, 0 }, 2, 0 },
                               { PATHRECORD_EXTERNAL, 3, { 100, 0, 0 }, 2, 2 } });
    paths.AddRoad({ 100, 0, 0 }, { 100, 100, 0 }, 2, 0);
    // This road is given 2 and 2, yet the ring must come out one way. A link with lanes both ways
    // beside a one-way link would bring one of the sums below to 4.
    paths.AddRoad({ 100, 100, 0 }, { 0, 0, 0 }, 2, 2);
    paths.Build();
    for(int i = 0; i < ThePaths.m_numCarPathNodes; i++) {
        const CPathNode &node = ThePaths.m_pathNodes[i];
        ASSERT_EQ(node.numLinks, 2);
        int arriving = 0, leaving = 0;
        for(int c = 0; c < 2; c++) {
            const CCarPathLink &link = LinkOf(node, c);
            // A link points towards the node in pathNodeIndex, so its left lanes arrive there and
            // its right lanes leave. Seen from the node at the other end, the two swap.
            arriving += link.pathNodeIndex == i ? link.numLeftLanes : link.numRightLanes;
            leaving += link.pathNodeIndex == i ? link.numRightLanes : link.numLeftLanes;
        }
        EXPECT_TRUE(arriving == 2 && leaving == 2) << i;
    }

    TestPaths lonely;
    lonely.AddRoad({ 0, 0, 0 }, { 100, 0, 0 });
    lonely.Build();
    EXPECT_EQ(ThePaths.m_carPathLinks[0].numLeftLanes, 0); // nobody told
}

TEST(PathBuild, DeadEndsAndLoneNodes) {
    CTestWorld world;
    TestPaths paths;
    // A ring of three roads with a tail, and another piece far away.
    const CVector a(0, 0, 0), b(100, 0, 0), c(0, 100, 0), tail(200, 0, 0);
    // The roads give nodes 0 to 7 in pairs, the junction at b is node 8 and the lone one is node
    // 9. The tail is therefore 6 and 7, and the junction itself does not count as a dead end.
    paths.AddRoad(a, c);
    paths.AddRoad(c, b + CVector(-10, 10, 0));
    paths.AddRoad(a, b + CVector(-10, 0, 0));
    paths.AddRoad(b + CVector(10, 0, 0), tail);
    paths.AddJunction(PATH_CAR, b, { b + CVector(-10, 0, 0), b + CVector(10, 0, 0), b + CVector(-10, 10, 0) });
    paths.AddJunction(PATH_CAR, { 500, 500, 0 }, {});
    for(int i = 0; i < 4; i++) // the second one joins nothing
        paths.AddJunction(PATH_PED, { 100.0f * i, 0, 0 }, { { i == 1 ? 900.0f : 50, 0, 0 } });
    paths.Build();
    ExpectSoundNetwork();
    for(int i = 0; i < ThePaths.m_numCarPathNodes; i++)
        EXPECT_EQ(ThePaths.m_pathNodes[i].bDeadEnd, i == 6 || i == 7 || i == 9) << i;
    EXPECT_EQ(ThePaths.m_numGroups[PATH_CAR], 2);
    EXPECT_EQ(ThePaths.m_pathNodes[9].group, 2);
    // External points join in pairs: the first and third junctions meet at x = 50, which uses that
    // point up, so the fourth finds no partner. Pedestrian nodes without a connection are dropped,
    // whereas the lone car node 9 is kept.
    ASSERT_EQ(ThePaths.m_numPedPathNodes, 2); // the fourth waits for a fifth
    // Node coordinates are stored in eighths of a metre.
    EXPECT_EQ(ThePaths.m_pathNodes[11].x, 200 * 8);
    EXPECT_EQ(ThePaths.GetConnectedIndex(ThePaths.m_pathNodes[10].firstLink), 11);
}

TEST(PathBuild, PlacedModelsBringTheirRoads) {
    CTestWorld world;
    CTestCity city;
    CTestModel model(300, { 10.0f, 10.0f, 1.0f });
    TestPaths paths;
    for(int i = 0; i < NUM_PATHRECORDS; i++) {
        const ePathRecordType type = i == 0 ? PATHRECORD_INTERNAL : i <= 2 ? PATHRECORD_EXTERNAL : PATHRECORD_UNUSED;
        // Record positions are in sixteenths of a metre, so the points lie 0, 10 and 20 m along
        // the y axis of the model.
        ThePaths.StoreNodeInfoCar(300, i, type, i ? 0 : -1, 0, i * 160, 0, 0, 1, 1, false, false, 0, false, false, 15);
    }
    CTreadable *street = CTestCity::Place(new CTreadable, 300, { 50, 0, 5 }, 1.5707964f);
    ThePaths.RegisterMapObject(street);
    CVector place;
    ThePaths.CalcNodeCoors(10.0f, 0.0f, 0.0f, 0, &place);
    EXPECT_NEAR((place - CVector(50, 10, 5)).Magnitude(), 0.0f, 1e-3f);
    // A quarter turn takes the model's y axis to -x, so its point at 20 m lands on (50 - 20, 0,
    // 5), exactly where this arm ends.
    paths.AddJunction(PATH_CAR, { 10, 0, 5 }, { { 30, 0, 5 } });
    paths.Build();
    ASSERT_EQ(ThePaths.m_numCarPathNodes, 2);
    EXPECT_TRUE(ThePaths.m_pathNodes[0].x == 400 && ThePaths.m_pathNodes[0].z == 40);
    EXPECT_EQ(ThePaths.m_pathNodes[1].numLinks, 1);
}

TEST(PathBuild, WhatDoesNotFitIsLeftOut) {
    CTestWorld world;
    {
        TestPaths paths;
        const CVector middle(0, 0, 0);
        // Two junctions of 11 arms share one spot, and every arm gets a partner, so the excess
        // comes from real connections and not from loose ends.
        for(int i = 0; i < 2; i++) { // 22 arms
            std::vector<CVector> arms;
            for(int k = 0; k < 11; k++)
                arms.push_back({ k * 10.0f + 10.0f, i * 100.0f, 0 });
            paths.AddJunction(PATH_PED, middle, arms);
            for(const CVector &arm : arms)
                paths.AddJunction(PATH_PED, arm + CVector(0, 10, 0), { arm, middle + CVector(0, 500, 0) });
        }
        // A group of which every point is joined to an external point that joins nothing, and one with a bad number.
        paths.AddGroup(PATH_PED, { { PATHRECORD_EXTERNAL, 5, middle }, { PATHRECORD_INTERNAL, 77, middle } });
        paths.AddGroup(PATH_PED, { { PATHRECORD_INTERNAL, -1, middle }, { PATHRECORD_EXTERNAL, -1, middle } });
        paths.Build();
        // Whatever is left out must be missing from both of its ends, or the counts of ways there
        // and back would differ.
        ExpectSoundNetwork();
        world.ExpectReports(1);
    }
    TestPaths paths;
    std::vector<TestPaths::Record> street;
    for(int group = 0; group < NUM_DETACHED_CAR_GROUPS; group++) {
        street.clear();
        for(int i = 0; i < 10; i++)
            street.push_back({ PATHRECORD_INTERNAL, i < 9 ? i + 1 : -1, { i * 10.0f, group * 3.0f, 0 } });
        // The groups form one long chain: group 0 ends at y = 1.5, and group 1 starts at 3 - 1.5 =
        // 1.5. Each group has 9 steps of its own and one to the next, which fills the links to
        // their limit.
        street.push_back({ PATHRECORD_EXTERNAL, 0, { -10.0f, group * 3.0f - 1.5f, 0 } });
        street.push_back({ PATHRECORD_EXTERNAL, 9, { -10.0f, group * 3.0f + 1.5f, 0 } });
        paths.AddGroup(PATH_CAR, street);
    }
    paths.Build();
    ExpectSoundNetwork();
    EXPECT_LE(ThePaths.m_numPathNodes, NUM_PATHNODES);
    EXPECT_EQ(ThePaths.m_numCarPathLinks, NUM_CARPATHLINKS);
    world.ExpectReports(1);
}
