#pragma once
#include <cstdint>
#include <string>

namespace democity {

// What a vehicle is, as the game reads it from its handling.
enum HandlingFlag : uint32_t {
    STRONG_FIRST_GEAR = 0x1, // climbs the hills of the town
    SHORT_GEARS = 0x2,
    TAILGATE_UP = 0x8,
    NO_DOORS = 0x10,
    VAN = 0x20,
    BUS = 0x40,
    LOW = 0x80, // people sit with stretched legs
    TAILGATE_DOWN = 0x200,
    SITS = 0x800, // in a boat: else who steers it stands
    ROOF_IS_EXTRA = 0x2000,
    BIG = 0x4000,
    BIKE = 0x10000,
    HELICOPTER = 0x20000,
    PLANE = 0x40000,
    BOAT = 0x80000,
    NO_EXHAUST = 0x100000,
    GOOD_IN_SAND = 0x4000000
};

// The flags of a name in HANDLING.CFG; names that nobody wrote a line for are an error.
uint32_t HandlingFlags(const char *name);

// HANDLING.CFG: how everything drives, floats and flies.
std::string MakeHandling();

} // namespace democity
