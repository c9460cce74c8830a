#pragma once

#include "vehicles/bikes/Bike.h"

class CColModel;

// What the steps of one frame of a bike tell each other.
struct BikeFrame {
    CColModel *model = nullptr; // whose lines its springs are
    bool isRidden = false;      // somebody holds it upright
    bool isStuckInSand = false; // wheels dig in and cannot spin
    float forwardSpeed = 0.0f;  // m in a step
    float engine = 0.0f;        // speed that it adds in this frame
    float brake = 0.0f;
    float traction = 0.0f;

    // By line, relative to the bike. A line that meets no ground has its point at its end.
    CVector springPoint[NUM_BIKE_LINES];
    CVector springDir[NUM_BIKE_LINES]; // towards the ground
    CVector groundSpeed[NUM_BIKE_LINES];
    CVector contactSpeed[NUM_BIKE_LINES];
};

enum eBikeWheel { BIKEWHEEL_FRONT, BIKEWHEEL_REAR };
