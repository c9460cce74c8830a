#include "core/math/Range2D.h"

#include "core/math/Random.h"

#include <gtest/gtest.h>

TEST(Range, FacesAreOutside) {
    const CRange3D range({ 0, 0, 0 }, { 2, 2, 2 });
    EXPECT_TRUE(range.IsInRange({ 1, 1, 1 }));
    EXPECT_FALSE(range.IsInRange({ 1, 0, 1 }));
    EXPECT_FALSE(range.IsInRange({ 1, 1, 2 }));
}

TEST(Range, RandomPointIsWholeStepsFromTheFirstCorner) {
    const CRange3D range({ 10.25f, 5, 1 }, { 0.25f, 5.5f, 4.9f });
    mysrand(7);
    const int x = (myrand() & 0xFFFF) % 10;
    myrand();
    const int z = (myrand() & 0xFFFF) % 3;
    mysrand(7);
    EXPECT_EQ(range.GetRandomPointInRange(), CVector(10.25f + x, 5, 1.0f + z));
}
