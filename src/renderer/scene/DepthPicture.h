#pragma once

#include "core/math/Vector.h"

#include <span>

namespace rw {
struct BBox;
struct Matrix;
struct Triangle;
struct V3d;
} // namespace rw

// How far away the nearest walls stand, as a small picture that the processor draws itself: what lies wholly behind
// them need not reach the device at all. In doubt it counts as seen.
class CDepthPicture {
public:
    static const int WIDTH = 512, HEIGHT = 144; // a gap between two houses of less than a pixel here goes unnoticed

    void Clear(float nearClip); // m; what is nearer is cut off
    // The front sides of solid triangles. toPicture brings their corners to x and y from 0 to 1 across the picture,
    // times the distance z.
    void Add(const rw::V3d *vertices, std::span<const rw::Triangle> triangles, const rw::Matrix &toPicture);
    // Is the box, in the space that the matrix comes from, beside the picture or behind the walls?
    bool Hides(const rw::BBox &box, const rw::Matrix &toPicture) const;

private:
    void AddTriangle(const CVector &a, const CVector &b, const CVector &c);

    float m_nearest;
    alignas(16) float m_nearness[HEIGHT][WIDTH]; // 1 / distance; 0 where nothing stands
};
