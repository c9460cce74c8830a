#include "base/Polygons.h"
#include "city/Furniture.h"
#include "city/GroundParts.h"
#include "city/Light.h"
#include "city/MapWriter.h"
#include "city/Places.h"

#include <algorithm>

namespace democity {

constexpr float QUAY_EDGE = 160.8f;

// What turns on the legs of a crane; its arm reaches forward.
static void AddCraneTop(Works &works) {
    constexpr float REACH = 15.5f;
    works.Box("cranegrey", { -2.4f, -3.8f, 0 }, { 2.4f, 1.2f, 3.3f }, 4, FAR_LIKE_NEAR);
    works.Box("cranepaint", { 2.4f, 0.2f, 0.7f }, { 4.0f, 2.2f, 3.0f }, 4);
    const Vec3 foot{ 0, 1.5f, 2.7f }, tip{ 0, REACH, 16.1f };
    works.Beam("lattice", foot, tip, 1.5f, 1.5f, FAR_LIKE_NEAR, true, 0.5f);
    works.Beam("cranepaint", { 0, -2, 3.1f }, { 0, -3.5f, 11.1f }, 0.6f, 4, FAR_LIKE_NEAR);
    const std::pair<Vec3, Vec3> cables[] = { { { 0, -3.5f, 11.1f }, tip },
                                             { { 0, -3.5f, 11.1f }, { 0, -3.2f, 3.1f } },
                                             { tip, { 0, REACH, -4.9f } } };
    for(const auto &[from, to] : cables)
        works.Cable("lattice", from, to, 0.1f, 0.5f, 1);
    works.Box("cranepaint", { -0.4f, REACH - 0.4f, -5.7f }, { 0.4f, REACH + 0.4f, -4.9f }, 2);
}

// The game finds it by its name and swings it. Its origin is on the axis, and the arm lies along x.
FurnitureModel MakeCraneTop(const char *name, const char *dictionary) {
    Piece piece;
    Works works(piece, {}, -PI / 2);
    AddCraneTop(works);
    return { name, dictionary, 290, { piece.mesh }, piece.solid, {}, {} };
}

// A crane on four legs that reaches over the water.
static void AddCrane(Town &town, const std::string &name, const char *dictionary, Vec2 at, float turn, int district) {
    Piece &piece = town.NewPiece(name, dictionary, district);
    piece.flags = 0;
    const Vec3 place = { at, town.ground.At(at, 8) };
    Works works(piece, place, turn);
    constexpr float HALF = 5, LEG = 11, TOP = LEG + 0.9f;
    for(float x : { -HALF, HALF })
        for(float y : { -4.0f, 4.0f }) {
            works.Beam("cranepaint", { x, y, -0.3f }, { x * 0.7f, y * 0.7f, LEG }, 0.9f, 4, FAR_LIKE_NEAR);
            works.Box("cranegrey", { x - 0.9f, y - 0.5f, 0 }, { x + 0.9f, y + 0.5f, 0.7f }, 3);
        }
    works.Box("cranepaint", { -4.2f, -3.6f, LEG }, { 4.2f, 3.6f, TOP }, 4, FAR_LIKE_NEAR);
    Piece seenFromAfar;
    Works top(seenFromAfar, place + Vec3(0, 0, TOP), turn);
    AddCraneTop(top);
    piece.far.Append(seenFromAfar.far);
    town.Put(std::string(dictionary) == "crane" ? "doc_crane_cab01" : "doc_crane_cab02", at, turn + PI / 2, TOP);
}

void AddHull(Works &works, const HullForm &form) {
    constexpr int RIBS = 14;
    constexpr float BOW = 0.68f, DEPTH = 1.4f;
    Piece &ship = works.Target();
    const auto rib = [&](int i, float s, float z) {
        const float t = float(i) / RIBS;
        const float taper = t < BOW ? 1 : std::sqrt(std::max(0.0f, 1 - std::pow((t - BOW) / (1 - BOW), 2.0f)));
        const float narrow = z < 0 ? 0.75f : 1; // below the water
        return Vec3{ Mix(-form.half, form.half, t) + (t > 0.85f ? z * form.lean * (t - 0.85f) / 0.15f : 0),
                     s * form.wide * taper * narrow, z };
    };
    for(int i = 0; i < RIBS; i++) {
        const float t0 = float(i) / RIBS, t1 = float(i + 1) / RIBS;
        for(float s : { -1.0f, 1.0f }) {
            Vec3 a = rib(i, s, -DEPTH), b = rib(i + 1, s, -DEPTH), c = rib(i + 1, s, form.height),
                 d = rib(i, s, form.height);
            Vec2 low{ t0, 1 }, high{ t1, 0 };
            if(s > 0) // lettering must not run backwards, so the picture begins at the bow
                std::swap(a, b), std::swap(c, d), low.x = 1 - t1, high.x = 1 - t0;
            works.Quad(form.side, a, b, c, d, low, high, FAR_LIKE_NEAR);
            // From both sides: one may swim into it, or stand inside the rail.
            ship.solid.Quad(works.At(a), works.At(b), works.At(c), works.At(d), SURFACE_METAL);
        }
        works.Quad(form.deck, rib(i, -1, form.height), rib(i + 1, -1, form.height), rib(i + 1, 1, form.height),
                   rib(i, 1, form.height), { 1, 1 }, FAR_LIKE_NEAR, true);
    }
    works.Quad(form.stern, rib(0, 1, -DEPTH), rib(0, -1, -DEPTH), rib(0, -1, form.height), rib(0, 1, form.height),
               { 1, 1 }, FAR_LIKE_NEAR, true);
}

// A school ship with three masts; her bow points along x. She lies at the old quay with furled sails, and sails once.
namespace {
constexpr float TALL_HALF = 23, TALL_DECK = 4.4f;

void AddTallHull(Works &works) {
    constexpr float HALF = TALL_HALF, DECK = TALL_DECK;
    AddHull(works, { "shipside", "shipdeck", "shipstern", HALF, 4.2f, DECK, 0.9f });
    for(float s : { -1.0f, 1.0f }) // the rail
        works.Box("shipdeck", { -HALF, s * 4.05f - 0.1f, DECK }, { HALF * 0.36f, s * 4.05f + 0.1f, DECK + 0.9f }, 3);
    works.Box("shipdeck", { -HALF + 0.5f, -3.6f, DECK }, { -HALF + 9, 3.6f, DECK + 1.9f }, 3, FAR_LIKE_NEAR);
    works.Box("shipdeck", { -4, -1.7f, DECK }, { 2, 1.7f, DECK + 1.7f }, 3);
    works.Beam("shipdeck", { HALF * 0.94f, 0, DECK + 0.2f }, { HALF + 12, 0, DECK + 4.2f }, 0.42f, 3, FAR_LIKE_NEAR,
               false);
}

// From a yard down to the one below, full of wind.
void AddSail(Works &works, float mast, float low, float lowHalf, float high, float highHalf) {
    constexpr int STRIPS = 5;
    const auto edge = [&](int i, float side) {
        const float t = float(i) / STRIPS;
        return Vec3{ mast + 0.5f + 1.5f * std::sin(PI * t), side * Mix(lowHalf, highHalf, t) * 0.95f,
                     Mix(low, high, t) };
    };
    for(int i = 0; i < STRIPS; i++)
        works.TwoSided("sailcloth", edge(i, -1), edge(i, 1), edge(i + 1, 1), edge(i + 1, -1), { 3, 0.4f });
}

void AddTallRig(Works &works, bool isUnderSail) {
    constexpr float HALF = TALL_HALF, DECK = TALL_DECK, ROPE = 0.07f;
    const struct { float x, height; } masts[] = { { -13, 25 }, { 1, 31 }, { 14, 28 } };
    for(const auto &mast : masts) {
        works.Tube("shipdeck", { mast.x, 0, DECK }, 0.32f, 0.12f, mast.height, 6, { 1, 6 }, FAR_LIKE_NEAR, false);
        works.Rope("rope", { mast.x, 0, DECK }, { mast.x, 0, DECK + mast.height }, 0.24f); // fills gaps when it is far
        const auto height = [&](int yard) { return DECK + mast.height * (0.3f + 0.17f * float(yard)); };
        const auto half = [](int yard) { return 7.2f - 1.25f * float(yard); };
        for(int yard = 0; yard < 4; yard++) {
            const float z = height(yard), end = half(yard);
            works.Rope("rope", { mast.x + 0.4f, -end, z }, { mast.x + 0.4f, end, z }, 0.2f);
            if(!isUnderSail)
                works.Rope("furled", { mast.x + 0.4f, -end * 0.86f, z + 0.27f },
                           { mast.x + 0.4f, end * 0.86f, z + 0.27f }, 0.48f);
            else if(yard > 0)
                AddSail(works, mast.x, height(yard - 1) + 0.2f, half(yard - 1), z - 0.1f, end);
        }
        for(float s : { -1.0f, 1.0f })
            for(float back : { 0.0f, 1.4f, 2.8f }) // shrouds
                works.Rope("rope", { mast.x - back, s * 4.0f, DECK + 0.8f },
                           { mast.x, s * 0.2f, DECK + mast.height * 0.72f }, ROPE);
    }
    Vec3 from{ HALF + 12, 0, DECK + 4.2f };
    for(size_t i = 3; i-- > 0;) { // stays from mast to mast
        const Vec3 top{ masts[i].x, 0, DECK + masts[i].height * 0.95f };
        works.Rope("rope", from, top, ROPE);
        from = Vec3{ masts[i].x, 0, DECK + masts[i].height * 0.4f };
    }
    works.Rope("rope", { masts[0].x, 0, DECK + 23 }, { -HALF, 0, DECK + 1 }, ROPE);
}
} // namespace

// Two things that a script moves together.
std::vector<FurnitureModel> MakeTallShipUnderSail() {
    Piece hull, rig;
    Works below(hull, {}, PI / 2), above(rig, {}, PI / 2);
    AddTallHull(below), AddTallRig(above, true);
    return { { "tallhull", "tallship", 290, { hull.mesh }, hull.solid, {}, {} },
             { "tallsails", "tallship", 290, { rig.mesh }, {}, {}, {} } };
}

void BuildTallShip(Town &town, Vec2 middle, int district) {
    Works hull(town.NewPiece("tallship", "tallship", district), { middle, 5.5f }, 0);
    AddTallHull(hull);
    Piece &rig = town.NewPiece("tallrig", "tallship", district);
    rig.isFoliage = true; // ropes throw no shadow worth having
    Works above(rig, { middle, 5.5f }, 0);
    AddTallRig(above, false);
    BakeLightAlone(rig.mesh), BakeLightAlone(rig.far);

    Piece &way = town.NewPiece("gangway", "tallship", district);
    Works plank(way, { middle, 5.5f }, 0);
    const float quay = 128.4f - middle.y, rail = TALL_DECK + 0.95f;
    const Vec3 a{ -7, quay, 2.6f }, b{ -5.6f, quay, 2.6f }, c{ -5.6f, -3.9f, rail }, d{ -7, -3.9f, rail };
    plank.Quad("shipdeck", a, b, c, d, { 0.5f, 2 }, NOT_FAR, true);
    plank.Quad("shipdeck", b, a, d, c, { 0.5f, 2 });
}

void BuildDocks(Town &town, const Block &block) {
    Random random("docks", Random::Hash(block.area->name));
    const std::vector<Vec2> edge = EdgeOf(block);
    const float left = Bounds(edge).low.x, right = Bounds(edge).high.x;
    const std::string name = block.area->name;
    const float middle = (left + right) / 2;

    // Two cranes on each quay; sheds behind them.
    AddCrane(town, "crane_" + name, name == "docka" || name == "dockc" ? "crane" : "bluecrane",
             { Mix(left, right, 0.28f), 151 }, random.Between(-0.5f, 0.5f), block.area->district);
    if(name != "dockd")
        AddCrane(town, "crane2_" + name, name == "docka" || name == "dockc" ? "bluecrane" : "crane",
                 { Mix(left, right, 0.72f), 151 }, random.Between(-0.5f, 0.5f), block.area->district);
    if(name == "docka") { // a barge under the arm of the first one
        Piece &barge = town.NewPiece("barge", "crane", block.area->district);
        Works hull(barge, { { Mix(left, right, 0.28f) + 3, 166.2f }, 5.5f }, 0);
        AddHull(hull, { "cranepaint", "cranegrey", "cranepaint", 16, 4.6f, 4.2f, 0.3f });
        hull.Box("cranepaint", { -15, -2.2f, 4.2f }, { -11, 2.2f, 6.6f }, 3, FAR_LIKE_NEAR);
    }
    const Vec2 shed{ Mix(middle, block.centre.x, 0.5f), 122 };
    if(IsInside(edge, shed + Vec2{ 17, 0 }) && IsInside(edge, shed - Vec2{ 17, 0 })) {
        Piece &hall = town.NewPiece("shed_" + name, "hangar", block.area->district);
        Works works(hall, { shed, town.ground.At(shed, 8) }, 0);
        works.Box("hangarwall", { -17, -7, -0.5f }, { 17, 7, 6 }, 5, FAR_LIKE_NEAR);
        works.Saddle("hangarroof", "hangarwall", { -17, -7 }, { 17, 7 }, 6, 9.4f, false, 0.5f, 5, FAR_LIKE_NEAR);
        for(float x : { -10.0f, 0.0f, 10.0f })
            for(float side : { -1.0f, 1.0f })
                works.Quad("hangarroof", { x + side * 2.4f, side * 7.06f, 0 }, { x - side * 2.4f, side * 7.06f, 0 },
                           { x - side * 2.4f, side * 7.06f, 4.4f }, { x + side * 2.4f, side * 7.06f, 4.4f }, { 1, 1 });
    }
    // Containers in rows, up to three high.
    for(float x = left + 8; x < right - 6; x += 3.1f) {
        if(std::abs(x - middle) < 5 || random.Chance(0.2f))
            continue;
        const Vec2 at{ x, 139 };
        if(!IsInside(edge, at, 4))
            continue;
        const int height = 1 + random.Below(3);
        for(int i = 0; i < height; i++)
            town.Put("container" + std::to_string(1 + random.Below(4)), at, random.Between(-0.02f, 0.02f),
                     2.62f * float(i));
    }
    for(int i = 0; i < 14; i++) {
        const Vec2 at{ random.Between(left + 4, right - 4), random.Between(112, 158) };
        static const char *const things[] = { "cratestack1", "woodcrate1",  "oildrum1",        "barrel4",
                                              "dump1",       "trafficcone", "roadworkbarrier1" };
        if(IsInside(edge, at, 2) && std::abs(at.y - 139) > 5 && std::abs(at.y - 151) > 5 &&
           (at - shed).Length() > 20)
            town.Put(things[random.Below(7)], at, random.Between(0, 6));
    }
    AddParking(town, block, { shed.x + 34, 104 }, 7);
    for(float x = left + 6; x < right - 4; x += 14)
        if(IsInside(edge, { x, QUAY_EDGE - 1 }))
            town.Put("quaybollard", { x, QUAY_EDGE - 0.7f });
    for(float x = left + 12; x < right - 8; x += 26)
        if(IsInside(edge, { x, 131 }))
            town.Put("doublestreetlght1", { x, 131 });
}

static void AddBridge(Town &town, const Street &street) {
    const StreetForm &form = FormOf(street.kind);
    const float out = form.halfWidth + form.pavement + 0.3f;
    Piece &deck = town.NewPiece("bridgedeck", "street", DISTRICT_ISLAND);
    Piece &steel = town.NewPiece("bridgesteel", "bridge", DISTRICT_ISLAND);
    Works works(steel, {}, 0);
    const int parts = 12;
    const Vec2 left = street.stations.front().left;
    const auto at = [&](int i, float side, float rise) {
        return street.At(street.length * float(i) / float(parts)) + Vec3(left * side, rise);
    };
    constexpr float KERB = 0.15f;
    for(int i = 0; i < parts; i++) {
        const float v0 = street.length * float(i) / float(parts) / 8,
                    v1 = street.length * float(i + 1) / float(parts) / 8;
        const auto strip = [&](const char *texture, float a, float b, float rise, float u0, float u1) {
            deck.mesh.Quad(texture, at(i, a, rise), at(i, b, rise), at(i + 1, b, rise), at(i + 1, a, rise), { u0, v0 },
                           { u1, v1 });
            deck.solid.Quad(at(i, a, rise), at(i, b, rise), at(i + 1, b, rise), at(i + 1, a, rise), SURFACE_TARMAC);
        };
        strip("street", form.halfWidth, 0, 0, 0.228f, 0.002f);
        strip("street", 0, -form.halfWidth, 0, 0.002f, 0.228f);
        strip("pavement", out, form.halfWidth, KERB, 0.6f, 0);
        strip("pavement", -form.halfWidth, -out, KERB, 0, 0.6f);
        for(float side : { -1.0f, 1.0f }) {
            // Kerb, then a girder below and above the deck.
            Vec3 a = at(i, side * form.halfWidth, 0), b = at(i + 1, side * form.halfWidth, 0);
            if(side > 0)
                std::swap(a, b);
            deck.mesh.Quad("street", a, b, b + Vec3{ 0, 0, KERB }, a + Vec3{ 0, 0, KERB }, { 0.236f, 0 },
                           { 0.246f, 1 });
            const Vec3 p = at(i, side * out, 0), q = at(i + 1, side * out, 0);
            works.TwoSided("bridgelattice", p + Vec3{ 0, 0, -1.6f }, q + Vec3{ 0, 0, -1.6f }, q + Vec3{ 0, 0, 0.1f },
                           p + Vec3{ 0, 0, 0.1f }, { 4, 1 });
            works.TwoSided("bridgelattice", p + Vec3{ 0, 0, 0.15f }, q + Vec3{ 0, 0, 0.15f }, q + Vec3{ 0, 0, 1.2f },
                           p + Vec3{ 0, 0, 1.2f }, { 6, 1 });
            for(const auto &[from, to] : { std::pair{ p, q }, { q, p } })
                for(const auto &[low, high] : { std::pair{ -1.6f, 0.1f }, { 0.15f, 1.2f } })
                    steel.far.Quad("bridgelattice", from + Vec3{ 0, 0, low }, to + Vec3{ 0, 0, low },
                                   to + Vec3{ 0, 0, high }, from + Vec3{ 0, 0, high }, { 0, 1 }, { 5, 0 });
            works.Beam("bridgesteel", p + Vec3{ 0, 0, 1.2f }, q + Vec3{ 0, 0, 1.2f }, 0.16f, 3, NOT_FAR, false);
            steel.solid.Quad(p, q, q + Vec3{ 0, 0, 1.25f }, p + Vec3{ 0, 0, 1.25f }, SURFACE_METAL);
            steel.solid.Quad(q, p, p + Vec3{ 0, 0, 1.25f }, q + Vec3{ 0, 0, 1.25f }, SURFACE_METAL);
            // The arch that carries it.
            const auto arch = [&](int k) {
                const float t = float(k) / float(parts);
                return at(k, side * out, 0) + Vec3{ 0, 0, 15 * std::sin(PI * t) - 1 };
            };
            works.Beam("bridgesteel", arch(i), arch(i + 1), 0.75f, 3, FAR_LIKE_NEAR, false);
            if(std::min(arch(i).z, arch(i + 1).z) - p.z < 5) {
                // As high as a camera flies, it is solid: nobody walks hidden behind it.
                const Vec3 half{ 0, 0, 0.375f }, from = arch(i), to = arch(i + 1);
                steel.solid.Quad(from - half, to - half, to + half, from + half, SURFACE_METAL);
                steel.solid.Quad(to - half, from - half, from + half, to + half, SURFACE_METAL);
            }
            if(i > 0)
                works.Rope("hanger", at(i, side * out, 0), arch(i), 0.14f);
        }
        if(i > 2 && i < parts - 2) {
            const float t = float(i) / float(parts), rise = 15 * std::sin(PI * t) - 1;
            works.Beam("bridgesteel", at(i, -out, rise), at(i, out, rise), 0.3f, 3, FAR_LIKE_NEAR, false);
        }
        works.Quad("bridgesteel", at(i, -out, -0.5f), at(i, out, -0.5f), at(i + 1, out, -0.5f), at(i + 1, -out, -0.5f),
                   { 4, 2 });
        const auto farStrip = [&](Vec2 uv, float a, float b) {
            const float above = 0.3f; // far away, depths are coarse
            deck.far.Quad("far", at(i, a, above), at(i, b, above), at(i + 1, b, above), at(i + 1, a, above), uv, uv);
        };
        const Vec2 tar = FarPoint("street", "street", { 0.002f, 0, 0.228f, 1 });
        farStrip(FarPoint("street", "pavement"), out, form.halfWidth);
        farStrip(tar, form.halfWidth, 0), farStrip(tar, 0, -form.halfWidth);
        farStrip(FarPoint("street", "pavement"), -form.halfWidth, -out);
    }
    Piece &stone = town.NewPiece("bridgetowers", "bridge", DISTRICT_ISLAND);
    Piece &foot = town.NewPiece("bridgefeet", "ground", DISTRICT_ISLAND);
    Works towers(stone, {}, 0);
    const float heading = TurnOfX(left) - PI; // y along the bridge
    for(int end : { 0, parts }) {                          // on the shores
        Works abutment(stone, at(end, 0, 0), heading);
        const float low = end ? -1.5f : -7, high = end ? 7 : 1.5f;
        const float wide = out + 0.4f;
        abutment.Box("bridgestone", { -wide, low, WATERLINE - at(end, 0, 0).z }, { wide, high, -0.25f }, 3,
                     FAR_LIKE_NEAR);
        AddFoot(foot, { abutment.At(Vec2{ -wide, low }), abutment.At(Vec2{ wide, low }),
                        abutment.At(Vec2{ wide, high }), abutment.At(Vec2{ -wide, high }) });
        for(float side : { -1.0f, 1.0f }) {
            const Vec3 p = at(end, side * (out + 1.3f), 0);
            towers.Box("bridgestone", { p.x - 1.2f, p.y - 1.8f, WATERLINE }, p + Vec3{ 1.2f, 1.8f, 3.6f }, 3,
                       FAR_LIKE_NEAR);
            AddFoot(foot, { { p.x - 1.2f, p.y - 1.8f },
                            { p.x + 1.2f, p.y - 1.8f },
                            { p.x + 1.2f, p.y + 1.8f },
                            { p.x - 1.2f, p.y + 1.8f } });
            towers.Box("bridgestone", p + Vec3{ -1.5f, -2.1f, 3.6f }, p + Vec3{ 1.5f, 2.1f, 4.1f }, 3);
        }
    }
    town.ground.Add(deck.mesh);
    for(int i = 2; i < parts; i += 3)
        for(float side : { -1.0f, 1.0f }) {
            const Vec3 p = at(i, side * (form.halfWidth + 0.4f), KERB);
            town.furniture.push_back({ "lamppost2", p, AcrossKerb(left * side) });
        }
}

void BuildBridges(Town &town) {
    for(const Street &street : town.network.streets)
        if(street.kind == BRIDGE)
            AddBridge(town, street);
}

void BuildSeaFloor(Town &town) {
    constexpr float TILE = 170, DEPTH = -3.4f;
    int number = 0;
    for(float y = -560; y < 540; y += TILE)
        for(float x = -790; x < 790; x += TILE) {
            int covered = 0;
            for(int i = 0; i < 9; i++)
                covered += town.ground.At({ x + TILE * float(i % 3) / 2, y + TILE * float(i / 3) / 2 }, -100) > -50;
            if(covered == 9)
                continue;
            Piece &piece = town.NewPiece("seabed" + std::to_string(number++), "seafloor",
                                         y > 100 ? DISTRICT_HARBOUR
                                         : x < 0 ? DISTRICT_BEACH
                                                 : DISTRICT_AIRFIELD);
            piece.flags = MODEL_WET_LOOK; // drawn with the streets, which hide most of it
            constexpr int PARTS = 5;
            const auto at = [&](int i, int j) {
                const Vec2 p{ x + TILE * float(i) / PARTS, y + TILE * float(j) / PARTS };
                return Vec3(p, DEPTH - 1.5f * std::sin(p.x / 37) * std::cos(p.y / 29) - 1.5f);
            };
            for(int i = 0; i < PARTS; i++)
                for(int j = 0; j < PARTS; j++) {
                    piece.mesh.Quad("seabed", at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1), { 0, 2 },
                                    { 2, 0 });
                    piece.solid.Quad(at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1), SURFACE_SAND);
                }
        }
}

} // namespace democity
