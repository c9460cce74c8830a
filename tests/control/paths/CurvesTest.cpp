/*
 * Checks that turns and lane changes lengthen a curve, and follows six curves in 101 samples to
 * see that they run flat and unbroken from start to end.
 */
#include "control/paths/Curves.h"

#include "core/math/Vector2D.h"

#include <gtest/gtest.h>

static const CVector east(1, 0, 0), north(0, 1, 0);

TEST(Curves, TurnsAndLaneChangesAreLonger) {
    EXPECT_FLOAT_EQ(CCurves::CalcSpeedScaleFactor({ 0, 0, 0 }, { 30, 0, 9 }, 1, 0, 1, 0), 30.0f);
    // This pair and the next are 30 by 40 apart, 50 in a straight line, so 90 and 62.5 differ only
    // through the directions.
    EXPECT_FLOAT_EQ(CCurves::CalcSpeedScaleFactor({ 5, 5, 0 }, { 35, 45, 0 }, 1, 0, 1, 0), 90.0f);
    EXPECT_FLOAT_EQ(CCurves::CalcSpeedScaleFactor({ 0, 0, 0 }, { 30, 40, 0 }, 1, 0, 0, 1), 62.5f);
}

// From the start to the end without a jump, straight on along the longer leg.
TEST(Curves, LeadFromLaneToLane) {
    const struct {
        CVector end, endDir;
    } cases[] = { { { 40, 10, 0 }, north }, { { 10, 40, 0 }, north }, { { 20, 20, 0 }, north },
                  { { 50, 5, 0 }, east },   { { 0, 0, 0 }, north },   { { 0, 5, 0 }, east } };
    for(const auto &c : cases) {
        CVector last(0, 0, 0), pos, speed;
        for(int i = 0; i <= 100; i++) {
            CCurves::CalcCurvePoint({ 0, 0, 3 }, c.end, east, c.endDir, i / 100.0f, 5000, pos, speed);
            ASSERT_LT((pos - last).Magnitude(), 1.5f) << c.end.x << " " << c.end.y << " at " << i;
            ASSERT_TRUE(pos.z == 0.0f && speed.z == 0.0f);
            last = pos;
            // A quarter along the curve to (40, 10) the car must still be on its first straight,
            // moving purely east.
            if(i == 25 && c.end.x == 40.0f) {
                EXPECT_TRUE(pos.y == 0.0f && speed.y == 0.0f && speed.x > 8.0f);
            }
        }
        EXPECT_LT((pos - c.end).Magnitude(), 0.01f) << c.end.x << " " << c.end.y;
    }
}
