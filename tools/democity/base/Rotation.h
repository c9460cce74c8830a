#pragma once
#include "base/Vector.h"
#include <algorithm>

namespace democity {

constexpr float Radians(float degrees) { return degrees * (PI / 180.0f); }

// A rotation. In a product a * b, b applies first.
struct Quat {
    float x = 0.0f, y = 0.0f, z = 0.0f, w = 1.0f;

    static Quat About(Vec3 axis, float radians) {
        const Vec3 v = axis.Unit() * std::sin(radians * 0.5f);
        return { v.x, v.y, v.z, std::cos(radians * 0.5f) };
    }
    // The rotation of a matrix whose axes are of unit length and perpendicular.
    static Quat Of(const Matrix &m) {
        const Vec3 r = m.right, u = m.up, a = m.at;
        const float trace = r.x + u.y + a.z;
        if(trace > 0.0f) {
            const float s = 2.0f * std::sqrt(trace + 1.0f);
            return Quat{ (u.z - a.y) / s, (a.x - r.z) / s, (r.y - u.x) / s, s / 4.0f }.Unit();
        }
        if(r.x > u.y && r.x > a.z) {
            const float s = 2.0f * std::sqrt(1.0f + r.x - u.y - a.z);
            return Quat{ s / 4.0f, (u.x + r.y) / s, (a.x + r.z) / s, (u.z - a.y) / s }.Unit();
        }
        if(u.y > a.z) {
            const float s = 2.0f * std::sqrt(1.0f + u.y - r.x - a.z);
            return Quat{ (u.x + r.y) / s, s / 4.0f, (a.y + u.z) / s, (a.x - r.z) / s }.Unit();
        }
        const float s = 2.0f * std::sqrt(1.0f + a.z - r.x - u.y);
        return Quat{ (a.x + r.z) / s, (a.y + u.z) / s, s / 4.0f, (r.y - u.x) / s }.Unit();
    }

    Quat operator*(Quat b) const {
        return { w * b.x + x * b.w + y * b.z - z * b.y, w * b.y - x * b.z + y * b.w + z * b.x,
                 w * b.z + x * b.y - y * b.x + z * b.w, w * b.w - x * b.x - y * b.y - z * b.z };
    }
    Quat operator-() const { return { -x, -y, -z, -w }; } // the same rotation
    Quat Inverse() const { return { -x, -y, -z, w }; }
    Quat Unit() const {
        const float l = std::sqrt(x * x + y * y + z * z + w * w);
        return l > 0.0f ? Quat{ x / l, y / l, z / l, w / l } : Quat{};
    }
    Vec3 Turn(Vec3 v) const {
        const Vec3 u = { x, y, z };
        const Vec3 t = Cross(u, v) * 2.0f;
        return v + t * w + Cross(u, t);
    }
    Matrix ToMatrix(Vec3 pos = {}) const { return { Turn({ 1, 0, 0 }), Turn({ 0, 1, 0 }), Turn({ 0, 0, 1 }), pos }; }
};

inline float Dot(Quat a, Quat b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

// Along the shorter arc.
inline Quat Mix(Quat a, Quat b, float t) {
    if(Dot(a, b) < 0.0f)
        b = -b;
    float fromA = 1.0f - t, fromB = t;
    const float angle = std::acos(std::min(Dot(a, b), 1.0f));
    if(angle > 0.01f) {
        fromA = std::sin(fromA * angle) / std::sin(angle);
        fromB = std::sin(fromB * angle) / std::sin(angle);
    }
    return Quat{ a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB,
                 a.w * fromA + b.w * fromB }
        .Unit();
}

// First m, then parent: from the space of a part into that of the whole.
inline Matrix Under(const Matrix &m, const Matrix &parent) {
    return { parent.Direction(m.right), parent.Direction(m.up), parent.Direction(m.at), parent.Point(m.pos) };
}

// Only for rotations with a position.
inline Matrix Inverse(const Matrix &m) {
    return { { m.right.x, m.up.x, m.at.x },
             { m.right.y, m.up.y, m.at.y },
             { m.right.z, m.up.z, m.at.z },
             { -Dot(m.pos, m.right), -Dot(m.pos, m.up), -Dot(m.pos, m.at) } };
}

} // namespace democity
