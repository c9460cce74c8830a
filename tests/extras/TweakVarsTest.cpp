#include "extras/debugmenu/TweakVars.h"

#include "core/game/Clock.h"
#include "extras/debugmenu/DebugMenuPopulate.h"
#include "renderer/sky/Weather.h"

#include <gtest/gtest.h>

static float early = 1.0f;
static CTweakFloat tweakEarly("Tests", "early", &early, 0.0f, 2.0f, 0.5f);

TEST(TweakVars, ComeWithTheMenuOrAtOnce) {
    EXPECT_EQ(toplevel.findEntry("Tests") != nullptr, toplevel.findEntry("Time & Weather") != nullptr);
    DebugMenuPopulate();
    EXPECT_TRUE(DebugMenuPress("Tests|early"));
    EXPECT_EQ(early, 1.5f);

    static int32_t late = 2;
    static const char *texts[] = { "two", "three" };
    static CTweakSwitch tweakLate(nullptr, "late", &late, 2, 3, texts, [] { late += 10; });
    EXPECT_TRUE(DebugMenuPress("Debug|late"));
    EXPECT_EQ(late, 13);
}

TEST(TweakVars, TheClockMovesTheWeather) {
    DebugMenuPopulate();
    CClock::ms_nGameClockMinutes = 29;
    EXPECT_TRUE(DebugMenuPress("Time & Weather|Current Minute"));
    EXPECT_EQ(CWeather::InterpolationValue, 0.5f);
}
