#pragma once
#include "vehicles/Shell.h"
#include <functional>

namespace democity {

// A small model in one piece: what hands hold and what lies about to be taken.
struct Thing {
    int id; // 0: any
    const char *name;
    std::function<void(Shell &)> make;
};

std::vector<Thing> MakeArms();
std::vector<Thing> MakePickups(); // by the names that the game gives them

} // namespace democity
