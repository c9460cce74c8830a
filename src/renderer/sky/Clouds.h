#pragma once

// The sky around the camera, in the colours of the time cycle. It is drawn when the solid houses stand, so that no
// pixel of it is drawn where they hide it, and before all that has soft edges.
class CClouds {
public:
    static void InitDraw(); // once the device is there
    static void Shutdown();
    static void Init();
    static void Update(); // clouds drift with the wind
    static void Render();

    static float CloudRotation; // how far the clouds have drifted, 0 to 1
};
