#pragma once

#include <cstddef>

// How a script file begins: three segments, each behind a jump over it, and then the code.
//     globals    their values at the start
//     objects    u16 count, u16 0, names
//     missions   u32 size of the main part, u32 size of the largest mission, u16 count, u16 exclusive, u32 places
const size_t SEGMENT_END = 3;  // where the jump's target stands
const size_t FIRST_GLOBAL = 8; // behind the jump; the same counts for what the others hold
const size_t OBJECT_COUNT = 8, OBJECT_NAMES = 12;
const size_t MISSION_COUNT = 16, EXCLUSIVE_COUNT = 18, MISSION_PLACES = 20;
