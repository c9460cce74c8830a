#include "core/math/Quaternion.h"

#include "core/math/General.h"
#include "core/math/Matrix.h"

#include <gtest/gtest.h>

static const CVector X(1, 0, 0), Y(0, 1, 0), Z(0, 0, 1);

static CQuaternion About(CVector axis, float angle) {
    axis.Normalise();
    CQuaternion q;
    q.Set(axis.ToRw(), angle);
    return q;
}

static CQuaternion operator*(const CQuaternion &a, const CQuaternion &b) {
    CQuaternion q;
    q.Multiply(a, b);
    return q;
}

static CMatrix ToMatrix(const CQuaternion &q) {
    CMatrix m;
    m.SetUnity();
    q.Get(reinterpret_cast<rw::Matrix *>(static_cast<CMatrixRows *>(&m)));
    return m;
}

static void ExpectSameRotation(const CQuaternion &a, const CQuaternion &b) {
    EXPECT_NEAR(std::fabs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w), 1.0f, 1e-5f);
}

static void ExpectSameRotation(const CMatrix &a, const CMatrix &b) {
    EXPECT_LT((a.right - b.right).Magnitude() + (a.forward - b.forward).Magnitude(), 1e-5f);
}

TEST(Quaternion, TurnsAsTheMatricesDo) {
    CMatrix x, y, z;
    x.SetRotateX(0.4f);
    y.SetRotateY(1.3f);
    z.SetRotateZ(-2.1f);
    ExpectSameRotation(ToMatrix(About(X, 0.4f)), x);
    ExpectSameRotation(ToMatrix(About(Y, 1.3f)), y);
    ExpectSameRotation(ToMatrix(About(Z, -2.1f)), z);
    ExpectSameRotation(ToMatrix(About(Z, -2.1f) * About(X, 0.4f)), z * x);
}

TEST(Quaternion, ComesBackFromItsMatrix) {
    // The last three are near half turns, where w is nearly 0 and another part is the largest.
    for(const CQuaternion &q : { About(CVector(1, 2, 3), 1), About(CVector(9, 1, 2), 3.1f),
                                 About(CVector(1, 9, 2), 3.1f), About(CVector(1, 2, 9), 3.1f) }) {
        const CMatrix m = ToMatrix(q);
        CQuaternion back;
        back.Set(reinterpret_cast<const rw::Matrix &>(static_cast<const CMatrixRows &>(m)));
        ExpectSameRotation(back, q);
    }
}

TEST(Quaternion, OrderOfAngles) {
    CQuaternion q;
    q.Set(0.3f, 1.2f, -0.8f);
    ExpectSameRotation(q, About(Z, 1.2f) * About(Y, 0.3f) * About(X, -0.8f));

    float ax, ay, az;
    q.Get(&ax, &ay, &az);
    ExpectSameRotation(q, About(Y, ay) * About(X, ax) * About(Z, az));
    EXPECT_TRUE(ax >= 0 && ay >= 0 && az >= 0);
}

TEST(Quaternion, SlerpTakesTheShortWay) {
    const auto slerp = [](const CQuaternion &a, const CQuaternion &b, float t) {
        const float theta = std::acos(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w);
        CQuaternion q;
        q.Slerp(a, b, theta, 1.0f / std::sin(theta), t);
        return q;
    };
    const CQuaternion a = About(Z, 0.2f), b = About(Z, 1.2f);
    ExpectSameRotation(slerp(a, b, 0.25f), About(Z, 0.45f));
    ExpectSameRotation(slerp(a, CQuaternion(-b.x, -b.y, -b.z, -b.w), 0.25f), About(Z, 0.45f));

    CQuaternion q;
    q.Slerp(a, b, 0.0f, 0.0f, 0.3f);
    EXPECT_EQ(q.z, b.z);
}

TEST(Quaternion, NormaliseOfZeroIsTheIdentity) {
    CQuaternion q(0, 0, 0, 0);
    q.Normalise();
    EXPECT_TRUE(q.x == 0 && q.y == 0 && q.z == 0 && q.w == 1);
}
