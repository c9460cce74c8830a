#pragma once
#include "formats/DataFolder.h"
#include "vehicles/Craft.h"

namespace democity {

struct Tuning {
    float mass = 1500;
    float speed = 160; // km/h
    float power = 20;  // a car with 20 reaches 100 km/h in about eight seconds
    char drive = 'R';
    float brakes = 8, grip = 0.85f, lock = 32; // degrees that the wheels turn
    float spring = 1.4f, damping = 0.10f, travel = 0.28f;
    float seatGap = 0.24f; // from the seat to the outside of the door
    int value = 15000;
    uint32_t flags = 0;
};

struct Vehicle {
    int id;
    const char *name, *kind, *handling;
    const char *key, *text; // what players read when they get in
    const char *animFile, *carClass;
    int frequency;
    Tuning tuning;
    std::vector<std::array<int, 2>> colours; // pairs of the table of colours
    Built built;
    uint32_t extraRules = 0; // which extras a new car gets; 0: any, or none
};

const std::vector<Vehicle> &AllVehicles();

// Models, wheels, collision, definitions, handling and colours.
void AddVehicles(DataFolder &data);

} // namespace democity
