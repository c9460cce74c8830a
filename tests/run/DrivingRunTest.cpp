#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <cmath>
#include <sstream>

// Into the car beside the start, off in it, and out again.
TEST(CityPlayer, TakesACar) {
    GameRun run("wait 1200\n"
                "shot start\n"
                "key F\n"
                "wait 5500\n"
                "shot sits\n"
                "hold W\n"
                "wait 1500\n"
                "hold A\n"
                "wait 700\n"
                "release A\n"
                "release W\n"
                "key S 900\n"
                "wait 2200\n"
                "shot drove\n"
                "key F\n"
                "wait 2500\n"
                "key S 2500\n"
                "wait 1700\n"
                "shot left\n"
                "quit\n");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("left", "assertions"), "0") << run.Output();
    const auto find = [&run](const char *shot) {
        float x = 0.0f, y = 0.0f;
        std::istringstream(run.Record(shot, "player")) >> x >> y;
        return std::pair(x, y);
    };
    const auto getWay = [&](const char *from, const char *to) {
        return std::hypot(find(to).first - find(from).first, find(to).second - find(from).second);
    };
    EXPECT_GT(getWay("sits", "drove"), 5.0f); // somebody may step before it
    EXPECT_GT(getWay("drove", "left"), 3.0f); // on his own feet
}
