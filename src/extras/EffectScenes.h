#pragma once

// Debug menu, "Effects": one of each before the camera, as long as the switch is on.
class CEffectScenes {
public:
    static void Init();
    static void Process();
};
