#pragma once

#include "core/math/Vector2D.h"

// Boxes whose faces do not belong to them. The corners are kept as given.
class CRange2D {
    CVector2D min, max;

public:
    CRange2D(const CVector2D &min, const CVector2D &max) : min(min), max(max) {}
    bool IsInRange(const CVector2D &p) const { return min.x < p.x && p.x < max.x && min.y < p.y && p.y < max.y; }
    CVector2D GetRandomPointInRange() const; // a whole number of units away from min on each axis
    void DebugShowRange(float, int) {}
};

class CRange3D {
    CVector min, max;

public:
    CRange3D(const CVector &min, const CVector &max) : min(min), max(max) {}
    bool IsInRange(const CVector &p) const {
        return min.x < p.x && p.x < max.x && min.y < p.y && p.y < max.y && min.z < p.z && p.z < max.z;
    }
    CVector GetRandomPointInRange() const;
    void DebugShowRange(float, int) {}
};
