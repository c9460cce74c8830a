#pragma once

#include "collision/BoxTree.h"

class CColModel;

// `surfaces` has a bit for each.
inline bool IsIn(uint64_t surfaces, uint8_t surface) { return surface < 64 && surfaces >> surface & 1; }

// Four triangles of a model that a line is held against at once, with their planes. They answer to the last bit what a
// test of one triangle after the other answers (CCollision::ProcessLineTriangle), the first of equally near ones
// included. `ignored` has a bit for each surface that lines pass.
class alignas(64) CFourTriangles {
public:
    CFourTriangles(const CColModel &model, const CBoxTree::Item *items, int num);

    struct Hit {
        int triangle; // -1 for none
        uint8_t surface;
        float t; // part of the line; before the first hit, where the search ends
        CVector point, normal;
    };
    void FindNearest(const CColLine &line, uint64_t ignored, Hit &hit) const;
    bool IsMet(const CColLine &line, uint64_t ignored) const;

    void Fetch() const; // from memory, for a line that comes soon

private:
    struct Crossing {
        unsigned bits; // triangles that the line crosses
        FourFloats t, point[3];
    };
    Crossing Cross(const CColLine &line) const;

    FourFloats m_normal[3], m_dist; // of the planes
    FourFloats m_corners[3][2];     // seen along the axis nearest to the normal, in the order of the test
    FourInts m_axis;                // that one
    int16_t m_triangles[4];         // where there are fewer, the first again
    uint8_t m_surfaces[4];
};

// The volumes of a model, packed four by four: what lines look at. 70 bytes a triangle; made in one or two
// tenths of a millisecond for most models.
class CColLineTree {
public:
    typedef CFourTriangles::Hit Hit;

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

    void FindNearest(const CColLine &line, const CLineForBoxes &forBoxes, uint64_t ignored, Hit &hit) const;
    bool IsMet(const CColLine &line, const CLineForBoxes &forBoxes, uint64_t ignored) const;

    // Calls visit(four, box) for all triangles, neighbours together.
    template <class Visit>
    void ForAllTriangles(Visit visit) const {
        for(size_t i = 0; i < m_fours.size(); i++)
            visit(m_fours[i], m_boxesOfFours[i]);
    }

private:
    std::vector<CFourBoxes> m_boxes;
    CBoxTree m_tree;
    std::vector<CFourTriangles> m_fours; // its leaves
    std::vector<CBox> m_boxesOfFours;
};
