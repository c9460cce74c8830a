#pragma once

#include "collision/ColPoint.h"
#include "core/math/Vector.h"
#include "weapons/WeaponType.h"

class CEntity;

// A bullet's way through the world, or the part of it that it flies in this frame, and what it does at its end.
struct CRound {
    CEntity *source; // who fires: a ped or a vehicle; null for nobody
    eWeaponType type;
    float damage;
    CVector start, end;
};

struct CHit {
    CEntity *entity = nullptr; // null: it flew on
    CColPoint point = {};
};

// The first thing in its way. People count where their limbs are, also dead ones, bikers and those behind the windows
// of cars. It leaves the vehicle in which its source sits alone.
CHit FindHit(const CRound &round);

// Bodies flinch, tyres burst, glass breaks, barrels go off. True when it was a person or a vehicle.
bool Strike(const CRound &round, const CHit &hit);

// Both, for a bullet that arrives at once, with its trace.
bool FireRound(const CRound &round);
