#pragma once

#include "core/math/Vector2D.h"

#include <algorithm>

// A rectangle on the map or on the screen. `top` holds the smaller y and `bottom` the larger.
class CRect {
public:
    float left, bottom, right, top; // in this order in files

    // Empty, ready to grow.
    constexpr CRect() : left(1000000.0f), bottom(-1000000.0f), right(-1000000.0f), top(1000000.0f) {}
    constexpr CRect(float left, float top, float right, float bottom)
        : left(left), bottom(bottom), right(right), top(top) {}

    void ContainPoint(const CVector2D &p) {
        left = std::min(left, p.x);
        top = std::min(top, p.y);
        right = std::max(right, p.x);
        bottom = std::max(bottom, p.y);
    }
    void ContainRect(const CRect &r) {
        left = std::min(left, r.left);
        top = std::min(top, r.top);
        right = std::max(right, r.right);
        bottom = std::max(bottom, r.bottom);
    }
    void Grow(float margin) {
        left -= margin;
        top -= margin;
        right += margin;
        bottom += margin;
    }
    // A point on the edge is inside.
    bool IsPointInside(const CVector2D &p) const { return p.x >= left && p.x <= right && p.y >= top && p.y <= bottom; }
    CVector2D GetCenter() const { return CVector2D((left + right) * 0.5f, (top + bottom) * 0.5f); }
};
