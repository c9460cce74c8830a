#include "control/steering/AutoPilot.h"
#include "TestWorld.h"
#include "control/paths/TestPaths.h"
#include "control/steering/LaneWay.h"
#include "control/traffic/SetPieces.h"

#include <vector>

// A straight road of 200 m from west to east, and a corner at its end.
class OnOneRoad : public testing::Test {
protected:
    OnOneRoad() {
        m_paths.AddRoad({ 0, 0, 0 }, { 100, 0, 0 });
        m_paths.AddRoad({ 100, 0, 0 }, { 200, 0, 0 });
        m_paths.AddRoad({ 200, 0, 0 }, { 200, 100, 0 });
        m_paths.AddRoad({ 200, 100, 0 }, { 0, 100, 0 });
        m_paths.AddRoad({ 0, 100, 0 }, { 0, 0, 0 });
        m_paths.Build();
    }
    CTestWorld m_world;
    TestPaths m_paths;
};

TEST_F(OnOneRoad, ACarKeepsItsPlaceWhenItChangesSpeed) {
    CAutoPilot pilot;
    pilot.m_nCurNode = 1;
    pilot.m_nNextNode = 2;
    const auto findLink = [](int from, int to) {
        const CPathNode &node = ThePaths.m_pathNodes[from];
        for(int i = node.firstLink; i < node.firstLink + node.numLinks; i++)
            if(ThePaths.GetConnectedIndex(i) == to)
                return static_cast<uint32_t>(ThePaths.m_carPathConnections[i]);
        return 0u;
    };
    pilot.m_nCurLink = findLink(0, 1);
    pilot.m_nNextLink = findLink(1, 2);
    pilot.m_nCurDir = pilot.m_nNextDir = -1;
    const LanePoint from = GetLanePoint(pilot.m_nCurLink, -1, 0), to = GetLanePoint(pilot.m_nNextLink, -1, 0);
    const float length = (to.pos - from.pos).Magnitude();
    ASSERT_NEAR(length, 50.0f, 0.1f);
    EXPECT_NEAR(from.pos.y, -2.5f, 0.1f); // on the right

    pilot.m_fRailSpeed = 10.0f;
    pilot.StartStretch();
    EXPECT_NEAR(pilot.m_nLinkTravelTime, 5000, 10);
    const auto progress = [&] {
        return static_cast<float>(CTimer::m_snTimeInMilliseconds - pilot.m_nLinkEnterTime) /
               static_cast<float>(pilot.m_nLinkTravelTime);
    };
    m_world.Run(2.0f, [&] { pilot.ModifySpeed(10.0f); }); // again and again: it loses no way
    EXPECT_NEAR(progress(), 0.4f, 0.01f);
    for(const float speed : { 3.0f, 0.0f, 25.0f }) {
        pilot.ModifySpeed(speed);
        EXPECT_NEAR(progress(), 0.4f, 0.01f) << speed;
    }
    m_world.Run(1.0f);
    EXPECT_NEAR(progress(), 0.9f, 0.02f); // 25 m more
}

TEST(LaneCurve, TouchesBothLanes) {
    const LanePoint from = { { 0.0f, 0.0f }, { 0.0f, 1.0f } }, to = { { 30.0f, 10.0f }, { 1.0f, 0.0f } };
    const CLaneCurve curve(from, to);
    EXPECT_FLOAT_EQ(curve.GetRadius(), 10.0f);
    EXPECT_NEAR(curve.GetLength(), 20.0f + 10.0f * 1.5708f, 0.01f);
    for(float way = -5.0f; way < curve.GetLength() + 5.0f; way += 2.0f) {
        const LanePoint point = curve.GetPoint(way), next = curve.GetPoint(way + 0.01f);
        EXPECT_NEAR((next.pos - point.pos).Magnitude(), 0.01f, 0.001f) << way;
        EXPECT_GT(DotProduct2D(next.pos - point.pos, point.dir), 0.0099f) << way;
        EXPECT_NEAR(curve.FindNearest(point.pos), way, 0.05f);
    }
}

TEST(SetPieces, AreSavedAndComeBack) {
    CTestWorld world;
    CSetPieces::Init();
    for(int i = 0; i < NUM_SETPIECES + 1; i++) // one too many
        CSetPieces::AddOne(3, { 5.0f, -1.0f }, { 1.0f, 7.0f }, { 2.0f, 3.0f }, { 4.0f, 5.0f }, { 6.0f, 7.0f },
                           { 8.0f, static_cast<float>(i) });
    std::vector<uint8_t> block(5380);
    uint32_t size = 0;
    CSetPieces::Save(block.data(), &size);
    EXPECT_EQ(size, block.size());
    CSetPieces::Init();
    std::fill_n(CSetPieces::aSetPieces, NUM_SETPIECES, CSetPiece{});
    CSetPieces::Load(block.data(), size);
    EXPECT_EQ(CSetPieces::NumSetPieces, NUM_SETPIECES);
    const CSetPiece &last = CSetPieces::aSetPieces[NUM_SETPIECES - 1];
    EXPECT_TRUE(last.m_nType == SETPIECE_CAR_RAMMER && last.m_vecAreaMin == CVector2D(1.0f, -1.0f) &&
                last.m_vecAreaMax == CVector2D(5.0f, 7.0f) && last.m_vecTarget1 == CVector2D(4.0f, 5.0f) &&
                last.m_vecTarget2 == CVector2D(8.0f, NUM_SETPIECES - 1.0f));
    CSetPieces::Init();
}
