#pragma once

#include "city/Houses.h"

namespace democity {

// The line along which houses of a block face one street, from corner to corner.
struct Frontage {
    std::vector<Vec2> line;
    std::vector<float> along; // length up to each point
    bool cornerAfter = false; // the next side is a street as well, and meets this one at its end
    bool cornerBefore = false;
    StreetKind street = STREET;

    float Length() const { return along.back(); }
    Vec2 At(float s) const;
    Vec2 Direction(float s) const; // of the street, seen with the block on the left
};

// Frontages of all sides of a block that are streets, in order; `setBack` metres behind the pavement.
std::vector<Frontage> FindFrontages(const StreetNetwork &network, const Block &block, float setBack = 0);

} // namespace democity
