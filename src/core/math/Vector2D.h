#pragma once

#include "core/math/Vector.h"

// A point or direction on the map. Not initialised by default.
class CVector2D {
public:
    float x, y;

    CVector2D() = default;
    constexpr CVector2D(float x, float y) : x(x), y(y) {}
    CVector2D(const CVector &v) : x(v.x), y(v.y) {} // seen from above

    float MagnitudeSqr() const { return x * x + y * y; }
    float Magnitude() const { return std::sqrt(MagnitudeSqr()); }
    float Heading() const { return std::atan2(-x, y); } // as of a CVector

    // Scales to unit length; the zero vector becomes (1, 0).
    void Normalise() {
        const float lengthSqr = MagnitudeSqr();
        if(lengthSqr > 0.0f) {
            const float inverse = 1.0f / std::sqrt(lengthSqr);
            x *= inverse;
            y *= inverse;
        } else
            x = 1.0f;
    }

    CVector2D &operator+=(const CVector2D &v) {
        x += v.x;
        y += v.y;
        return *this;
    }
    CVector2D &operator-=(const CVector2D &v) {
        x -= v.x;
        y -= v.y;
        return *this;
    }
    CVector2D &operator*=(float f) {
        x *= f;
        y *= f;
        return *this;
    }
    CVector2D &operator/=(float f) {
        x /= f;
        y /= f;
        return *this;
    }
    CVector2D operator-() const { return CVector2D(-x, -y); }
    CVector2D operator+(const CVector2D &v) const { return CVector2D(x + v.x, y + v.y); }
    CVector2D operator-(const CVector2D &v) const { return CVector2D(x - v.x, y - v.y); }
    CVector2D operator*(float f) const { return CVector2D(x * f, y * f); }
    CVector2D operator/(float f) const { return CVector2D(x / f, y / f); }
    bool operator==(const CVector2D &) const = default;
};

inline CVector2D operator*(float f, const CVector2D &v) { return v * f; }

inline float DotProduct2D(const CVector2D &a, const CVector2D &b) { return a.x * b.x + a.y * b.y; }
inline float CrossProduct2D(const CVector2D &a, const CVector2D &b) { return a.x * b.y - a.y * b.x; }
