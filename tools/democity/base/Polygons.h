#pragma once

#include "base/Vector.h"

#include <array>
#include <cstddef>
#include <vector>

namespace democity {

// Fills a polygon (counter-clockwise, not crossing itself) with triangles. Its corners are the first points of the
// result; the inner points, which must lie inside, follow. No edge of the polygon is divided, so neighbours fit.
struct Triangulation {
    std::vector<Vec2> points;
    std::vector<std::array<int, 3>> triangles;
};
Triangulation Triangulate(const std::vector<Vec2> &polygon, const std::vector<Vec2> &inner);

float DistanceToEdge(const std::vector<Vec2> &polygon, Vec2 p);
// Inside, and further than `margin` from its edge.
bool IsInside(const std::vector<Vec2> &polygon, Vec2 p, float margin = 0);

// The rectangle along the axes that holds all points that it was given.
struct Bounds {
    Vec2 low{ 1e9f, 1e9f }, high{ -1e9f, -1e9f };

    Bounds() = default;
    explicit Bounds(const std::vector<Vec2> &points) {
        for(Vec2 p : points)
            Include(p);
    }
    void Include(Vec2 p) { low = Lowest(low, p), high = Highest(high, p); }
};

} // namespace democity
