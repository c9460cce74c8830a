#include "TestModels.h"
#include "TestVehicles.h"
#include "TestWorld.h"

#include <cmath>

// ---------------------------------------------------------------- what is broken

TEST(DamageManager, EachPartFeelsBlowsInItsOwnWay) {
    const struct {
        const char *what;
        tComponent part;
        float blow;
        bool counts;
        int door, wheel, panel, light; // that has a damage of 1 then
    } blows[] = {
        { "the body takes everything", COMPONENT_BODY, 1000.0f, true, -1, -1, -1, -1 },
        { "a wheel, just not enough", COMPONENT_WHEEL_REAR_LEFT, 120.0f, false, -1, -1, -1, -1 },
        { "a wheel", COMPONENT_WHEEL_REAR_LEFT, 120.1f, true, -1, CARWHEEL_REAR_LEFT, -1, -1 },
        { "the bonnet", COMPONENT_BONNET, 108.0f, true, DOOR_BONNET, -1, -1, -1 },
        { "the boot", COMPONENT_BOOT, 61.0f, true, DOOR_BOOT, -1, -1, -1 },
        { "a door", COMPONENT_DOOR_REAR_RIGHT, 47.0f, true, DOOR_REAR_RIGHT, -1, -1, -1 },
        { "a wing with its lamp", COMPONENT_WING_REAR_LEFT, 54.0f, true, -1, -1, PANEL_REAR_LEFT, LIGHT_REAR_LEFT },
        { "glass gives a little", COMPONENT_WINDSCREEN, 89.0f, false, -1, -1, -1, -1 },
        { "the windscreen", COMPONENT_WINDSCREEN, 90.0f, true, -1, -1, PANEL_WINDSCREEN, 4 },
        { "a bumper", COMPONENT_BUMPER_REAR, 61.0f, true, -1, -1, PANEL_BUMPER_REAR, -1 },
        { "no part at all", static_cast<tComponent>(-1), 1000.0f, false, -1, -1, -1, -1 },
    };
    for(const auto &blow : blows) {
        CDamageManager damage;
        EXPECT_EQ(damage.ApplyDamage(blow.part, blow.blow, 0.0f), blow.counts) << blow.what;
        for(int i = 0; i < NUM_DOORS; i++)
            EXPECT_EQ(damage.GetDoorStatus(i), i == blow.door) << blow.what;
        for(int i = 0; i < NUM_CAR_WHEELS; i++)
            EXPECT_EQ(damage.GetWheelStatus(i), i == blow.wheel) << blow.what;
        for(int i = 0; i < NUM_PANELS; i++)
            EXPECT_EQ(damage.GetPanelStatus(i), i == blow.panel) << blow.what;
        for(int i = 0; i < 5; i++)
            EXPECT_EQ(damage.GetLightStatus(static_cast<eLights>(i)), i == blow.light) << blow.what;
    }
}

TEST(DamageManager, GetsNoWorseThanWorstAndIsRepaired) {
    CDamageManager damage;
    for(int i = 0; i < 5; i++)
        EXPECT_TRUE(damage.ApplyDamage(COMPONENT_BUMPER_FRONT, 1000.0f, 0.0f));
    EXPECT_EQ(damage.GetPanelStatus(PANEL_BUMPER_FRONT), 3);
    EXPECT_EQ(damage.GetPanelStatus(PANEL_BUMPER_REAR), 0);
    damage.SetEngineStatus(400);
    EXPECT_EQ(damage.GetEngineStatus(), 250);

    damage.FuckCarCompletely();
    EXPECT_EQ(damage.GetWheelStatus(0), WHEEL_STATUS_MISSING);
    EXPECT_EQ(damage.GetWheelStatus(1), WHEEL_STATUS_OK);
    EXPECT_EQ(damage.GetDoorStatus(DOOR_BOOT), DOOR_STATUS_MISSING);
    EXPECT_EQ(damage.GetPanelStatus(PANEL_BUMPER_REAR), 3);
    EXPECT_EQ(damage.GetPanelStatus(PANEL_WINDSCREEN), 0);

    damage.m_bSmashedDoorsClose = 0;
    damage.ResetDamageStatus();
    EXPECT_EQ(damage.m_doorStatus[DOOR_BOOT] | damage.m_engineStatus | damage.m_panelStatus, 0u);
    EXPECT_EQ(damage.m_fWheelDamageEffect, 0.5f); // a burst tyre holds half as well, after a repair too
    EXPECT_EQ(damage.m_bSmashedDoorsClose, 0);
}

// ---------------------------------------------------------------- doors

static CDoor MakeDoor(float max, float min, uint8_t hingeAxis) {
    CDoor door;
    door.m_fAngleMax = max;
    door.m_fAngleMin = min;
    door.m_hingeAxis = hingeAxis;
    return door;
}

TEST(Door, OpensTowardsTheFurtherLimit) {
    CDoor door = MakeDoor(0.0f, -1.2f, 2);
    EXPECT_EQ(door.RetAngleWhenOpen(), -1.2f);
    EXPECT_TRUE(door.IsClosed());
    door.Open(0.5f);
    EXPECT_FLOAT_EQ(door.m_fCurAngle, -0.6f);
    EXPECT_FLOAT_EQ(door.GetAngleOpenRatio(), 0.5f);
    EXPECT_FALSE(door.IsFullyOpen() || door.IsClosed());
    door.m_fCurAngle = -0.71f;
    EXPECT_TRUE(door.IsFullyOpen());
    door.Open(1.0f);
    EXPECT_EQ(door.m_fCurAngle, -1.2f);
    EXPECT_EQ(door.m_doorState, DOOR_HIT_MAX_END);
    door.m_fSwingSpeed = 0.2f;
    door.Open(0.0f);
    EXPECT_EQ(door.m_fSwingSpeed, 0.0f);
}

// A car brakes hard: its loose doors fly open and come back.
TEST(Door, SwingsWithTheCar) {
    CTestWorld world;
    CTestCity city;
    CTestCar *car = new CTestCar(VEHICLE_CREATED_RANDOM);
    CDoor door = MakeDoor(1.2f, 0.0f, 2);
    door.m_swingSign = 1;
    car->m_vecMoveSpeed = { 0.0f, 0.5f, 0.0f };
    world.Run(0.02f, [&] { door.Process(car); });
    door.m_fSwingSpeed = door.m_fCurAngle = 0.0f;

    car->m_vecMoveSpeed = { 0.0f, 0.35f, 0.0f };
    float widest = 0.0f;
    bool hasHitFrame = false;
    world.Run(3.0f, [&] {
        door.Process(car);
        widest = std::max(widest, door.m_fCurAngle);
        hasHitFrame |= door.m_fSwingSpeed < 0.0f;
    });
    EXPECT_GT(widest, 1.0f);
    EXPECT_TRUE(hasHitFrame); // and bounces back
    EXPECT_LT(std::abs(door.m_fSwingSpeed), 0.01f);
    delete car;
}
