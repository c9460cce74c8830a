#pragma once

#include "art/Trees.h"

namespace democity {

// What makes one kind differ from another.
struct TreeLook {
    const char *texture;
    TreeForm form;
    uint32_t light, dark, bark; // colours of leaves above and within
    float leaf, leafWidth;      // pixels
    int leaves;                 // on a card
    int cards;
};

extern const TreeLook treeLooks[NUM_TREE_KINDS];

} // namespace democity
