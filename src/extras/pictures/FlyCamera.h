#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// Flies through the city with what moves the player on foot: walking, sprinting, jumping for up, crouching for down,
// and the mouse or the right stick. It stands in for him until he is there.
class CFlyCamera {
public:
    static void Process();

    // For scripted runs. Radians: 0 looks north, more turns left and up.
    static void Place(const CVector &position, float heading, float pitch);
    static int32_t FlyTo(const CVector &target, float speed); // m/s; answers how many ms it takes
};
