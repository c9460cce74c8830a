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

bool IsInside(const std::vector<Vec2> &polygon, Vec2 p);
float DistanceToEdge(const std::vector<Vec2> &polygon, Vec2 p);

} // namespace democity
