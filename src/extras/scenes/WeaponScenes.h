#pragma once

// Small scenes of the debug menu, "Weapons|...": a gunman who tries every weapon, barrels in a row, a street on fire.
class CWeaponScenes {
public:
    static void Init();    // once
    static void Process(); // once a frame
};
