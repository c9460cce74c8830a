#include "collision/ColTriangleBounds.h"

#include <algorithm>
#include <cfloat>

// What rounding can move a contact out of its triangle: a fixed part, and one that grows with the distance from the
// model's origin.
const float MARGIN = 0.002f;
const float MARGIN_PER_METRE = 2.0e-5f;

static void BoundAxis(float a, float b, float c, float &centre, float &half) {
    const auto [low, high] = std::minmax({ a, b, c });
    centre = (low + high) * 0.5f;
    half = (high - low) * 0.5f + MARGIN + MARGIN_PER_METRE * std::max(std::fabs(low), std::fabs(high));
}

CColTriangleBounds::CColTriangleBounds(const CVector *vertices, const CColTriangle *triangles, int numTriangles)
    : m_blocks(new Block[(numTriangles + 3) / 4]), m_numBlocks((numTriangles + 3) / 4) {
    for(int i = 0; i < m_numBlocks * 4; i++) {
        Block &block = m_blocks[i / 4];
        const int lane = i % 4;
        CVector centre, half;
        if(i < numTriangles) {
            const CVector &a = vertices[triangles[i].a], &b = vertices[triangles[i].b], &c = vertices[triangles[i].c];
            BoundAxis(a.x, b.x, c.x, centre.x, half.x);
            BoundAxis(a.y, b.y, c.y, centre.y, half.y);
            BoundAxis(a.z, b.z, c.z, centre.z, half.z);
        } else {
            centre = CVector(0.0f, 0.0f, 0.0f);
            half = CVector(-FLT_MAX, -FLT_MAX, -FLT_MAX); // nothing meets the rest of the last block
        }
        block.centre.x[lane] = centre.x;
        block.centre.y[lane] = centre.y;
        block.centre.z[lane] = centre.z;
        block.half.x[lane] = half.x;
        block.half.y[lane] = half.y;
        block.half.z[lane] = half.z;
    }
}
