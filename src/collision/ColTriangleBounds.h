#pragma once

#include "collision/ColPrimitives.h"
#include "core/math/FourFloats.h"

#include <algorithm>
#include <bit>

// A box round each triangle of a model, four to a block, so that most triangles are ruled out four at a time without a
// look at their planes. The boxes are a little too large: what the full test would hit is never ruled out.
class CColTriangleBounds {
public:
    CColTriangleBounds(const CVector *vertices, const CColTriangle *triangles, int numTriangles);
    explicit CColTriangleBounds(int capacity); // empty, to be filled with Add()
    ~CColTriangleBounds() {
        delete[] m_blocks;
        delete m_groups;
    }
    CColTriangleBounds(const CColTriangleBounds &) = delete;
    CColTriangleBounds &operator=(const CColTriangleBounds &) = delete;

    // A selection of another model's triangles, which count from 0 here.
    void Clear() { m_num = 0; }
    void Add(const CColTriangleBounds &from, int index) { Set(m_num++, from.m_blocks[index / 4], index % 4); }

    // Calls visit(index), in order, for each triangle that the sphere or the segment may touch, until it answers true.
    template <class Visitor>
    bool FindNearSphere(const CSphere &sphere, Visitor &&visit) const {
        const Reach reach(sphere);
        return Find([&](const Block &block) { return reach.Meets(block); }, visit);
    }
    template <class Visitor>
    bool FindNearLine(const CColLine &line, Visitor &&visit) const {
        const Segment segment(line);
        return Find([&](const Block &block) { return segment.Meets(block); }, visit);
    }

private:
    typedef FourFloats Floats;
    typedef FourInts Mask;

    struct Vectors {
        Floats x, y, z;
    };
    struct Block {
        Vectors centre;
        Vectors half; // size from the centre
    };

    struct Reach {
        Vectors centre;
        Floats radius;

        explicit Reach(const CSphere &sphere)
            : centre{ AllFour(sphere.centre.x), AllFour(sphere.centre.y), AllFour(sphere.centre.z) },
              radius(AllFour(sphere.radius)) {}
        Mask Meets(const Block &block) const {
            return (Abs(centre.x - block.centre.x) <= block.half.x + radius) &
                   (Abs(centre.y - block.centre.y) <= block.half.y + radius) &
                   (Abs(centre.z - block.centre.z) <= block.half.z + radius);
        }
    };

    // Separating axes of a segment and a box: those of the box, and those at right angles to one of them and the
    // segment.
    struct Segment {
        Vectors middle, half, halfAbs;

        explicit Segment(const CColLine &line) {
            const CVector m = (line.p0 + line.p1) * 0.5f, h = (line.p1 - line.p0) * 0.5f;
            middle = { AllFour(m.x), AllFour(m.y), AllFour(m.z) };
            half = { AllFour(h.x), AllFour(h.y), AllFour(h.z) };
            halfAbs = { Abs(half.x), Abs(half.y), Abs(half.z) };
        }
        Mask Meets(const Block &block) const {
            const Floats x = middle.x - block.centre.x, y = middle.y - block.centre.y, z = middle.z - block.centre.z;
            const Vectors &size = block.half;
            const Mask mask =
                (Abs(x) <= size.x + halfAbs.x) & (Abs(y) <= size.y + halfAbs.y) & (Abs(z) <= size.z + halfAbs.z);
            if(!Bits(mask))
                return mask; // most blocks end here
            return mask & (Abs(half.y * z - half.z * y) <= halfAbs.y * size.z + halfAbs.z * size.y) &
                   (Abs(half.z * x - half.x * z) <= halfAbs.z * size.x + halfAbs.x * size.z) &
                   (Abs(half.x * y - half.y * x) <= halfAbs.x * size.y + halfAbs.y * size.x);
        }
    };

    template <class Test, class Visitor>
    bool Find(Test &&meets, Visitor &&visit) const {
        if(!m_groups)
            return FindIn(0, m_num, meets, visit);
        return m_groups->FindIn(0, m_groups->m_num, meets, [&](int group) {
            return FindIn(group * GROUP_SIZE, std::min((group + 1) * GROUP_SIZE, m_num), meets, visit);
        });
    }
    template <class Test, class Visitor>
    bool FindIn(int first, int end, Test &&meets, Visitor &&visit) const {
        for(; first < end; first += 4)
            for(unsigned bits = Bits(meets(m_blocks[first / 4])); bits; bits &= bits - 1) {
                const int index = first + std::countr_zero(bits);
                if(index < end && visit(index)) // the last block may hold fewer than four
                    return true;
            }
        return false;
    }

    static const int GROUP_SIZE = 32;

    void AddGroup(const CColTriangleBounds &from, int first, int end);
    void Set(int index, const Block &from, int lane);

    Block *m_blocks;
    int m_num = 0;
    CColTriangleBounds *m_groups = nullptr; // boxes round each GROUP_SIZE of ours; neighbours mostly lie side by side
};
