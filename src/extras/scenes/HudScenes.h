#pragma once

// Small scenes of the debug menu, "HUD|...": what fills the edges of the screen.
class CHudScenes {
public:
    static void Init(); // once
};
