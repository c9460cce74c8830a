#include "skel/PlatformShell.h"

#include <gtest/gtest.h>

// The usual screen is drawn whole on the usual processor.
TEST(RenderScale, GrowsWithTheCores) {
    const struct {
        int width, height;
        unsigned cores;
        int percent;
    } cases[] = {
        { 1280, 720, 4, 100 }, { 1920, 1080, 8, 100 }, { 1920, 1080, 4, 67 },
        { 2560, 1440, 8, 67 }, { 3840, 2160, 8, 50 },  { 3840, 2160, 32, 100 },
    };
    for(const auto &c : cases)
        EXPECT_EQ(psFindScaleForCores(c.width, c.height, c.cores), c.percent) << c.width << " on " << c.cores;
}
