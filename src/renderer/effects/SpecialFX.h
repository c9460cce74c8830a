#pragma once

class CSpecialFX {
public:
    static bool bSnapShotActive; // a photo is being taken: the frame clock may stand still
    static bool bVideoCam;       // the picture of a surveillance camera
    static bool bLiftCam;        // that of the small camera in a lift

    static void Update();     // once a frame
    static void Render2DFX(); // over the picture, below the texts
};

// The trail behind a swung blade, for this frame.
void AddWeaponStreak(int weaponType);
