// extras/scenes: small scenes to try one thing, started from the debug menu.
#pragma once

class CVector;

// Small scenes of the debug menu, "Physics|...": things to drop and to blow up in front of the camera.
class CPhysicsScenes {
public:
    static void Init(); // once

    // Fallen over, with its top towards the heading, and for good. False when there is no such thing.
    static bool Lay(const char *modelName, const CVector &place, float heading);
};
