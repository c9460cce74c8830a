#pragma once

#include "art/Mesh.h"
#include "base/Random.h"
#include "formats/Textures.h"

#include <span>

namespace democity {

enum TreeKind { TREE_LIME, TREE_BIRCH, TREE_ROUND, TREE_POPLAR, TREE_PINE, TREE_BUSH, TREE_REED, NUM_TREE_KINDS };

// One picture for each kind, in their order, with leaves that have holes, leaves that have none, and bark.
std::vector<Texture> MakeTreeTextures();
const char *DictionaryOf(TreeKind kind); // kinds that follow each other may share one

// A tree at the origin: a dense core, and round it cards of loose leaves that make its outline. The coarser one, for
// 85 m and more, has fewer.
Mesh MakeTree(TreeKind kind, uint32_t seed, float size = 1, bool isCoarser = false);

// The models that the city plants, each made once.
struct TreeModel {
    const char *name;
    TreeKind kind;
    float size;
};
std::span<const TreeModel> TreeModels();

struct TreeForm {
    float trunk, height, radius; // m: lowest leaves, top, half the width
};
TreeForm FormOf(TreeKind kind);

// A few triangles in its place: what throws its shadow, and what one sees from afar, in the far texture.
void AddTreeShade(Mesh &mesh, Vec3 foot, TreeKind kind, float size);
void AddFarTree(Mesh &mesh, Vec3 foot, TreeKind kind, float size);

} // namespace democity
