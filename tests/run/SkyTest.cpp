#include "GameRun.h"

#include <gtest/gtest.h>

// One street by day, in the rain and at night.
TEST(Sky, ShowsTheHourAndTheWeather) {
    GameRun run("weather 0\ntime 12\nview 30 103 11 80 10\nwait 1500\nshot noon\n"
                "weather 2\nwait 1500\nshot rain\n"
                "weather 0\ntime 23\nwait 1500\nshot night\nview 40 120 22 150 -35\nwait 500\nshot lamps\nquit\n");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("night", "assertions"), "0") << run.Output();
    const auto skyOf = [&](const char *picture) { return run.Look(picture).Mean(0.4f, 0.0f, 1.0f, 0.15f); };
    const GameRun::Pixel noon = skyOf("noon"), rain = skyOf("rain"), night = skyOf("night");
    EXPECT_GT(noon.b, noon.r + 40) << "the sky is blue";
    EXPECT_LT(rain.b, rain.r + 40) << "and grey in the rain";
    EXPECT_LT(night.Sum(), noon.Sum() / 4);

    const auto countBright = [&](const char *name, int brightness) {
        const GameRun::Picture picture = run.Look(name);
        int count = 0;
        for(float y = 0.3f; y < 1.0f; y += 0.005f)
            for(float x = 0.0f; x < 1.0f; x += 0.005f)
                count += picture.At(x, y).Sum() > brightness;
        return count;
    };
    EXPECT_GT(countBright("night", 500), 20) << "no lamp and no window is lit";
    EXPECT_LT(countBright("lamps", 720), 250) << "the stones below the lamps are nothing but white";
}
