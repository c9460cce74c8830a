#pragma once

// Debug menu, "Effects": one of each kind before the camera, as long as the switch is on, and what makes others happen.
class CEffectScenes {
public:
    static void Init();
    static void Process();
};
