#pragma once

#include "vehicles/bikes/Bike.h"

// What the steps of one frame of a bike tell each other.
struct BikeFrame : SpringFrame {
    bool isRidden = false;      // somebody holds it upright
    bool isStuckInSand = false; // wheels dig in and cannot spin
};

enum eBikeWheel { BIKEWHEEL_FRONT, BIKEWHEEL_REAR };
