#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <cmath>
#include <sstream>

// Who runs into the sea in his best clothes wakes up before a hospital in his own, half a day later, and walks on.
TEST(Afterlife, FollowsTheHarbour) {
    GameRun run("wait 300\n"
                "stand -90 20 12.5 0\n"
                "key W 900\n"
                "wait 2500\n"
                "time 9 0\n"
                "stand -88 -392 60 180\n"
                "hold LSHIFT\n"
                "key W 6000\n"
                "release LSHIFT\n"
                "shot water\n"
                "wait 6000\n"
                "shot covered\n"
                "wait 4500\n"
                "shot back\n"
                "key W 1500\n"
                "shot walks\n"
                "quit\n");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("walks", "assertions"), "0") << run.Output();
    float x = 0.0f, y = 0.0f, x2 = 0.0f, y2 = 0.0f;
    std::istringstream(run.Record("back", "player")) >> x >> y;
    std::istringstream(run.Record("walks", "player")) >> x2 >> y2;
    EXPECT_LT(std::hypot(x - 237.0f, y + 69.0f), 3.0f) << x << " " << y;
    EXPECT_GT(std::hypot(x2 - x, y2 - y), 3.0f);
    EXPECT_EQ(run.Record("back", "clock").substr(0, 2), "21");
    EXPECT_GT(run.Look("back").NumColours(), 50) << "the picture is back";
}
