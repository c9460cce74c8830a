#pragma once

#include "collision/LineBoxes.h"

#include <bit>
#include <vector>

class CColModel;

// The volumes of a model, packed four by four: what lines look at. The triangles are sorted by place into a tree and
// have their planes with them. It answers to the last bit what a test of one triangle after the other answers
// (CCollision::ProcessLineTriangle), the first of equally near ones included. 60 bytes a triangle; made in a tenth of a
// millisecond for most models.
class CColLineTree {
public:
    explicit CColLineTree(const CColModel &model);

    // Calls visit(index), in order, for each box of the model that the line may meet before `until`, which the visits
    // may lower, until it answers true.
    template <class Visit>
    bool VisitBoxes(const CLineForBoxes &line, const float &until, Visit visit) const {
        for(size_t i = 0; i < m_boxes.size(); i++) {
            FourFloats enter;
            for(unsigned bits = line.Meet(m_boxes[i], until, enter); bits; bits &= bits - 1)
                if(visit(static_cast<int>(i) * 4 + std::countr_zero(bits)))
                    return true;
        }
        return false;
    }

    struct Hit {
        int triangle; // -1 for none
        float t;      // part of the line
        CVector point, normal;
        uint8_t surface;
    };
    // The nearest triangle before `limit`. `ignored`: a bit for each surface that lines pass.
    Hit FindNearest(const CColLine &line, const CLineForBoxes &forBoxes, float limit, uint64_t ignored) const;
    bool IsMet(const CColLine &line, const CLineForBoxes &forBoxes, uint64_t ignored) const;

private:
    // A number from 0 on names a node, one below 0 a leaf: ~number.
    struct alignas(64) Node {
        CFourBoxes boxes;
        int32_t children[4];
    };
    struct alignas(64) Leaf {
        FourFloats normal[3], dist; // of the planes
        FourFloats corners[3][2];   // seen along the axis nearest to the normal, in the order of the test
        FourInts axis;              // that one
        int16_t triangles[4];
        uint8_t surfaces[4];
    };
    struct Crossing {
        unsigned bits; // triangles that the line crosses
        FourFloats t, point[3];
    };
    static Crossing Cross(const CColLine &line, const Leaf &leaf);

    struct Item;
    int32_t Build(Item *first, Item *end);
    int32_t AddLeaf(const Item *first, const Item *end);

    template <class Visit>
    void Walk(const CLineForBoxes &line, const float &until, Visit visit) const;

    void Fetch(int32_t child) const;

    const CVector *m_vertices;
    const CColTriangle *m_triangles;
    int32_t m_root = 0;
    Node m_top; // the first of the nodes again: a line that looks at the tree has it at hand
    std::vector<CFourBoxes> m_boxes;
    std::vector<Node> m_nodes;
    std::vector<Leaf> m_leaves;
};
