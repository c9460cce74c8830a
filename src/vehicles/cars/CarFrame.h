#pragma once

#include "core/game/Timer.h"
#include "core/math/Vector.h"
#include "vehicles/base/DamageManager.h"

class CColModel;

// What the steps of one frame of a car tell each other.
struct CarFrame {
    CColModel *model = nullptr; // whose lines its springs are
    bool hasNitro = false;      // taxis, by a cheat
    bool isHunting = false;     // after a fast player: better tyres and engine than it has
    bool isFarBehind = false;

    float forwardSpeed = 0.0f; // m in a step
    float engine = 0.0f;       // speed that it adds in this frame
    float brake = 0.0f;
    float traction = 0.0f;

    // By wheel, relative to the car. A wheel that hangs free has its point at the end of its line.
    CVector springPoint[NUM_CAR_WHEELS];
    CVector springDir[NUM_CAR_WHEELS]; // towards the ground
    CVector groundSpeed[NUM_CAR_WHEELS];
    CVector contactSpeed[NUM_CAR_WHEELS];
};
