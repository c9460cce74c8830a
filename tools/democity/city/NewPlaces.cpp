#include "art/Shape.h"
#include "art/Trees.h"
#include "base/Polygons.h"
#include "city/Frontage.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

void BuildTowers(Town &town, const Block &block) {
    Random random("towers", Random::Hash(block.area->name));
    const std::string name = block.area->name;
    const int sheet = FindSheet("fac_tower");
    // One or two towers and a low hall on an open square.
    struct Plan {
        Vec2 place;
        float width, depth;
        int storeys;
    };
    const int turn = random.Below(2);
    const Plan plans[] = {
        { { turn ? -12.0f : 12.0f, 8 }, 21, 18, 13 + random.Below(7) },
        { { turn ? 14.0f : -14.0f, -9 }, 17, 17, 8 + random.Below(6) },
        { { turn ? 14.0f : -14.0f, 11 }, 18, 11, 2 },
    };
    int number = 0;
    for(const Plan &plan : plans) {
        Piece &piece = town.NewPiece("t_" + name + "_" + std::to_string(number), "fac_tower", block.area->district);
        HouseForm form;
        form.sheet = sheet, form.wall = (number + int(random.Below(3))) % 3;
        form.storeys = plan.storeys, form.storeyHeight = 3.5f, form.bayWidth = 3.3f;
        form.roof = ROOF_FLAT, form.shops = 0.5f, form.awnings = false;
        AddFreeHouse(town, piece, block.centre + plan.place, { 0, plan.place.y > 0 ? 1.0f : -1.0f }, plan.width,
                     plan.depth, form, random);
        number++;
    }
    for(int i = 0; i < 8; i++) {
        const Vec2 p = block.centre + Vec2{ -24 + 7 * float(i), turn ? -22.0f : 22.0f };
        if(IsInside(EdgeOf(block), p, 1.5f)) {
            town.PutTree("veg_birch2", p, block);
            town.Put("parkbench1", p + Vec2{ 3.5f, 0 }, turn ? 0 : PI);
        }
    }
    AddParking(town, block, block.centre + Vec2{ 0, turn ? 40.0f : -40.0f }, 9);
    for(float x : { -3.0f, 3.0f })
        town.Put("planter1", block.centre + Vec2{ x, 0 }, PI / 2);
    town.Put("doublestreetlght1", block.centre);
}

static void AddTram(Town &town, const std::string &name, Vec3 place, float heading, int district) {
    Piece &car = town.NewPiece(name, "tram", district);
    car.drawDistance = 230;
    Works body(car, place, heading);
    constexpr float LONG = 7, WIDE = 1.2f, TALL = 3.1f;
    for(float side : { -1.0f, 1.0f }) {
        Vec3 a{ side * WIDE, -LONG, 0.3f }, b{ side * WIDE, LONG, 0.3f };
        if(side < 0)
            std::swap(a, b);
        body.Quad("tramside", a, b, { b.x, b.y, TALL }, { a.x, a.y, TALL }, { 1, 1 }, NOT_FAR, true);
    }
    for(float end : { -1.0f, 1.0f }) {
        const auto at = [&](float x, float y, float h) { return Vec3{ x * -end, y * end, h }; };
        const float z[] = { 0.3f, 1.5f, TALL }, out[] = { LONG, LONG + 0.45f, LONG }, v[] = { 1, 0.57f, 0 };
        for(size_t k = 0; k < 2; k++) {
            const Vec3 a = at(-WIDE, out[k], z[k]), b = at(WIDE, out[k], z[k]), c = at(WIDE, out[k + 1], z[k + 1]),
                       d = at(-WIDE, out[k + 1], z[k + 1]);
            car.mesh.Quad("tramfront", body.At(a), body.At(b), body.At(c), body.At(d), { 0, v[k] }, { 1, v[k + 1] });
            car.solid.Quad(body.At(a), body.At(b), body.At(c), body.At(d), SURFACE_METAL);
        }
        for(float side : { -1.0f, 1.0f }) { // the corners beside it
            Vec3 a = at(side * WIDE, LONG, z[0]), b = at(side * WIDE, LONG, z[2]);
            if(side * end > 0)
                std::swap(a, b);
            body.Triangle("tramroof", a, b, at(side * WIDE, out[1], z[1]), 3);
            body.Triangle("tramroof", b, a, at(side * WIDE, out[1], z[1]), 3);
        }
    }
    body.Box("tramroof", { -WIDE - 0.05f, -LONG, TALL }, { WIDE + 0.05f, LONG, TALL + 0.3f }, 4);
    body.Beam("tramroof", { 0, -1.5f, TALL + 0.3f }, { 0, 0.5f, TALL + 1.5f }, 0.08f, 2);
    body.Beam("tramroof", { 0, 0.5f, TALL + 1.5f }, { 0, -1, TALL + 2.2f }, 0.08f, 2);
}

void BuildTramDepot(Town &town, const Block &block) {
    const Vec2 middle = block.centre;
    const float z = town.ground.At(middle, 9) + 0.05f;
    Piece &piece = town.NewPiece("tramdepot", "depot", block.area->district);
    // Doors to the west, where the tram line runs.
    Works works(piece, { middle + Vec2{ -4, 0 }, z }, -PI / 2);
    constexpr float HALF = 20, DEPTH = 24, WALL = 6.5f;
    constexpr int HALLS = 4;
    for(int i = 0; i < HALLS; i++) {
        const float x0 = -HALF + 2 * HALF / HALLS * float(i), x1 = x0 + 2 * HALF / HALLS;
        // Gates stand open: one sees the rails run in.
        works.Box("depotbrick", { x0, 0, 0 }, { x0 + 1.8f, 0.6f, WALL }, 4, FAR_LIKE_NEAR);
        works.Box("depotbrick", { x1 - 1.8f, 0, 0 }, { x1, 0.6f, WALL }, 4, FAR_LIKE_NEAR);
        works.Box("depotbrick", { x0 + 1.8f, 0, 5 }, { x1 - 1.8f, 0.6f, WALL }, 4, FAR_LIKE_NEAR);
        // A saw: steep glass to the north, a long slope to the south.
        works.Quad("sawglass", { x0, 0, WALL }, { x0, DEPTH, WALL }, { x0, DEPTH, WALL + 3 }, { x0, 0, WALL + 3 },
                   { 6, 1 }, FAR_LIKE_NEAR, true);
        works.Quad("sawglass", { x0, DEPTH, WALL }, { x0, 0, WALL }, { x0, 0, WALL + 3 }, { x0, DEPTH, WALL + 3 },
                   { 6, 1 }, FAR_LIKE_NEAR);
        works.Quad("sawroof", { x1, 0, WALL }, { x1, DEPTH, WALL }, { x0, DEPTH, WALL + 3 }, { x0, 0, WALL + 3 },
                   { 6, 2.5f }, FAR_LIKE_NEAR, true);
        works.Quad("sawroof", { x1, DEPTH, WALL }, { x1, 0, WALL }, { x0, 0, WALL + 3 }, { x0, DEPTH, WALL + 3 },
                   { 6, 2.5f }, FAR_LIKE_NEAR);
        works.Triangle("depotbrick", { x0, 0, WALL }, { x1, 0, WALL }, { x0, 0, WALL + 3 }, 4, FAR_LIKE_NEAR);
        works.Triangle("depotbrick", { x1, DEPTH, WALL }, { x0, DEPTH, WALL }, { x0, DEPTH, WALL + 3 }, 4,
                       FAR_LIKE_NEAR);
    }
    for(float x : { -HALF, HALF }) {
        Vec3 a{ x, DEPTH, 0 }, b{ x, 0, 0 };
        if(x > 0)
            std::swap(a, b);
        works.Quad("depotbrick", a, b, { b.x, b.y, WALL }, { a.x, a.y, WALL }, { 6, 1.6f }, FAR_LIKE_NEAR, true);
        works.Quad("depotbrick", b, a, { a.x, a.y, WALL }, { b.x, b.y, WALL }, { 6, 1.6f }, FAR_LIKE_NEAR, true);
    }
    works.Quad("depotbrick", { HALF, DEPTH, 0 }, { -HALF, DEPTH, 0 }, { -HALF, DEPTH, WALL }, { HALF, DEPTH, WALL },
               { 10, 1.6f }, FAR_LIKE_NEAR, true);
    works.Quad("depotbrick", { -HALF, DEPTH, 0 }, { HALF, DEPTH, 0 }, { HALF, DEPTH, WALL }, { -HALF, DEPTH, WALL },
               { 10, 1.6f }, FAR_LIKE_NEAR, true);

    town.roofed.push_back(works.Roofed({ -HALF, 0, -1 }, { HALF, DEPTH, WALL }));

    Piece &rails = town.NewPiece("depotrails", "street", block.area->district);
    for(int i = 0; i < HALLS; i++) {
        const float x = -HALF + 2 * HALF / HALLS * (float(i) + 0.5f);
        for(float y = -10; y < DEPTH - 1; y += 8) {
            const float end = std::min(y + 8, DEPTH - 1);
            rails.mesh.Quad("street", works.At(Vec3{ x - 2.5f, y, 0.03f }), works.At(Vec3{ x + 2.5f, y, 0.03f }),
                            works.At(Vec3{ x + 2.5f, end, 0.03f }), works.At(Vec3{ x - 2.5f, end, 0.03f }),
                            { 0.51f, (end - y) / 8 }, { 0.745f, 0 });
        }
    }
    AddParking(town, block, middle + Vec2{ 0, -50 }, 10);
    // Trees beside the halls, with benches between them.
    const std::vector<Vec2> edge = EdgeOf(block);
    const auto isFree = [&edge](Vec2 p) { return IsInside(edge, p, 2); };
    for(float x = -28; x < 36; x += 9)
        for(float y : { -24.5f, 24.0f }) {
            const Vec2 tree = middle + Vec2{ x, y }, bench = tree + Vec2{ 4.5f, 0 };
            if(isFree(tree))
                town.PutTree("veg_lime3", tree, block);
            if(isFree(bench))
                town.Put("parkbench1", bench, y > 0 ? 0 : PI);
        }

    // Trams in and before the halls.
    const struct { float x, y; } trams[] = { { -15, 14 }, { -5, 2 }, { 5, 13 }, { 15, 9 } };
    int number = 0;
    for(const auto &tram : trams)
        AddTram(town, "tram" + std::to_string(number++), works.At(Vec3{ tram.x, tram.y, 0.05f }), works.Heading(),
                block.area->district);
}

void BuildSchool(Town &town, const Block &block) {
    Random random("school");
    Piece &piece = town.NewPiece("school", "fac_hall", block.area->district);
    HouseForm form;
    form.sheet = FindSheet("fac_hall"), form.wall = 1;
    form.storeys = 3, form.storeyHeight = 3.7f, form.bayWidth = 3.1f;
    form.roof = ROOF_ALONG, form.roofRise = 5, form.dormers = true, form.chimney = false, form.shops = 0;
    AddFreeHouse(town, piece, block.centre + Vec2{ 0, 13 }, { 0, 1 }, 46, 13, form, random);
    form.storeys = 2, form.dormers = false;
    AddFreeHouse(town, piece, block.centre + Vec2{ -17, -5 }, { -1, 0 }, 20, 11, form, random);

    Piece &court = town.NewPiece("schoolcourt", "school", block.area->district);
    const Vec2 middle = block.centre + Vec2{ 7, -9 };
    Works works(court, { middle, town.ground.At(middle, 12) + 0.12f }, 0);
    works.Box("courtwall", { -15, -8.5f, -2.5f }, { 15, 8.5f, -0.01f }, 4, FAR_LIKE_NEAR);
    works.Quad("court", { -14, -7, 0.02f }, { 14, -7, 0.02f }, { 14, 7, 0.02f }, { -14, 7, 0.02f }, { 1, 1 });
    works.AddFar(FAR_LIKE_NEAR, "court", { { -14, -7, 0.3f }, { 14, -7, 0.3f }, { 14, 7, 0.3f }, { -14, 7, 0.3f } });
    Piece &baskets = town.NewPiece("schoolbaskets", "props", block.area->district);
    baskets.drawDistance = 150;
    for(float side : { -1.0f, 1.0f }) {
        Shape stand;
        stand.Bar(PROP_GREY_STEEL, { 0, 0, 0 }, { 0, 0.3f, 2.8f }, 0.14f);
        stand.Bar(PROP_GREY_STEEL, { 0, 0.3f, 2.8f }, { 0, 1.2f, 3.1f }, 0.1f);
        stand.Box(PROP_WHITE, { -0.9f, 1.2f, 2.7f }, { 0.9f, 1.25f, 3.9f });
        stand.Turned(PROP_ORANGE, { 0, 1.5f, 3.0f }, { { 0.23f, 0 }, { 0.23f, 0.03f } }, 9);
        baskets.mesh.Append(stand.mesh, Matrix::Turned(works.At(Vec3{ side * 14.3f, 0, 0 }), side * PI / 2));
    }
    for(int i = 0; i < 6; i++)
        town.PutTree(i % 2 ? "veg_lime3" : "veg_treea3", block.centre + Vec2{ -20 + 8.5f * float(i), -21 }, block);
    for(float x : { -4.0f, 2.0f, 8.0f })
        town.Put("parkbench1", block.centre + Vec2{ x, 3 }, PI);
    AddParking(town, block, block.centre + Vec2{ 40, 0 }, 7);
}

// Open to the south; one looks into it.
static void AddHangar(Town &town, const char *piece, Vec2 at, float half, bool hasSign, int district) {
    Piece &hall = town.NewPiece(piece, "hangar", district);
    Works works(hall, { at, town.ground.At(at, 9) }, 0);
    constexpr float DEPTH = 20, WALL = 7;
    for(float x : { -half, half }) {
        Vec3 a{ x, 0, 0 }, b{ x, DEPTH, 0 };
        if(x < 0)
            std::swap(a, b);
        works.Quad("hangarwall", a, b, { b.x, b.y, WALL }, { a.x, a.y, WALL }, { 4, 1.4f }, FAR_LIKE_NEAR, true);
        works.Quad("hangarwall", b, a, { a.x, a.y, WALL }, { b.x, b.y, WALL }, { 4, 1.4f }, FAR_LIKE_NEAR, true);
    }
    works.Quad("hangarwall", { half, DEPTH, 0 }, { -half, DEPTH, 0 }, { -half, DEPTH, WALL }, { half, DEPTH, WALL },
               { 6, 1.4f }, FAR_LIKE_NEAR, true);
    works.Quad("hangarwall", { -half, DEPTH, 0 }, { half, DEPTH, 0 }, { half, DEPTH, WALL }, { -half, DEPTH, WALL },
               { 6, 1.4f }, FAR_LIKE_NEAR, true);
    works.Quad("hangarroof", { -half, 0, 0.06f }, { half, 0, 0.06f }, { half, DEPTH, 0.06f }, { -half, DEPTH, 0.06f },
               { 5, 4 });
    town.roofed.push_back(works.Roofed({ -half, 0, -1 }, { half, DEPTH, WALL + 3 }));
    constexpr int PARTS = 6; // a round roof
    for(int i = 0; i < PARTS; i++) {
        const auto arc = [&](int k, float y) {
            const float turn = PI * (1 - float(k) / PARTS);
            return Vec3{ half * std::cos(turn), y, WALL + 4.2f * std::sin(turn) };
        };
        works.Quad("hangarroof", arc(i, 0), arc(i + 1, 0), arc(i + 1, DEPTH), arc(i, DEPTH), { 1, 4 }, FAR_LIKE_NEAR,
                   true);
        works.Quad("hangarroof", arc(i + 1, 0), arc(i, 0), arc(i, DEPTH), arc(i + 1, DEPTH), { 1, 4 }, FAR_LIKE_NEAR);
        // Both ends, from both sides, with upright seams.
        for(float y : { 0.0f, DEPTH }) {
            const Vec3 foot{ 0, y, WALL }, p = arc(i, y), q = arc(i + 1, y);
            const auto uv = [](Vec3 v) { return Vec2{ v.x / 5, -v.z / 5 }; };
            hall.mesh.Triangle("hangarwall", works.At(foot), works.At(q), works.At(p), uv(foot), uv(q), uv(p));
            hall.mesh.Triangle("hangarwall", works.At(foot), works.At(p), works.At(q), uv(foot), uv(p), uv(q));
            works.AddFar(FAR_LIKE_NEAR, "hangarwall", { foot, q, p });
            works.AddFar(FAR_LIKE_NEAR, "hangarwall", { foot, p, q });
        }
    }
    if(hasSign)
        works.Picture("hangarsign", { -half * 0.6f, WALL + 0.2f }, { half * 0.6f, WALL + 1.7f }, -0.1f);
}

static void AddAirTower(Town &town, int district) {
    Piece &tower = town.NewPiece("airtower", "airport", district);
    const Vec2 at{ 396, -284 };
    Works works(tower, { at, town.ground.At(at, 9) }, PI);
    works.Box("towerwhite", { -13, -5, -0.4f }, { 7, 5, 4.4f }, 5, FAR_LIKE_NEAR);
    works.Quad("towerglass", { -12, -5.05f, 0.6f }, { 6, -5.05f, 0.6f }, { 6, -5.05f, 3.6f }, { -12, -5.05f, 3.6f },
               { 5, 1 });
    works.Quad("towerglass", { 6, 5.05f, 0.6f }, { -12, 5.05f, 0.6f }, { -12, 5.05f, 3.6f }, { 6, 5.05f, 3.6f },
               { 5, 1 });
    works.Picture("airsign", { -9, 4.5f }, { 1, 5.7f }, -5.1f);
    works.Picture("airsign", { 1, 4.5f }, { -9, 5.7f }, -5.05f);
    works.Box("towerwhite", { 7, -3, -0.4f }, { 12, 2, 13 }, 5, FAR_LIKE_NEAR);
    works.Tube("towerglass", { 9.5f, -0.5f, 13 }, 3.4f, 4.3f, 2.8f, 8, { 4, 1 }, FAR_LIKE_NEAR, false);
    works.Tube("towerwhite", { 9.5f, -0.5f, 15.8f }, 4.7f, 3.6f, 0.7f, 8, { 4, 0.3f }, FAR_LIKE_NEAR);
    works.Beam("towerwhite", { 9.5f, -0.5f, 16.4f }, { 9.5f, -0.5f, 21 }, 0.14f, 3);
}

void BuildAirfield(Town &town, const Block &block) {
    const std::string name = block.area->name;
    constexpr float RUNWAY = -375, TAXI = -310;
    Piece &tar = town.NewPiece("runway_" + name, "airfield", block.area->district);
    const std::vector<Vec2> edge = EdgeOf(block);
    // Both halves of the field lay their own piece of the runway, up to the border between them.
    const auto border = [](float y) { return Mix(312, 360, (-242 - y) / 192); };
    const bool east = name == "airbase";
    const auto cut = [&](float from, float to, float y) {
        return std::pair{ east ? std::max(from, border(y)) : from, east ? to : std::min(to, border(y)) };
    };
    const auto lay = [&](float from, float to, float y, float width, const char *texture, float tile) {
        const auto [a, b] = cut(from, to, y);
        if(b > a)
            AddPath(town, tar, { { a, y }, { b, y } }, width, texture, tile, SURFACE_TARMAC);
    };
    lay(130, 645, RUNWAY, 40, "taxiway", 12);
    lay(156, 636, TAXI, 14, "taxiway", 12);
    for(float x : { 163.0f, 390.0f, 628.0f })
        if(east == (x > border(-330)))
            AddPath(town, tar, { { x, RUNWAY + 19 }, { x, TAXI - 6 } }, 14, "taxiway", 12, SURFACE_TARMAC);
    // Markings: a dashed line in the middle, bars at the ends.
    const auto mark = [&](float x0, float x1, float y0, float y1) {
        const auto at = [&](float x, float y) { return Vec3{ x, y, town.ground.At({ x, y }, 9) + 0.22f }; };
        if(east == ((x0 + x1) / 2 > border((y0 + y1) / 2)))
            tar.mesh.Quad("runway", at(x0, y0), at(x1, y0), at(x1, y1), at(x0, y1), { 0.49f, 0.5f }, { 0.51f, 0.4f });
    };
    for(float x = 175; x < 600; x += 26)
        mark(x, x + 14, RUNWAY - 0.45f, RUNWAY + 0.45f);
    for(float x : { 136.0f, 622.0f })
        for(float y = -16; y <= 16; y += 3.4f)
            mark(x, x + 16, RUNWAY + y - 0.7f, RUNWAY + y + 0.7f);
    for(float x = 135; x < 645; x += 38)
        for(float side : { -21.5f, 21.5f })
            if(east == (x > border(RUNWAY)))
                town.Put("bollardlight", { x, RUNWAY + side });

    // Somebody flies without a licence: a ramp in each half of a strip of his own, and skips to clear. It lies between
    // the wings of those who roll and those who land.
    constexpr float STRIP = -338;
    if(east)
        lay(398, 620, STRIP, 9, "taxiway", 12);
    else
        lay(171, 335, STRIP, 9, "taxiway", 12);
    const float top = east ? 549 : 269, ahead = east ? -1 : 1; // its upper end, and where the way goes
    town.Put("jumpramp", { top - 7 * ahead, STRIP }, east ? PI / 2 : -PI / 2);
    for(const float distance : { 5.0f, 9.0f })
        town.Put("dump1", { top + distance * ahead, STRIP }, PI / 2);

    if(east) {
        AddParking(town, block, { 410, -240 }, 12);
        AddPath(town, tar, { NearestPavement(block, { 362, -254 }), { 362, -282 }, { 372, TAXI } }, 8, "taxiway", 12,
                SURFACE_TARMAC); // from the street
        town.parked.push_back({ { 466, -296, 14.5f }, PI, MODEL_HELICOPTER });
        AddHangar(town, "hangar1", { 432, -290 }, 12, true, block.area->district);
        AddHangar(town, "hangar2", { 466, -290 }, 12, false, block.area->district);
        AddHangar(town, "hangar3", { 500, -290 }, 12, false, block.area->district);
        AddAirTower(town, block.area->district);
        for(float x = 420; x < 520; x += 24)
            town.Put("doublestreetlght1", { x - 5, -266 });
    } else {
        AddHangar(town, "hangar4", { 200, -292 }, 10, false, block.area->district);
        for(int i = 0; i < 8; i++)
            town.PutTree(i % 2 ? "veg_bush2" : "veg_pine2", { 95 + 7 * float(i % 4), -280 - 9 * float(i) }, block);
    }
}

} // namespace democity
