#include "city/Shade.h"

#include "art/Paint.h"
#include "city/Furniture.h"

#include <algorithm>
#include <cmath>

namespace democity {

constexpr const char *SOFT_SHADE = "softshade";

Texture MakeSoftShade() {
    constexpr int SIZE = 32;
    constexpr float DARKEST = 0.72f;
    Canvas canvas(SIZE, SIZE);
    canvas.Each([](int x, int y, Colour) {
        const auto inside = [](int v) { return SmoothStep(0, 0.2f, std::min(float(v), float(SIZE - 1 - v)) / SIZE); };
        return Colour(0, 0, 0, DARKEST * inside(x) * inside(y));
    });
    return { SOFT_SHADE, canvas.ToImage(), TEXTURE_BLOCKS_SOFT, false }; // smaller ones would be all edge
}

namespace {
struct Footprint {
    Vec2 low{ 1e9f, 1e9f }, high{ -1e9f, -1e9f };
};
} // namespace

// What of a thing is near the ground. Posts are too thin, and bodies of water and boats throw their shade elsewhere.
static std::map<std::string, Footprint> FindFootprints() {
    constexpr float LOW = 0.9f, THINNEST = 0.4f, WIDEST = 5; // m
    std::map<std::string, Footprint> footprints;
    for(const FurnitureModel &model : MakeFurniture()) {
        Footprint print;
        for(const CollisionBox &box : model.solid.boxes)
            if(box.low.z < LOW) {
                print.low = { std::min(print.low.x, box.low.x), std::min(print.low.y, box.low.y) };
                print.high = { std::max(print.high.x, box.high.x), std::max(print.high.y, box.high.y) };
            }
        const Vec2 size = print.high - print.low;
        if(std::min(size.x, size.y) > THINNEST && std::max(size.x, size.y) < WIDEST)
            footprints[model.name] = print;
    }
    return footprints;
}

void ShadeUnderThings(Town &town) {
    constexpr float CELL = 64, SOFT = 0.4f, RAISE = 0.035f; // m
    constexpr Vec2 AWAY_FROM_SUN{ -0.2f, -0.3f };
    const std::map<std::string, Footprint> footprints = FindFootprints();
    std::map<std::pair<int, int>, Piece *> pieces;
    for(const Furniture &thing : town.furniture) {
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
        const std::pair<int, int> cell{ int(std::floor(thing.pos.x / CELL)), int(std::floor(thing.pos.y / CELL)) };
        Piece *&piece = pieces[cell];
        if(!piece) {
            const Block *nearest = nullptr;
            for(const Block &block : town.network.blocks)
                if(block.area && (!nearest || (block.centre - thing.pos.Flat()).Length() <
                                                  (nearest->centre - thing.pos.Flat()).Length()))
                    nearest = &block;
            piece = &town.NewPiece("sh" + std::to_string(pieces.size()), "shade", nearest->area->district);
            piece->drawDistance = 75;
            piece->flags = 64; // writes no depth
        }
        piece->mesh.Quad(SOFT_SHADE, corners[0], corners[1], corners[2], corners[3], { 0, 1 }, { 1, 0 });
    }
}

} // namespace democity
