// control/places: garages and other places that do something.
#pragma once

#include <cstdint>

class CVehicle;

const int NUM_GARAGES = 32;
class CGarage;
class CVector;

class CGarages {
public:
    static bool IsModelIndexADoor(int model);

    // The base corner with the height of the floor, the two corners beside it, the height of the ceiling.
    static int16_t AddOne(float x1, float y1, float z1, float x2, float y2, float x3, float y3, float z2, uint8_t type,
                          int32_t targetModel); // -1 when there are too many
    static void SetTargetCarForMissonGarage(int16_t garage, CVehicle *car);
    static bool HasCarBeenDroppedOffYet(int16_t garage);
    // In large letters, for some time (ms); numbers of -1 are left out.
    static void TriggerMessage(const char *key, int32_t number, uint16_t duration, int32_t number2);
    static bool IsPointWithinAnyGarage(const CVector &point);
    static bool IsPointWithinHideOutGarage(const CVector &point); // what stands there is the player's
    static void CloseHideOutGaragesBeforeSave();                  // at once, with all that stands in them
    static void PlayerArrestedOrDied();
    // For the camera, which has no room inside.
    static bool IsPointInAGarageCameraZone(const CVector &point);
    static bool CameraShouldBeOutside();
    static bool FindCameraPoint(const CGarage *garage, CVector &inside, float &roof); // false without a garage
};
