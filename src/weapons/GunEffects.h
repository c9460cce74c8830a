#pragma once

#include "core/math/Vector.h"
#include "weapons/WeaponType.h"

class CEntity;

// What one sees and feels at the muzzle.
namespace GunEffects {

void Flash(const CEntity *shooter, eWeaponType type, const CVector &muzzle, const CVector &direction);
void EjectShell(CEntity *shooter, const CVector &muzzle, const CVector &direction);
void Recoil(const CEntity *shooter, eWeaponType type); // in the player's hands

} // namespace GunEffects
