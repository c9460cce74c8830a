#include "city/Mall.h"

namespace democity {

// Shop windows all round, a white wall above them, and a floor of large tiles.
static void AddWalls(Mesh &mesh, Solid &solid) {
    constexpr float SHOPS = 3.6f, TILE = 4, THICK = 0.5f;
    const float x = MALL_HALF.x, y = MALL_HALF.y;
    const auto at = [](float px, float py, float pz) { return MALL + Vec3{ px, py, pz }; };
    const auto quad = [&](const char *texture, Vec3 a, Vec3 b, Vec3 c, Vec3 d, float light) {
        const size_t first = mesh.vertices.size();
        mesh.Quad(texture, a, b, c, d, { 0, (d - a).Length() / TILE }, { (b - a).Length() / TILE, 0 });
        for(size_t i = first; i < mesh.vertices.size(); i++)
            mesh.vertices[i].light = Vec3{ 1, 0.97f, 0.9f } * light;
    };
    const Vec2 corners[] = { { -x, y }, { x, y }, { x, -y }, { -x, -y } };
    for(int i = 0; i < 4; i++) {
        const Vec2 a = corners[i], b = corners[(i + 1) % 4];
        quad("mallshops", at(a.x, a.y, 0), at(b.x, b.y, 0), at(b.x, b.y, SHOPS), at(a.x, a.y, SHOPS), 0.6f);
        quad("mallwall", at(a.x, a.y, SHOPS), at(b.x, b.y, SHOPS), at(b.x, b.y, MALL_HEIGHT), at(a.x, a.y, MALL_HEIGHT),
             0.5f);
    }
    quad("mallfloor", at(-x, -y, 0), at(x, -y, 0), at(x, y, 0), at(-x, y, 0), 0.5f);
    quad("mallwall", at(-x, y, MALL_HEIGHT), at(x, y, MALL_HEIGHT), at(x, -y, MALL_HEIGHT), at(-x, -y, MALL_HEIGHT),
         0.45f);

    solid.Quad(at(-x, -y, 0), at(x, -y, 0), at(x, y, 0), at(-x, y, 0), SURFACE_PAVEMENT);
    solid.boxes.push_back( // without it the hall sounds like a square
        { at(-x, -y, MALL_HEIGHT), at(x, y, MALL_HEIGHT + THICK), SURFACE_DEFAULT });
    for(float side : { -1.0f, 1.0f }) {
        const float inX = side * x, outX = side * (x + THICK), inY = side * y, outY = side * (y + THICK);
        solid.boxes.push_back(
            { at(std::min(inX, outX), -y, 0), at(std::max(inX, outX), y, MALL_HEIGHT), SURFACE_GLASS });
        solid.boxes.push_back(
            { at(-x, std::min(inY, outY), 0), at(x, std::max(inY, outY), MALL_HEIGHT), SURFACE_GLASS });
    }
}

void WriteMall(MapWriter &map, const PlaceFurniture &put) {
    MapModel model;
    model.name = "mallhall";
    model.dictionary = "mall";
    model.shapes.emplace_back();
    AddWalls(model.shapes[0], model.solid);
    model.origin = MALL + Vec3{ 0, 0, MALL_HEIGHT / 2 };
    map.Place(map.Add(model), model.origin, 0, MALL_AREA);

    // Two rows of stalls and benches; people walk round them.
    for(float side : { -1.0f, 1.0f }) {
        put("marketstall1", MALL + Vec3{ side * 12, 0, 0 }, 0);
        put("marketstall2", MALL + Vec3{ side * 5, 0, 0 }, PI);
        for(float x : { -17.0f, 17.0f })
            put("parkbench1", MALL + Vec3{ x, side * 10.6f, 0 }, side > 0 ? 0 : PI);
        put("planter1", MALL + Vec3{ side * 21, 0, 0 }, PI / 2);
    }
}

} // namespace democity
