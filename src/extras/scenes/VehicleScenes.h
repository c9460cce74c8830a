#pragma once

class CVehicle;

// The debug menu's page "Spawn", which puts vehicles on the street and the player into them, and its entries for the
// player's car.
class CVehicleScenes {
public:
    static void Init(); // once

    static CVehicle *SpawnCar(int model); // on the road nearest to the player; null when that cannot be
    static void DriveAtOnce(CVehicle *vehicle);
};
