#pragma once

class CEntity;
class CVector;

// Where a ped can stand.
class CPedPlacement {
public:
    static bool FindZCoorForPed(CVector *pos); // puts a standing ped's z on the ground; unchanged when there is none
    static bool IsFreeOfThings(const CVector &pos);            // no wall, no bench, no post where he would stand
    static CEntity *IsPositionClearOfCars(const CVector *pos); // what stands there: also a building; null when clear
    // Of vehicles and peds. -1: the usual radius, at most two of them.
    static bool IsPositionClearForPed(const CVector &pos, float radius = -1.0f, int maxCount = -1,
                                      CEntity **found = nullptr);
};
