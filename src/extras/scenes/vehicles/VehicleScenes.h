#pragma once

class CVector;
class CVehicle;

// The debug menu's page "Spawn", which puts vehicles on the street and the player into them, and its entries for the
// player's car.
class CVehicleScenes {
public:
    static void Init(); // once

    // On the place, unlocked and empty. Null when there is no such model, or no room for one more.
    static CVehicle *PutDown(int model, const CVector &place, float heading);
    static CVehicle *SpawnCar(int model); // on the road nearest to the player; null when that cannot be
    static void DriveAtOnce(CVehicle *vehicle);
};
