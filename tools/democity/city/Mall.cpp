#include "city/Mall.h"

#include "art/Facades.h"
#include "art/Shape.h"
#include "city/Catalogue.h"

#include <array>

namespace democity {

constexpr float SHOP_HEIGHT = 3.4f, LAMP_HEIGHT = 4.4f; // m
static const Vec2 LAMPS[] = {
    { -18, 5 }, { -6, 5 }, { 6, 5 }, { 18, 5 }, { -18, -5 }, { -6, -5 }, { 6, -5 }, { 18, -5 }
};

// Bright below the lamps, by day and by night.
static void LightUp(Mesh &mesh) {
    constexpr float LEAST = 0.45f, LAMP = 0.4f, REACH = 5; // m to half of it
    for(MeshVertex &v : mesh.vertices) {
        float light = LEAST;
        for(Vec2 lamp : LAMPS) {
            const Vec3 way = MALL + Vec3{ lamp, LAMP_HEIGHT } - v.pos;
            const float part = Dot(way, way) / (REACH * REACH), slant = Dot(way.Unit(), v.normal);
            light += LAMP * std::max(0.25f, slant) / (1 + part * part);
        }
        v.light = Vec3{ 1, 0.95f, 0.86f } * std::min(light, 0.85f);
    }
}

// A wall of the hall, seen from inside: three bays for each shop, its door between two windows, rooms above them.
struct MallWall {
    const char *sheet;
    Vec2 left, right;
    int shops;
};

class ShopFronts {
public:
    ShopFronts(Mesh &mesh, Mesh &lights, const MallWall &wall)
        : m_mesh(mesh), m_lights(lights), m_sheet(FacadeSheets()[size_t(FindSheet(wall.sheet))]), m_left(wall.left),
          m_along((wall.right - wall.left).Unit()), m_bay((wall.right - wall.left).Length() / float(wall.shops * 3)) {
        for(int shop = 0; shop < wall.shops; shop++)
            AddShop(shop);
    }

private:
    void AddShop(int shop) {
        const int wall = shop % 3, name = shop / 3;
        const WallStyle &style = m_sheet.walls[wall];
        for(int i = 0; i < 3; i++) {
            const float s = float(shop * 3 + i);
            const WallCell below = i == 1 ? WALL_DOOR : WALL_SHOP;
            AddCell(style, wall, below, s, 0, SHOP_HEIGHT, LitShopArea(style.goods));
            AddCell(style, wall, WALL_WINDOW_WIDE, s, SHOP_HEIGHT, MALL_HEIGHT, LitArea(shop % 2 == 0));
            if(i != 1)
                AddAwning(s);
        }
        const float middle = float(shop * 3) + 1.5f, top = SHOP_HEIGHT - 0.12f;
        AddPatch(middle - 0.46f, top - 0.62f, middle + 0.46f, top, 0.1f, SignArea(m_sheet, wall, name));
        const CellArea stone = PartArea(PART_TRIM);
        for(float s : { float(shop * 3), float(shop * 3 + 3) }) // between neighbours
            AddPatch(s - 0.06f, 0, s + 0.06f, MALL_HEIGHT, 0.12f, stone);
        AddPatch(float(shop * 3), SHOP_HEIGHT, float(shop * 3 + 3), SHOP_HEIGHT + 0.18f, 0.16f, stone);
    }

    void AddCell(const WallStyle &style, int wall, WallCell cell, float s, float low, float high, CellArea lit) {
        AddPatch(s, low, s + 1, high, 0, WallArea(wall, cell));
        const CellArea glass = GlassArea(cell, style.material);
        if(glass.u1 > glass.u0)
            m_lights.Quad(LIT_WINDOW, At(s + glass.u0, Mix(high, low, glass.v1), 0.05f),
                          At(s + glass.u1, Mix(high, low, glass.v1), 0.05f),
                          At(s + glass.u1, Mix(high, low, glass.v0), 0.05f),
                          At(s + glass.u0, Mix(high, low, glass.v0), 0.05f), lit, 0.95f);
    }

    void AddAwning(float s) {
        constexpr float LOW = 2.95f, HIGH = 3.25f, OUT = 0.8f, HEM = 0.18f; // m
        const CellArea cloth = PartArea(PART_AWNING);
        const Vec3 a = At(s + 0.05f, LOW, OUT), b = At(s + 0.95f, LOW, OUT), c = At(s + 0.95f, HIGH, 0.05f),
                   d = At(s + 0.05f, HIGH, 0.05f), down{ 0, 0, -HEM };
        m_mesh.Quad(m_sheet.name, a, b, c, d, cloth), m_mesh.Quad(m_sheet.name, b, a, d, c, cloth);
        const CellArea edge{ cloth.u0, Mix(cloth.v0, cloth.v1, 0.87f), cloth.u1, cloth.v1 };
        m_mesh.Quad(m_sheet.name, a + down, b + down, b, a, edge);
    }

    // s in bays from the left, z from the floor, `out` into the hall.
    Vec3 At(float s, float z, float out) const {
        return MALL + Vec3{ m_left + m_along * (s * m_bay) + m_along.Right() * out, z };
    }
    void AddPatch(float s0, float z0, float s1, float z1, float out, CellArea area) {
        m_mesh.Quad(m_sheet.name, At(s0, z0, out), At(s1, z0, out), At(s1, z1, out), At(s0, z1, out), area);
    }

    Mesh &m_mesh, &m_lights;
    const FacadeSheet &m_sheet;
    const Vec2 m_left, m_along;
    const float m_bay;
};

// A floor of large tiles, and panes through which the sky would shine.
static void AddHall(Mesh &mesh, Solid &solid) {
    constexpr float TILE = 4, THICK = 0.5f, STEP = 3;
    const float x = MALL_HALF.x, y = MALL_HALF.y;
    const auto at = [](float px, float py, float pz) { return MALL + Vec3{ px, py, pz }; };
    for(float px = -x; px < x; px += STEP) // small enough to show the light of each lamp
        for(float py = -y; py < y; py += STEP) {
            const Vec2 from{ px / TILE, py / TILE }, to{ (px + STEP) / TILE, (py + STEP) / TILE };
            mesh.Quad("mallfloor", at(px, py, 0), at(px + STEP, py, 0), at(px + STEP, py + STEP, 0),
                      at(px, py + STEP, 0), from, to);
        }
    mesh.Quad("mallroof", at(-x, y, MALL_HEIGHT), at(x, y, MALL_HEIGHT), at(x, -y, MALL_HEIGHT),
              at(-x, -y, MALL_HEIGHT), { 0, 0 }, { 2 * x / TILE, 2 * y / TILE });
    LightUp(mesh);
    const float high = SHOP_HEIGHT + 0.3f; // over the door that leads out
    mesh.Quad("exitsign", at(-1.6f, y - 0.2f, high), at(1.6f, y - 0.2f, high), at(1.6f, y - 0.2f, high + 0.4f),
              at(-1.6f, y - 0.2f, high + 0.4f), { 0, 1 }, { 1, 0 }, 0.9f);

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

static int PlaceInMall(MapWriter &map, const char *name, const char *dictionary, Mesh mesh, Solid solid = {}) {
    MapModel model;
    model.name = name;
    model.dictionary = dictionary;
    model.shapes = { std::move(mesh) };
    model.solid = std::move(solid);
    model.origin = MALL + Vec3{ 0, 0, MALL_HEIGHT / 2 };
    const int id = map.Add(model);
    map.Place(id, model.origin, 0, MALL_AREA);
    return id;
}

// They hang from the roof in two rows.
static void AddLamps(MapWriter &map) {
    Shape lamps;
    std::vector<ModelEffect> effects;
    for(Vec2 lamp : LAMPS) {
        const Vec3 foot = MALL + Vec3{ lamp, LAMP_HEIGHT };
        lamps.Bar(PROP_BLACK_IRON, foot + Vec3{ 0, 0, 0.5f }, foot + Vec3{ 0, 0, MALL_HEIGHT - LAMP_HEIGHT }, 0.05f);
        lamps.Turned(PROP_GREEN_IRON, foot, { { 0.55f, 0.3f }, { 0.12f, 0.6f }, { 0, 0.6f } }, 10);
        const size_t first = lamps.mesh.vertices.size();
        lamps.Turned(PROP_LAMP, foot, { { 0, 0 }, { 0.26f, 0.12f }, { 0.3f, 0.3f }, { 0, 0.42f } }, 10);
        for(size_t i = first; i < lamps.mesh.vertices.size(); i++)
            lamps.mesh.vertices[i].glow = 1;
        ModelEffect effect{ ModelEffect::LAMP, Vec3{ lamp, LAMP_HEIGHT - MALL_HEIGHT / 2 }, WARM, 0.55f, 9, 40 };
        effect.isAlwaysOn = true;
        effects.push_back(effect);
    }
    LightUp(lamps.mesh);
    map.AddEffects(PlaceInMall(map, "malllamps", "props", std::move(lamps.mesh)), effects);
}

// What they sell stands before their doors and in two rows of stalls; people walk round it.
static void AddGoods(const PlaceFurniture &put) {
    const struct {
        const char *model;
        Vec2 place;
        float heading;
    } goods[] = {
        { "marketstall1", { -12, 0 }, 0 },       { "marketstall2", { -5, 0 }, PI },
        { "marketstall2", { 5, 0 }, PI },        { "marketstall1", { 12, 0 }, 0 },
        { "planter1", { -20, 0 }, PI / 2 },      { "planter1", { 20, 0 }, PI / 2 },
        { "cafetable1", { -20.5f, 5 }, 0.4f },   { "cafetable1", { -20.5f, 8.2f }, 1.1f },
        { "cafetable2", { 20.5f, -5 }, 0.7f },   { "cafetable2", { 20.5f, -8.2f }, 0.1f },
        { "showtable1", { -14.4f, 9.6f }, 0 },   { "showtable2", { -8, 9.6f }, 0 },
        { "clothesrail1", { 8, 9.8f }, PI },     { "showtable1", { 14.4f, 9.6f }, 0 },
        { "showtable2", { -14.4f, -9.6f }, PI }, { "clothesrail1", { -4.8f, -9.8f }, 0 },
        { "showtable1", { 4.8f, -9.6f }, PI },   { "newsstand1", { 14.4f, -9.8f }, PI },
    };
    for(const auto &thing : goods)
        put(thing.model, MALL + Vec3{ thing.place, 0 }, thing.heading);
    for(float side : { -1.0f, 1.0f })
        put("parkbench1", MALL + Vec3{ 0, side * 1.2f, 0 }, side > 0 ? PI : 0);
}

void WriteMall(MapWriter &map, const PlaceFurniture &put) {
    const float x = MALL_HALF.x, y = MALL_HALF.y;
    const MallWall walls[] = {
        { "fac_new2", { -x, y }, { x, y }, 5 },
        { "fac_old3", { x, -y }, { -x, -y }, 5 },
        { "fac_hill3", { x, y }, { x, -y }, 2 },
        { "fac_hill3", { -x, -y }, { -x, y }, 2 },
    };
    Mesh lights;
    int number = 0;
    for(const MallWall &wall : walls) {
        Mesh mesh;
        ShopFronts(mesh, lights, wall);
        LightUp(mesh);
        const std::string name = "mallshops" + std::to_string(++number);
        PlaceInMall(map, name.c_str(), wall.sheet, std::move(mesh));
    }
    PlaceInMall(map, "mallwindows", "lights", std::move(lights));
    Mesh hall;
    Solid solid;
    AddHall(hall, solid);
    PlaceInMall(map, "mallhall", "mall", std::move(hall), std::move(solid));
    AddLamps(map);
    AddGoods(put);
}

} // namespace democity
