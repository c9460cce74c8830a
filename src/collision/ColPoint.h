#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// Where something (side A) met something else (side B).
class CColPoint {
public:
    CVector point;
    CVector normal;   // from B towards A
    uint8_t surfaceA; // 0 for lines
    uint8_t pieceA;
    uint8_t surfaceB;
    uint8_t pieceB;
    float depth; // how far a sphere reached in; lines leave it alone

    CColPoint() = default;
    CColPoint(const CColPoint &) = default;
    // A contact that is passed on does not change the depth that the receiver worked out before.
    CColPoint &operator=(const CColPoint &other) {
        point = other.point;
        normal = other.normal;
        surfaceA = other.surfaceA;
        pieceA = other.pieceA;
        surfaceB = other.surfaceB;
        pieceB = other.pieceB;
        return *this;
    }
};
