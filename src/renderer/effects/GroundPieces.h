#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// A rectangle over the ground, seen from above. Front and side reach from its centre to the middle of two edges.
struct GroundArea {
    CVector centre;
    float frontX, frontY;
    float sideX, sideY;
    float above, below; // m from the centre's height
};

// A flat piece of what can be stood on, cut at the edges of the area.
struct GroundPiece {
    static constexpr int MAX_POINTS = 7; // a triangle, cut by four lines
    int32_t numPoints;
    CVector points[MAX_POINTS];
    float u[MAX_POINTS], v[MAX_POINTS]; // place in the area, 0 to 1
};

// The buildings' ground in the area; what finds no room is left out. The number of pieces written.
int FindGroundPieces(const GroundArea &area, GroundPiece *pieces, int maxPieces);
