#include "TestVehicles.h"
#include "TestWorld.h"
#include "renderer/water/SeaScene.h"

#include <cmath>

class Sea : public testing::Test, protected SeaScene {
protected:
    Sea() : SeaScene(320, 180) {}

    CTestWorld world;
};

// The sky behind is light, the sea and its bed are dark.
TEST_F(Sea, ReachesTheHorizonWithoutAGap) {
    const CVector places[] = {
        { 0.0f, 0.0f, 9.0f },       // in a boat
        { 37.0f, -411.0f, 70.0f },  // from a hill
        { 1500.0f, 1900.0f, 25.0f } // at the corner of the map
    };
    for(const CVector &eye : places)
        for(int side = 0; side < 8; side++) {
            const float heading = PI / 4.0f * static_cast<float>(side) + 0.1f;
            const CVector ahead(std::sin(heading), std::cos(heading), 0.0f);
            Take("sea" + std::to_string(&eye - places) + std::to_string(side), eye,
                 eye + ahead * 100.0f - CVector(0.0f, 0.0f, 8.0f), SeaScene::DrawWater);
            for(float distance = 30.0f; distance < 900.0f; distance *= 1.07f)
                for(float aside : { -0.3f, 0.0f, 0.3f }) {
                    CVector point = eye + (ahead + CVector(ahead.y, -ahead.x, 0.0f) * aside) * distance;
                    const bool isOnMap = point.x < 1648.0f && point.y < 2048.0f;
                    point.z = isOnMap ? 5.5f : -0.5f; // it lies lower around the map
                    const RwRGBA colour = studio.At(static_cast<const RwV3d &>(point));
                    if(colour.alpha == 255) {
                        ASSERT_LT(colour.red, 50) << "from " << eye.x << " " << eye.y << " " << eye.z << " to side "
                                                  << side << ", " << distance << " m away";
                    }
                }
            const CVector sky = eye + ahead * 100.0f + CVector(0.0f, 0.0f, 6.0f);
            EXPECT_EQ(studio.At(static_cast<const RwV3d &>(sky)).red, 130);
        }
}

// The mirror before the camera reaches over the quay: what lies deep there stays dry.
TEST(Quay, HasNoWaterInItsCellar) {
    SeaScene scene(320, 180, "6.0 -2447.9 -2047.9 1647.9 -0.1\n");
    CTestWorld world;
    CWaterLevel::m_bRenderSeaBed = false;
    const CVector eye(5.0f, 16.0f, 14.0f);
    scene.Take("quay", eye, { 5.0f, 0.0f, 6.0f }, SeaScene::DrawWater);
    for(float y : { 1.0f, 3.0f, 5.0f })
        EXPECT_EQ(scene.studio.At({ 5.0f, y, 6.0f }).red, 130) << y;
    for(float y : { -3.0f, -6.0f, -15.0f })
        EXPECT_LT(scene.studio.At({ 5.0f, y, 6.0f }).red, 110) << y;
    CWaterLevel::m_bRenderSeaBed = true;
}

TEST_F(Sea, KeepsTheWakesOfTheNearestBoats) {
    CTestModel hull(1000, { 1.0f, 3.0f, 0.5f });
    CBoat *boats[6];
    for(int i = 0; i < 6; i++) {
        const float distance = 100.0f - 10.0f * static_cast<float>(i);
        boats[i] = city.Place(new CTestVehicle<CBoat>(VEHICLE_CREATED_PARKED), 1000, { 0.0f, distance, 6.0f });
        for(int k = 0; k < 40; k++)
            boats[i]->AddWakePoint({ 1.0f * static_cast<float>(k), distance, 6.0f }); // every third is far enough
    }
    EXPECT_EQ(boats[0]->m_wakePointCount, 14);
    EXPECT_EQ(boats[0]->m_wakePoints[0].x, 39.0f);
    boats[4]->m_wakePointCount = 1; // no wake yet
    TheCamera.SetPosition({ 0.0f, 0.0f, 9.0f });
    CBoat::FillBoatList();
    CBoat **list = CBoat::apFrameWakeGeneratingBoats;
    EXPECT_TRUE(list[0] == boats[5] && list[1] == boats[3] && list[2] == boats[2] && list[3] == boats[1]);

    // It fades behind the boat, and what is left behind goes at once.
    boats[0]->SetPosition({ 60.0f, 100.0f, 6.0f });
    world.Run(1.0f, [&] { boats[0]->PruneWakeTrail(); });
    EXPECT_EQ(boats[0]->m_wakePointCount, 10);
    EXPECT_NEAR(boats[0]->m_wakePointTimes[0], CBoat::WAKE_LIFETIME - 50.0f, 0.1f);
    world.Run(2.1f, [&] { boats[0]->PruneWakeTrail(); });
    EXPECT_EQ(boats[0]->m_wakePointCount, 0);
}
