#include "TestWorld.h"

// The sum of a run in which chance decides when something happens.
static uint32_t PlayOnce(uint32_t seed) {
    CTestWorld world(seed);
    uint32_t sum = 0;
    world.Run(2.0f, [&] {
        if((myrand() & 7) == 0)
            sum = sum * 31 + CTimer::m_snTimeInMilliseconds;
    });
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 2000u);
    EXPECT_EQ(CTimer::ms_fTimeStep, 1.0f);
    return sum;
}

TEST(TestWorld, SameSeedSameEnd) {
    EXPECT_EQ(PlayOnce(7), PlayOnce(7));
    EXPECT_NE(PlayOnce(7), PlayOnce(8));
}
