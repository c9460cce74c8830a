#pragma once

#include "base/Vector.h"

#include <span>

// The town on paper: where streets meet, which way they bend, what stands between them. All of it is data, so that the
// town can be redrawn without touching the code that builds it.
namespace democity {

enum StreetKind {
    STREET,      // two lanes
    BOULEVARD,   // four lanes and broad pavements with trees
    TRAM_STREET, // two lanes with rails
    BRIDGE,      // a street over water
    SEAM,        // no street: only the border between two uses of open land
    QUAY,        // the coast: a wall,
    BEACH,       // sand that runs into the water,
    CLIFF,       // or rock
    NUM_STREET_KINDS
};

struct StreetForm {
    float halfWidth; // carriageway, from the middle to the kerb
    float pavement;
    bool cars;
    bool coast;

    int NumLanes() const { return int(halfWidth / 5); } // each way
};
const StreetForm &FormOf(StreetKind kind);

struct PlanNode {
    const char *name;
    float x, y;
    float z = 0; // 0: the height of the land
};

struct PlanStreet {
    const char *from, *to;
    StreetKind kind = STREET;
    float bend = 0; // how far the middle lies to the left of the straight line
};

enum LandUse {
    USE_OLD_TOWN, // narrow gabled houses round a yard
    USE_HILL,     // the same, smaller and more colourful, on a slope
    USE_HARBOUR,  // brick warehouses
    USE_MARKET,
    USE_TOWN_HALL,
    USE_CHAPEL,
    USE_NEW, // apartment blocks and shops
    USE_TOWERS,
    USE_PARK,
    USE_POND,
    USE_ALLOTMENTS,
    USE_TRAM_DEPOT,
    USE_QUAYSIDE, // promenade along the water
    USE_DOCKS,    // cranes, crates
    USE_BEACH,
    USE_AIRFIELD,
    USE_WOOD,
    USE_MEADOW,
    USE_LIGHTHOUSE,
    USE_FERRY,
    USE_VILLAGE, // free-standing cottages
    USE_SCHOOL,
    NUM_LAND_USES
};

// The quarters that were there first.
inline bool IsOld(LandUse use) {
    return use == USE_OLD_TOWN || use == USE_HILL || use == USE_MARKET || use == USE_TOWN_HALL || use == USE_CHAPEL;
}

enum DistrictNumber {
    DISTRICT_HARBOUR,
    DISTRICT_DOCKS,
    DISTRICT_OLD_TOWN,
    DISTRICT_WEAVERS,
    DISTRICT_CHAPEL,
    DISTRICT_HILL,
    DISTRICT_SOUTH_END,
    DISTRICT_NEW_TOWN,
    DISTRICT_TOWERS,
    DISTRICT_EAST_END,
    DISTRICT_AIRFIELD,
    DISTRICT_PARK,
    DISTRICT_BEACH,
    DISTRICT_ISLAND,
    NUM_DISTRICTS
};

struct PlanArea {
    float x, y; // any point inside
    LandUse use;
    const char *name; // three letters or more; models and files are named after it
    DistrictNumber district;
};

// Collision, textures and place names go by district.
struct District {
    const char *name;  // of its files
    const char *label; // the key of the name that the player reads, at most 7 letters
};

std::span<const PlanNode> PlanNodes();
std::span<const PlanStreet> PlanStreets();
std::span<const PlanArea> PlanAreas();
std::span<const District> Districts();

constexpr Vec2 POND{ -398, -79.5f }, POND_SIZE{ 27, 10.5f }; // half its width and length
constexpr float POND_LEVEL = 8.6f, SEA_LEVEL = 6;            // m

// The lie of the land without streets.
float LandHeight(Vec2 p);

} // namespace democity
