#include "base/Polygons.h"
#include "city/Furniture.h"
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
        Works hull(barge, { { Mix(left, right, 0.28f) + 3, 166.2f }, AFLOAT }, 0);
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
                works.Picture("hangarroof", { x + side * 2.4f, 0 }, { x - side * 2.4f, 4.4f }, side * 7.06f);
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
        if(IsInside(edge, at, 2) && std::abs(at.y - 139) > 5 && std::abs(at.y - 151) > 5 && (at - shed).Length() > 20)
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
