#pragma once

#include <cmath>

namespace rw {
struct V3d;
}

// Three floats, nothing else: arrays of it are read from files and handed to the engine as they lie.
// Not initialised by default.
class CVector {
public:
    float x, y, z;

    CVector() = default;
    constexpr CVector(float x, float y, float z) : x(x), y(y), z(z) {}

    // The engine's vector has the same layout; a reference or pointer to one is a reference or pointer to the other.
    CVector(const rw::V3d &v) : CVector(reinterpret_cast<const CVector &>(v)) {}
    operator rw::V3d &() { return reinterpret_cast<rw::V3d &>(*this); }
    operator const rw::V3d &() const { return reinterpret_cast<const rw::V3d &>(*this); }
    rw::V3d *ToRw() { return reinterpret_cast<rw::V3d *>(this); }
    const rw::V3d *ToRw() const { return reinterpret_cast<const rw::V3d *>(this); }

    float MagnitudeSqr() const { return x * x + y * y + z * z; }
    float Magnitude() const { return std::sqrt(MagnitudeSqr()); }
    float MagnitudeSqr2D() const { return x * x + y * y; }
    float Magnitude2D() const { return std::sqrt(MagnitudeSqr2D()); }
    float Heading() const { return std::atan2(-x, y); } // as people and vehicles have it: 0 along y, then to the left

    // Scales to unit length. The zero vector becomes (1, 0, 0), so that a direction is always a direction.
    void Normalise() {
        const float lengthSqr = MagnitudeSqr();
        if(lengthSqr > 0.0f) {
            const float inverse = 1.0f / std::sqrt(lengthSqr);
            x *= inverse;
            y *= inverse;
            z *= inverse;
        } else
            x = 1.0f;
    }

    CVector &operator+=(const CVector &v) {
        x += v.x;
        y += v.y;
        z += v.z;
        return *this;
    }
    CVector &operator-=(const CVector &v) {
        x -= v.x;
        y -= v.y;
        z -= v.z;
        return *this;
    }
    CVector &operator*=(float f) {
        x *= f;
        y *= f;
        z *= f;
        return *this;
    }
    CVector &operator/=(float f) {
        x /= f;
        y /= f;
        z /= f;
        return *this;
    }
    CVector operator-() const { return CVector(-x, -y, -z); }
    bool operator==(const CVector &) const = default;
};

inline constexpr CVector ZERO_VECTOR(0.0f, 0.0f, 0.0f);

inline CVector operator+(const CVector &a, const CVector &b) { return CVector(a.x + b.x, a.y + b.y, a.z + b.z); }
inline CVector operator-(const CVector &a, const CVector &b) { return CVector(a.x - b.x, a.y - b.y, a.z - b.z); }
inline CVector operator*(const CVector &v, float f) { return CVector(v.x * f, v.y * f, v.z * f); }
inline CVector operator*(float f, const CVector &v) { return CVector(v.x * f, v.y * f, v.z * f); }
inline CVector operator/(const CVector &v, float f) { return CVector(v.x / f, v.y / f, v.z / f); }

inline float DotProduct(const CVector &a, const CVector &b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline CVector CrossProduct(const CVector &a, const CVector &b) {
    return CVector(a.y * b.z - b.y * a.z, a.z * b.x - b.z * a.x, a.x * b.y - b.x * a.y);
}

// A vector with room for a fourth float, which nothing here reads or writes.
class alignas(16) CVuVector : public CVector {
public:
    float w;

    CVuVector() = default;
    constexpr CVuVector(float x, float y, float z) : CVector(x, y, z) {}
    constexpr CVuVector(float x, float y, float z, float w) : CVector(x, y, z), w(w) {}
    CVuVector(const CVector &v) : CVector(v) {}
    CVuVector &operator=(const CVector &v) {
        CVector::operator=(v);
        return *this;
    }
};

static_assert(sizeof(CVector) == 12 && sizeof(CVuVector) == 16, "both lie in files and in arrays of the engine");
