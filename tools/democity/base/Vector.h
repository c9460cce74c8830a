#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

// Small value types of the generator. World units are metres: x east, y north, z up.
namespace democity {

struct Vec2 {
    float x = 0, y = 0;

    Vec2 operator+(Vec2 o) const { return { x + o.x, y + o.y }; }
    Vec2 operator-(Vec2 o) const { return { x - o.x, y - o.y }; }
    Vec2 operator*(float f) const { return { x * f, y * f }; }
    float Length() const { return std::sqrt(x * x + y * y); }
    Vec2 Unit() const {
        const float l = Length();
        return l > 0 ? Vec2{ x / l, y / l } : Vec2{ 1, 0 };
    }
    Vec2 Left() const { return { -y, x }; } // a quarter turn counter-clockwise
    Vec2 Right() const { return { y, -x }; }
};

inline float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
inline float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
inline Vec2 Mix(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }

// How far along the first line it meets the second one; far away when they run side by side.
inline float DistanceToCrossing(Vec2 a, Vec2 directionA, Vec2 b, Vec2 directionB) {
    const float cross = Cross(directionA, directionB);
    return std::abs(cross) < 1e-4f ? 1e6f : Cross(b - a, directionB) / cross;
}

struct Vec3 {
    float x = 0, y = 0, z = 0;

    Vec3() = default;
    constexpr Vec3(float x, float y, float z) : x(x), y(y), z(z) {}
    Vec3(Vec2 v, float z) : x(v.x), y(v.y), z(z) {}

    Vec3 operator+(Vec3 o) const { return { x + o.x, y + o.y, z + o.z }; }
    Vec3 operator-(Vec3 o) const { return { x - o.x, y - o.y, z - o.z }; }
    Vec3 operator*(float f) const { return { x * f, y * f, z * f }; }
    Vec3 &operator+=(Vec3 o) { return *this = *this + o; }
    bool operator==(const Vec3 &) const = default;
    Vec2 Flat() const { return { x, y }; }
    float Length() const { return std::sqrt(x * x + y * y + z * z); }
    Vec3 Unit() const {
        const float l = Length();
        return l > 0 ? Vec3{ x / l, y / l, z / l } : Vec3{ 0, 0, 1 };
    }
};

inline float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vec3 Cross(Vec3 a, Vec3 b) { return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x }; }
inline Vec3 Mix(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }

// The corners of the smallest box that holds both.
inline Vec2 Lowest(Vec2 a, Vec2 b) { return { std::min(a.x, b.x), std::min(a.y, b.y) }; }
inline Vec2 Highest(Vec2 a, Vec2 b) { return { std::max(a.x, b.x), std::max(a.y, b.y) }; }
inline Vec3 Lowest(Vec3 a, Vec3 b) { return { std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z) }; }
inline Vec3 Highest(Vec3 a, Vec3 b) { return { std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z) }; }

inline float Clamp(float v, float low, float high) { return v < low ? low : v > high ? high : v; }
inline float Mix(float a, float b, float t) { return a + (b - a) * t; }
inline float SmoothStep(float from, float to, float v) {
    const float t = Clamp((v - from) / (to - from), 0, 1);
    return t * t * (3 - 2 * t);
}

// Three axes and a position, as a frame of a model stores them.
struct Matrix {
    Vec3 right{ 1, 0, 0 }, up{ 0, 1, 0 }, at{ 0, 0, 1 }, pos;

    Vec3 Point(Vec3 v) const { return pos + Direction(v); }
    Vec3 Direction(Vec3 v) const { return right * v.x + up * v.y + at * v.z; }

    static Matrix At(Vec3 pos) {
        Matrix m;
        m.pos = pos;
        return m;
    }
    // Turned about the z axis, counter-clockwise seen from above; heading 0 looks along +y.
    static Matrix Turned(Vec3 pos, float radians) {
        const float s = std::sin(radians), c = std::cos(radians);
        return { { c, s, 0 }, { -s, c, 0 }, { 0, 0, 1 }, pos };
    }
};

// The angles for Turned() after which x or y points along a way, and the way that y points after one.
inline float TurnOfX(Vec2 way) { return std::atan2(way.y, way.x); }
inline float TurnOfY(Vec2 way) { return std::atan2(-way.x, way.y); }
inline Vec2 Ahead(float heading) { return { -std::sin(heading), std::cos(heading) }; }

struct Rgba {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const Rgba &) const = default;
};

constexpr float PI = 3.14159265f;

} // namespace democity
