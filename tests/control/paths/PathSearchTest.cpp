/*
 * Compares DoPathSearch with a plain shortest-path search of its own, on the demo city and on a
 * full map, and then tries its limits and the choices of wandering pedestrians. FindDistances
 * works out the lengths from one start, and CheckRoute asks the game for a route to one target and
 * walks along it to confirm its length. CheckRandomRoutes repeats this for random pairs of one
 * type and finally makes sure that the searches left no distances behind in the nodes.
 */
#include "TestData.h"
#include "TestModels.h"
#include "TestWorld.h"
#include "control/paths/TestPaths.h"
#include "core/level/PathLines.h"
#include "entities/Building.h"

#include <algorithm>
#include <fstream>
#include <functional>
#include <queue>

// Lengths of the shortest ways from a node to all others, by the book. The steps are measured anew; as in the game they
// are whole metres, cut, and at least one.
static std::vector<int> FindDistances(int start) {
    using Waiting = std::pair<int, int>; // distance, node
    // Nodes that cannot be reached keep -1, which CheckRoute takes to mean that there is no route.
    std::vector<int> distances(ThePaths.m_numPathNodes, -1);
    std::priority_queue<Waiting, std::vector<Waiting>, std::greater<Waiting>> queue;
    queue.push({ 0, start });
    while(!queue.empty()) {
        const auto [distance, i] = queue.top();
        queue.pop();
        // A node is queued once for every way that reaches it. The shortest comes out first, so
        // later ones are skipped.
        if(distances[i] >= 0)
            continue;
        distances[i] = distance;
        const CPathNode &node = ThePaths.m_pathNodes[i];
        for(int c = 0; c < node.numLinks; c++) {
            // The low 14 bits of a connection hold the node index; the mask removes the rest.
            const int next = ThePaths.m_connections[node.firstLink + c] & 0x3FFF;
            const float step = (ThePaths.m_pathNodes[next].GetPosition() - node.GetPosition()).Magnitude();
            queue.push({ distance + std::clamp(static_cast<int>(step), 1, 255), next });
        }
    }
    return distances;
}

// The route must exist, and be as long as the search says and as the shortest one.
static void CheckRoute(uint8_t type, int start, int target, int expected) {
    static CPathNode *route[2000];
    // Both results start at values no search returns, so one left unset is noticed.
    int16_t numNodes = -1;
    float length = -1.0f;
    ThePaths.DoPathSearch(type, {}, start, {}, route, &numNodes, 2000, nullptr, &length, 0.0f, target);
    // Steps count at least one, so 0 means that start and target are the same node. That gives an
    // empty route of length 0, while an unreachable target gives 100000.
    if(expected <= 0) {
        ASSERT_EQ(numNodes, 0);
        ASSERT_EQ(length, expected == 0 ? 0.0f : 100000.0f);
        return;
    }
    ASSERT_EQ(length, expected) << start << " to " << target;
    ASSERT_GE(numNodes, 2);
    ASSERT_TRUE(route[0] == &ThePaths.m_pathNodes[start] && route[numNodes - 1] == &ThePaths.m_pathNodes[target]);
    int sum = 0;
    for(int i = 0; i < numNodes - 1; i++) {
        const uint16_t *first = &ThePaths.m_connections[route[i]->firstLink];
        const uint16_t *end = first + route[i]->numLinks;
        // The next node of the route must be among the connections of the current one, otherwise
        // the route jumps.
        ASSERT_NE(
            std::find_if(first, end, [&](uint16_t c) { return &ThePaths.m_pathNodes[c & 0x3FFF] == route[i + 1]; }),
            end);
        const float step = (route[i + 1]->GetPosition() - route[i]->GetPosition()).Magnitude();
        sum += std::clamp(static_cast<int>(step), 1, 255);
    }
    ASSERT_EQ(sum, expected);
}

static void CheckRandomRoutes(int numStarts, int numTargets) {
    for(int i = 0; i < numStarts; i++) {
        const uint8_t type = i & 1;
        const int first = ThePaths.GetFirstNode(type), numNodes = ThePaths.GetNodesEnd(type) - first;
        const int start = first + myrand() % numNodes;
        const std::vector<int> distances = FindDistances(start);
        for(int k = 0; k < numTargets; k++) {
            const int target = first + myrand() % numNodes;
            // An ASSERT that fails in CheckRoute ends just that function, so this wrapper is
            // needed to stop the loop as well.
            ASSERT_NO_FATAL_FAILURE(CheckRoute(type, start, target, distances[target]));
        }
    }
    // A search writes distances into the shared nodes and must clear them all, or the next search
    // would take them for its own.
    for(int i = 0; i < ThePaths.m_numPathNodes; i++)
        ASSERT_EQ(ThePaths.m_pathNodes[i].distance, PATHDISTANCE_NONE);
}

TEST(PathSearch, FindsTheShortestRoutesOfTheDemoCity) {
    CTestWorld world;
    TestPaths paths;
    std::ifstream file(TestData("DATA/MAPS/PATHS.IPL"));
    CPathLines lines;
    for(std::string line; std::getline(file, line);) {
        std::replace(line.begin(), line.end(), ',', ' ');
        // Lines that start with a digit hold path data; headings and empty lines are skipped.
        if(isdigit(line[0]))
            lines.Read(line.c_str(), true);
    }
    paths.Build();
    EXPECT_GT(ThePaths.m_numCarPathNodes, 400);
    for(int i = 0; i < ThePaths.m_numCarPathNodes; i++)
        EXPECT_FALSE(ThePaths.m_pathNodes[i].bDeadEnd) << i;
    CheckRandomRoutes(50, 20);
}

TEST(PathSearch, FindsTheShortestRoutesOfAFullMap) {
    CTestWorld world;
    TestPaths paths;
    paths.AddFullCity();
    paths.AddStreet(PATH_CAR, { 5000, 0, 0 }, { 5000, 50, 0 }, 10);   // an island
    paths.AddJunction(PATH_PED, { 0, 3000, 0 }, { { 10, 3000, 0 } }); // three nodes at one place
    paths.AddJunction(PATH_PED, { 0, 3000, 0 }, { { 10, 3000, 0 }, { 20, 3000, 0 } });
    paths.AddJunction(PATH_PED, { 0, 3000, 0 }, { { 20, 3000, 0 } });
    paths.Build();
    CheckRandomRoutes(50, 20);
    // The three junctions share one spot and form a chain, as the first two meet at x = 10 and the
    // last two at x = 20. Each step of length zero counts as 1, which makes 2.
    CheckRoute(PATH_PED, ThePaths.m_numPathNodes - 3, ThePaths.m_numPathNodes - 1, 2);
}

TEST(PathSearch, TakesTheNearestNodesAndFillsTheArray) {
    CTestWorld world;
    TestPaths none;
    none.AddStreet(PATH_CAR, { 0, 0, 0 }, { 500, 0, 0 }, 10);
    none.Build();
    CPathNode *route[3] = {};
    int16_t numNodes;
    float length;
    const auto search = [&](uint8_t type, const CVector &target, int max, float limit) {
        // With -1 for both nodes, the search picks the ones nearest to the two positions.
        ThePaths.DoPathSearch(type, { 0, 0, 0 }, -1, target, route, &numNodes, max, nullptr, &length, limit, -1);
    };
    search(PATH_PED, { 0, 0, 0 }, 3, 999999.9f); // nobody ever walks here
    EXPECT_TRUE(numNodes == 0 && length == 100000.0f);
    search(PATH_CAR, { 480, 50, 0 }, 3, 999999.9f);
    // The route is cut to the three nodes that fit, but the length is still that of the whole way.
    // With room for none, the length alone comes back.
    EXPECT_TRUE(numNodes == 3 && route[0] == ThePaths.m_pathNodes && length > 400.0f);
    search(PATH_CAR, { 480, 50, 0 }, 0, 999999.9f);
    EXPECT_TRUE(numNodes == 0 && length > 400.0f);
    search(PATH_CAR, { 480, 50, 0 }, 3, 10.0f); // too far from the road
    EXPECT_EQ(length, 100000.0f);

    // One metre before the second node the first lies behind, so it is removed and the others move
    // up. From 99 m back, the first node is still ahead and stays.
    ThePaths.RemoveBadStartNode(route[1]->GetPosition() + CVector(-1, 0, 0), route, &(numNodes = 3));
    EXPECT_TRUE(numNodes == 2 && route[0] == &ThePaths.m_pathNodes[1]);
    ThePaths.RemoveBadStartNode(route[0]->GetPosition() - CVector(99, 0, 0), route, &numNodes);
    EXPECT_EQ(numNodes, 2);
}

TEST(PathSearch, WalkersKeepTheirDirection) {
    CTestWorld world;
    CTestCity city;
    TestPaths paths;
    const CVector middle(0, 0, 0);
    const CVector ways[] = { { 0, 50, 0 }, { 15, 50, 0 }, { 50, 0, 0 }, { -40, -40, 0 } };
    // The arms meet halfway along each way, so node 0 is the middle and nodes 1 to 4 follow the
    // order of ways.
    paths.AddJunction(PATH_PED, middle, { ways[0] / 2, ways[1] / 2, ways[2] / 2, ways[3] / 2 });
    for(const CVector &way : ways)
        paths.AddJunction(PATH_PED, way, { way / 2 });
    paths.Build();
    CPathNode *last = &ThePaths.m_pathNodes[0], *next;
    uint8_t direction;
    const auto walk = [&](int wanted) {
        ThePaths.FindNextNodeWandering(PATH_PED, last->GetPosition(), &last, &next, wanted, &direction);
        return static_cast<int>(next - ThePaths.m_pathNodes);
    };
    EXPECT_TRUE(walk(0) == 1 && direction == 0);
    // Directions go clockwise from north in steps of 45 degrees. Node 2 lies at about 17 degrees,
    // nearest to the wanted 45, but is rounded to direction 0.
    EXPECT_TRUE(walk(1) == 2 && direction == 0); // north-north-east
    EXPECT_TRUE(walk(2) == 3 && direction == 2);
    EXPECT_TRUE(walk(5) == 4 && direction == 5);
    ThePaths.m_pathNodes[1].bDisabled = true;
    EXPECT_EQ(walk(0), 2);

    CTestModel wall(300, { 5.0f, 0.5f, 5.0f });
    // The wall reaches from x = -1 to 9 at y = 25, across the ways to nodes 1 and 2, which pass
    // there at x = 0 and 7.5. East is then the closest to north.
    CTestCity::Place(new CBuilding, 300, { 4, 25, 0 });
    EXPECT_EQ(walk(0), 3);
    last = &ThePaths.m_pathNodes[1];
    // The one way out of node 1 is blocked, so the walker is sent to the node where it already
    // stands.
    EXPECT_TRUE(walk(0) == 1 && direction == 0); // shut in

    last = nullptr;
    // There are no car nodes here, so without a last node to start from, next is set to null.
    ThePaths.FindNextNodeWandering(PATH_CAR, middle, &last, &next, 0, &direction);
    EXPECT_EQ(next, nullptr);
}
