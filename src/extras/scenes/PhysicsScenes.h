// extras/scenes: small scenes to try one thing, started from the debug menu.
#pragma once

// Small scenes of the debug menu, "Physics|...": things to drop and to blow up in front of the camera.
class CPhysicsScenes {
public:
    static void Init(); // once
};
