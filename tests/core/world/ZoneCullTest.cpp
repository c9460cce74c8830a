#include "core/world/ZoneCull.h"

#include "TestModels.h"
#include "TestWorld.h"
#include "entities/Building.h"

static int AttributesAt(const CVector &position, int *drop = nullptr) {
    return CCullZones::FindAttributesForCoors(position, drop);
}

TEST(CullZones, AttributesOfAllZonesHold) {
    CCullZones::Init();
    const CVector centre(0.0f, 0.0f, 0.0f);
    CCullZones::AddCullZone(centre, -10.9f, 10.9f, -10.0f, 10.0f, -10.0f, 10.0f, CULLZONE_ROOFED, 30);
    CCullZones::AddCullZone(centre, 5.0f, 20.0f, -10.0f, 10.0f, -10.0f, 10.0f, CULLZONE_STAIRS, 150);
    int drop = -1;
    EXPECT_EQ(AttributesAt({ 10.0f, 10.0f, -10.0f }, &drop), CULLZONE_ROOFED | CULLZONE_STAIRS);
    EXPECT_EQ(drop, 150);
    EXPECT_EQ(AttributesAt({ -10.0f, 0.0f, 0.0f }), CULLZONE_ROOFED);
    EXPECT_EQ(AttributesAt({ -10.5f, 0.0f, 0.0f }, &drop), 0); // bounds lose their fraction
    EXPECT_EQ(drop, 0);
}

TEST(CullZones, SubwayShowsOnlyDownThere) {
    CTestWorld world;
    CTestCity city;
    CTestModel tunnel(1000, { 5.0f, 5.0f, 5.0f });
    CEntity *station = city.Place(new CBuilding, 1000, { 0.0f, 0.0f, -20.0f });
    CEntity *house = city.Place(new CBuilding, 1000, { 0.0f, 0.0f, 0.0f });
    station->bIsSubway = true;
    CCullZones::Init();
    CCullZones::AddCullZone({ 0, 0, 0 }, -10.0f, 10.0f, -10.0f, 10.0f, -30.0f, -10.0f, CULLZONE_SUBWAY_VISIBLE, 0);

    TheCamera.m_vecGameCamPos = { 0.0f, 0.0f, 10.0f };
    world.Run(0.16f, CCullZones::Update); // eight frames
    EXPECT_FALSE(station->bIsVisible);
    EXPECT_TRUE(house->bIsVisible);

    TheCamera.m_vecGameCamPos = { 0.0f, 0.0f, -20.0f };
    world.Run(0.16f, CCullZones::Update);
    EXPECT_TRUE(station->bIsVisible);
    station->bIsVisible = false; // somebody else hides it: it is not shown again every time
    world.Run(0.16f, CCullZones::Update);
    EXPECT_FALSE(station->bIsVisible);
}

TEST(CullZones, BeachReachesFromNorthToSouth) {
    const struct {
        float x, y;
        bool isBeach;
    } cases[] = { { 750.0f, 0.0f, true }, { 900.0f, 1000.0f, true }, { 0.0f, 0.0f, false } };
    for(const auto &c : cases) {
        TheCamera.SetPosition({ c.x, c.y, 5.0f });
        CCullZones::UpdateAtBeachForAudio();
        EXPECT_EQ(CCullZones::bAtBeachForAudio, c.isBeach) << c.x;
    }
    EXPECT_TRUE(IsPointWithinArbitraryArea(1, 1, 0, 0, 0, 2, 2, 2, 2, 0)); // either way round
    EXPECT_TRUE(IsPointWithinArbitraryArea(2, 1, 0, 0, 2, 0, 2, 2, 0, 2));
    EXPECT_FALSE(IsPointWithinArbitraryArea(3, 1, 0, 0, 2, 0, 2, 2, 0, 2));
}
