#pragma once

// No bridge of this city opens for ships.
class CBridge {
public:
    static void Init() {}
    static void Update() {}
    static void FindBridgeEntities() {}
    static bool ShouldLightsBeFlashing() { return false; }
    static bool ThisIsABridgeObjectMovingUp(int model) { return false; }
};
