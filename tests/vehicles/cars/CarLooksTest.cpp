#include "core/game/Clock.h"
#include "renderer/effects/Particle.h"
#include "renderer/effects/Skidmarks.h"
#include "renderer/light/BrightLights.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "vehicles/base/ProvingGround.h"

#include <algorithm>

class CarLooks : public ProvingGround {
protected:
    CarLooks() {
        CWeather::Foggyness = CWeather::WetRoads = CWeather::Rain = CWeather::SunGlare = 0.0f;
        CClock::SetGameClock(12, 0);
    }

    // The car in one picture, from a place beside it: x to its right, y before it.
    static void Look(CAutomobile *car, float x, float y) {
        TheCamera.SetPosition(car->GetMatrix() * CVector(x, y, 0.5f));
        EffectCalls.Clear();
        car->PreRender();
    }
    static int CountGlass(int type) { return EffectCalls.Count("CBrightLights::RegisterOne", type); }
    static bool IsLitAt(CAutomobile *car, uint8_t hour, uint8_t minute, float y = 10.0f) {
        CClock::SetGameClock(hour, minute);
        Look(car, 0.0f, y);
        return car->bLightsOn;
    }
};

TEST_F(CarLooks, DriversSwitchLightsOnOneByOne) {
    CAutomobile *car = Drive(FAMILY);
    car->m_randomSeed = 30;
    EXPECT_FALSE(IsLitAt(car, 20, 30));
    EXPECT_TRUE(IsLitAt(car, 20, 31));
    EXPECT_TRUE(IsLitAt(car, 7, 29));
    EXPECT_FALSE(IsLitAt(car, 7, 30));
    CWeather::Foggyness = 0.1f;
    EXPECT_TRUE(IsLitAt(car, 12, 0));
    CWeather::Foggyness = 0.0f;

    // Left with its lights on: they go out when nobody is near. Nobody switches them on again.
    car->m_entityStatus = STATUS_ABANDONED;
    EXPECT_TRUE(IsLitAt(car, 12, 0));
    EXPECT_FALSE(IsLitAt(car, 12, 0, 101.0f));
    EXPECT_FALSE(IsLitAt(car, 23, 0));
}

TEST_F(CarLooks, LampsTellWhatTheDriverDoes) {
    CAutomobile *car = Drive(FAMILY);
    const auto look = [&](float y, float gas, float brake) {
        car->m_fGasPedal = gas;
        car->m_fBrakePedal = brake;
        Look(car, 0.0f, y);
    };
    const int WHITE = BRIGHTLIGHT_HEADLIGHT, RED = BRIGHTLIGHT_TAILLIGHT;
    look(-10.0f, 0.5f, 0.0f);
    EXPECT_EQ(CountGlass(RED) + CountGlass(WHITE), 0);
    look(-10.0f, 0.0f, 1.0f);
    EXPECT_EQ(CountGlass(RED), 2);
    look(-10.0f, -0.5f, 0.0f);
    EXPECT_EQ(CountGlass(WHITE), 2);
    look(10.0f, 0.0f, 1.0f);
    EXPECT_EQ(CountGlass(RED), 0);

    CClock::SetGameClock(23, 0);
    look(10.0f, 0.0f, 0.0f);
    EXPECT_EQ(CountGlass(WHITE), 2);
    EXPECT_EQ(EffectCalls.Count("CShadows::StoreCarLightShadow"), 2);
    car->m_damageManager.SetLightStatus(LIGHT_FRONT_LEFT, 1);
    look(10.0f, 0.0f, 0.0f);
    EXPECT_EQ(CountGlass(WHITE), 1);
    car->m_damageManager.SetLightStatus(LIGHT_FRONT_RIGHT, 1);
    look(10.0f, 0.0f, 0.0f);
    EXPECT_EQ(CountGlass(WHITE), 0);
    EXPECT_EQ(EffectCalls.Count("CShadows::StoreCarLightShadow"), 1); // the red one
}

TEST_F(CarLooks, ShadowReachesOutAwayFromTheSun) {
    CAutomobile *car = Drive(FAMILY);
    const int sun = CTimeCycle::m_CurrentStoredValue;
    CTimeCycle::m_fShadowDisplacementX[sun] = 1.0f;
    Look(car, 0.0f, 10.0f);
    CTimeCycle::m_fShadowDisplacementX[sun] = 0.0f;
    const auto *shadow = EffectCalls.FindLast("CShadows::StoreShadowForVehicle");
    ASSERT_TRUE(shadow);
    EXPECT_GT(shadow->position.x, car->GetPosition().x + 0.3f);
}

TEST_F(CarLooks, AlarmBlinksUntilItsTimeIsOver) {
    CAutomobile *car = Park(FAMILY);
    car->m_alarmState = -1; // armed
    Run(1.0f);
    EXPECT_EQ(car->m_alarmState, -1);
    car->m_alarmState = 1000;
    int numLit = 0;
    for(int i = 0; i < 40; i++) {
        Frame();
        Look(car, 0.0f, 10.0f);
        numLit += CountGlass(BRIGHTLIGHT_HEADLIGHT) > 0;
    }
    EXPECT_GT(numLit, 10);
    EXPECT_LT(numLit, 30);
    Run(0.3f);
    EXPECT_EQ(car->m_alarmState, 0);
}

TEST_F(CarLooks, WheelsLeaveTracesWhereTheyTouchTheGround) {
    CAutomobile *car = Drive(SPORTS);
    SetSpeed(car, 60.0f);
    car->m_damageManager.SetWheelStatus(CARWHEEL_FRONT_LEFT, WHEEL_STATUS_BURST);
    const auto count = [&](const char *call, int type) {
        int total = 0;
        for(int i = 0; i < 6; i++) { // particles come in two of three frames
            Frame();
            std::ranges::fill(car->m_wheelState, WHEEL_STATE_FIXED);
            Look(car, 3.0f, -5.0f);
            total += EffectCalls.Count(call, type);
        }
        return total;
    };
    EXPECT_GE(count("CSkidmarks::RegisterOne", SKIDMARK_NORMAL), 18); // the flat tyre jumps
    EXPECT_GT(count("CParticle::AddParticle", PARTICLE_TYRE_SMOKE), 0);
    EXPECT_GT(count("CParticle::AddParticle", PARTICLE_CONTACT_SPARK), 0);
    car->SetPosition(car->GetPosition() + CVector(0.0f, 0.0f, 5.0f));
    Run(0.2f);
    EXPECT_EQ(count("CSkidmarks::RegisterOne", SKIDMARK_NORMAL), 0);
    EXPECT_EQ(count("CParticle::AddParticle", PARTICLE_TYRE_SMOKE), 0);
    EXPECT_EQ(count("CParticle::AddParticle", PARTICLE_CONTACT_SPARK), 0);
}

TEST_F(CarLooks, PaintMirrorsTheSunToWhoStandsInLine) {
    CAutomobile *car = Park(FAMILY);
    CWeather::SunGlare = 1.0f;
    CTimeCycle::m_VectorToSun[CTimeCycle::m_CurrentStoredValue] = CVector(0.0f, 0.0f, 1.0f);
    const struct {
        float x, y;
        bool isSeen;
    } places[] = { { 0.0f, 40.0f, true }, { 0.0f, -20.0f, true }, { 0.0f, 12.0f, false }, { 20.0f, 40.0f, false } };
    for(const auto &place : places) {
        Look(car, place.x, place.y);
        EXPECT_EQ(EffectCalls.Count("CCoronas::RegisterCorona") > 0, place.isSeen) << place.x << ", " << place.y;
    }
}
