#pragma once

#include <cstdint>

// A point of a way that something flies or drives along, as saved games hold it.
struct CPathPoint {
    float x, y, z;
    float distance;   // m from the first point, on the map
    uint8_t onGround; // of a runway
};
static_assert(sizeof(CPathPoint) == 20);
