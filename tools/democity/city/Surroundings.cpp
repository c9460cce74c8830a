/*
 * Turns the finished Town into the texts that tell the game about water, zones and the places used
 * by the mission script. The three writers do not depend on each other: each reads the Town and
 * hands its text to the DataFolder. For the sea, IsWet samples the ground into a grid of squares,
 * and FindLargestFlood is asked again and again for the rectangle that adds most, until nothing is
 * left to add. Heights for the water and the restarts come from town.ground, so that has to be
 * filled before.
 */
#include "city/Surroundings.h"

#include "base/Format.h"
#include "base/Problem.h"
#include "city/Mall.h"
#include "city/Places.h"

#include <algorithm>
#include <array>

namespace democity {

// ---- water

constexpr float BLOCK = 32;             // the game keeps water in squares
constexpr Vec2 MAP_LOW{ -2448, -2048 }; // where they begin
// 128 squares of 32 metres are 4096 metres: x runs from -2448 to 1648, y from -2048 to 2048.
constexpr int NUM_BLOCKS = 128;         // each way
// The pond counts too, so 47 are left for the sea.
constexpr size_t MOST_RECTANGLES = 48;
// The corners lie on the grid of squares: (-432 + 2448) / 32 = 63, so the pond fills columns 63
// and 64 of row 61.
constexpr Vec2 POND_LOW{ -432, -96 }, POND_HIGH{ -368, -64 };

// True where the sea can be seen anywhere in a square.
static bool IsWet(const Town &town, int column, int row) {
    constexpr int PARTS = 8;
    // Nine by nine points, 4 metres apart. The edges are included, so water on a border wets the
    // squares on both sides.
    for(int k = 0; k <= PARTS; k++)
        for(int i = 0; i <= PARTS; i++) {
            const Vec2 p =
                MAP_LOW + Vec2{ float(column), float(row) } * BLOCK + Vec2{ float(i), float(k) } * (BLOCK / PARTS);
            // Looks nearby too: a kerb's face is no ground.
            const float z = std::max({ town.ground.At(p), town.ground.At(p + Vec2{ 0.13f, 0.07f }),
                                       town.ground.At(p + Vec2{ -0.07f, 0.13f }) });
            // Without ground At gives -100, so open water beyond the land counts as wet as long as
            // SEA_LEVEL is above -99.6.
            if(z < SEA_LEVEL - 0.4f)
                return true;
        }
    return false;
}

using Squares = std::array<std::array<bool, NUM_BLOCKS>, NUM_BLOCKS>; // by column and row

// A rectangle of wet squares, and how many of them were dry before.
struct Flood {
    // All four squares belong to the rectangle, so its upper edges lie one square further.
    size_t west = 0, east = 0, south = 0, north = 0;
    int gain = 0;
};

// For each first row, further rows are added one by one to the north, while `open` and `gain`
// carry on for each column whether it is wet in all of them and how many squares it would add.
// Then one pass over the columns finds the best run of open ones. As no gain is negative, a run
// may always begin at its first open column. If nothing can be gained, the result's gain stays 0.
static Flood FindLargestFlood(const Squares &wet, const Squares &flooded) {
    Flood best;
    for(size_t from = 0; from < NUM_BLOCKS; from++) {
        std::array<bool, NUM_BLOCKS> open;
        std::array<int, NUM_BLOCKS> gain{};
        open.fill(true);
        for(size_t to = from; to < NUM_BLOCKS; to++) {
            int sum = 0;
            for(size_t i = 0, first = 0; i < NUM_BLOCKS; i++) {
                open[i] = open[i] && wet[i][to];
                // Dry land is counted here as well, but its column has just been closed, and the
                // gain of a closed column is not used.
                gain[i] += !flooded[i][to];
                if(!open[i]) {
                    // With columns 0 to 2 and 4 to 8 open and one square to gain in each, the sum
                    // reaches 3, starts again behind column 3 and ends at 5 with first = 4.
                    first = i + 1, sum = 0;
                    continue;
                }
                sum += gain[i];
                if(sum > best.gain)
                    best = { first, i, from, to, sum };
            }
        }
    }
    return best;
}

void WriteWater(const Town &town, DataFolder &data) {
    Squares wet, flooded{};
    for(size_t i = 0; i < NUM_BLOCKS; i++)
        for(size_t k = 0; k < NUM_BLOCKS; k++)
            wet[i][k] = IsWet(town, int(i), int(k));

    std::string text = "; height, west, south, east, north\n";
    size_t count = 0;
    const auto add = [&](float height, Vec2 low, Vec2 high) {
        constexpr float INSIDE = 0.1f; // the game also floods the squares that begin at the upper edges
        // One decimal is just enough to keep INSIDE: the pond's edge at -368 is written as -368.1.
        text += Format("%.1f %.1f %.1f %.1f %.1f\n", double(height), double(low.x + INSIDE), double(low.y + INSIDE),
                       double(high.x - INSIDE), double(high.y - INSIDE));
        Require(++count <= MOST_RECTANGLES, "the coast needs too many rectangles of water");
    };
    // They may overlap.
    for(Flood f = FindLargestFlood(wet, flooded); f.gain > 0; f = FindLargestFlood(wet, flooded)) {
        // A gain above 0 means that at least one new square is marked here, so the search comes to
        // an end.
        for(size_t i = f.west; i <= f.east; i++)
            for(size_t k = f.south; k <= f.north; k++)
                flooded[i][k] = true;
        add(SEA_LEVEL, MAP_LOW + Vec2{ float(f.west), float(f.south) } * BLOCK,
            MAP_LOW + Vec2{ float(f.east + 1), float(f.north + 1) } * BLOCK);
    }
    add(POND_LEVEL, POND_LOW, POND_HIGH);
    data.AddText("DATA/WATER.DAT", text + "* ;end of file\n");
}

// ---- zones

// Where each district lies; earlier ones win where they overlap.
static const struct {
    DistrictNumber district;
    Vec2 low, high;
} places[] = {
    { DISTRICT_ISLAND, { 262, 165 }, { 520, 412 } },      { DISTRICT_BEACH, { -660, 84 }, { -273, 150 } },
    { DISTRICT_DOCKS, { 209, 102 }, { 700, 230 } },       { DISTRICT_DOCKS, { 308, 30 }, { 700, 102 } },
    { DISTRICT_HARBOUR, { -330, 102 }, { 209, 300 } },    { DISTRICT_OLD_TOWN, { -344, 38 }, { 134, 102 } },
    { DISTRICT_OLD_TOWN, { -100, -25 }, { 60, 38 } },     { DISTRICT_WEAVERS, { -344, -30 }, { -100, 38 } },
    { DISTRICT_WEAVERS, { 60, -32 }, { 134, 38 } },       { DISTRICT_CHAPEL, { -278, -240 }, { -34, -25 } },
    { DISTRICT_HILL, { -34, -240 }, { 134, -25 } },       { DISTRICT_AIRFIELD, { 92, -460 }, { 720, -246 } },
    { DISTRICT_SOUTH_END, { -278, -460 }, { 92, -240 } }, { DISTRICT_NEW_TOWN, { 134, -136 }, { 222, 102 } },
    { DISTRICT_TOWERS, { 222, -104 }, { 580, 30 } },      { DISTRICT_EAST_END, { 134, -246 }, { 720, -104 } },
    { DISTRICT_NEW_TOWN, { 222, 30 }, { 308, 102 } },     { DISTRICT_BEACH, { -660, -150 }, { -545, 84 } },
    { DISTRICT_PARK, { -660, -460 }, { -264, 84 } },
};

void WriteZones(const Town &town, DataFolder &data) {
    static const char *const FILE = "DATA/MAPS/ZONES.IPL";
    SectionFile &file = data.Sections(FILE);
    constexpr float LOW = -40, HIGH = 500;
    const auto zone = [&](const char *label, int type, Vec2 low, Vec2 high, int level) {
        file.Add("zone", "%s, %d, %.0f, %.0f, %.0f, %.0f, %.0f, %.0f, %d", label, type, double(low.x), double(low.y),
                 double(LOW), double(high.x), double(high.y), double(HIGH), level);
    };
    zone("PELTO", 3, { -2390, -1990 }, { 1590, 1990 }, 1); // everything is one level
    // The game takes the last place name that fits, but the first area for traffic and people.
    constexpr size_t COUNT = std::size(places);
    // Backwards, so that the earlier entry is written last and wins as a name; the next loop runs
    // forwards for the other rule. The point (300, 200) lies in the island and in the docks, and
    // the island gets it both times. The test comes before the decrement, so the unsigned i stops
    // at 0.
    for(size_t i = COUNT; i-- > 0;)
        zone(Districts()[size_t(places[i].district)].label, 1, places[i].low, places[i].high, 1);
    for(const auto &place : places)
        zone(Districts()[size_t(place.district)].label, 2, place.low, place.high, 1);

    const Vec2 margin{ 20, 20 };
    zone("MALL", 2, MALL.Flat() - MALL_HALF - margin, MALL.Flat() + MALL_HALF + margin, 1);

    // A copy, since the Town is only read: the mall joins the roofed rooms for this file alone.
    std::vector<Room> roofed = town.roofed;
    roofed.push_back({ MALL - Vec3(MALL_HALF, 1), MALL + Vec3(MALL_HALF, MALL_HEIGHT) });
    const auto addRoom = [&file](const Room &room, int kind) {
        const Vec3 middle = (room.low + room.high) * 0.5f;
        file.Add("cull", "%.1f, %.1f, %.1f, %.0f, %.0f, %.0f, %.0f, %.0f, %.0f, %d, 0", double(middle.x),
                 double(middle.y), double(middle.z), double(room.low.x), double(room.low.y), double(room.low.z),
                 double(room.high.x), double(room.high.y), double(room.high.z), kind);
    };
    constexpr int STAIRS = 2, NO_RAIN = 8;
    for(const Room &room : roofed)
        addRoom(room, NO_RAIN);
    for(const Room &room : town.stairs)
        addRoom(room, STAIRS);
    for(const Occluder &o : town.occluders)
        file.Add("occl", "%.2f, %.2f, %.2f, %.2f, %.2f, %.2f, %.2f", double(o.foot.x), double(o.foot.y),
                 double(o.foot.z), double(o.width), double(o.length), double(o.height), double(o.heading * 180 / PI));
    data.UseInLevel(DataFolder::LEVEL_MAP, "IPL", FILE);
}

// ---- what the mission script must know of the map

void WriteScriptPlaces(const Town &town, DataFolder &data) {
    constexpr size_t MOST_PARKED = 185;
    Require(town.parked.size() <= MOST_PARKED, "%zu parked vehicles are too many", town.parked.size());
    // One variable takes the handles that are not needed beyond the next command. Each garage has
    // its own, so garage names must differ.
    std::string text = "global place\n";
    for(const Garage &g : town.garages)
        text += "global garage_" + g.name + "\n";
    text += "\nparked_vehicles:\n";
    for(const Parked &p : town.parked) {
        // Colours as they come; now and then an alarm or a locked door; 101: again and again.
        text += Format("    CREATE_CAR_GENERATOR %.1f %.1f %.1f %.1f %d -1 -1 %s 0 10000 $place\n"
                       "    SWITCH_CAR_GENERATOR $place 101\n",
                       double(p.pos.x), double(p.pos.y), double(p.pos.z), double(p.heading * 180 / PI), p.model,
                       p.isForStart ? "1 0 0" : "0 10 15");
    }
    // Saved games are recognised by their first garage, so it has to be this one. It lies in the sea, and nobody opens
    // it.
    text += "    RETURN\n\ngarages:\n"
            "    CREATE_GARAGE -914.129 -1263.54 10.706 -904.129 -1263.54 -914.129 -1253.54 14.421 19 $place\n";
    for(const Garage &g : town.garages) {
        text += Format("    CREATE_GARAGE %.2f %.2f %.2f %.2f %.2f %.2f %.2f %.2f %d $garage_%s\n", double(g.corner.x),
                       double(g.corner.y), double(g.corner.z), double(g.second.x), double(g.second.y),
                       double(g.third.x), double(g.third.y), double(g.ceiling), g.type, g.name.c_str());
        if(g.hasSwingingDoor)
            text += "    SET_GARAGE_DOOR_TO_ROTATE $garage_" + g.name + "\n";
    }
    text += "    RETURN\n\nrestarts:\n";
    for(const Comeback &c : town.comebacks) {
        // These headings are in degrees already, unlike those of parked vehicles. Where there is
        // no ground, 8 serves as its height, and one metre is added to either.
        text += Format("    %s %.1f %.1f %.1f %.1f\n"
                       "    ADD_SHORTCUT_POINT_AFTER_DEATH %.1f %.1f %.1f %.1f\n",
                       c.isHospital ? "ADD_HOSPITAL_RESTART" : "ADD_POLICE_RESTART", double(c.place.x),
                       double(c.place.y), double(town.ground.At(c.place, 8) + 1), double(c.heading), double(c.cab.x),
                       double(c.cab.y), double(town.ground.At(c.cab, 8) + 1), double(c.cabHeading));
    }
    data.AddText("DATA/map.txt", text + "    RETURN\n");
}

} // namespace democity
