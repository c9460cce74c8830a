#pragma once

#include "collision/ColPrimitives.h"

// A box round each triangle of a model, four to a block, so that most triangles are ruled out four at a time without a
// look at their planes. The boxes are a little too large: what the full test would hit is never ruled out.
class CColTriangleBounds {
public:
    CColTriangleBounds(const CVector *vertices, const CColTriangle *triangles, int numTriangles);
    ~CColTriangleBounds() { delete[] m_blocks; }
    CColTriangleBounds(const CColTriangleBounds &) = delete;
    CColTriangleBounds &operator=(const CColTriangleBounds &) = delete;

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
    typedef float Floats __attribute__((vector_size(16)));
    typedef int32_t Mask __attribute__((vector_size(16))); // -1 where something holds

    struct Vectors {
        Floats x, y, z;
    };
    struct Block {
        Vectors centre;
        Vectors half; // size from the centre
    };

    static Floats Abs(Floats f) { return (Floats)((Mask)f & 0x7FFFFFFF); }
    static Floats All(float f) { return Floats{ f, f, f, f }; }

    struct Reach {
        Vectors centre;
        Floats radius;

        explicit Reach(const CSphere &sphere)
            : centre{ All(sphere.centre.x), All(sphere.centre.y), All(sphere.centre.z) }, radius(All(sphere.radius)) {}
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
            middle = { All(m.x), All(m.y), All(m.z) };
            half = { All(h.x), All(h.y), All(h.z) };
            halfAbs = { Abs(half.x), Abs(half.y), Abs(half.z) };
        }
        Mask Meets(const Block &block) const {
            const Floats x = middle.x - block.centre.x, y = middle.y - block.centre.y, z = middle.z - block.centre.z;
            const Vectors &size = block.half;
            return (Abs(x) <= size.x + halfAbs.x) & (Abs(y) <= size.y + halfAbs.y) & (Abs(z) <= size.z + halfAbs.z) &
                   (Abs(half.y * z - half.z * y) <= halfAbs.y * size.z + halfAbs.z * size.y) &
                   (Abs(half.z * x - half.x * z) <= halfAbs.z * size.x + halfAbs.x * size.z) &
                   (Abs(half.x * y - half.y * x) <= halfAbs.x * size.y + halfAbs.y * size.x);
        }
    };

    template <class Test, class Visitor>
    bool Find(Test &&meets, Visitor &&visit) const {
        typedef int64_t Halves __attribute__((vector_size(16)));
        for(int i = 0; i < m_numBlocks; i++) {
            const Mask mask = meets(m_blocks[i]);
            const Halves halves = (Halves)mask;
            if(!(halves[0] | halves[1]))
                continue;
            for(int lane = 0; lane < 4; lane++)
                if(mask[lane] && visit(i * 4 + lane))
                    return true;
        }
        return false;
    }

    Block *m_blocks;
    int m_numBlocks;
};
