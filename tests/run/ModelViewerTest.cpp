#include "run/GameRun.h"

#include <gtest/gtest.h>

// The player walks on the spot; then comes the last vehicle.
TEST(ModelViewer, ShowsPeopleAndVehicles) {
    GameRun run("wait 100\nshot walk1\nwait 400\nshot walk2\nkey LEFT\nwait 300\nshot vehicle\nquit\n");
    run.SetArgument("-animviewer");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("vehicle", "assertions"), "0") << run.Output();
    const GameRun::Picture walk1 = run.Look("walk1"), walk2 = run.Look("walk2"), vehicle = run.Look("vehicle");
    const auto middle = [](const GameRun::Picture &picture) { return picture.Mean(0.49f, 0.3f, 0.51f, 0.45f).Sum(); };
    const auto sky = [](const GameRun::Picture &picture) { return picture.Mean(0.1f, 0.2f, 0.3f, 0.3f).Sum(); };
    EXPECT_GT(sky(walk1), middle(walk1) + 100); // a dark jacket before a light sky
    EXPECT_NE(walk1.pixels, walk2.pixels);
    EXPECT_GT(vehicle.NumColours(), 20);
}
