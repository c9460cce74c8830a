#include "control/paths/PedPath.h"

#include "TestModels.h"
#include "TestWorld.h"
#include "objects/Object.h"

struct Route {
    CVector points[100];
    int16_t numPoints = -1;
    bool isFound;

    Route(const CVector &start, const CVector &target, int8_t type = CPedPath::PATH_ROUND_OBSTACLES, int16_t max = 100)
        : isFound(CPedPath::CalcPedRoute(type, start, target, points, &numPoints, max)) {}

    float Length(const CVector &start) const {
        float length = 0.0f;
        for(int i = 0; i < numPoints; i++)
            length += (points[i] - (i ? points[i - 1] : start)).Magnitude2D();
        return length;
    }
};

TEST(PedPath, LeadsRoundThings) {
    CTestWorld world;
    CTestCity city;
    CTestModel box(300, { 3.0f, 0.5f, 1.0f });
    const CVector start(100, 100, 1), target(100, 110, 3);
    const Route free(start, target);
    ASSERT_TRUE(free.isFound);
    EXPECT_NEAR(free.Length(start), 10.0f, 1.0f);
    EXPECT_LT((free.points[free.numPoints - 1] - target).Magnitude2D(), 0.6f);
    EXPECT_FLOAT_EQ(free.points[0].z, 2.0f);

    CEntity *thing = CTestCity::Place(new CObject, 300, { 100, 105, 1 });
    const Route round(start, target);
    ASSERT_TRUE(round.isFound);
    EXPECT_GT(round.Length(start), 11.5f);
    EXPECT_LT(round.Length(start), 15.0f);
    for(int i = 0; i < round.numPoints; i++) {
        const CVector away = round.points[i] - thing->GetPosition();
        EXPECT_TRUE(std::fabs(away.x) > 3.3f || std::fabs(away.y) > 0.8f) << i;
    }
    EXPECT_FLOAT_EQ(Route(start, target, CPedPath::PATH_STRAIGHT_ON).Length(start), free.Length(start));
    EXPECT_EQ(Route(start, target, 0, 5).numPoints, 5);

    // Turned along the way it leaves more room; not solid it does not count.
    thing->SetHeading(1.5707964f);
    EXPECT_LT(Route(start, target).Length(start), round.Length(start));
    thing->SetHeading(0.0f);
    thing->bRespondsToCollision = false;
    EXPECT_FLOAT_EQ(Route(start, target).Length(start), free.Length(start));
}

TEST(PedPath, SaysWhenThereIsNoWay) {
    CTestWorld world;
    CTestCity city;
    CTestModel wall(300, { 20.0f, 0.5f, 1.0f });
    CTestCity::Place(new CObject, 300, { 100, 105, 1 });
    const CVector start(100, 100, 1);
    EXPECT_FALSE(Route(start, { 100, 110, 1 }).isFound);
    EXPECT_FALSE(Route(start, { 100, 105, 1 }).isFound); // inside of it
    EXPECT_FALSE(Route(start, start).isFound);
    EXPECT_FALSE(Route(start, { 124, 100, 1 }).isFound);
    EXPECT_TRUE(Route(start, { 123, 100, 1 }).isFound);
    EXPECT_TRUE(Route({ 100, 105.7f, 1 }, { 100, 110, 1 }).isFound); // leaning on it
}
