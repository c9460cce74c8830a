#pragma once

#include "core/math/Vector.h"

// The map is a square of sectors.
const int NUMSECTORS_X = 80;
const int NUMSECTORS_Y = 80;
const float SECTOR_SIZE = 50.0f; // m, both ways
const float WORLD_MIN_X = -2400.0f;
const float WORLD_MIN_Y = -2000.0f;
const float WORLD_MAX_X = WORLD_MIN_X + NUMSECTORS_X * SECTOR_SIZE;
const float WORLD_MAX_Y = WORLD_MIN_Y + NUMSECTORS_Y * SECTOR_SIZE;

// Whether a place lies on the map, at least so far from its edge.
inline bool IsOnMap(const CVector &place, float margin = 0.0f) { // m
    return place.x > WORLD_MIN_X + margin && place.x < WORLD_MAX_X - margin && place.y > WORLD_MIN_Y + margin &&
           place.y < WORLD_MAX_Y - margin;
}
