// What people carry, and at whom the player aims.
#include "collision/ColPoint.h"
#include "control/script/commands/people/People.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "renderer/hud/Sprite.h"
#include "skel/RsGlobal.h"
#include "weapons/WeaponInfo.h"

#include <algorithm>

COMMAND(bool, IS_CHAR_HOLDING_WEAPON, CPed &ped, int weapon) { return ped.GetWeapon().m_eWeaponType == weapon; }
COMMAND(bool, IS_PLAYER_HOLDING_WEAPON, CPlayerPed &player, int weapon) {
    return player.GetWeapon().m_eWeaponType == weapon;
}
COMMAND(int32_t, GET_CURRENT_CHAR_WEAPON, CPed &ped) { return ped.GetWeapon().m_eWeaponType; }
COMMAND(int32_t, GET_CURRENT_PLAYER_WEAPON, CPlayerPed &player) { return player.GetWeapon().m_eWeaponType; }

COMMAND(bool, HAS_PLAYER_GOT_WEAPON, CPlayerPed &player, int weapon) {
    return std::ranges::any_of(player.m_weapons, [=](const CWeapon &own) { return own.m_eWeaponType == weapon; });
}
COMMAND(int32_t, GET_AMMO_IN_PLAYER_WEAPON, CPlayerPed &player, int weapon) {
    int ammo = 0;
    for(const CWeapon &own : player.m_weapons)
        if(own.m_eWeaponType == weapon)
            ammo = own.m_nAmmoTotal;
    return ammo;
}
// Its type, its rounds, its model.
COMMAND(Ints<3>, GET_CHAR_WEAPON_IN_SLOT, CPed &ped, Index<NUM_WEAPON_SLOTS, 1> slot) {
    const CWeapon &weapon = ped.GetWeapon(slot);
    const bool hasModel = IsWeaponType(weapon.m_eWeaponType);
    return { weapon.m_eWeaponType, weapon.m_nAmmoTotal, hasModel ? weapon.GetInfo()->m_nModelId : -1 };
}

COMMAND(void, REMOVE_ALL_PLAYER_WEAPONS, CPlayerPed &player) { player.ClearWeapons(); }
COMMAND(void, REMOVE_ALL_CHAR_WEAPONS_1165, CPed &ped) { ped.ClearWeapons(); }
COMMAND(void, REMOVE_ALL_CHAR_WEAPONS_1166, CPed &ped) { ped.ClearWeapons(); }
COMMAND(void, REMOVE_ALL_CHAR_WEAPONS_1167, CPed &ped) { ped.ClearWeapons(); }

// At least so many rounds to fire out of the window with.
COMMAND(void, GIVE_PLAYER_DRIVE_BY_WEAPON, CPlayerPed &player, int ammo) {
    if(!player.m_bInVehicle)
        return;
    const CWeapon &weapon = player.GetWeapon(WEAPON_SLOT_DRIVE_BY);
    if(weapon.m_eWeaponType == WEAPONTYPE_UNARMED) {
        player.GiveWeapon(WEAPONTYPE_UZI, Rounds(ammo));
        player.SetCurrentWeapon(WEAPONTYPE_UZI);
    } else if(weapon.m_nAmmoTotal < ammo)
        player.SetAmmo(weapon.m_eWeaponType, Rounds(ammo));
}

COMMAND(void, SET_CHAR_ACCURACY, CPed &ped, int percent) { ped.m_wepAccuracy = static_cast<uint8_t>(percent); }
COMMAND(bool, IS_CHAR_SHOOTING, CPed &ped) { return ped.bFiredWeaponThisFrame; }
COMMAND(bool, IS_PLAYER_SHOOTING, CPlayerPed &player) { return player.bFiredWeaponThisFrame; }

// ---------------------------------------------------------------- at whom the player aims

static bool IsUnderCrosshair(const CPed &ped) {
    const float NEAR = 10.0f, MISS = 0.45f; // m
    const CVector &eye = TheCamera.GetPosition();
    const CVector chest = ped.GetPosition() + CVector(0.0f, 0.0f, 0.4f);
    CVector screen;
    float pixelsX, pixelsY;
    if((ped.GetPosition() - eye).Magnitude() >= NEAR ||
       !CSprite::CalcScreenCoors(chest, &screen, &pixelsX, &pixelsY, true))
        return false;
    const CVector2D crosshair(static_cast<float>(RsGlobal.width) * CCamera::m_f3rdPersonCHairMultX,
                              static_cast<float>(RsGlobal.height) * CCamera::m_f3rdPersonCHairMultY);
    if((CVector2D(screen) - crosshair).Magnitude() >= MISS * pixelsX)
        return false;
    CColPoint contact;
    CEntity *hit = nullptr;
    return !CWorld::ProcessLineOfSight(eye + TheCamera.GetForward() * 2.0f, chest, contact, hit, EVERYTHING) ||
           hit == &ped;
}

// Locked on, or held under the crosshair for a while.
COMMAND(bool, IS_PLAYER_AIMING_AT_CHAR, CPlayerPed &player, Expected<CPed, "pTestedPed"> ped) {
    const int STEADY = 600, BETWEEN_CALLS = 100; // ms; the longest after which it still counts as held
    static int steadiness;                       // ms; shrinks as it grows
    static uint32_t lastCall;
    const int passed = static_cast<int>(std::min<uint32_t>(Now() - lastCall, BETWEEN_CALLS));
    lastCall = Now();
    steadiness = std::max(steadiness - passed, 0);
    if(player.m_pPointGunAt == &*ped)
        return true;
    if(player.GetWeapon().IsTypeMelee() || !IsUnderCrosshair(ped))
        return false;
    const bool isSteady = steadiness >= STEADY;
    steadiness = std::min(steadiness + 2 * passed, STEADY + BETWEEN_CALLS);
    return isSteady;
}
