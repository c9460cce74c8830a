#include "collision/ColLineTree.h"

#include "collision/ColModel.h"
#include "collision/Rounding.h"

#include <algorithm>
#include <cfloat>

static CBox WithMargin(CBox box) {
    for(int axis = 0; axis < 3; axis++) {
        float &low = (&box.min.x)[axis], &high = (&box.max.x)[axis];
        const float margin = MARGIN + MARGIN_PER_METRE * std::max(std::fabs(low), std::fabs(high));
        low -= margin;
        high += margin;
    }
    return box;
}

// ---------------------------------------------------------------- the tree

CColLineTree::CColLineTree(const CColModel &model) {
    m_boxes.resize((model.numBoxes + 3) / 4);
    for(int i = 0; i < model.numBoxes; i++)
        m_boxes[i / 4].Set(i % 4, WithMargin(model.boxes[i]));

    std::vector<CBoxTree::Item> items(std::max<int>(model.numTriangles, 0));
    for(int i = 0; i < model.numTriangles; i++) {
        const CColTriangle &triangle = model.triangles[i];
        CBox box = EmptyBox();
        for(int corner : { triangle.a, triangle.b, triangle.c })
            Include(box, { model.vertices[corner], model.vertices[corner] });
        items[i] = { WithMargin(box), i };
    }
    m_fours.reserve(items.size() / 3 + 1);
    m_boxesOfFours.reserve(items.size() / 3 + 1);
    m_tree.Build(items, 4, [&](const CBoxTree::Item *first, const CBoxTree::Item *end) {
        m_fours.emplace_back(model, first, static_cast<int>(end - first));
        m_boxesOfFours.push_back(EmptyBox());
        for(; first != end; first++)
            Include(m_boxesOfFours.back(), first->box);
    });
}

CFourTriangles::CFourTriangles(const CColModel &model, const CBoxTree::Item *items, int num) {
    for(int i = 0; i < 4; i++) {
        m_triangles[i] = static_cast<int16_t>(items[i < num ? i : 0].number);
        const CColTriangle &triangle = model.triangles[m_triangles[i]];
        m_surfaces[i] = triangle.surface;
        const CVector &a = model.vertices[triangle.a], &b = model.vertices[triangle.b], &c = model.vertices[triangle.c];
        CColTrianglePlane plane;
        plane.Set(a, b, c);
        for(int axis = 0; axis < 3; axis++)
            m_normal[axis][i] = (&plane.normal.x)[axis];
        m_dist[i] = i < num ? plane.dist : FLT_MAX; // out of reach
        m_axis[i] = plane.dir / 2;
        const int u = (m_axis[i] + 2) % 3, v = (m_axis[i] + 1) % 3;
        const bool isTurned = plane.dir % 2;
        const CVector *corners[3] = { &a, isTurned ? &c : &b, isTurned ? &b : &c };
        for(int k = 0; k < 3; k++) {
            m_corners[k][0][i] = (&corners[k]->x)[u];
            m_corners[k][1][i] = (&corners[k]->x)[v];
        }
    }
}

// ---------------------------------------------------------------- lines

// Step by step what CrossTriangle() in Collision.cpp does with one triangle.
__attribute__((always_inline)) inline CFourTriangles::Crossing CFourTriangles::Cross(const CColLine &line) const {
    const auto height = [&](const CVector &p) {
        return m_normal[0] * p.x + m_normal[1] * p.y + m_normal[2] * p.z - m_dist;
    };
    Crossing crossing;
    const FourFloats from = height(line.p0), to = height(line.p1), zero = AllFour(0.0f);
    const FourInts misses = ((from > zero) & (to > zero)) | ((from < zero) & (to < zero)) | (from == to);
    crossing.bits = ~Bits(misses) & 15;
    if(!crossing.bits)
        return crossing;
    crossing.t = from / (from - to);
    const CVector way = line.p1 - line.p0;
    crossing.point[0] = line.p0.x + way.x * crossing.t;
    crossing.point[1] = line.p0.y + way.y * crossing.t;
    crossing.point[2] = line.p0.z + way.z * crossing.t;

    const FourInts isX = m_axis == 0, isY = m_axis == 1;
    const FourFloats u = isX ? crossing.point[2] : isY ? crossing.point[0] : crossing.point[1];
    const FourFloats v = isX ? crossing.point[1] : isY ? crossing.point[2] : crossing.point[0];
    const auto side = [&](int a, int b) {
        const FourFloats *first = m_corners[a], *second = m_corners[b];
        return (u - first[0]) * (second[1] - first[1]) - (v - first[1]) * (second[0] - first[0]);
    };
    crossing.bits &= Bits((side(0, 2) >= zero) & (side(0, 1) <= zero) & (side(2, 1) >= zero));
    return crossing;
}

void CFourTriangles::FindNearest(const CColLine &line, uint64_t ignored, Hit &hit) const {
    const Crossing crossing = Cross(line);
    for(unsigned bits = crossing.bits; bits; bits &= bits - 1) {
        const int i = std::countr_zero(bits);
        const float t = crossing.t[i];
        const bool isFirstOfEqual = t == hit.t && m_triangles[i] < hit.triangle;
        if(!(t < hit.t || isFirstOfEqual) || IsIn(ignored, m_surfaces[i]))
            continue;
        hit = { m_triangles[i], m_surfaces[i], t,
                CVector(crossing.point[0][i], crossing.point[1][i], crossing.point[2][i]),
                CVector(m_normal[0][i], m_normal[1][i], m_normal[2][i]) };
    }
}

bool CFourTriangles::IsMet(const CColLine &line, uint64_t ignored) const {
    for(unsigned bits = Cross(line).bits; bits; bits &= bits - 1)
        if(!IsIn(ignored, m_surfaces[std::countr_zero(bits)]))
            return true;
    return false;
}

void CFourTriangles::Fetch() const {
    const char *start = reinterpret_cast<const char *>(this);
    for(int i = 0; i < 3; i++)
        __builtin_prefetch(start + 64 * i);
}

void CColLineTree::FindNearest(const CColLine &line, const CLineForBoxes &forBoxes, uint64_t ignored, Hit &hit) const {
    m_tree.Walk(
        forBoxes, hit.t, [&](int i) { m_fours[i].Fetch(); },
        [&](int i) {
            m_fours[i].FindNearest(line, ignored, hit);
            return false;
        });
}

bool CColLineTree::IsMet(const CColLine &line, const CLineForBoxes &forBoxes, uint64_t ignored) const {
    const float end = 1.0f;
    return m_tree.Walk(
        forBoxes, end, [&](int i) { m_fours[i].Fetch(); }, [&](int i) { return m_fours[i].IsMet(line, ignored); });
}
