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

// For a bullet that arrives at once: what it meets, what it does there, and its trace. True when that was a person or a
// vehicle.
bool FireRound(const CRound &round);
