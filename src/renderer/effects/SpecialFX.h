#pragma once

class CSpecialFX {
public:
    static bool bSnapShotActive; // a photo is being taken: the frame clock may stand still
    static bool bVideoCam;       // the picture of a surveillance camera
    static bool bLiftCam;

    static void Update();
};

// The trail behind a swung blade, for this frame.
void AddWeaponStreak(int weaponType);
