#include "renderer/moving/MovingThings.h"

#include "TestWorld.h"

TEST(PlaneBanner, FollowsItsPlaneRoundAndGoesWithIt) {
    CTestWorld world;
    CPlaneBanners::Init();
    const CVector middle(100.0f, 0.0f, 60.0f);
    const float RADIUS = 80.0f;
    CVector front, back, plane;
    float angle = 0.0f;
    world.Run(20.0f, [&] {
        angle += 0.005f; // 20 m a second
        plane = middle + CVector(RADIUS * std::cos(angle), RADIUS * std::sin(angle), 0.0f);
        CPlaneBanners::RegisterPoint(plane, 2);
        CPlaneBanners::Update();
    });
    ASSERT_TRUE(CPlaneBanners::FindEnds(2, front, back));
    EXPECT_NEAR((front - plane).Magnitude(), 9.0f, 0.1f);
    EXPECT_NEAR((back - front).Magnitude(), 24.0f, 1.0f);
    EXPECT_NEAR((back - middle).Magnitude(), RADIUS, 8.0f); // on the way that the plane came
    EXPECT_LT(back.y * std::cos(angle) - (back.x - middle.x) * std::sin(angle), 0.0f);
    EXPECT_FALSE(CPlaneBanners::FindEnds(1, front, back));
    world.Run(0.6f, CPlaneBanners::Update);
    EXPECT_FALSE(CPlaneBanners::FindEnds(2, front, back));
}
