// control/places: garages and other places that do something.
#pragma once

class CGarage;
class CVector;

class CGarages {
public:
    static bool IsModelIndexADoor(int model);

    // For the camera, which has no room inside.
    static bool IsPointInAGarageCameraZone(const CVector &point);
    static bool CameraShouldBeOutside();
    static bool FindCameraPoint(const CGarage *garage, CVector &inside, float &roof); // false without a garage
};
