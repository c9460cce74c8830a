#include "run/GameRun.h"

#include <gtest/gtest.h>

// As many fires and explosions as there can be, in the evening on the market.
static const char *const fires = "time 21 30\n"
                                 "view -60 78 12.5 -15 -12\n"
                                 "wait 700\n"
                                 "shot before\n"
                                 "debug Weapons|All fires and explosions at once\n"
                                 "wait 400\n"
                                 "shot burning\n"
                                 "quit\n";

TEST(WeaponRun, FiresLightTheMarket) {
    GameRun run(fires);
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("burning", "assertions"), "0") << run.Output();
    const GameRun::Pixel before = run.Look("before").Mean(0.1f, 0.4f, 0.9f, 0.8f),
                         burning = run.Look("burning").Mean(0.1f, 0.4f, 0.9f, 0.8f);
    EXPECT_GT(burning.r, before.r + 60);
    EXPECT_GT(burning.r, burning.b + 40); // orange
}
