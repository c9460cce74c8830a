#pragma once
#include <algorithm>
#include <cmath>

// Vectors, rotations and placements of the generator. Vectors are rows, as in the files: a point p becomes p * matrix,
// and in a product a * b the matrix a applies first. x is right, y is forward, z is up; angles are radians.

constexpr float PI = 3.14159265f;
constexpr float Degrees(float degrees) { return degrees * (PI / 180.0f); }
constexpr float Mix(float a, float b, float t) { return a + (b - a) * t; }

struct Vec2 {
    float x = 0.0f, y = 0.0f;
};
constexpr Vec2 operator+(Vec2 a, Vec2 b) { return { a.x + b.x, a.y + b.y }; }
constexpr Vec2 operator-(Vec2 a, Vec2 b) { return { a.x - b.x, a.y - b.y }; }
constexpr Vec2 operator*(Vec2 a, float s) { return { a.x * s, a.y * s }; }
constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
inline float Length(Vec2 a) { return std::sqrt(Dot(a, a)); }

struct Vec3 {
    float x = 0.0f, y = 0.0f, z = 0.0f;
    constexpr Vec3 &operator+=(Vec3 b) { return x += b.x, y += b.y, z += b.z, *this; }
    constexpr Vec3 &operator-=(Vec3 b) { return x -= b.x, y -= b.y, z -= b.z, *this; }
    constexpr Vec3 &operator*=(float s) { return x *= s, y *= s, z *= s, *this; }
};
constexpr Vec3 operator+(Vec3 a, Vec3 b) { return { a.x + b.x, a.y + b.y, a.z + b.z }; }
constexpr Vec3 operator-(Vec3 a, Vec3 b) { return { a.x - b.x, a.y - b.y, a.z - b.z }; }
constexpr Vec3 operator-(Vec3 a) { return { -a.x, -a.y, -a.z }; }
constexpr Vec3 operator*(Vec3 a, float s) { return { a.x * s, a.y * s, a.z * s }; }
constexpr Vec3 Scale(Vec3 a, Vec3 b) { return { a.x * b.x, a.y * b.y, a.z * b.z }; }
constexpr float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vec3 Cross(Vec3 a, Vec3 b) { return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x }; }
constexpr Vec3 Mix(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }
inline float Length(Vec3 a) { return std::sqrt(Dot(a, a)); }
inline Vec3 Normalised(Vec3 a, Vec3 otherwise = { 0.0f, 0.0f, 1.0f }) {
    const float length = Length(a);
    return length > 1e-9f ? a * (1.0f / length) : otherwise;
}

struct Quat {
    float x = 0.0f, y = 0.0f, z = 0.0f, w = 1.0f;
};
// b applies first.
constexpr Quat operator*(Quat a, Quat b) {
    return { a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
             a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z };
}
constexpr Quat Conjugate(Quat q) { return { -q.x, -q.y, -q.z, q.w }; }
constexpr Vec3 Rotate(Quat q, Vec3 v) {
    const Vec3 u = { q.x, q.y, q.z };
    const Vec3 t = Cross(u, v) * 2.0f;
    return v + t * q.w + Cross(u, t);
}
inline Quat Normalised(Quat q) {
    const float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
    return length > 1e-9f ? Quat{ q.x / length, q.y / length, q.z / length, q.w / length } : Quat{};
}
inline Quat Turn(Vec3 axis, float angle) {
    const Vec3 v = Normalised(axis) * std::sin(angle * 0.5f);
    return { v.x, v.y, v.z, std::cos(angle * 0.5f) };
}
// The shorter way round.
inline Quat Mix(Quat a, Quat b, float t) {
    float d = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    const float sign = d < 0.0f ? -1.0f : 1.0f;
    d = std::min(d * sign, 1.0f);
    float fromA = 1.0f - t, fromB = t;
    if(d < 0.9999f) {
        const float angle = std::acos(d);
        fromA = std::sin(fromA * angle) / std::sin(angle);
        fromB = std::sin(fromB * angle) / std::sin(angle);
    }
    fromB *= sign;
    return Normalised(Quat{ a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB,
                            a.w * fromA + b.w * fromB });
}

// Three rows and a position.
struct Mat34 {
    Vec3 right = { 1.0f, 0.0f, 0.0f }, up = { 0.0f, 1.0f, 0.0f }, at = { 0.0f, 0.0f, 1.0f }, pos;
};
constexpr Vec3 RotateOnly(Vec3 v, const Mat34 &m) { return m.right * v.x + m.up * v.y + m.at * v.z; }
constexpr Vec3 operator*(Vec3 p, const Mat34 &m) { return RotateOnly(p, m) + m.pos; }
constexpr Mat34 operator*(const Mat34 &a, const Mat34 &b) {
    return { RotateOnly(a.right, b), RotateOnly(a.up, b), RotateOnly(a.at, b), a.pos * b };
}
constexpr Mat34 Placement(Quat q, Vec3 pos) {
    return { Rotate(q, { 1.0f, 0.0f, 0.0f }), Rotate(q, { 0.0f, 1.0f, 0.0f }), Rotate(q, { 0.0f, 0.0f, 1.0f }), pos };
}
// Only for rotations with a position, without scale.
constexpr Mat34 Inverse(const Mat34 &m) {
    return { { m.right.x, m.up.x, m.at.x },
             { m.right.y, m.up.y, m.at.y },
             { m.right.z, m.up.z, m.at.z },
             { -Dot(m.pos, m.right), -Dot(m.pos, m.up), -Dot(m.pos, m.at) } };
}
inline Quat Rotation(const Mat34 &m) {
    const Vec3 r = m.right, u = m.up, a = m.at;
    const float trace = r.x + u.y + a.z;
    if(trace > 0.0f) {
        const float s = 2.0f * std::sqrt(trace + 1.0f);
        return Normalised(Quat{ (u.z - a.y) / s, (a.x - r.z) / s, (r.y - u.x) / s, s / 4.0f });
    }
    if(r.x > u.y && r.x > a.z) {
        const float s = 2.0f * std::sqrt(1.0f + r.x - u.y - a.z);
        return Normalised(Quat{ s / 4.0f, (u.x + r.y) / s, (a.x + r.z) / s, (u.z - a.y) / s });
    }
    if(u.y > a.z) {
        const float s = 2.0f * std::sqrt(1.0f + u.y - r.x - a.z);
        return Normalised(Quat{ (u.x + r.y) / s, s / 4.0f, (a.y + u.z) / s, (a.x - r.z) / s });
    }
    const float s = 2.0f * std::sqrt(1.0f + a.z - r.x - u.y);
    return Normalised(Quat{ (a.x + r.z) / s, (a.y + u.z) / s, s / 4.0f, (r.y - u.x) / s });
}
