#pragma once

#include "weapons/WeaponType.h"

enum eWeaponState : int32_t {
    WEAPONSTATE_READY,
    WEAPONSTATE_FIRING, // a shot or a swing is under way until the timer
    WEAPONSTATE_RELOADING,
    WEAPONSTATE_OUT_OF_AMMO,
    WEAPONSTATE_MELEE_MADECONTACT
};

// One weapon that a ped carries or a vehicle lends.
class CWeapon {
public:
    eWeaponType m_eWeaponType = WEAPONTYPE_UNARMED;
    eWeaponState m_eWeaponState = WEAPONSTATE_READY;
    int32_t m_nAmmoInClip = 0;
    int32_t m_nAmmoTotal = 0;      // the clip included
    uint32_t m_nTimer = 0;         // ms; the state may change then
    bool m_bOffsetForward = false; // fire from a little further ahead
};

static_assert(sizeof(CWeapon) == 24, "saved as it lies");
