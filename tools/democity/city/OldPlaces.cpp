#include "art/Shape.h"
#include "base/Polygons.h"
#include "city/Furniture.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

void BuildMarket(Town &town, const Block &block) {
    Random random("market");
    const Vec2 middle = block.centre;
    const float z = town.ground.At(middle, 8);

    // A basin with a bronze fish that has never been seen in the bay.
    Piece &fountain = town.NewPiece("fountain", "fountain", block.area->district);
    Works works(fountain, { middle, z }, 0);
    works.Tube("basin", { 0, 0, -0.3f }, 4.2f, 4.2f, 0.5f, 12, { 8, 0.2f });
    works.Tube("basin", { 0, 0, 0.2f }, 3.5f, 3.6f, 0.6f, 12, { 7, 0.2f }, NOT_FAR, false);
    works.Tube("fountainwater", { 0, 0, 0.2f }, 3.16f, 3.16f, 0.45f, 12, { 1, 1 });
    for(int i = 0; i < 12; i++) { // the top of its wall, and the side towards the water
        const auto at = [i](int next, float radius, float height) {
            const float turn = float(i + next) * PI / 6;
            return Vec3{ radius * std::cos(turn), radius * std::sin(turn), height };
        };
        constexpr float OUTER = 3.6f, INNER = 3.15f, TOP = 0.8f, BELOW_WATER = 0.6f;
        works.Quad("basin", at(0, OUTER, TOP), at(1, OUTER, TOP), at(1, INNER, TOP), at(0, INNER, TOP), { 0.6f, 0.2f });
        works.Quad("basin", at(1, INNER, BELOW_WATER), at(0, INNER, BELOW_WATER), at(0, INNER, TOP), at(1, INNER, TOP),
                   { 0.6f, 0.1f });
    }
    works.Tube("basin", { 0, 0, 0.5f }, 0.6f, 0.4f, 2.0f, 8, { 2, 1 });
    works.Tube("basin", { 0, 0, 2.3f }, 0.5f, 1.5f, 0.35f, 10, { 3, 0.2f });
    works.Tube("bronze", { 0, 0, 2.6f }, 0.35f, 0.15f, 1.4f, 7, { 1, 1 });
    works.Tube("bronze", { 0, 0.2f, 3.7f }, 0.25f, 0.5f, 0.5f, 7, { 1, 1 });

    town.Put("fountainwater1", middle);

    // Stalls in short rows round it, cafés at the edge.
    for(int row = -1; row <= 1; row += 2)
        for(int i = -2; i <= 2; i++) {
            if(i == 0)
                continue;
            const Vec2 at = middle + Vec2{ float(i) * 8.5f, float(row) * 9.5f };
            const std::string stall = "marketstall" + std::to_string(1 + random.Below(3));
            town.Put(stall, at, row > 0 ? 0 : PI);
            town.Put("woodcrate1", at + Vec2{ 2.4f, float(row) * 0.6f }, random.Between(0, 3));
        }
    const std::vector<Vec2> edge = EdgeOf(block);
    for(float x = -26; x <= 26; x += 4.6f)
        for(float side : { -1.0f, 1.0f }) {
            const Vec2 at = middle + Vec2{ x, side * 18.5f };
            if(IsInside(edge, at, 1.5f) && random.Chance(0.75f))
                town.Put(side > 0 ? "cafetable1" : "cafetable2", at, random.Between(0, 3));
        }
    for(float x : { -20.0f, 20.0f })
        for(float y : { -14.0f, 14.0f }) {
            town.Put("doublestreetlght1", middle + Vec2{ x, y });
            town.Put("planter1", middle + Vec2{ x * 0.55f, y * 0.35f }, PI / 2);
            town.Put("parkbench1", middle + Vec2{ x * 0.32f, y * 0.42f }, y > 0 ? PI : 0);
        }

    // The traders' own, at the corner where the game begins: something for every taste.
    float x = -26.3f;
    for(const int model : { 135, 141, 143, 140 }) {
        const Vec2 at = middle + Vec2{ x, 19.5f };
        town.parked.push_back({ Vec3(at, town.ground.At(at, 8) + 0.04f), 0, model, true });
        x += 3.4f;
    }
}

// Looks north, over the market to the harbour.
class TownHall {
public:
    TownHall(Town &town, const Block &block) : m_town(town), m_block(block) {
        const Vec2 front = block.centre + Vec2{ 0, 9 };
        float z = 0;
        for(float x : { -HALF, 0.0f, HALF })
            for(float y : { 0.0f, -DEPTH })
                z = std::max(z, town.ground.At(front + Vec2{ x, y }, 8));
        m_origin = { front, z + 0.15f };
    }

    void Build() {
        Piece &walls = AddWalls();
        Works works(m_town.NewPiece("hallstone", "townhall", m_block.area->district), m_origin, PI);
        AddArcadeAndSteps(works);
        AddShopSigns();
        AddClothesStand();
        AddTower(works);
        AddTowerWindows(walls, works);
        AddClocks(works);
        for(float x : { -20.0f, -10.0f, 10.0f, 20.0f })
            m_town.Put("doublestreetlght1", works.At(Vec2{ x, -5 }));
        for(float x : { -16.0f, 16.0f })
            m_town.PutTree("veg_tree3", works.At(Vec2{ x, DEPTH + 8 }), m_block);
        AddParking(m_town, m_block, m_block.centre - Vec2{ 0, 40 }, 8);
    }

private:
    static constexpr float HALF = 26, DEPTH = 15, WALK = 3.6f; // m; the walk lies behind the arcade
    static constexpr float GROUND = 5.2f, STOREY = 4.2f, EAVES = GROUND + 2 * STOREY;
    static constexpr float TOWER = 4; // half its width

    Piece &AddWalls() {
        Random random("townhall");
        Piece &walls = m_town.NewPiece("hallwalls", "fac_hall", m_block.area->district);
        Works house(walls, m_origin, PI);
        const int sheet = FindSheet("fac_hall");
        const auto wall = [&](Vec2 a, Vec2 b, float floor, int storeys, float height, int bays,
                              std::function<WallCell(int, int)> cells) {
            AddWall(walls,
                    { sheet, 0, house.At(a), house.At(b), m_origin.z + floor, storeys, height, bays, std::move(cells) },
                    random);
        };
        // Behind the arcade: doors and shops. Above it two tall storeys.
        wall({ -HALF, WALK }, { HALF, WALK }, 0, 1, GROUND, 13, [](int i, int) {
            return i == 6 ? WALL_DOOR : i % 2 ? WALL_SHOP : WALL_WINDOW;
        });
        wall({ -HALF, 0 }, { HALF, 0 }, GROUND, 2, STOREY, 13,
             [](int, int j) { return j ? WALL_WINDOW : WALL_WINDOW_WIDE; });
        wall({ HALF, 0 }, { HALF, DEPTH }, GROUND, 2, STOREY, 4, [](int, int) { return WALL_WINDOW; });
        wall({ -HALF, DEPTH }, { -HALF, 0 }, GROUND, 2, STOREY, 4, [](int, int) { return WALL_WINDOW; });
        wall({ HALF, WALK }, { HALF, DEPTH }, 0, 1, GROUND, 3, [](int, int) { return WALL_WINDOW; });
        wall({ -HALF, DEPTH }, { -HALF, WALK }, 0, 1, GROUND, 3, [](int, int) { return WALL_WINDOW; });
        wall({ HALF, DEPTH }, { -HALF, DEPTH }, 0, 3, (GROUND + 2 * STOREY) / 3, 13,
             [](int i, int) { return i % 3 ? WALL_BACK_WINDOW : WALL_WINDOW; });

        house.Saddle("roof_slate", "roof_slate", { -HALF, 0 }, { HALF, DEPTH }, EAVES, EAVES + 6, false, 0.5f, 4,
                     FAR_LIKE_NEAR);
        return walls;
    }

    void AddArcadeAndSteps(Works &works) {
        works.Box("sandstone", { -HALF - 0.4f, -1.2f, -2 }, { HALF + 0.4f, DEPTH + 0.2f, 0 }, 3, FAR_LIKE_NEAR);
        works.Box("sandstone", { -HALF - 0.4f, -1.9f, -2 }, { HALF + 0.4f, -1.2f, -0.17f }, 3);
        AddArcade(works, "sandstone", -HALF, HALF, 0, 13, 3.1f, GROUND, 0.7f);
        works.Quad("sandstone", { -HALF, WALK, GROUND }, { HALF, WALK, GROUND }, { HALF, 0, GROUND },
                   { -HALF, 0, GROUND }, { 17, 1.2f });
        m_town.roofed.push_back(works.Roofed({ -HALF, 0, -1 }, { HALF, WALK, GROUND }));
        // One flight to the door, one to the shops at each end. Between them the arcade's mark needs its room.
        for(const Vec2 flight : { Vec2{ -25.6f, -21.2f }, Vec2{ -7, 7 }, Vec2{ 21.2f, 25.6f } }) {
            works.Steps("sandstone", flight.x, flight.y, -1.9f, -0.17f, 9, 3);
            for(float x : { flight.x - 0.4f, flight.y + 0.4f })
                works.Box("sandstone", { x - 0.4f, -5.2f, -2.5f }, { x + 0.4f, -1.9f, 0.5f }, 3);
        }
        for(float height : { GROUND, EAVES - 0.5f })
            works.Box("sandstone", { -HALF - 0.25f, -0.3f, height }, { HALF + 0.25f, 0.05f, height + 0.4f }, 3);
    }

    void AddShopSigns() {
        Works works(m_town.NewPiece("hallshops", "townhall", m_block.area->district), m_origin, PI);
        const auto sign = [&](const char *name, float place) { // over its arch
            const float x = m_origin.x - place, low = GROUND + 0.42f;
            works.Picture(name, { x - 2.6f, low }, { x + 2.6f, low + 0.75f }, -0.34f);
        };
        sign("gunsign", -83), sign("toolsign", -74.5f);
    }

    // In the open beside the hall: three rails side by side under one board.
    void AddClothesStand() {
        const Vec2 middle{ -92.5f, 24 };
        for(float x : { -3.05f, 0.0f, 3.05f })
            m_town.Put("clothesrail1", middle + Vec2{ x, 0 }, PI);
        Works works(m_town.NewPiece("clothesboard", "townhall", m_block.area->district),
                    { middle, m_town.ground.At(middle, 8) }, PI);
        for(float x : { -2.7f, 2.7f })
            works.Box("copper", { x - 0.05f, 1.1f, 0 }, { x + 0.05f, 1.2f, 3.6f }, 3);
        works.Box("copper", { -2.75f, 1.08f, 2.75f }, { 2.75f, 1.18f, 3.6f }, 3);
        works.Picture("clothessign", { -2.6f, 2.8f }, { 2.6f, 3.55f }, 1.06f);
    }

    static void AddTower(Works &works) {
        works.Box("sandstone", { -TOWER, -0.9f, 0 }, { TOWER, 2 * TOWER - 0.9f, 27 }, 3, FAR_LIKE_NEAR);
        works.Box("sandstone", { -TOWER - 0.35f, -1.25f, 27 }, { TOWER + 0.35f, 2 * TOWER - 0.55f, 27.7f }, 3);
        for(float x : { -1.0f, 1.0f }) // the belfry stands on four corner pillars
            for(float y : { -1.0f, 1.0f })
                works.Box("sandstone", { x * 2.7f - 0.7f, TOWER - 0.9f + y * 2.7f - 0.7f, 27.7f },
                          { x * 2.7f + 0.7f, TOWER - 0.9f + y * 2.7f + 0.7f, 32.5f }, 3, FAR_LIKE_NEAR);
        works.Tube("copper", { 0, TOWER - 0.9f, 28.6f }, 1.3f, 0.7f, 1.9f, 10, { 2, 1 });
        works.Box("sandstone", { -TOWER + 0.3f, -0.6f, 32.5f }, { TOWER - 0.3f, 2 * TOWER - 1.2f, 33.1f }, 3);
        works.Pyramid("copper", { -TOWER, -0.9f }, { TOWER, 2 * TOWER - 0.9f }, 33.1f, 45, 3, FAR_LIKE_NEAR);
        works.Tube("copper", { 0, TOWER - 0.9f, 44 }, 0.12f, 0.05f, 3.5f, 6, { 1, 1 });
        works.Picture("hallsign", { -3.4f, 6.2f }, { 3.4f, 7.1f }, -0.97f);
        for(float height : { 8.0f, 21.2f })
            works.Box("sandstone", { -TOWER - 0.2f, -1.1f, height }, { TOWER + 0.2f, 2 * TOWER - 0.7f, height + 0.35f },
                      3);
    }

    // They come from the wall's picture.
    static void AddTowerWindows(Piece &walls, Works &works) {
        const auto pane = [&](WallCell cell, CellArea part, Vec3 low, Vec3 high) {
            const CellArea area = WallArea(0, cell);
            walls.mesh.Quad("fac_hall", works.At(low), works.At(Vec3{ high.x, high.y, low.z }), works.At(high),
                            works.At(Vec3{ low.x, low.y, high.z }),
                            { Mix(area.u0, area.u1, part.u0), Mix(area.v0, area.v1, part.v1) },
                            { Mix(area.u0, area.u1, part.u1), Mix(area.v0, area.v1, part.v0) });
        };
        const CellArea window{ 0.28f, 0.15f, 0.72f, 0.79f };
        pane(WALL_DOOR, { 0.26f, 0.14f, 0.74f, 1 }, { -1.7f, -0.96f, 0 }, { 1.7f, -0.96f, 4.9f });
        for(float height : { 8.6f, 13.0f, 17.4f }) // at the back the roof and the clock cover all
            pane(WALL_WINDOW, window, { -0.95f, -0.96f, height }, { 0.95f, -0.96f, height + 3 });
    }

    void AddClocks(const Works &works) {
        Piece &clocks = m_town.NewPiece("hallclocks", "props", m_block.area->district);
        for(int side = 0; side < 4; side++) {
            Shape face;
            face.Quad(PROP_CLOCK, { -2, 0, 22.2f }, { 2, 0, 22.2f }, { 2, 0, 26.2f }, { -2, 0, 26.2f });
            const float turn = PI + float(side) * PI / 2;
            const Vec3 tower = works.At(Vec3{ 0, TOWER - 0.9f, 0 });
            const Matrix place = Matrix::Turned(
                tower + Vec3{ std::sin(turn) * (TOWER + 0.06f), -std::cos(turn) * (TOWER + 0.06f), 0 }, turn);
            clocks.mesh.Append(face.mesh, place);
            m_town.furniture.push_back({ "clockdial", place.Point({ 0, -0.11f, 24.2f }), turn }); // before the lit one
            clocks.lights.Append(face.mesh, Matrix::Turned(place.pos - place.up * 0.05f, turn));
        }
        for(MeshVertex &v : clocks.lights.vertices)
            v.glow = 0.95f;
    }

    Town &m_town;
    const Block &m_block;
    Vec3 m_origin;
};

void BuildTownHall(Town &town, const Block &block) { TownHall(town, block).Build(); }

void BuildChapel(Town &town, const Block &block) {
    Random random("chapel");
    const Vec2 top{ -118, -163 };
    const float z = town.ground.At(top, 30) + 0.2f;
    Piece &piece = town.NewPiece("chapel", "chapel", block.area->district);
    Works works(piece, { top + Vec2{ 0, 12 }, z }, PI); // the tower looks down on the harbour
    constexpr float HALF = 5.2f, LENGTH = 24, EAVES = 7.5f;
    for(float side : { -1.0f, 1.0f }) {
        Vec3 a{ side * HALF, 6, -2.5f }, b{ side * HALF, 6 + LENGTH, -2.5f };
        if(side < 0)
            std::swap(a, b);
        works.Quad("limewash", a, b, { b.x, b.y, 0 }, { a.x, a.y, 0 }, { 6, 0.6f }, FAR_LIKE_NEAR, true);
        works.Quad("churchwall", { a.x, a.y, 0 }, { b.x, b.y, 0 }, { b.x, b.y, EAVES }, { a.x, a.y, EAVES }, { 6, 1 },
                   FAR_LIKE_NEAR, true);
    }
    for(float y : { 6.0f, 6 + LENGTH }) {
        Vec3 a{ -HALF, y, -2.5f }, b{ HALF, y, -2.5f };
        if(y > 6)
            std::swap(a, b);
        works.Quad("limewash", a, b, { b.x, y, EAVES }, { a.x, y, EAVES }, { 3, 3 }, FAR_LIKE_NEAR, true);
    }
    works.Saddle("lead", "limewash", { -HALF, 6 }, { HALF, 6 + LENGTH }, EAVES, 13.5f, true, 0.4f, 4, FAR_LIKE_NEAR);
    works.Box("limewash", { -3.4f, 0, -2.5f }, { 3.4f, 6.8f, 19 }, 4, FAR_LIKE_NEAR);
    works.Box("limewash", { -3.7f, -0.3f, 15 }, { 3.7f, 7.1f, 15.4f }, 4);
    for(int side = 0; side < 2; side++) // openings for the bells
        for(float x : { -1.2f, 1.2f })
            works.Quad("lead", { x + (side ? 0.5f : -0.5f), side ? 6.83f : -0.03f, 16 },
                       { x + (side ? -0.5f : 0.5f), side ? 6.83f : -0.03f, 16 },
                       { x + (side ? -0.5f : 0.5f), side ? 6.83f : -0.03f, 18.2f },
                       { x + (side ? 0.5f : -0.5f), side ? 6.83f : -0.03f, 18.2f }, { 0.3f, 0.5f });
    works.Pyramid("lead", { -3.9f, -0.5f }, { 3.9f, 7.3f }, 19, 37, 4, FAR_LIKE_NEAR);
    works.Steps("limewash", -2.6f, 2.6f, -0.02f, 0, 7, 4);
    town.stairs.push_back(works.Roofed({ -2.6f, -2.8f, -1.8f }, { 2.6f, 0, 2.4f }));
    Works front(town.NewPiece("chapeldoor", "chapel", block.area->district), { top + Vec2{ 0, 12 }, z }, PI);
    front.Picture("churchdoor", { -2, 0 }, { 2, 8 }, -0.04f);

    // Graves and old trees round it, and paths that wind down to the streets.
    const std::vector<Vec2> edge = EdgeOf(block);
    const Vec2 door = works.At(Vec2{ 0, -2 });
    for(std::vector<Vec2> way : { std::vector<Vec2>{ door, { -112, -138 }, { -124, -118 }, { -116, -94 } },
                                  std::vector<Vec2>{ door, { -92, -146 }, { -70, -150 }, { -48, -142 } },
                                  std::vector<Vec2>{ door, { -142, -148 }, { -166, -166 }, { -192, -172 } },
                                  std::vector<Vec2>{ works.At(Vec2{ 8, 20 }), { -120, -206 }, { -100, -230 } } }) {
        way.push_back(NearestPavement(block, way.back()));
        AddPath(town, town.LandOf(block), way, 2.4f, "gravel", 4);
    }
    Piece &graves = town.NewPiece("graves", "props", block.area->district);
    for(int i = 0; i < 46; i++) {
        const Vec2 p = top + Vec2{ float(i % 2 ? 1 : -1) * random.Between(10, 24), random.Between(-18, 14) };
        Shape stone;
        const float h = random.Between(0.6f, 1.1f);
        stone.Box(i % 4 ? PROP_STONE : PROP_GRANITE, { -0.32f, -0.09f, -0.3f }, { 0.32f, 0.09f, h });
        stone.Box(PROP_EARTH, { -0.35f, -1.7f, -0.3f }, { 0.35f, -0.1f, 0.08f });
        graves.mesh.Append(stone.mesh, Matrix::Turned({ p, town.ground.At(p, 30) }, random.Between(-0.1f, 0.1f)));
    }
    for(int i = 0, planted = 0; i < 400 && planted < 46; i++) {
        const Vec2 p = top + Vec2{ random.Between(-75, 75), random.Between(-70, 70) };
        if(!IsInside(edge, p, 4) || (p - top).Length() < 27 || std::abs(p.x + 118) < 4)
            continue;
        static const char *const kinds[] = { "veg_lime2",  "veg_tree3", "veg_treeb1",
                                             "veg_treea3", "veg_bush2", "veg_bush1" };
        town.PutTree(kinds[random.Below(6)], p, block);
        planted++;
    }
    for(Vec2 p : { Vec2{ -108, -140 }, Vec2{ -128, -140 }, Vec2{ -96, -150 }, Vec2{ -140, -152 } }) {
        town.Put("parkbench1", p, FacingStreet({ 0, -1 }));
        town.Put("lamppost2", p + Vec2{ 2, 0 });
    }
}

} // namespace democity
