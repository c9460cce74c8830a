#pragma once
#include "formats/Collision.h"
#include "formats/DataFolder.h"
#include "vehicles/Craft.h"
#include "vehicles/Handling.h"

namespace democity {

using Colours = std::vector<std::array<int, 2>>; // pairs of the table of colours

struct Vehicle {
    int id;
    const char *name, *kind, *handling;
    const char *key, *text; // what players read when they get in
    const char *animFile, *carClass;
    int frequency;
    Colours colours;
    Built built;
    uint32_t extraRules = 0; // which extras a new car gets; 0: any, or none

    bool Is(HandlingFlag flag) const { return HandlingFlags(handling) & flag; }
};

const std::vector<Vehicle> &AllVehicles();

Model MakeVehicleModel(const Vehicle &vehicle);         // its parts on the frames that the game looks for
Collision MakeVehicleCollision(const Vehicle &vehicle); // spheres that know which part they stand for

// Models, wheels, collision, definitions, handling and colours.
void AddVehicles(DataFolder &data);

} // namespace democity
