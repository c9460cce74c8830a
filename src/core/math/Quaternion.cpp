#include "core/math/Quaternion.h"

#include "core/math/General.h"
#include "core/math/Matrix.h"

#include <initializer_list>

void CQuaternion::Normalise() {
    const float lengthSqr = x * x + y * y + z * z + w * w;
    if(lengthSqr == 0.0f)
        w = 1.0f;
    else
        Scale(1.0f / std::sqrt(lengthSqr));
}

void CQuaternion::Multiply(const CQuaternion &q1, const CQuaternion &q2) {
    *this = CQuaternion(
        q1.w * q2.x + q2.w * q1.x + q1.y * q2.z - q1.z * q2.y, q1.w * q2.y + q2.w * q1.y + q1.z * q2.x - q1.x * q2.z,
        q1.w * q2.z + q2.w * q1.z + q1.x * q2.y - q1.y * q2.x, q1.w * q2.w - q1.x * q2.x - q1.y * q2.y - q1.z * q2.z);
}

void CQuaternion::Slerp(const CQuaternion &q1, const CQuaternion &q2, float theta, float invSinTheta, float t) {
    if(theta == 0.0f) {
        *this = q2;
        return;
    }
    // Beyond a right angle the way to the opposite quaternion, which is the same rotation, is shorter.
    const bool isLongWay = theta > HALFPI;
    const float way = isLongWay ? PI - theta : theta;
    const float w1 = std::sin(way * (1.0f - t)) * invSinTheta;
    const float w2 = (isLongWay ? -std::sin(way * t) : std::sin(way * t)) * invSinTheta;
    *this = CQuaternion(q1.x * w1 + q2.x * w2, q1.y * w1 + q2.y * w2, q1.z * w1 + q2.z * w2, q1.w * w1 + q2.w * w2);
}

void CQuaternion::Get(rw::V3d *axis, float *angle) const {
    *angle = std::acos(w);
    reinterpret_cast<CVector &>(*axis) = CVector(x, y, z) / std::sin(*angle);
}

void CQuaternion::Set(const rw::V3d *axis, float angle) {
    const CVector part = CVector(*axis) * std::sin(angle / 2.0f);
    *this = CQuaternion(part.x, part.y, part.z, std::cos(angle / 2.0f));
}

void CQuaternion::Get(rw::Matrix *matrix) const {
    CMatrixRows &rows = reinterpret_cast<CMatrixRows &>(*matrix);
    rows.right = CVector(1.0f - 2.0f * (y * y + z * z), 2.0f * (x * y + w * z), 2.0f * (x * z - w * y));
    rows.forward = CVector(2.0f * (x * y - w * z), 1.0f - 2.0f * (x * x + z * z), 2.0f * (y * z + w * x));
    rows.up = CVector(2.0f * (x * z + w * y), 2.0f * (y * z - w * x), 1.0f - 2.0f * (x * x + y * y));
}

void CQuaternion::Set(const rw::Matrix &matrix) {
    const CMatrixRows &m = reinterpret_cast<const CMatrixRows &>(matrix);
    const float m00 = m.right.x, m11 = m.forward.y, m22 = m.up.z;
    // Sums and differences of the elements that mirror each other.
    const float sumXY = m.forward.x + m.right.y, sumXZ = m.up.x + m.right.z, sumYZ = m.up.y + m.forward.z;
    const float turnX = m.forward.z - m.up.y, turnY = m.up.x - m.right.z, turnZ = m.right.y - m.forward.x;

    // The largest part is taken from the diagonal, so that nothing is divided by a number close to 0.
    if(m00 + m11 + m22 >= 0.0f) {
        const float s = std::sqrt(m00 + m11 + m22 + 1.0f), k = 0.5f / s;
        *this = CQuaternion(turnX * k, turnY * k, turnZ * k, s * 0.5f);
    } else if(m00 - m11 - m22 >= 0.0f) {
        const float s = std::sqrt(m00 - m11 - m22 + 1.0f), k = 0.5f / s;
        *this = CQuaternion(s * 0.5f, sumXY * k, sumXZ * k, turnX * k);
    } else if(m11 - m00 - m22 >= 0.0f) {
        const float s = std::sqrt(m11 - m00 - m22 + 1.0f), k = 0.5f / s;
        *this = CQuaternion(sumXY * k, s * 0.5f, sumYZ * k, turnY * k);
    } else {
        const float s = std::sqrt(m22 - (m11 + m00) + 1.0f), k = 0.5f / s;
        *this = CQuaternion(sumXZ * k, sumYZ * k, s * 0.5f, turnZ * k);
    }
}

void CQuaternion::Get(float *ax, float *ay, float *az) const {
    CMatrixRows m;
    Get(reinterpret_cast<rw::Matrix *>(&m));
    const CVector &right = m.right, &up = m.forward, &at = m.up;
    *az = std::atan2(right.y, up.y);
    const float s = std::sin(*az), c = std::cos(*az);
    *ax = std::atan2(-at.y, s * right.y + c * up.y);
    *ay = std::atan2(up.z * s - right.z * c, right.x * c - up.x * s);
    for(float *angle : { ax, ay, az })
        if(*angle < 0.0f)
            *angle += TWOPI;
}

void CQuaternion::Set(float a, float b, float c) {
    const float sa = std::sin(a / 2.0f), ca = std::cos(a / 2.0f);
    const float sb = std::sin(b / 2.0f), cb = std::cos(b / 2.0f);
    const float sc = std::sin(c / 2.0f), cc = std::cos(c / 2.0f);
    *this = CQuaternion(ca * cb * sc - sa * sb * cc, sa * cb * cc + ca * sb * sc, ca * sb * cc - sa * cb * sc,
                        ca * cb * cc + sa * sb * sc);
}
