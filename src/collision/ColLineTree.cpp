#include "collision/ColLineTree.h"

#include "collision/ColModel.h"

#include <algorithm>
#include <cfloat>

// What rounding can move a crossing out of its triangle: a fixed part, and one that grows with the distance from the
// model's origin.
const float MARGIN = 0.002f;
const float MARGIN_PER_METRE = 2.0e-5f;

struct CColLineTree::Item {
    CBox box;
    int triangle;
};

static CBox WithMargin(CBox box) {
    for(int axis = 0; axis < 3; axis++) {
        float &low = (&box.min.x)[axis], &high = (&box.max.x)[axis];
        const float margin = MARGIN + MARGIN_PER_METRE * std::max(std::fabs(low), std::fabs(high));
        low -= margin;
        high += margin;
    }
    return box;
}

static void Include(CBox &box, const CBox &other) {
    for(int axis = 0; axis < 3; axis++) {
        (&box.min.x)[axis] = std::min((&box.min.x)[axis], (&other.min.x)[axis]);
        (&box.max.x)[axis] = std::max((&box.max.x)[axis], (&other.max.x)[axis]);
    }
}

static CBox Nothing() { return { CVector(FLT_MAX, FLT_MAX, FLT_MAX), CVector(-FLT_MAX, -FLT_MAX, -FLT_MAX) }; }

template <class Item>
static CBox Around(const Item *first, const Item *end) {
    CBox box = Nothing();
    for(; first != end; first++)
        Include(box, first->box);
    return box;
}

// ---------------------------------------------------------------- the tree

CColLineTree::CColLineTree(const CColModel &model) : m_vertices(model.vertices), m_triangles(model.triangles) {
    m_boxes.resize((model.numBoxes + 3) / 4);
    for(int i = 0; i < model.numBoxes; i++)
        m_boxes[i / 4].Set(i % 4, WithMargin(model.boxes[i]));

    std::vector<Item> items(std::max<int>(model.numTriangles, 0));
    for(int i = 0; i < model.numTriangles; i++) {
        const CColTriangle &triangle = m_triangles[i];
        CBox box = Nothing();
        for(int corner : { triangle.a, triangle.b, triangle.c })
            Include(box, { m_vertices[corner], m_vertices[corner] });
        items[i] = { WithMargin(box), i };
    }
    m_leaves.reserve(items.size() / 3 + 1);
    m_root = Build(items.data(), items.data() + items.size());
    if(m_root >= 0)
        m_top = m_nodes[m_root];
}

// Half the surface: a line meets a box as often as that is large.
static float SurfaceOf(const CBox &box) {
    const CVector size = box.max - box.min;
    return size.x * size.y + size.y * size.z + size.z * size.x;
}

// Where to part the triangles, so that lines meet as few as possible. Full leaves on the left, and neither side below a
// quarter: this bounds the depth.
template <class Item>
static Item *Part(Item *first, Item *end) {
    CBox middles = Nothing();
    for(const Item *item = first; item != end; item++) {
        const CVector middle = item->box.min + item->box.max;
        Include(middles, { middle, middle });
    }
    const CVector size = middles.max - middles.min;
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    std::sort(first, end, [axis](const Item &a, const Item &b) {
        const float placeA = (&a.box.min.x)[axis] + (&a.box.max.x)[axis],
                    placeB = (&b.box.min.x)[axis] + (&b.box.max.x)[axis];
        return placeA < placeB || (placeA == placeB && a.triangle < b.triangle);
    });

    const int num = static_cast<int>(end - first);
    const int from = std::max(num / 4 / 4 * 4, 4), to = std::max(num - num / 4, from);
    static std::vector<float> right; // surface of what is behind each place
    right.assign(num + 1, 0.0f);
    CBox box = Nothing();
    for(int i = num - 1; i >= from; i--) {
        Include(box, first[i].box);
        right[i] = SurfaceOf(box);
    }
    box = Nothing();
    int best = from;
    float lowest = FLT_MAX;
    for(int i = 0; i <= to && i < num; i++) {
        if(i >= from && i % 4 == 0) {
            const float cost = SurfaceOf(box) * static_cast<float>(i) + right[i] * static_cast<float>(num - i);
            if(cost < lowest) {
                lowest = cost;
                best = i;
            }
        }
        Include(box, first[i].box);
    }
    return first + best;
}

int32_t CColLineTree::Build(Item *first, Item *end) {
    if(end - first <= 4)
        return AddLeaf(first, end);
    Item *parts[5] = { first, end };
    int numParts = 1;
    while(numParts < 4) {
        int largest = 0;
        for(int i = 1; i < numParts; i++)
            if(parts[i + 1] - parts[i] > parts[largest + 1] - parts[largest])
                largest = i;
        if(parts[largest + 1] - parts[largest] <= 4)
            break;
        Item *middle = Part(parts[largest], parts[largest + 1]);
        std::copy_backward(parts + largest + 1, parts + numParts + 1, parts + numParts + 2);
        parts[largest + 1] = middle;
        numParts++;
    }
    const int32_t number = static_cast<int32_t>(m_nodes.size());
    m_nodes.emplace_back();
    for(int i = 0; i < numParts; i++) {
        m_nodes[number].boxes.Set(i, Around(parts[i], parts[i + 1]));
        const int32_t child = Build(parts[i], parts[i + 1]); // the nodes may move meanwhile
        m_nodes[number].children[i] = child;
    }
    return number;
}

int32_t CColLineTree::AddLeaf(const Item *first, const Item *end) {
    Leaf leaf = {};
    leaf.dist = AllFour(FLT_MAX); // empty places lie out of reach
    for(int i = 0; first + i != end; i++) {
        const CColTriangle &triangle = m_triangles[first[i].triangle];
        const CVector &a = m_vertices[triangle.a], &b = m_vertices[triangle.b], &c = m_vertices[triangle.c];
        CColTrianglePlane plane;
        plane.Set(a, b, c);
        for(int axis = 0; axis < 3; axis++)
            leaf.normal[axis][i] = (&plane.normal.x)[axis];
        leaf.dist[i] = plane.dist;
        const int axis = plane.dir / 2, u = (axis + 2) % 3, v = (axis + 1) % 3;
        const bool isTurned = plane.dir % 2;
        const CVector *corners[3] = { &a, isTurned ? &c : &b, isTurned ? &b : &c };
        for(int k = 0; k < 3; k++) {
            leaf.corners[k][0][i] = (&corners[k]->x)[u];
            leaf.corners[k][1][i] = (&corners[k]->x)[v];
        }
        leaf.axis[i] = axis;
        leaf.triangles[i] = static_cast<int16_t>(first[i].triangle);
        leaf.surfaces[i] = triangle.surface;
    }
    m_leaves.push_back(leaf);
    return ~static_cast<int32_t>(m_leaves.size() - 1);
}

// ---------------------------------------------------------------- lines

// Step by step what CrossTriangle() in Collision.cpp does with one triangle.
__attribute__((always_inline)) inline CColLineTree::Crossing CColLineTree::Cross(const CColLine &line,
                                                                                 const Leaf &leaf) {
    const auto height = [&](const CVector &p) {
        return leaf.normal[0] * p.x + leaf.normal[1] * p.y + leaf.normal[2] * p.z - leaf.dist;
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

    const FourInts isX = leaf.axis == 0, isY = leaf.axis == 1;
    const FourFloats u = isX ? crossing.point[2] : isY ? crossing.point[0] : crossing.point[1];
    const FourFloats v = isX ? crossing.point[1] : isY ? crossing.point[2] : crossing.point[0];
    const auto side = [&](int a, int b) {
        const FourFloats *first = leaf.corners[a], *second = leaf.corners[b];
        return (u - first[0]) * (second[1] - first[1]) - (v - first[1]) * (second[0] - first[0]);
    };
    crossing.bits &= Bits((side(0, 2) >= zero) & (side(0, 1) <= zero) & (side(2, 1) >= zero));
    return crossing;
}

// Trees lie all over the memory: what is looked at soon had better be on its way.
inline void CColLineTree::Fetch(int32_t child) const {
    if(child >= 0) {
        __builtin_prefetch(&m_nodes[child]);
        __builtin_prefetch(reinterpret_cast<const char *>(&m_nodes[child]) + 64);
        return;
    }
    const char *leaf = reinterpret_cast<const char *>(&m_leaves[~child]);
    __builtin_prefetch(leaf);
    __builtin_prefetch(leaf + 64);
    __builtin_prefetch(leaf + 128);
}

// Calls visit(leaf) for those that the line may meet before `until`, roughly from its start on, until it answers true.
template <class Visit>
void CColLineTree::Walk(const CLineForBoxes &line, const float &until, Visit visit) const {
    if(m_root < 0) {
        visit(m_leaves[~m_root]);
        return;
    }
    struct Waiting {
        int32_t child;
        float enter;
    } stack[128]; // three more a level, and a level has at most three quarters of the one above
    int num = 0;
    stack[num++] = { m_root, 0.0f };
    while(num > 0) {
        const Waiting next = stack[--num];
        if(next.enter > until)
            continue;
        if(next.child < 0) {
            if(visit(m_leaves[~next.child]))
                return;
            continue;
        }
        const Node &node = next.child == m_root ? m_top : m_nodes[next.child];
        FourFloats enter;
        const int before = num;
        for(unsigned bits = line.Meet(node.boxes, until, enter); bits; bits &= bits - 1) {
            const int i = std::countr_zero(bits);
            int place = num++;
            for(; place > before && stack[place - 1].enter < enter[i]; place--) // the nearest on top
                stack[place] = stack[place - 1];
            stack[place] = { node.children[i], enter[i] };
            Fetch(node.children[i]);
        }
    }
}

static bool IsIn(uint64_t surfaces, uint8_t surface) { return surface < 64 && surfaces >> surface & 1; }

CColLineTree::Hit CColLineTree::FindNearest(const CColLine &line, const CLineForBoxes &forBoxes, float limit,
                                            uint64_t ignored) const {
    Hit hit;
    hit.triangle = -1;
    hit.t = limit;
    Walk(forBoxes, hit.t, [&](const Leaf &leaf) {
        const Crossing crossing = Cross(line, leaf);
        for(unsigned bits = crossing.bits; bits; bits &= bits - 1) {
            const int i = std::countr_zero(bits);
            const float t = crossing.t[i];
            const bool isFirstOfEqual = t == hit.t && leaf.triangles[i] < hit.triangle;
            if(!(t < hit.t || isFirstOfEqual) || IsIn(ignored, leaf.surfaces[i]))
                continue;
            hit = { leaf.triangles[i], t, CVector(crossing.point[0][i], crossing.point[1][i], crossing.point[2][i]),
                    CVector(leaf.normal[0][i], leaf.normal[1][i], leaf.normal[2][i]), leaf.surfaces[i] };
        }
        return false;
    });
    return hit;
}

bool CColLineTree::IsMet(const CColLine &line, const CLineForBoxes &forBoxes, uint64_t ignored) const {
    const float end = 1.0f;
    bool isMet = false;
    Walk(forBoxes, end, [&](const Leaf &leaf) {
        for(unsigned bits = Cross(line, leaf).bits; bits && !isMet; bits &= bits - 1)
            isMet = !IsIn(ignored, leaf.surfaces[std::countr_zero(bits)]);
        return isMet;
    });
    return isMet;
}
