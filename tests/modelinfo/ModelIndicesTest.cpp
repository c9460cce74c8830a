#include "modelinfo/ModelIndices.h"

#include <gtest/gtest.h>

TEST(ModelIndices, TakeTheIdOfTheirNameAndNoOther) {
    InitModelIndices();
    MatchModelString("FIRE_HYDRANT", 300); // letter case counts
    EXPECT_EQ(MI_FIRE_HYDRANT, -1);

    MatchModelString("fire_hydrant", 300);
    MatchModelString("lamppost1", 301); // stands twice: only the first takes it
    EXPECT_EQ(MI_FIRE_HYDRANT, 300);
    EXPECT_EQ(MI_SINGLESTREETLIGHTS1, 301);
    EXPECT_EQ(MI_LAMPPOST1, -1);

    InitModelIndices();
    EXPECT_EQ(MI_FIRE_HYDRANT, -1);
}
