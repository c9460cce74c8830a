#pragma once

#include "core/math/Vector.h"

namespace rw {
struct Matrix;
}

// A rotation; w is the scalar part. Not initialised by default.
class CQuaternion {
public:
    float x, y, z, w;

    CQuaternion() = default;
    constexpr CQuaternion(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}

    void Copy(const CQuaternion &q) { *this = q; }
    CQuaternion &operator+=(const CQuaternion &q) {
        x += q.x;
        y += q.y;
        z += q.z;
        w += q.w;
        return *this;
    }
    CQuaternion &operator-=(const CQuaternion &q) {
        x -= q.x;
        y -= q.y;
        z -= q.z;
        w -= q.w;
        return *this;
    }
    void Scale(float f) {
        x *= f;
        y *= f;
        z *= f;
        w *= f;
    }
    void Invert() {
        x = -x;
        y = -y;
        z = -z;
    }
    void Normalise(); // the zero quaternion becomes the identity

    void Multiply(const CQuaternion &q1, const CQuaternion &q2); // turns by q2 first

    // From q1 (t = 0) to q2 (t = 1). theta is the angle between them and invSinTheta 1 / sin(theta): callers that step
    // through many values of t work both out once. With theta 0 the result is q2.
    void Slerp(const CQuaternion &q1, const CQuaternion &q2, float theta, float invSinTheta, float t);

    // Get() gives half of the angle that Set() takes, and no axis for the identity.
    void Get(rw::V3d *axis, float *angle) const;
    void Set(const rw::V3d *axis, float angle);

    void Get(rw::Matrix *matrix) const; // the three rotation rows only; the engine is not told of the change
    void Set(const rw::Matrix &matrix); // of a matrix without scale

    // Not each other's inverse: Set() turns about x by c, then y by a, then z by b; Get() gives the angles, from 0 to
    // 2 pi, of turns about z, then x, then y.
    void Get(float *ax, float *ay, float *az) const;
    void Set(float a, float b, float c);
};
