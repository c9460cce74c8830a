#include "city/Places.h"

#include "art/Facades.h"
#include "base/Polygons.h"
#include "base/Problem.h"
#include "base/Rotation.h"

#include <algorithm>

namespace democity {

// Where the town has no house for it.
struct StationHouse {
    Vec2 middle;
    float width, depth, facing; // m, degrees
    int wall;                   // of the sheet for public buildings
};
static const StationHouse houses[] = {
    { { -410.2f, 57.4f }, 16, 9, 15.6f, 0 },  // by the beach
    { { 126.5f, 120.5f }, 15.5f, 7, 180, 1 }, // on the quay, before the patrol boat
};

static const struct StationSite {
    bool isHospital;
    Vec2 before;   // on the ground before its front,
    float towards; // which is there: degrees
    Vec2 stands;   // he comes to so far to the right of its door, as one looks at it, and so far before it: m
    Vec2 cab;
    float cabHeading;
} stations[] = {
    { true, { 234, -64 }, 270, { 5, 4 }, { 224.2f, -68.4f }, 1 },
    { true, { -412.3f, 65.1f }, 195.6f, { 5, 4.2f }, { -406, 74.8f }, -76 },
    { true, { 400, 288 }, 0, { -4.5f, 3.2f }, { 386.7f, 280.4f }, 79 },
    { false, { 233, 7 }, 270, { -5, 4.2f }, { 222.1f, 3.9f }, 1 },
    { false, { -12, 61.7f }, 270, { 5, 2.2f }, { -14, 57.6f }, 2 },
    { false, { 126.5f, 113 }, 0, { 5, 4 }, { 131, 105.3f }, 90 },
};

bool IsInStation(Vec2 place) {
    constexpr float MARGIN = 3; // m
    return std::ranges::any_of(houses, [place](const StationHouse &house) {
        const Vec2 out = Ahead(Radians(house.facing)), away = place - house.middle;
        return std::abs(Dot(away, out)) < house.depth / 2 + MARGIN &&
               std::abs(Cross(away, out)) < house.width / 2 + MARGIN;
    });
}

static const Block &BlockAt(const Town &town, Vec2 place) {
    const auto &blocks = town.network.blocks;
    const auto found = std::ranges::find_if(
        blocks, [place](const Block &block) { return block.area && IsInside(EdgeOf(block), place); });
    Require(found != blocks.end(), "no block at %.1f %.1f", double(place.x), double(place.y));
    return *found;
}

static void AddStationHouse(Town &town, const StationHouse &house) {
    const Block &block = BlockAt(town, house.middle);
    const Vec2 out = Ahead(Radians(house.facing));
    Piece &piece = town.NewPiece("station" + std::to_string(&house - houses), "fac_hall", block.area->district);
    Random random(piece.name);
    HouseForm form;
    form.sheet = FindSheet("fac_hall"), form.wall = house.wall;
    form.storeyHeight = 3.5f, form.bayWidth = 3.1f;
    form.roof = ROOF_HIPPED, form.roofRise = 0.45f * house.depth;
    form.hasMiddleDoor = true;
    AddFreeHouse(town, piece, house.middle, out, house.width, house.depth, form, random);
    if(block.area->use == USE_PARK) {
        const Vec2 front = house.middle + out * (house.depth / 2);
        AddPath(town, town.LandOf(block), { front, NearestPavement(block, front) }, house.width, "slabs", 4,
                SURFACE_PAVEMENT);
    }
}

// The foot of the nearest wall, and the way out of it.
static std::pair<Vec2, Vec2> FindWall(const Town &town, Vec2 from, Vec2 way) {
    constexpr float REACH = 12, HEIGHT = 1.5f; // m
    const float z = town.ground.At(from, 8) + HEIGHT;
    float nearest = REACH;
    Vec2 out = way * -1;
    for(const Piece &piece : town.pieces)
        for(const CollisionFace &f : piece.solid.faces) {
            const Vec3 a = piece.solid.vertices[size_t(f.a)], b = piece.solid.vertices[size_t(f.b)],
                       c = piece.solid.vertices[size_t(f.c)];
            if(((a + b + c).Flat() * (1.0f / 3) - from).Length() > 60)
                continue;
            const Vec3 normal = Cross(b - a, c - a).Unit(), start{ from, z }, ray{ way, 0 };
            const float slant = Dot(normal, ray);
            if(std::abs(normal.z) > 0.1f || slant > -0.5f)
                continue;
            const float distance = Dot(a - start, normal) / slant;
            const Vec3 hit = start + ray * distance;
            const auto isLeftOf = [&](Vec3 p, Vec3 q) { return Dot(Cross(q - p, hit - p), normal) >= 0; };
            if(distance > 0 && distance < nearest && isLeftOf(a, b) && isLeftOf(b, c) && isLeftOf(c, a))
                nearest = distance, out = normal.Flat().Unit();
        }
    Require(nearest < REACH, "no wall for a door before %.1f %.1f", double(from.x), double(from.y));
    return { from + way * nearest, out };
}

constexpr const char *STONE = "stationstone";
constexpr float DEEP = 0.4f; // m that the frame of the door stands out

// It shows a corner of the board, where that has no letters.
static void AddLamp(Works &works, float x, const char *board, Rgba colour) {
    constexpr float HALF = 0.12f, OUT = DEEP + 0.3f, LOW = 1.95f, HIGH = 2.4f, RIM = 0.04f;
    const CellArea plain{ 0.022f, 0.3f, 0.026f, 0.7f };
    const Vec2 foot[] = { { x - HALF, -DEEP }, { x - HALF, -OUT }, { x + HALF, -OUT }, { x + HALF, -DEEP } };
    for(size_t i = 0; i < 3; i++)
        works.Target().mesh.Quad(board, works.At(Vec3{ foot[i], LOW }), works.At(Vec3{ foot[i + 1], LOW }),
                                 works.At(Vec3{ foot[i + 1], HIGH }), works.At(Vec3{ foot[i], HIGH }), plain, 1);
    for(float z : { LOW - 2 * RIM, HIGH })
        works.Box(STONE, { x - HALF - RIM, -OUT - RIM, z }, { x + HALF + RIM, 0, z + 2 * RIM }, 3, NOT_FAR, false);
    works.Target().effects.push_back(
        { ModelEffect::LAMP, works.At(Vec3{ x, -OUT - 0.1f, (LOW + HIGH) / 2 }), colour, 0.5f, 8 });
}

// A wide door in a stone frame, lamps on both sides, and a roof above it that bears the board.
static void AddEntrance(Works works, bool isHospital) {
    constexpr float HALF = 1.9f, DOOR = 1.25f, HEAD = 2.6f, ROOF = 2.95f, FLOOR = 0.16f;
    constexpr float WIDE = 2.1f, OVER = 1.1f, THICK = 0.16f, BOARD = 0.5f;
    const char *board = isHospital ? "hospitalsign" : "policesign";
    const auto picture = [&works](const char *texture, float half, float y, float low, float high, float glow) {
        works.Target().mesh.Quad(texture, works.At(Vec3{ -half, y, low }), works.At(Vec3{ half, y, low }),
                                 works.At(Vec3{ half, y, high }), works.At(Vec3{ -half, y, high }),
                                 CellArea{ 0, 0, 1, 1 }, glow);
    };
    for(float side : { -1.0f, 1.0f }) {
        const float inner = side * DOOR, outer = side * HALF;
        works.Box(STONE, { std::min(inner, outer), -DEEP, -0.5f }, { std::max(inner, outer), 0, ROOF }, 3);
        AddLamp(works, (inner + outer) / 2, board, isHospital ? Rgba{ 255, 244, 224, 255 } : Rgba{ 90, 140, 255, 255 });
    }
    works.Box(STONE, { -DOOR, -DEEP, HEAD }, { DOOR, 0, ROOF }, 3);
    works.Box(STONE, { -DOOR, -DEEP - 0.1f, -0.5f }, { DOOR, 0, FLOOR }, 3);
    picture("stationdoor", DOOR, -0.1f, FLOOR, HEAD, 0.55f);
    works.Box(STONE, { -WIDE, -OVER, ROOF }, { WIDE, 0, ROOF + THICK }, 3);
    const float y = -OVER + 0.05f, low = ROOF + THICK, high = low + BOARD;
    picture(board, 2, y, low, high, 0.7f);
    works.Quad(STONE, { 2, y, low }, { -2, y, low }, { -2, y, high }, { 2, y, high }, { 1, 0.2f });
}

void BuildStations(Town &town) {
    for(const StationHouse &house : houses)
        AddStationHouse(town, house);
    for(const StationSite &station : stations) {
        const auto [foot, out] = FindWall(town, station.before, Ahead(Radians(station.towards)));
        Piece &piece = town.NewPiece("comeback" + std::to_string(town.comebacks.size() + 1), "station",
                                     BlockAt(town, foot).area->district);
        piece.drawDistance = 150;
        const Works works(piece, { foot, town.ground.At(foot + out, 8) }, TurnOfY(out * -1));
        AddEntrance(works, station.isHospital);
        // He looks along the front, so that he sees where he is: the camera behind him would show only the street.
        const Vec2 place = works.At(Vec2{ station.stands.x, -station.stands.y });
        const Vec2 looks = works.At(Vec2{ -station.stands.x, -0.5f }) - place;
        town.comebacks.push_back(
            { station.isHospital, place, TurnOfY(looks) * 180 / PI, station.cab, station.cabHeading });
    }
}

} // namespace democity
