#pragma once

#include "collision/LineBoxes.h"

#include <bit>
#include <functional>
#include <vector>

// Things sorted by place into a tree of boxes, four in each node: a line looks only at those on its way.
class CBoxTree {
public:
    struct Item {
        CBox box; // a little too large, see CLineForBoxes
        int number;
    };
    // Sorts the items and calls addLeaf(first, end) for each group of neighbours, at most `leafSize` of them. Leaves
    // are numbered from 0 on, in the order of these calls.
    typedef std::function<void(const Item *first, const Item *end)> AddLeaf;
    void Build(std::vector<Item> &items, int leafSize, const AddLeaf &addLeaf);

    // Calls visit(leaf) for those that the line may meet before `until`, which the visits may lower, roughly from its
    // start on, until it answers true; the result is whether it did. fetch(leaf) comes some time before: trees lie all
    // over the memory, and what is looked at soon had better be on its way.
    template <class Fetch, class Visit>
    bool Walk(const CLineForBoxes &line, const float &until, Fetch fetch, Visit visit) const;

private:
    // Of the children, a number from 0 on names a node, one below 0 a leaf: ~number.
    struct alignas(64) Node {
        CFourBoxes boxes;
        int32_t children[4];
    };
    Node MakeNode(Item *first, Item *end, int leafSize, const AddLeaf &addLeaf);

    Node m_root;
    std::vector<Node> m_nodes; // all others
    int32_t m_numLeaves = 0;
};

// A box that contains nothing, and one that is made to contain another.
inline CBox EmptyBox() { return { CVector(1.0e30f, 1.0e30f, 1.0e30f), CVector(-1.0e30f, -1.0e30f, -1.0e30f) }; }
inline void Include(CBox &box, const CBox &other) {
    for(int axis = 0; axis < 3; axis++) {
        (&box.min.x)[axis] = std::min((&box.min.x)[axis], (&other.min.x)[axis]);
        (&box.max.x)[axis] = std::max((&box.max.x)[axis], (&other.max.x)[axis]);
    }
}

template <class Fetch, class Visit>
bool CBoxTree::Walk(const CLineForBoxes &line, const float &until, Fetch fetch, Visit visit) const {
    struct Waiting {
        int32_t child;
        float enter;
    } stack[128]; // three more a level, and a level has at most half of the one above
    int num = 0;
    for(const Node *node = &m_root;;) {
        FourFloats enter;
        const int before = num;
        for(unsigned bits = line.Meet(node->boxes, until, enter); bits; bits &= bits - 1) {
            const int i = std::countr_zero(bits);
            const int32_t child = node->children[i];
            int place = num++;
            for(; place > before && stack[place - 1].enter < enter[i]; place--) // the nearest on top
                stack[place] = stack[place - 1];
            stack[place] = { child, enter[i] };
            if(child < 0) {
                fetch(~child);
            } else {
                __builtin_prefetch(&m_nodes[child]);
                __builtin_prefetch(&m_nodes[child].boxes.sides[2]);
            }
        }
        do {
            do {
                if(num == 0)
                    return false;
                num--;
            } while(stack[num].enter > until);
            if(stack[num].child < 0 && visit(~stack[num].child))
                return true;
        } while(stack[num].child < 0);
        node = &m_nodes[stack[num].child];
    }
}
