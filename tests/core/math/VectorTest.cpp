#include "core/math/General.h"
#include "core/math/Numbers.h"
#include "core/math/Rect.h"

#include <gtest/gtest.h>

TEST(Vector, NormaliseAlwaysLeavesADirection) {
    const struct {
        CVector in, out;
    } cases[] = {
        { { 0, 0, 0 }, { 1, 0, 0 } },
        { { 0, 0, -3 }, { 0, 0, -1 } },
        { { 0, 4, 3 }, { 0, 0.8f, 0.6f } },
    };
    for(auto [in, out] : cases) {
        in.Normalise();
        EXPECT_NEAR((in - out).Magnitude(), 0.0f, 1e-6f);
    }
}

TEST(Rect, GrowsFromEmptyWithTheSmallerYOnTop) {
    CRect rect;
    rect.ContainPoint({ 3, -5 });
    rect.ContainPoint({ -1, 7 });
    EXPECT_TRUE(rect.left == -1 && rect.right == 3 && rect.top == -5 && rect.bottom == 7);
    EXPECT_TRUE(rect.IsPointInside({ 3, 7 }));
    EXPECT_FALSE(rect.IsPointInside({ 3, 7.1f }));
}

TEST(General, AnglesOfVectors) {
    for(float angle = 0.0f; angle < 6.28f; angle += 0.37f)
        EXPECT_NEAR(CGeneral::GetATanOfXY(9 * std::cos(angle), 9 * std::sin(angle)), angle, 1e-5f);
    EXPECT_EQ(CGeneral::GetATanOfXY(0, 0), 0.0f);
    EXPECT_EQ(CGeneral::GetATanOfXY(1, -1e-30f), 0.0f); // not 2 pi: callers rely on the half-open range

    EXPECT_NEAR(CGeneral::LimitRadianAngle(7.0f), 7.0f - TWOPI, 1e-6f);
    EXPECT_NEAR(CGeneral::LimitRadianAngle(-30.0f), -30.0f + 5 * TWOPI, 1e-5f);
    EXPECT_EQ(CGeneral::LimitRadianAngle(PI), -PI);
}

TEST(General, WanderDirectionsGoRoundInEighths) {
    // 0 is north, 2 east; each direction is the middle of its eighth.
    for(int direction = 0; direction < 8; direction++)
        for(float off : { -0.38f, 0.0f, 0.38f }) {
            const float angle = static_cast<float>(direction) * PI / 4 + off;
            EXPECT_EQ(CGeneral::GetNodeHeadingFromVector(std::sin(angle), std::cos(angle)), direction) << off;
        }
}

TEST(Numbers, EdgesThatTheProcessorLeavesOpen) {
    EXPECT_EQ(truncToInt(-2.9f), -2);
    EXPECT_EQ(truncToInt(1e10f), INT32_MAX);
    EXPECT_EQ(truncToInt(-1e10f), INT32_MIN);
    EXPECT_EQ(truncToInt(std::nanf("")), 0);
    EXPECT_EQ(truncToInt(2147483647.5), INT32_MAX);
    EXPECT_EQ(truncToInt(-2147483648.5), INT32_MIN);
    EXPECT_EQ(truncToInt(std::nan("")), 0);

    EXPECT_EQ(scriptDiv(-7, 2), -3);
    EXPECT_EQ(scriptDiv(7, 0), 0);
    EXPECT_EQ(scriptDiv(INT32_MIN, -1), INT32_MIN);
}
