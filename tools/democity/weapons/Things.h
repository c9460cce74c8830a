#pragma once

#include "vehicles/Shell.h"

#include <functional>

namespace democity {

using Maker = std::function<void(Shell &)>;

// A small model in one piece: what hands hold and what lies about to be taken.
struct Thing {
    const char *name;
    Maker make;
    int id = 0; // of a weapon, which the game knows by it
};

// What most of them are made of.
inline void Block(Shell &s, Vec3 low, Vec3 high, Swatch swatch, float round = 0.006f) {
    s.Use(0, SKIN, swatch);
    s.Box(low, high, round);
}

std::vector<Thing> MakeArms();
std::vector<Thing> MakePickups(); // by the names that the game gives them

} // namespace democity
