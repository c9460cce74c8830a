#include "renderer/effects/HeatHaze.h"

#include "TestStudio.h"
#include "core/game/Clock.h"
#include "core/game/Scene.h"

#include <gtest/gtest.h>

// Air trembles over hot ground far away, and what nobody sees costs nothing.
TEST(HeatHaze, IsDrawnWhereFarGroundIsSeenByDay) {
    const int HEIGHT = 128;
    TestStudio studio(128, HEIGHT);
    Scene.camera = studio.GetCamera();
    const struct {
        const char *name;
        uint8_t hour;
        float row; // part of the height
        CVector to;
        bool isSeen;
    } cases[] = { { "haze_horizon", 12, 0.5f, { 0, 100, 2 }, true },
                  { "haze_feet", 12, 0.9f, { 0, 100, 2 }, false },
                  { "haze_sky", 12, 0.5f, { 0, 10, 100 }, false },
                  { "haze_night", 23, 0.5f, { 0, 100, 2 }, false } };
    for(const auto &test : cases) {
        CClock::ms_nGameClockHours = test.hour;
        CHeatHaze::Add(test.row * HEIGHT);
        studio.Take(test.name, { 0, 0, 2 }, test.to, [] {
            rw::mtl::drawStatistics = {};
            CHeatHaze::Render();
        });
        EXPECT_EQ(rw::mtl::drawStatistics.draws != 0, test.isSeen) << test.name;
        CHeatHaze::Shutdown();
    }
    Scene.camera = nullptr;
}
