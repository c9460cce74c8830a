#include "art/FarAtlas.h"
#include "art/Paint.h"
#include "art/Trees.h"
#include "base/Polygons.h"
#include "base/Random.h"
#include "city/Light.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

// Places inside a polygon that keep their distance from each other and from its edge.
static std::vector<Vec2> Scatter(const std::vector<Vec2> &edge, float distance, float margin, Random &random,
                                 size_t most) {
    const auto [low, high] = Bounds(edge);
    std::vector<Vec2> places;
    const int tries = int((high.x - low.x) * (high.y - low.y) / (distance * distance) * 6);
    for(int i = 0; i < tries && places.size() < most; i++) {
        const Vec2 p{ random.Between(low.x, high.x), random.Between(low.y, high.y) };
        const bool isFree =
            std::none_of(places.begin(), places.end(), [&](Vec2 q) { return (p - q).Length() < distance; });
        if(isFree && IsInside(edge, p, margin))
            places.push_back(p);
    }
    return places;
}

// A wood is planted in groves: many trees that are drawn as one.
void PlantWood(Town &town, const Block &block) {
    Random random("land", Random::Hash(block.area->name));
    static const TreeKind kinds[] = { TREE_PINE, TREE_LIME, TREE_BIRCH };
    std::vector<Mesh> trees, coarserTrees;
    for(uint32_t i = 0; i < 6; i++)
        for(bool isCoarser : { false, true }) {
            Mesh tree = MakeTree(kinds[i % 3], 100 + i, i % 3 == 0 ? 1.1f : 0.9f, isCoarser);
            BakeLightAlone(tree);
            (isCoarser ? coarserTrees : trees).push_back(std::move(tree));
        }
    std::map<std::pair<int, int>, Piece *> groves;
    for(Vec2 p : Scatter(EdgeOf(block), 6.2f, 5, random, 400)) {
        if(IsBeforeGarage(p) || IsInStation(p))
            continue;
        const std::pair<int, int> cell{ int(std::floor(p.x / 55)), int(std::floor(p.y / 55)) };
        Piece *&grove = groves[cell];
        if(!grove) {
            grove = &town.NewPiece("wd_" + std::string(block.area->name) + "_" + std::to_string(groves.size()), "trees",
                                   block.area->district);
            grove->isFoliage = true;
        }
        const size_t look = size_t(random.Below(6));
        const float size = random.Between(0.8f, 1.2f);
        const Vec3 foot{ p, town.ground.At(p, 8) - 0.1f };
        Matrix place = Matrix::Turned(foot, random.Between(0, 2 * PI));
        place.right = place.right * size, place.up = place.up * size, place.at = place.at * size;
        grove->mesh.Append(trees[look], place);
        grove->coarser.Append(coarserTrees[look], place);
        grove->solid.boxes.push_back({ foot - Vec3{ 0.25f, 0.25f, 0 }, foot + Vec3{ 0.25f, 0.25f, 4 }, SURFACE_WOOD });
        AddTreeShade(town.shade, foot, kinds[look % 3], size);
        AddFarTree(grove->farTrees, foot, kinds[look % 3], size);
    }
    // Trunks and dense leaves first: then no sky shines through the edges of loose leaves before them.
    for(const auto &[cell, grove] : groves)
        for(Mesh *mesh : { &grove->mesh, &grove->coarser })
            std::stable_partition(mesh->faces.begin(), mesh->faces.end(),
                                  [&](const MeshFace &f) { return mesh->vertices[f.a].uv.x > 0.5f; });
}

void PlantMeadow(Town &town, const Block &block) {
    Random random("land", Random::Hash(block.area->name));
    const std::string name = block.area->name;
    BuildCoastWalk(town, block);
    const bool isUsed = name == "cape2" || name == "cape3";
    if(name == "cape2")
        BuildPitch(town, block);
    if(name == "cape1") // the drive to the player's garage by the sea
        AddPath(town, town.LandOf(block), { { 562, 46 }, { 579, 46 } }, 5.2f, "gravel", 4);
    if(name == "cape3")
        BuildCampsite(town, block);
    for(Vec2 p : Scatter(EdgeOf(block), 17, 12, random, 26)) {
        constexpr float BESIDE = 4; // m; the pitch reaches into the next meadow
        if(std::abs(p.x - PITCH.x) < PITCH_HALF.x + BESIDE && std::abs(p.y - PITCH.y) < PITCH_HALF.y + BESIDE)
            continue;
        if(isUsed && std::abs(p.x - 575) < 52 && (name == "cape2" || std::abs(p.y - block.centre.y) < 32))
            continue;
        static const char *const kinds[] = { "veg_bush1", "veg_bush2", "veg_bush2", "veg_birch2", "veg_pine2" };
        town.PutTree(kinds[random.Below(5)], p, block);
    }
}

ParkRing::ParkRing(const Block &block) {
    const bool hasPond = block.area->use == USE_POND;
    centre = hasPond ? POND : block.centre;
    radius = hasPond ? 34 : 14, flat = hasPond ? 0.45f : 1;
}

// Lawns with groups of old trees; benches look at the middle.
void PlantPark(Town &town, const Block &block) {
    Random random("land", Random::Hash(block.area->name));
    const bool pond = block.area->use == USE_POND;
    const std::vector<Vec2> edge = EdgeOf(block);
    // Paths from the corners to a ring in the middle.
    const ParkRing path(block);
    const float ring = path.radius, flat = path.flat;
    const Vec2 centre = path.centre;
    std::vector<Vec2> round;
    for(int i = 0; i <= 16; i++)
        round.push_back(path.At(float(i) * PI / 8));
    AddPath(town, town.LandOf(block), round, 2.4f, "gravel", 4);
    for(size_t i = 0; i < block.runs.size(); i++) {
        const KerbPoint &corner = block.kerb[size_t(block.runs[i].second - 1)];
        const Vec2 p = corner.inner.Flat();
        AddPath(town, town.LandOf(block), { p, path.At(path.TurnTo(p)) }, 2.2f, "gravel", 4);
    }
    for(Vec2 p : Scatter(edge, 9.5f, 3, random, 60)) {
        const float middle = (p - centre).Length();
        if(pond && LandHeight(p) < 8.9f)
            continue;
        const Vec2 out = p - centre;
        if(std::abs(Vec2{ out.x, out.y / flat }.Length() - ring) < (pond ? 6 : 3) || middle < 15 || random.Chance(0.2f))
            continue;
        static const char *const kinds[] = { "veg_tree3",  "veg_lime2",  "veg_treeb1",
                                             "veg_treea3", "veg_treea1", "veg_bush2" };
        town.PutTree(kinds[random.Below(6)], p, block);
    }
    if(pond) // reeds at the water's edge
        for(int i = 0; i < 60; i++) {
            const float turn = float(i) * 0.105f + random.Between(-0.03f, 0.03f);
            const Vec2 p = POND + Vec2{ POND_SIZE.x * std::cos(turn), POND_SIZE.y * std::sin(turn) } *
                                      random.Between(0.72f, 0.86f);
            if(Noise(p.x / 9 + 100, p.y / 9 + 100, 4096, 2) > 0.45f)
                town.Put(i % 2 ? "veg_reed1" : "veg_reed2", p, turn);
        }
    for(int i = 0; i < 8; i++) {
        const float turn = float(i) * PI / 4 + 0.3f;
        const Vec2 out{ std::cos(turn), std::sin(turn) },
            p = centre + Vec2{ out.x * (ring + 2), out.y * (ring * flat + 2) };
        if(!IsInside(edge, p, 2))
            continue;
        town.Put("parkbench1", p, FacingStreet(out)); // its back to the trees
        if(i % 2 == 0)
            town.Put("lamppost2", p + Vec2{ -out.y, out.x } * 2, 0);
    }
}

} // namespace democity
