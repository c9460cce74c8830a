#pragma once

#include "core/events/EventList.h"
#include "core/math/Vector.h"
#include "peds/body/PedStates.h"
#include "weapons/WeaponType.h"

#include <cstdint>

class CPed;

// What fists, clubs and saws have in common.

bool FightsWithWeapon(const CPed &ped); // swings what he holds, as others their fists
bool AreOnOneSide(const CPed &attacker, const CPed &other);
bool IsDown(const CPed &ped); // lies there, gets up or is dead
eEventType GetCrimeOfBlow(eWeaponType weapon, const CPed &victim);

// The first part of a body that reaches into a sphere.
struct StruckLimb {
    CVector centre = { 0.0f, 0.0f, 0.0f };
    ePedPieceTypes piece = PEDPIECE_TORSO;
};
bool FindStruckLimb(CPed &victim, const CVector &point, float radius, StruckLimb &limb);

// Who is at his feet: who lies there comes before the dead, and both before who stands. Nobody counts behind one who
// stands in the way.
enum eGroundTarget { GROUNDTARGET_NONE, GROUNDTARGET_STANDS, GROUNDTARGET_LIES, GROUNDTARGET_DEAD };
eGroundTarget CheckForPedsOnGroundToAttack(CPed &ped);
