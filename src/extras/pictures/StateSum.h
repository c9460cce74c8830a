#pragma once

#include <cstdint>

// What everybody who moves does now, as numbers. Two runs of one script are the same as long as all of them are; the
// first frame in which one differs, and which it is, says where to look for the reason.
struct StateSum {
    uint32_t chance; // of the random numbers
    uint32_t people, vehicles, objects;

    static StateSum Get(); // zeros before there is a world
};
