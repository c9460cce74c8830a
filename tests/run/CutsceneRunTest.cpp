#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <cmath>
#include <sstream>

// Who walks up to the ferry sees the arrival; a key ends it, and he stands on the quay.
TEST(CityCutscene, PlaysAndIsSkipped) {
    GameRun run("wait 300\n"
                "time 21 0\n"
                "stand 100 119 10 0\n"
                "wait 4000\n"
                "shot film\n"
                "key SPACE\n"
                "wait 2500\n"
                "shot after\n"
                "key W 1000\n"
                "shot walks\n"
                "quit\n");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("walks", "assertions"), "0") << run.Output();
    const GameRun::Picture film = run.Look("film"), after = run.Look("after");
    EXPECT_LT(film.Mean(0.1f, 0.95f, 0.9f, 0.99f).Sum(), 6) << "a film has borders";
    EXPECT_GT(film.Mean(0.1f, 0.3f, 0.9f, 0.7f).Sum(), 30);
    EXPECT_GT(film.NumColours(), 50);
    EXPECT_GT(after.Mean(0.2f, 0.95f, 0.9f, 0.99f).Sum(), 10);

    const auto find = [&run](const char *shot) {
        std::pair<float, float> place;
        std::istringstream(run.Record(shot, "player")) >> place.first >> place.second;
        return place;
    };
    const auto [x, y] = find("after");
    EXPECT_NEAR(x, 81.0f, 0.3f);
    EXPECT_NEAR(y, 121.0f, 0.3f);
    EXPECT_LT(find("walks").second, y - 1.0f) << "he is free";
}
