#include "collision/BoxTree.h"

#include <algorithm>
#include <cfloat>

typedef CBoxTree::Item Item;

static CBox Around(const Item *first, const Item *end) {
    CBox box = EmptyBox();
    for(; first != end; first++)
        Include(box, first->box);
    return box;
}

// Half the surface: a line meets a box as often as that is large.
static float SurfaceOf(const CBox &box) {
    const CVector size = box.max - box.min;
    return size.x * size.y + size.y * size.z + size.z * size.x;
}

// Where an item lies along an axis. Short, since most of the time goes into sorting them.
struct ItemPlace {
    float middle; // twice
    int number, item;

    bool operator<(const ItemPlace &other) const {
        return middle < other.middle || (middle == other.middle && number < other.number);
    }
};

static void Sort(const Item *items, int num, int axis, std::vector<ItemPlace> &places) {
    places.resize(num);
    for(int i = 0; i < num; i++) {
        const CBox &box = items[i].box;
        places[i] = { (&box.min.x)[axis] + (&box.max.x)[axis], items[i].number, i };
    }
    std::sort(places.begin(), places.end());
}

// Where to part sorted items so that lines meet as few as possible; 0 when no place costs less than `lowest`. Full
// leaves on the left, and neither side below a quarter: this bounds the depth.
static int FindCut(const Item *items, const std::vector<ItemPlace> &places, int leafSize, float &lowest) {
    const int num = static_cast<int>(places.size());
    const int from = std::max(num / 4 / leafSize * leafSize, leafSize), to = std::max(num - num / 4, from);
    static std::vector<float> right; // surface of what is behind each place
    right.resize(num);
    CBox box = EmptyBox();
    for(int i = num - 1; i >= from; i--) {
        Include(box, items[places[i].item].box);
        right[i] = SurfaceOf(box);
    }
    box = EmptyBox();
    int best = 0;
    for(int i = 0; i <= to && i < num; i++) {
        if(i >= from && i % leafSize == 0) {
            const float cost = SurfaceOf(box) * static_cast<float>(i) + right[i] * static_cast<float>(num - i);
            if(cost < lowest) {
                lowest = cost;
                best = i;
            }
        }
        Include(box, items[places[i].item].box);
    }
    return best;
}

static Item *Part(Item *first, Item *end, int leafSize) {
    const int num = static_cast<int>(end - first);
    int cut = std::max(num / 2 / leafSize, 1) * leafSize;
    if(num <= 2)
        return first + cut;
    static std::vector<ItemPlace> places, best;
    float lowest = FLT_MAX;
    for(int axis = 0; axis < 3; axis++) {
        Sort(first, num, axis, places);
        const int better = FindCut(first, places, leafSize, lowest);
        if(better)
            cut = better;
        if(better || axis == 0)
            best.swap(places);
    }
    static std::vector<Item> before;
    before.assign(first, end);
    for(int i = 0; i < num; i++)
        first[i] = before[best[i].item];
    return first + cut;
}

void CBoxTree::Build(std::vector<Item> &items, int leafSize, const AddLeaf &addLeaf) {
    m_nodes.clear();
    m_numLeaves = 0;
    m_root = MakeNode(items.data(), items.data() + items.size(), leafSize, addLeaf);
}

CBoxTree::Node CBoxTree::MakeNode(Item *first, Item *end, int leafSize, const AddLeaf &addLeaf) {
    Item *parts[5] = { first, end };
    int numParts = first == end ? 0 : 1;
    while(numParts > 0 && numParts < 4) {
        int largest = -1; // the one that costs lines most
        float highest = 0.0f;
        for(int i = 0; i < numParts; i++) {
            const int num = static_cast<int>(parts[i + 1] - parts[i]);
            const float cost = SurfaceOf(Around(parts[i], parts[i + 1])) * static_cast<float>(num);
            if(num > leafSize && (largest < 0 || cost > highest)) {
                highest = cost;
                largest = i;
            }
        }
        if(largest < 0)
            break;
        Item *middle = Part(parts[largest], parts[largest + 1], leafSize);
        std::copy_backward(parts + largest + 1, parts + numParts + 1, parts + numParts + 2);
        parts[largest + 1] = middle;
        numParts++;
    }
    Node node = {};
    for(int i = 0; i < numParts; i++) {
        node.boxes.Set(i, Around(parts[i], parts[i + 1]));
        if(parts[i + 1] - parts[i] <= leafSize) {
            addLeaf(parts[i], parts[i + 1]);
            node.children[i] = ~m_numLeaves++;
        } else {
            node.children[i] = static_cast<int32_t>(m_nodes.size());
            m_nodes.emplace_back();
            const Node child = MakeNode(parts[i], parts[i + 1], leafSize, addLeaf); // the nodes may move meanwhile
            m_nodes[node.children[i]] = child;
        }
    }
    return node;
}
