#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// Ropes that hang down to the ground: from helicopters, whose men slide along them, and from where a mission wants one.
// Whoever holds a rope registers its top end every frame under the same id; once nobody does, it falls, lies there for
// a moment and is gone.
class CRopes {
public:
    static constexpr int MAX_ROPES = 8;
    static constexpr int NUM_NODES = 32; // of a rope, evenly spaced, from the top

    static void Init();
    static void Update(); // once a frame, after all who hold one
    static void Render();

    // False when there is no room. One that hangs by itself need not be registered again; it falls after some seconds.
    static bool RegisterRope(uintptr_t id, CVector top, bool hangsByItself = false);
    // Lets go of it with this speed, in m a time step.
    static void SetSpeedOfTopNode(uintptr_t id, CVector speed);
    // The point at this part of the length, 0 at the top. False, and nothing written, past the end and without a rope.
    static bool FindCoorsAlongRope(uintptr_t id, float part, CVector *outPoint);

    // A rope at this point, and an officer on his way down. Without room for both nobody comes.
    static void CreateRopeWithSwatComingDown(CVector top);

    static int GetNumRopes();
};
