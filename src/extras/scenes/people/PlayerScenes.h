#pragma once

// Small scenes of the debug menu, "Player|...": things that missions and pickups do to him.
class CPlayerScenes {
public:
    static void Init(); // once
};
