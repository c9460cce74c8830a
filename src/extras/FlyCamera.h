#pragma once

// Flies through the city with what moves the player on foot: walking, sprinting, jumping for up, crouching for down,
// and the mouse or the right stick. It stands in for him until he is there.
class CFlyCamera {
public:
    static void Process();
};
