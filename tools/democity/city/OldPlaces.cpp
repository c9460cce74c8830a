#include "art/PropAtlas.h"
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
    works.Tube("basin", { 0, 0, 0.2f }, 3.2f, 3.1f, 0.61f, 12, { 7, 0.2f }, NOT_FAR, false);
    works.Tube("fountainwater", { 0, 0, 0.2f }, 3.1f, 3.1f, 0.45f, 12, { 1, 1 });
    works.Tube("basin", { 0, 0, 0.5f }, 0.6f, 0.4f, 2.0f, 8, { 2, 1 });
    works.Tube("basin", { 0, 0, 2.3f }, 0.5f, 1.5f, 0.35f, 10, { 3, 0.2f });
    works.Tube("bronze", { 0, 0, 2.6f }, 0.35f, 0.15f, 1.4f, 7, { 1, 1 });
    works.Tube("bronze", { 0, 0.2f, 3.7f }, 0.25f, 0.5f, 0.5f, 7, { 1, 1 });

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
            works.Quad(name, { x - 2.6f, -0.34f, low }, { x + 2.6f, -0.34f, low }, { x + 2.6f, -0.34f, low + 0.75f },
                       { x - 2.6f, -0.34f, low + 0.75f }, { 1, 1 });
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
        works.Quad("clothessign", { -2.6f, 1.06f, 2.8f }, { 2.6f, 1.06f, 2.8f }, { 2.6f, 1.06f, 3.55f },
                   { -2.6f, 1.06f, 3.55f }, { 1, 1 });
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
        works.Quad("hallsign", { -3.4f, -0.97f, 6.2f }, { 3.4f, -0.97f, 6.2f }, { 3.4f, -0.97f, 7.1f },
                   { -3.4f, -0.97f, 7.1f }, { 1, 1 });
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
    front.Quad("churchdoor", { -2, -0.04f, 0 }, { 2, -0.04f, 0 }, { 2, -0.04f, 8 }, { -2, -0.04f, 8 }, { 1, 1 });

    // Graves and old trees round it, and paths that wind down to the streets.
    const std::vector<Vec2> edge = EdgeOf(block);
    const Vec2 door = works.At(Vec2{ 0, -2 });
    for(const std::vector<Vec2> &way : { std::vector<Vec2>{ door, { -112, -138 }, { -124, -118 }, { -116, -94 } },
                                         std::vector<Vec2>{ door, { -92, -146 }, { -70, -150 }, { -48, -142 } },
                                         std::vector<Vec2>{ door, { -142, -148 }, { -166, -166 }, { -192, -172 } },
                                         std::vector<Vec2>{ works.At(Vec2{ 8, 20 }), { -120, -206 }, { -100, -230 } } })
        AddPath(town, town.LandOf(block), way, 2.4f, "gravel", 4);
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

void BuildQuayside(Town &town, const Block &block) {
    Random random("quay", Random::Hash(block.area->name));
    const std::vector<Vec2> edge = EdgeOf(block);
    const float left = Bounds(edge).low.x, right = Bounds(edge).high.x;
    const bool fishing = std::string(block.area->name) == "fishquay";
    constexpr float WATER_EDGE = 128.8f, WATER = 5.5f;
    // Boats that wait for a driver: a motor boat of the police, one of its own, and what else goes on the water.
    const bool isOldQuay = std::string(block.area->name) == "oldquay";
    const int others[] = { fishing     ? MODEL_TRAWLER
                           : isOldQuay ? MODEL_SAILING_BOAT
                                       : MODEL_SEAPLANE,
                           fishing     ? MODEL_DINGHY
                           : isOldQuay ? MODEL_YACHT
                                       : -1 };
    const std::pair<float, int> berths[] = {
        { 0.2f, MODEL_PATROL_BOAT }, { 0.45f, others[0] }, { 0.7f, MODEL_SPEEDBOAT }, { 0.95f, others[1] }
    };
    std::vector<float> taken; // by those at the wall, a step away
    for(const auto &[part, model] : berths) {
        const float x = Mix(left, right, part);
        // m from the wall; at the old quay beyond the ship, else no more than a step from the deck, but for the wings.
        const float off = isOldQuay                    ? 18
                          : model == MODEL_SEAPLANE    ? 9
                          : model == MODEL_TRAWLER     ? 2.3f
                          : model == MODEL_PATROL_BOAT ? 1.8f
                                                       : 1.3f;
        if(model >= 0)
            town.parked.push_back({ { x, WATER_EDGE + off, WATER + 0.5f }, PI / 2, model });
        if(model >= 0 && !isOldQuay)
            taken.push_back(x);
    }
    constexpr float GANGWAY = -72; // of the large ship
    for(float x = left + 5; x < right - 3; x += QUAY_CHAIN) {
        const auto isFree = [&](float from, float to) { // of who steps aboard
            const auto isThere = [=](float berth) { return berth > from - 2 && berth < to + 2; };
            return std::ranges::none_of(taken, isThere) && !(isOldQuay && isThere(GANGWAY));
        };
        if(isFree(x, x))
            town.Put("quaybollard", { x, WATER_EDGE - 0.7f });
        if(isFree(x, x + QUAY_CHAIN) && x + QUAY_CHAIN < right - 3)
            town.Put("quaychain", { x, WATER_EDGE - 0.7f });
        const bool hasRoom = std::ranges::none_of(taken, [x](float berth) { return std::abs(berth - x - 4) < 11; });
        const bool free = hasRoom && (!isOldQuay || x > -30); // the large ship lies there
        if(free && random.Chance(0.72f)) {
            const int look = fishing ? random.Below(2) : random.Below(3);
            town.furniture.push_back({ "mooredboat" + std::to_string(look + 1),
                                       { x + 4, WATER_EDGE + 2.1f, WATER - 0.25f },
                                       random.Chance(0.5f) ? PI / 2 : -PI / 2 });
        }
    }
    // They mark the way in, and bob on the waves.
    for(float x = left + 20; x < right; x += 60)
        town.furniture.push_back({ "bouy", { x, WATER_EDGE + 32, WATER - 0.9f } });
    for(float x = left + 8; x < right - 6; x += 12) {
        const Vec2 row{ x, 117.5f };
        if(fishing) {
            static const char *const things[] = { "fishingnets", "cratestack1", "woodcrate1", "oildrum1",
                                                  "fishingnets" };
            town.Put(things[random.Below(5)], row + Vec2{ random.Between(-2, 2), random.Between(2, 6) },
                     random.Between(0, 6));
        } else {
            town.Put("parkbench1", row + Vec2{ 4, 5.5f }, PI); // looks at the boats
        }
        town.PutTree("veg_treea3", row, block);
        if(int(x / 12) % 2 == 0)
            town.Put("doublestreetlght1", row + Vec2{ 6, 0 });
    }
    AddParking(town, block, { Mix(left, right, fishing ? 0.3f : 0.75f), 104 }, 9);
    if(isOldQuay) {
        BuildTallShip(town, { -66, 135 }, block.area->district);
        const Vec2 monument{ 4, 122 }; // looks out to sea; who stands on it is decided at the end of the story
        town.Put("monumentbase", monument);
        town.Put("monumentned", monument, 0, MONUMENT_BASE);
    }
    if(!fishing)
        for(int i = 0; i < 6; i++)
            town.Put(i % 2 ? "cafetable1" : "cafetable2", { Mix(left, right, 0.4f) + float(i) * 3.4f, 120.8f },
                     random.Between(0, 3));
}

// By night the ferry's hall shines through its glass, and people sit up in the cabins.
static void LightFerryHall(Works &hall) {
    constexpr float TILE = 4, LOW = 0.6f, OUT = 0.04f; // m
    const auto pane = [&](Vec2 a, Vec2 b) {
        hall.Light({ a, LOW }, { b, LOW }, { b, LOW + TILE }, { a, LOW + TILE }, "terminalglass", 0.65f);
    };
    for(float x = -14; x < 14; x += TILE) {
        pane({ x, -4 - OUT }, { x + TILE, -4 - OUT });
        pane({ x + TILE, 4 + OUT }, { x, 4 + OUT });
    }
    for(float y = -4; y < 4; y += TILE) {
        pane({ 14 + OUT, y }, { 14 + OUT, y + TILE });
        pane({ -14 - OUT, y + TILE }, { -14 - OUT, y });
    }
}

static void LightCabins(Works &decks, float deck) {
    constexpr int CABINS = 22;
    constexpr float FIRST = -18.6f, STEP = 1.356f, WIDTH = 1.04f, LOW = 1.02f, HIGH = 2.0f; // m
    Random random(22);
    for(float side : { -1.0f, 1.0f })
        for(int i = 0; i < CABINS; i++) {
            if(random.Chance(0.35f))
                continue;
            const float y = side * 3.86f, middle = FIRST + (float(i) + 0.5f) * STEP - 0.05f;
            const float left = middle + side * WIDTH / 2, right = middle - side * WIDTH / 2;
            decks.Target().lights.Quad(LIT_WINDOW, decks.At(Vec3{ left, y, deck + LOW }),
                                       decks.At(Vec3{ right, y, deck + LOW }), decks.At(Vec3{ right, y, deck + HIGH }),
                                       decks.At(Vec3{ left, y, deck + HIGH }), LitArea(random.Chance(0.8f)), 0.9f);
        }
}

void BuildFerry(Town &town, const Block &block) {
    // The hall on the quay: glass walls under a light roof.
    const Vec3 place{ { 58, 121 }, town.ground.At({ 58, 119 }, 8) + 0.1f };
    Piece &hall = town.NewPiece("ferryhall", "terminal", block.area->district);
    Works works(hall, place, 0);
    works.Box("terminalglass", { -14, -4, 0 }, { 14, 4, 4.6f }, 4, FAR_LIKE_NEAR);
    works.Box("terminalroof", { -16.5f, -5.6f, 4.6f }, { 16.5f, 5.6f, 5.1f }, 4, FAR_LIKE_NEAR);
    works.Saddle("terminalroof", "terminalglass", { -14, -4 }, { 14, 4 }, 5.1f, 7.2f, false, 0.6f, 4, FAR_LIKE_NEAR);
    for(float side : { -1.0f, 1.0f })
        works.Quad("ferrysign", { side * 6.5f, side * 4.1f, 3.5f }, { side * -6.5f, side * 4.1f, 3.5f },
                   { side * -6.5f, side * 4.1f, 4.5f }, { side * 6.5f, side * 4.1f, 4.5f }, { 1, 1 });

    LightFerryHall(works);

    // The ship at the quay.
    Piece &ship = town.NewPiece("ferryship", "ferry", block.area->district);
    Works hull(ship, { { 66, 137.4f }, 5.5f }, 0);
    constexpr float DECK = 7;
    AddHull(hull, { "ferryside", "ferrydeck", "ferrystern", 27, 5.6f, DECK, 0.25f });
    Piece &decks = town.NewPiece("ferrydecks", "ferry", block.area->district);
    Works above(decks, { { 66, 137.4f }, 5.5f }, 0);
    above.Box("ferrywhite", { -20, -3.8f, DECK }, { 12, 3.8f, DECK + 2.8f }, 5, FAR_LIKE_NEAR);
    // Cabin windows: the upper row of the hull's picture.
    const Vec2 firstPane{ 0.03f, 0.2f }, lastPane{ 0.965f, 0.06f };
    for(float side : { -1.0f, 1.0f }) {
        const float y = side * 3.83f, left = side < 0 ? -19 : 11.4f, right = side < 0 ? 11.4f : -19;
        above.Quad("ferryside", { left, y, DECK + 0.8f }, { right, y, DECK + 0.8f }, { right, y, DECK + 2.2f },
                   { left, y, DECK + 2.2f }, firstPane, lastPane, NOT_FAR);
        const float farY = side * 4.1f; // far away, depths are coarse
        above.AddFar(FAR_LIKE_NEAR, "ferryside",
                     { { left, farY, DECK + 0.8f },
                       { right, farY, DECK + 0.8f },
                       { right, farY, DECK + 2.2f },
                       { left, farY, DECK + 2.2f } },
                     { firstPane.x, lastPane.y, lastPane.x, firstPane.y });
    }
    LightCabins(above, DECK);
    above.Box("ferrywhite", { 4, -4.6f, DECK + 2.8f }, { 12, 4.6f, DECK + 5.3f }, 5, FAR_LIKE_NEAR);
    above.Box("ferrydeck", { 11.5f, -4.3f, DECK + 3.8f }, { 12.1f, 4.3f, DECK + 4.8f }, 5);
    above.Tube("ferrydeck", { -9, 0, DECK + 2.8f }, 1.5f, 1.3f, 4.2f, 10, { 1, 1 }, FAR_LIKE_NEAR);
    above.Tube("ferrywhite", { 8, 0, DECK + 5.3f }, 0.12f, 0.06f, 5, 6, { 1, 1 });
    // Gangway.
    Works way(hall, place, 0);
    way.Box("terminalroof", { 6, 7.6f, 0.02f }, { 8.6f, 11.6f, 0.25f }, 4);

    town.Put("eventboard", { 26, 119 });
    for(float x : { 20.0f, 32.0f, 88.0f, 100.0f, 112.0f }) {
        town.Put("doublestreetlght1", { x, 116 });
        town.Put("parkbench1", { x + 3, 122 }, PI);
    }
    for(float start : { 20.0f, 75.0f }) // on both sides of the gangway
        for(int i = 0; i < 4; i++) {
            const Vec2 place{ start + QUAY_CHAIN * float(i), 128.1f };
            town.Put("quaybollard", place);
            if(i < 3)
                town.Put("quaychain", place);
        }
    town.Put("bussign1", { 44, 113.5f }, PI);
    town.Put("newsstand1", { 36, 118.5f }, 0);
    town.Put("postercolumn", { 80, 117 });
}

static void AddLighthouse(Town &town, const std::string &name, Vec2 head, int district) {
    const float z = town.ground.At(head, 8);
    Piece &piece = town.NewPiece(name, "beacon", district);
    Works works(piece, { head, z }, 0);
    works.Tube("granite", { 0, 0, -0.5f }, 5.5f, 5, 2.2f, 12, { 8, 1 }, FAR_LIKE_NEAR);
    works.Tube("beacon", { 0, 0, 1.7f }, 3.3f, 2.1f, 19, 14, { 1, 1 });
    for(int i = 0; i < 5; i++) // its colours must be known from afar
        for(int side = 0; side < 8; side++) {
            const auto at = [&](int turn, int band) {
                const float a = float(turn) * PI / 4, r = 3.3f - 0.24f * float(band);
                return Vec3{ r * std::cos(a), r * std::sin(a), 1.7f + 3.8f * float(band) };
            };
            works.AddFar(FAR_LIKE_NEAR, "beacon",
                         { at(side, i), at(side + 1, i), at(side + 1, i + 1), at(side, i + 1) },
                         { 0, 0.8f - 0.2f * float(i), 1, 1 - 0.2f * float(i) });
        }
    works.Tube("ironwork", { 0, 0, 20.7f }, 3.1f, 3.1f, 0.35f, 14, { 3, 0.2f });
    for(int i = 0; i < 14; i++) {
        const float a = float(i) * 2 * PI / 14, b = float(i + 1) * 2 * PI / 14;
        const Vec3 p{ 3 * std::cos(a), 3 * std::sin(a), 21 }, q{ 3 * std::cos(b), 3 * std::sin(b), 21 };
        works.Beam("ironwork", p, p + Vec3{ 0, 0, 1.1f }, 0.08f, 1);
        works.Beam("ironwork", p + Vec3{ 0, 0, 1.1f }, q + Vec3{ 0, 0, 1.1f }, 0.08f, 1);
    }
    works.Tube("granite", { 0, 0, 21 }, 1.5f, 1.5f, 0.8f, 10, { 2, 0.3f });
    works.Tube("ironwork", { 0, 0, 23.8f }, 1.8f, 0.2f, 1.6f, 10, { 2, 1 }, FAR_LIKE_NEAR);
    works.Tube("ironwork", { 0, 0, 25.3f }, 0.06f, 0.03f, 2, 5, { 1, 1 });
    Piece &lamp = town.NewPiece(name + "lamp", "props", district);
    Shape glass;
    glass.Turned(PROP_LAMP, { head, z + 21.8f }, { { 1.3f, 0 }, { 1.3f, 2 } }, 10);
    lamp.mesh = glass.mesh;
    for(MeshVertex &v : glass.mesh.vertices)
        v.glow = 1, v.pos = v.pos + v.normal * 0.05f;
    lamp.lights = glass.mesh;
}

void BuildLighthouse(Town &town, const Block &block) {
    AddLighthouse(town, "pierlight", { -284, 257 }, block.area->district);
    AddLighthouse(town, "islelight", { 392, 386 }, DISTRICT_ISLAND);
    for(float t : { 0.1f, 0.35f, 0.6f, 0.85f }) {
        const Vec2 p{ Mix(-256, -272, t * t), Mix(142, 246, t) };
        town.Put("doublestreetlght1", p, 0.2f);
        town.Put("parkbench1", p + Vec2{ 5, 4 }, -PI / 2);
        town.Put("quaybollard", p + Vec2{ -13, 2 });
        town.Put("quaybollard", p + Vec2{ 14, 2 });
    }
}

} // namespace democity
