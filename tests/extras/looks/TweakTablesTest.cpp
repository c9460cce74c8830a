#include "extras/looks/TweakTables.h"
#include "core/game/Clock.h"
#include "renderer/sky/Weather.h"

#include <gtest/gtest.h>

#include <string>

using namespace CustomPipes;

static void SetTime(int hour, int minute, int second) {
    CClock::ms_nGameClockHours = uint8_t(hour);
    CClock::ms_nGameClockMinutes = uint8_t(minute);
    CClock::ms_nGameClockSeconds = uint16_t(second);
}

TEST(TweakTables, RowsAreHoursAndCellsWeathers) {
    InterpolatedFloat value(9.0f);
    std::string text = "# not a row\n1\t2\t\t3\t4\t5\t6\t7\t8 is too much\n"
                       "\n" // leaves one o'clock alone
                       "10\t20 \t what?\t12345678901234567890123456789\n";
    for(int hour = 3; hour < 24; hour++)
        text += "0\n";
    text += "# the next block\n";
    const char *end = ReadTweakValueTable(text.c_str(), value);
    EXPECT_STREQ(end, "# the next block\n");
    EXPECT_EQ(value.table[0][0], 1.0f);
    EXPECT_EQ(value.table[0][6], 7.0f);
    EXPECT_EQ(value.table[1][0], 9.0f);
    EXPECT_EQ(value.table[2][1], 20.0f);
    EXPECT_EQ(value.table[2][2], 9.0f) << "no number";
    EXPECT_FLOAT_EQ(value.table[2][3], 12345678901234567890123.0f) << "cut";
    EXPECT_EQ(value.table[2][4], 9.0f);
    EXPECT_EQ(value.table[23][0], 0.0f);
}

TEST(TweakTables, TheFourthNumberOfALightIsAPercentage) {
    InterpolatedLight light({ 0, 0, 0, 0 });
    InterpolatedColor colour({ 0, 0, 0, 0 });
    light.Read("255, 128, 0, 50", 3, 2);
    colour.Read("255, 128, 0, 50", 3, 2);
    colour.Read("255, 128", 3, 2); // changes nothing
    EXPECT_NEAR(light.table[3][2].g, 0.502f, 0.001f);
    EXPECT_EQ(light.table[3][2].a, 0.5f);
    EXPECT_NEAR(colour.table[3][2].a, 0.196f, 0.001f);
}

TEST(TweakTables, ValuesGlideBetweenHoursAndWeathers) {
    InterpolatedFloat value(0.0f);
    value.table[23][WEATHER_SUNNY] = 1.0f;
    value.table[0][WEATHER_SUNNY] = 3.0f;
    value.table[23][WEATHER_RAINY] = value.table[0][WEATHER_RAINY] = 10.0f;
    CWeather::OldWeatherType = WEATHER_SUNNY;
    CWeather::NewWeatherType = WEATHER_RAINY;
    CWeather::InterpolationValue = 0.0f;
    SetTime(23, 30, 0);
    EXPECT_FLOAT_EQ(value.Get(), 2.0f);
    CWeather::InterpolationValue = 0.5f;
    EXPECT_FLOAT_EQ(value.Get(), 2.0f) << "the same second";
    SetTime(23, 29, 59);
    EXPECT_NEAR(value.Get(), 6.0f, 0.01f);
    CWeather::NewWeatherType = WEATHER_SUNNY;
    CWeather::InterpolationValue = 0.0f;
}
