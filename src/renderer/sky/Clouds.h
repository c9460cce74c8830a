#pragma once

#include "core/math/Vector.h"

// The sky around the camera, in the colours of the time cycle. It has two halves: what lies behind the city is drawn
// when its solid houses stand, before all that has soft edges, and the clouds come last. So no pixel of either is drawn
// where a house hides it.
class CClouds {
public:
    static void Init();
    static void Update(); // clouds drift with the wind

    static void RenderBackground(); // gradient, stars, moon, rainbow
    static void Render();

    static float CloudRotation; // how far the clouds have drifted, 0 to 1
};
