#include "collision/ColTriangleBounds.h"

#include "collision/Rounding.h"

#include <algorithm>
#include <cfloat>

template <class Floats>
static void BoundAxis(float a, float b, float c, Floats &centre, Floats &half) {
    const auto [low, high] = std::minmax({ a, b, c });
    centre[0] = (low + high) * 0.5f;
    half[0] = (high - low) * 0.5f + MARGIN + MARGIN_PER_METRE * std::max(std::fabs(low), std::fabs(high));
}

CColTriangleBounds::CColTriangleBounds(int capacity) : m_blocks(new Block[(capacity + 3) / 4]()) {}

CColTriangleBounds::CColTriangleBounds(const CVector *vertices, const CColTriangle *triangles, int numTriangles)
    : CColTriangleBounds(numTriangles) {
    for(int i = 0; i < numTriangles; i++) {
        const CVector &a = vertices[triangles[i].a], &b = vertices[triangles[i].b], &c = vertices[triangles[i].c];
        Block one;
        BoundAxis(a.x, b.x, c.x, one.centre.x, one.half.x);
        BoundAxis(a.y, b.y, c.y, one.centre.y, one.half.y);
        BoundAxis(a.z, b.z, c.z, one.centre.z, one.half.z);
        Set(m_num++, one, 0);
    }
    if(m_num > 2 * GROUP_SIZE) {
        m_groups = new CColTriangleBounds((m_num + GROUP_SIZE - 1) / GROUP_SIZE);
        for(int i = 0; i < m_num; i += GROUP_SIZE)
            m_groups->AddGroup(*this, i, std::min(i + GROUP_SIZE, m_num));
    }
}

void CColTriangleBounds::AddGroup(const CColTriangleBounds &from, int first, int end) {
    Block group;
    for(Floats Vectors::*axis : { &Vectors::x, &Vectors::y, &Vectors::z }) {
        float low = FLT_MAX, high = -FLT_MAX;
        for(int i = first; i < end; i++) {
            const Block &block = from.m_blocks[i / 4];
            const float centre = (block.centre.*axis)[i % 4], half = (block.half.*axis)[i % 4];
            low = std::min(low, centre - half);
            high = std::max(high, centre + half);
        }
        (group.centre.*axis)[0] = (low + high) * 0.5f;
        (group.half.*axis)[0] = (high - low) * 0.5f + MARGIN;
    }
    Set(m_num++, group, 0);
}

void CColTriangleBounds::Set(int index, const Block &from, int lane) {
    Block &to = m_blocks[index / 4];
    const int place = index % 4;
    to.centre.x[place] = from.centre.x[lane];
    to.centre.y[place] = from.centre.y[lane];
    to.centre.z[place] = from.centre.z[lane];
    to.half.x[place] = from.half.x[lane];
    to.half.y[place] = from.half.y[lane];
    to.half.z[place] = from.half.z[lane];
}
