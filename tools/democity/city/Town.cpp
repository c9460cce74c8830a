#include "city/Town.h"

#include "art/FarAtlas.h"
#include "art/Trees.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

void GroundIndex::Add(Vec3 a, Vec3 b, Vec3 c) {
    const int index = int(m_triangles.size());
    m_triangles.push_back({ a, b, c });
    const auto cell = [](float v) { return int(std::floor(v / CELL)); };
    for(int x = cell(std::min({ a.x, b.x, c.x })); x <= cell(std::max({ a.x, b.x, c.x })); x++)
        for(int y = cell(std::min({ a.y, b.y, c.y })); y <= cell(std::max({ a.y, b.y, c.y })); y++)
            m_cells[{ x, y }].push_back(index);
}

void GroundIndex::Add(const Mesh &mesh) {
    for(const MeshFace &f : mesh.faces)
        if(mesh.vertices[f.a].normal.z > 0.5f)
            Add(mesh.vertices[f.a].pos, mesh.vertices[f.b].pos, mesh.vertices[f.c].pos);
}

float GroundIndex::At(Vec2 p, float missing) const {
    const auto cell = m_cells.find({ int(std::floor(p.x / CELL)), int(std::floor(p.y / CELL)) });
    if(cell == m_cells.end())
        return missing;
    float best = missing;
    for(int index : cell->second) {
        const Triangle &t = m_triangles[size_t(index)];
        const Vec2 ab = (t.b - t.a).Flat(), ac = (t.c - t.a).Flat(), ap = p - t.a.Flat();
        const float area = Cross(ab, ac);
        if(area < 1e-6f)
            continue;
        const float wb = Cross(ap, ac) / area, wc = Cross(ab, ap) / area;
        if(wb >= -1e-4f && wc >= -1e-4f && wb + wc <= 1.0002f)
            best = std::max(best, t.a.z + (t.b.z - t.a.z) * wb + (t.c.z - t.a.z) * wc);
    }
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
    if(IsBeforeGarage(place))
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
    if(IsBeforeGarage(place))
        return;
    Put(model, place, place.x * 7 + place.y * 3, -0.05f);
    const auto [kind, size] = forms.at(model);
    AddTreeShade(shade, furniture.back().pos, kind, size);
    AddFarTree(LandOf(block).farTrees, furniture.back().pos, kind, size);
}

} // namespace democity
