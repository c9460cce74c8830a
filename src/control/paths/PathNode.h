#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// A point of the path network. Positions and widths are in eighths of a metre.
struct CPathNode {
    int16_t prevIndex; // links of the search lists: -1 none, below 512 a bucket, above that a node
    int16_t nextIndex;
    int16_t x, y, z;
    int16_t distance; // of the search; 32766 not reached
    int16_t firstLink;
    uint8_t width;
    uint8_t group;

    // One word, which saved games and scripts address by bit.
    uint32_t numLinks : 4;
    uint32_t bDeadEnd : 1;
    uint32_t bDisabled : 1;
    uint32_t bBetweenLevels : 1;
    uint32_t bUseInRoadBlock : 1;
    uint32_t bWaterPath : 1;
    uint32_t bReservedFlag : 1; // low bridge: no place for tall boats
    uint32_t bSearchMark : 1;
    uint32_t speedLimit : 2;
    uint32_t : 3;
    uint32_t spawnRate : 4;

    CVector GetPosition() const { return CVector(x / 8.0f, y / 8.0f, z / 8.0f); }
};
