/*
 * Keeps the ground's heights and places things on them while the city grows. GroundIndex sorts
 * walkable triangles by place, and Put and PutTree ask it how high a thing stands, so the ground
 * below has to be added first. PutTree also leaves the tree's shade and its distant likeness.
 */
#include "city/Town.h"

#include "art/FarAtlas.h"
#include "art/Trees.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

void GroundIndex::Add(const Mesh &mesh) {
    // Steep faces are left out: 0.5 is the cosine of 60 degrees, and the first corner's normal
    // decides.
    for(const MeshFace &f : mesh.faces)
        if(mesh.vertices[f.a].normal.z > 0.5f)
            if(const Slope slope{ mesh.vertices[f.a].pos, mesh.vertices[f.b].pos, mesh.vertices[f.c].pos };
               slope.Area() > 0)
                m_slopes.Add(slope.Extent(), slope);
}

float GroundIndex::At(Vec2 p, float missing) const {
    float best = missing;
    for(const Slope &slope : m_slopes.At(p))
        best = std::max(best, slope.HeightAt(p, 1e-4f).value_or(missing));
    return best;
}

Piece &Town::NewPiece(const std::string &name, const std::string &dictionary, int district) {
    Piece piece;
    piece.name = name;
    piece.dictionary = dictionary;
    piece.district = district;
    pieces.push_back(std::move(piece));
    return pieces.back();
}

void Town::Put(const std::string &model, Vec2 place, float heading, float raise) {
    if(IsBeforeGarage(place) || IsInStation(place))
        return;
    furniture.push_back({ model, { place, ground.At(place, 8) + raise }, heading });
}

void Town::PutTree(const std::string &model, Vec2 place, const Block &block) {
    static const std::map<std::string, std::pair<TreeKind, float>> forms = [] {
        std::map<std::string, std::pair<TreeKind, float>> result;
        for(const TreeModel &tree : TreeModels())
            result[tree.name] = { tree.kind, tree.size };
        return result;
    }();
    // Put makes the same test, but silently: without this one, furniture.back() below would be
    // some other thing.
    if(IsBeforeGarage(place) || IsInStation(place))
        return;
    Put(model, place, place.x * 7 + place.y * 3, -0.05f);
    const auto [kind, size] = forms.at(model);
    AddTreeShade(shade, furniture.back().pos, kind, size);
    AddFarTree(LandOf(block).farTrees, furniture.back().pos, kind, size);
}

} // namespace democity
