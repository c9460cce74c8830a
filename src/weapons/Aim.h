#pragma once

#include "core/math/Vector.h"

class CEntity;
class CPed;
class CWeaponInfo;

// Where shots go.
struct CAim {
    CVector start; // the muzzle
    CVector point; // what is aimed at
};

// At whom or what a ped shoots; null for nobody.
CEntity *FindTarget(const CPed &ped);
CVector GetAimPoint(CEntity &target); // its middle; of who sits in a car the head, which is in the window
CVector GetHeadOfSeated(const CPed &ped);

// A ped aims at his target, the player with a mouse at what lies under the crosshair, everybody else straight ahead.
CAim TakeAim(CEntity *shooter, const CVector &muzzle, const CWeaponInfo &info);

// How far from the point a shot may go by: m for each metre of the way.
float GetSpread(const CEntity *shooter, const CWeaponInfo &info);

// The end of a shot that misses the point by up to `spread` times the distance.
CVector FindEndOfShot(const CAim &aim, float spread, float range);
