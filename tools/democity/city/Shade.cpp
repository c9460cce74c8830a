#include "city/Shade.h"

#include "art/Paint.h"
#include "art/Trees.h"
#include "base/Polygons.h"
#include "city/MapWriter.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace democity {

constexpr const char *SOFT_SHADE = "softshade";

// On the left a patch with four sides, on the right a round one with spots of sun, as a tree throws it.
Texture MakeSoftShade() {
    constexpr int SIZE = 32;
    constexpr float DARKEST = 0.72f, UNDER_LEAVES = 0.5f;
    Canvas canvas(2 * SIZE, SIZE);
    canvas.Each([](int x, int y, Colour) {
        const auto inside = [](int v) { return SmoothStep(0, 0.2f, std::min(float(v), float(SIZE - 1 - v)) / SIZE); };
        if(x < SIZE)
            return Colour(0, 0, 0, DARKEST * inside(x) * inside(y));
        const float u = (float(x - SIZE) + 0.5f) / SIZE, v = (float(y) + 0.5f) / SIZE;
        const float out = Vec2{ 2 * u - 1, 2 * v - 1 }.Length() + 0.3f * (Noise(u * 5, v * 5, 5, 17) - 0.5f);
        const float leaves = 0.75f + 0.5f * (Noise(u * 11, v * 11, 11, 18) - 0.5f);
        return Colour(0, 0, 0, UNDER_LEAVES * leaves * SmoothStep(0.92f, 0.45f, out));
    });
    return { SOFT_SHADE, canvas.ToImage(), TEXTURE_BLOCKS_SOFT, false }; // smaller ones would be all edge
}

// What of a thing is near the ground. Posts are too thin, and bodies of water and boats throw their shade elsewhere.
static std::map<std::string, Bounds> FindFootprints() {
    constexpr float LOW = 0.9f, FLATTEST = 0.1f, THINNEST = 0.4f, WIDEST = 5; // m; nobody sees below a towel
    std::map<std::string, Bounds> footprints;
    for(const FurnitureModel &model : MakeFurniture()) {
        Bounds print;
        for(const CollisionBox &box : model.solid.boxes)
            if(box.low.z < LOW && box.high.z > FLATTEST)
                print.Include(box.low.Flat()), print.Include(box.high.Flat());
        const Vec2 size = print.high - print.low;
        if(std::min(size.x, size.y) > THINNEST && std::max(size.x, size.y) < WIDEST)
            footprints[model.name] = print;
    }
    return footprints;
}

constexpr float RAISE = 0.035f; // m over the ground
constexpr Vec2 AWAY_FROM_SUN{ -0.2f, -0.3f };

namespace {
// What lies in one square is drawn as one.
class ShadePieces {
public:
    explicit ShadePieces(Town &town) : m_town(town) {}

    Mesh &At(Vec3 place) {
        constexpr float CELL = 64; // m
        Piece *&piece = m_pieces[{ int(std::floor(place.x / CELL)), int(std::floor(place.y / CELL)) }];
        if(!piece) {
            const Block *nearest = nullptr;
            for(const Block &block : m_town.network.blocks)
                if(block.area &&
                   (!nearest || (block.centre - place.Flat()).Length() < (nearest->centre - place.Flat()).Length()))
                    nearest = &block;
            piece = &m_town.NewPiece("sh" + std::to_string(m_pieces.size()), "shade", nearest->area->district);
            piece->drawDistance = 90;
            piece->flags = MODEL_NO_DEPTH_WRITE;
        }
        return piece->mesh;
    }

private:
    Town &m_town;
    std::map<std::pair<int, int>, Piece *> m_pieces;
};
} // namespace

// It follows the ground in small squares. Where the ground breaks off there is none.
static void ShadeUnderTree(const Town &town, ShadePieces &pieces, const Furniture &tree, TreeKind kind, float size) {
    constexpr int SQUARES = 6;
    constexpr float WIDER = 1.1f, STEEPEST = 1.2f; // m that the ground may differ from that at the foot
    const TreeForm form = FormOf(kind);
    const float half = form.radius * size * WIDER, crown = (form.trunk + form.height) * 0.5f * size;
    const Vec2 middle = tree.pos.Flat() + AWAY_FROM_SUN * (1.2f * crown);
    std::array<std::array<Vec3, SQUARES + 1>, SQUARES + 1> points;
    for(int i = 0; i <= SQUARES; i++)
        for(int k = 0; k <= SQUARES; k++) {
            const Vec2 p = middle + Vec2{ 2.0f * float(i) / SQUARES - 1, 2.0f * float(k) / SQUARES - 1 } * half;
            points[size_t(i)][size_t(k)] = { p, town.ground.At(p) + RAISE };
        }
    Mesh &mesh = pieces.At(tree.pos);
    for(size_t i = 0; i < SQUARES; i++)
        for(size_t k = 0; k < SQUARES; k++) {
            const std::array<Vec3, 4> corners{ points[i][k], points[i + 1][k], points[i + 1][k + 1], points[i][k + 1] };
            if(std::any_of(corners.begin(), corners.end(),
                           [&](Vec3 p) { return std::abs(p.z - tree.pos.z) > STEEPEST; }))
                continue;
            const auto uv = [](size_t x, size_t y) {
                return Vec2{ 0.5f + 0.5f * float(x) / SQUARES, 1 - float(y) / SQUARES };
            };
            mesh.Quad(SOFT_SHADE, corners[0], corners[1], corners[2], corners[3], uv(i, k), uv(i + 1, k + 1));
        }
}

void ShadeUnderThings(Town &town) {
    constexpr float SOFT = 0.4f; // m
    const std::map<std::string, Bounds> footprints = FindFootprints();
    std::map<std::string, TreeModel> trees;
    for(const TreeModel &tree : TreeModels())
        if(tree.kind != TREE_REED)
            trees.emplace(tree.name, tree);
    ShadePieces pieces(town);
    for(const Furniture &thing : town.furniture) {
        if(const auto tree = trees.find(thing.model); tree != trees.end()) {
            ShadeUnderTree(town, pieces, thing, tree->second.kind, tree->second.size);
            continue;
        }
        const auto found = footprints.find(thing.model);
        if(found == footprints.end())
            continue;
        const auto [low, high] = found->second;
        const Matrix place = Matrix::Turned(thing.pos, thing.heading);
        std::array<Vec3, 4> corners{ Vec3{ low.x - SOFT, low.y - SOFT, 0 }, Vec3{ high.x + SOFT, low.y - SOFT, 0 },
                                     Vec3{ high.x + SOFT, high.y + SOFT, 0 }, Vec3{ low.x - SOFT, high.y + SOFT, 0 } };
        bool isOnGround = true;
        for(Vec3 &corner : corners) {
            const Vec2 p = place.Point(corner).Flat() + AWAY_FROM_SUN;
            corner = { p, town.ground.At(p) + RAISE };
            isOnGround &= std::abs(corner.z - thing.pos.z) < 0.5f;
        }
        if(!isOnGround)
            continue;
        pieces.At(thing.pos).Quad(SOFT_SHADE, corners[0], corners[1], corners[2], corners[3], { 0, 1 }, { 0.5f, 0 });
    }
}

} // namespace democity
