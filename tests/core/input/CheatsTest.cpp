#include "core/input/Pad.h"
#include "renderer/sky/Weather.h"

#include <gtest/gtest.h>

static void Press(const char *buttons) {
    for(; *buttons; buttons++)
        CPad::GetPad(0)->AddToCheatString(*buttons);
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
        CPad::AddToPCCheatString(*letter);
    EXPECT_EQ(CWeather::NewWeatherType, WEATHER_RAINY);
    CPad::ResetCheats();
    EXPECT_EQ(CWeather::ForcedWeatherType, -1);
}
