#pragma once

#include "core/math/Vector2D.h"

#include <algorithm>
#include <cmath>

// Calls perform(x, y) for every square of a grid of width x height that a convex polygon touches, row by row. The
// points are in squares.
template <class Perform>
void ForSquaresOfPolygon(const CVector2D *points, int count, int width, int height, Perform perform) {
    float top = points[0].y, bottom = points[0].y;
    for(int i = 1; i < count; i++) {
        top = std::min(top, points[i].y);
        bottom = std::max(bottom, points[i].y);
    }
    const auto square = [](float place, int size) { // far away, and not a number, counts as the edge
        return place >= 0.0f ? static_cast<int>(std::min(place, static_cast<float>(size))) : -1;
    };
    for(int row = std::max(square(top, height), 0); row <= std::min(square(bottom, height), height - 1); row++) {
        // The part of each edge inside the row: its ends are the outermost points of the polygon there.
        float left = INFINITY, right = -INFINITY;
        for(int i = 0; i < count; i++) {
            CVector2D a = points[i], b = points[(i + 1) % count];
            if(a.y > b.y)
                std::swap(a, b);
            if(b.y < row || a.y > row + 1)
                continue;
            const auto xAt = [&](float y) {
                return b.y == a.y ? a.x : a.x + (b.x - a.x) * std::clamp((y - a.y) / (b.y - a.y), 0.0f, 1.0f);
            };
            const float ends[] = { xAt(static_cast<float>(row)), xAt(static_cast<float>(row + 1)),
                                   b.y == a.y ? b.x : xAt(static_cast<float>(row)) };
            for(const float x : ends) {
                left = std::min(left, x);
                right = std::max(right, x);
            }
        }
        if(right < 0.0f || !(left < width))
            continue;
        for(int x = std::max(square(left, width), 0); x <= std::min(square(right, width), width - 1); x++)
            perform(x, row);
    }
}
