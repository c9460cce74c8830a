#include "control/script/ScriptWorld.h"
#include "renderer/light/PointLights.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"

TEST(ScriptWeather, IsForcedAndLetGo) {
    CScriptWorld world("FORCE_WEATHER_NOW 3\nSET_EXTRA_COLOURS 5 0\nDRAW_LIGHT 1.0 2.0 3.0 255 0 51\n"
                       "WAIT 100\nRELEASE_WEATHER\nCLEAR_EXTRA_COLOURS 0\nend: WAIT 1000\nGOTO end\n");
    CPointLights::InitPerFrame();
    world.Run(0.06f);
    EXPECT_EQ(CWeather::NewWeatherType, WEATHER_FOGGY);
    EXPECT_EQ(CWeather::ForcedWeatherType, WEATHER_FOGGY);
    EXPECT_TRUE(CTimeCycle::m_bExtraColourOn);
    EXPECT_EQ(CTimeCycle::m_ExtraColour, 4); // scripts count from 1
    EXPECT_EQ(CTimeCycle::m_ExtraColourInter, 1.0f);
    ASSERT_EQ(CPointLights::NumLights, 1);
    EXPECT_EQ(CPointLights::aLights[0].coors, CVector(1.0f, 2.0f, 3.0f));
    EXPECT_FLOAT_EQ(CPointLights::aLights[0].blue, 0.2f);
    world.Run(0.1f);
    EXPECT_EQ(CWeather::ForcedWeatherType, WEATHER_NOT_FORCED);
    EXPECT_FALSE(CTimeCycle::m_bExtraColourOn);
    EXPECT_EQ(CTimeCycle::m_ExtraColourInter, 0.0f);
}
