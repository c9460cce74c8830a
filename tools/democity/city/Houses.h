#pragma once

#include "art/Facades.h"
#include "base/Random.h"
#include "city/Town.h"

#include <array>
#include <functional>

namespace democity {

enum SideKind {
    SIDE_STREET, // with doors and shops
    SIDE_YARD,
    SIDE_PARTY // against the neighbour
};

enum RoofShape {
    ROOF_ACROSS, // the gable faces the street
    ROOF_ALONG,  // the eaves do
    ROOF_HIPPED,
    ROOF_FLAT
};

enum GableShape { GABLE_PLAIN, GABLE_STEPPED, GABLE_BELL, GABLE_SPOUT };

struct Footprint {
    std::array<Vec2, 4> corners;   // counter-clockwise; the first side is the front
    std::array<SideKind, 4> sides; // from each corner to the next
};

struct HouseForm {
    int sheet = 0, wall = 0;
    int storeys = 2;
    float storeyHeight = 3.1f;
    float bayWidth = 2.9f;
    RoofShape roof = ROOF_ALONG;
    GableShape gable = GABLE_PLAIN;
    float roofRise = 3; // of the ridge over the eaves
    float shops = 0;    // how many of the bays at the street
    bool dormers = false, chimney = true, awnings = true, balconies = false, hasMiddleDoor = false;
};

// A wall of cells on its own, for buildings that are no houses: from `a` to `b` with the outside on the right.
struct WallForm {
    int sheet = 0, wall = 0;
    Vec2 a, b;
    float floor = 0;
    int storeys = 1;
    float storeyHeight = 3.2f;
    int bays = 1;
    std::function<WallCell(int bay, int storey)> cells;
};
void AddWall(Piece &piece, const WallForm &form, Random &random);

// Builds a house on any four-cornered lot, on sloping ground. Returns the height of its eaves.
float AddHouse(Piece &piece, const GroundIndex &ground, const Footprint &lot, const HouseForm &form, Random &random);

} // namespace democity
