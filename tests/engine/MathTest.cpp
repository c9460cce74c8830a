#include "rwmath.h"

#include <gtest/gtest.h>

using namespace rw;

static void expectNear(const V3d &a, const V3d &b) {
    EXPECT_NEAR(a.x, b.x, 1e-5f);
    EXPECT_NEAR(a.y, b.y, 1e-5f);
    EXPECT_NEAR(a.z, b.z, 1e-5f);
}

static V3d moved(const V3d &point, const Matrix &m) {
    V3d out;
    V3d::transformPoints(&out, &point, 1, &m);
    return out;
}

static const V3d X = { 1, 0, 0 }, Y = { 0, 1, 0 }, Z = { 0, 0, 1 };

TEST(Math, QuarterTurnAboutZTakesXToY) {
    Matrix m = identMat;
    m.rotate(&Z, 90.0f, COMBINE_REPLACE);
    expectNear(moved(X, m), Y);
    Quat q;
    q.rotate(&Z, 3.14159265f / 2, COMBINE_REPLACE);
    m.rotate(q, COMBINE_REPLACE);
    expectNear(moved(X, m), Y);
    const Quat back = m.getRotation();
    EXPECT_NEAR(dot(back, q), 1.0f, 1e-5f);
}

// Each operation, combined both ways, must equal the product with its own matrix.
TEST(Math, CombiningIsMultiplying) {
    Matrix start;
    start.setIdentity();
    start.rotate(&X, 30.0f, COMBINE_REPLACE);
    start.pos = { 1, 2, 3 };
    const V3d v = { 2, 3, 4 }, point = { 5, 6, 7 };
    const auto check = [&](auto operation) {
        Matrix alone = identMat, before = start, after = start;
        operation(alone, COMBINE_REPLACE);
        operation(before, COMBINE_PRE);
        operation(after, COMBINE_POST);
        expectNear(moved(point, before), moved(moved(point, alone), start));
        expectNear(moved(point, after), moved(moved(point, start), alone));
        Matrix onIdentity = identMat;
        operation(onIdentity, COMBINE_POST);
        expectNear(moved(point, onIdentity), moved(point, alone));
        EXPECT_EQ(onIdentity.flags, alone.flags);
    };
    check([&](Matrix &m, CombineOp op) { m.translate(&v, op); });
    check([&](Matrix &m, CombineOp op) { m.scale(&v, op); });
    check([&](Matrix &m, CombineOp op) { m.rotate(&Y, 40.0f, op); });
    check([&](Matrix &m, CombineOp op) { m.rotate(Quat{ 0, 0.6f, 0, 0.8f }, op); });
    check([&](Matrix &m, CombineOp op) {
        Matrix t = start;
        t.pos = { 7, 8, 9 };
        m.transform(&t, op);
    });
}

TEST(Math, InversesFollowTheFlags) {
    Matrix general = { { 2, 0, 1 }, 0, { 0, 3, 0 }, 0, { 1, 0, 4 }, 0, { 5, 6, 7 }, 0 }, inverse = identMat;
    Matrix::invert(&inverse, &general);
    expectNear(moved(moved(X, general), inverse), X);

    Matrix turned;
    turned.rotate(&Y, 33.0f, COMBINE_REPLACE);
    turned.pos = { 1, 2, 3 };
    Matrix::invert(&inverse, &turned);
    expectNear(moved(moved(X, turned), inverse), X);

    Matrix scaled;
    const V3d two = { 2, 2, 2 };
    scaled.scale(&two, COMBINE_REPLACE);
    Matrix::invert(&inverse, &scaled);
    EXPECT_EQ(inverse.right.x, 2.0f) << "a scale keeps the flags, so it is only transposed";
}

TEST(Math, OptimizeFindsWhatHolds) {
    Matrix m = identMat;
    m.pos = { 0.05f, 0, 0 };
    m.optimize();
    EXPECT_EQ(m.flags, 0x20003u);
    m.pos = { 0.2f, 0, 0 };
    m.optimize();
    EXPECT_EQ(m.flags, 3u);
    m.up = { 0.5f, 1, 0 };
    m.optimize();
    EXPECT_EQ(m.flags, 0u);
}

TEST(Math, SlerpTakesTheShorterWay) {
    Quat a = { 0, 0, 0, 1 }, b;
    b.rotate(&Z, 3.14159265f / 2, COMBINE_REPLACE);
    const Quat minusB = { -b.x, -b.y, -b.z, -b.w };
    const float32 eighth = std::cos(3.14159265f / 8);
    EXPECT_NEAR(slerp(a, b, 0.5f).w, eighth, 1e-5f);
    EXPECT_NEAR(std::fabs(slerp(a, minusB, 0.5f).w), eighth, 1e-5f);
    EXPECT_EQ(slerp(a, a, 0.5f).w, 1.0f);
}
