#pragma once

// Debug menu, "Time & Weather": one effect of each kind before the camera, as long as the switch is on.
class CEffectScenes {
public:
    static void Init();
    static void Process();
};
