#pragma once

#include "vehicles/base/SprungVehicle.h"

// What the steps of one frame of a car tell each other.
struct CarFrame : SpringFrame {
    bool hasNitro = false;  // taxis, by a cheat
    bool isHunting = false; // after a fast player: better tyres and engine than it has
    bool isFarBehind = false;
};
