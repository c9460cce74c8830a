#include "core/input/Cheats.h"

#include "core/input/Pad.h"
#include "renderer/sky/Weather.h"

#include <gtest/gtest.h>

static void Press(const char *buttons) {
    for(; *buttons; buttons++)
        CCheats::AddButton(*buttons);
}

TEST(Cheats, OnlyTheRightOrderCounts) {
    CPad::GetPad(0)->Clear(true);
    CWeather::ForceWeatherNow(WEATHER_SUNNY);
    Press("4221144");
    Press("X"); // a slip
    Press("C");
    EXPECT_EQ(CWeather::NewWeatherType, WEATHER_SUNNY);
    Press("4221144C");
    EXPECT_EQ(CWeather::NewWeatherType, WEATHER_CLOUDY);
    for(const char *letter = "WASUMBRELLA"; *letter; letter++)
        CCheats::AddKey(*letter);
    EXPECT_EQ(CWeather::NewWeatherType, WEATHER_RAINY);
    CCheats::Reset();
    EXPECT_EQ(CWeather::ForcedWeatherType, -1);
}
