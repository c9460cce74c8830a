#pragma once

#include "art/Mesh.h"
#include "art/PropAtlas.h"

namespace democity {

// Simple solids that wear one cell each.
class Shape {
public:
    Mesh mesh;
    static inline bool isForAfar = false; // round things get half their sides

    void Quad(PropCell cell, Vec3 a, Vec3 b, Vec3 c, Vec3 d, float glow = 0); // counter-clockwise from its front
    void TwoSided(PropCell cell, Vec3 a, Vec3 b, Vec3 c, Vec3 d);
    void Box(PropCell cell, Vec3 low, Vec3 high, float glow = 0); // with a bottom when it hangs in the air
    void Tube(PropCell cell, Vec3 foot, float radius, float topRadius, float height, int sides = 8, bool cap = true);
    void Bar(PropCell cell, Vec3 from, Vec3 to, float thickness); // square, in any direction
    // A body turned about the z axis: pairs of radius and height from the bottom up.
    void Turned(PropCell cell, Vec3 foot, const std::vector<Vec2> &outline, int sides = 10);
};

} // namespace democity
