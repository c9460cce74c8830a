#include "core/math/Random.h"

#include <gtest/gtest.h>

// The values come from long arithmetic on paper; replays and scripts depend on them.
TEST(Random, FirstFiveValuesOfSeedOne) {
    mysrand(1);
    for(int32_t expected : { 0x5851F42D, 0x40B18CCF, 0x4BB5F646, 0x47033129, 0x30705B04 })
        EXPECT_EQ(myrand(), expected);
}
