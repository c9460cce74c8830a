#pragma once

#include "core/math/Vector.h"
#include "weapons/WeaponType.h"

class CEntity;
class CObject;
class CProjectile;

const int NUM_PROJECTILES = 32;

// What was thrown or launched and has not gone off yet. Each is an object of the world, and this is what is known of
// it.
class CProjectileInfo {
public:
    eWeaponType m_eWeaponType = WEAPONTYPE_GRENADE;
    CEntity *m_pSource = nullptr;  // registered
    uint32_t m_nExplosionTime = 0; // ms; 0: only by impact or by remote
    bool m_bInUse = false;
    CVector m_vecPos = { 0.0f, 0.0f, 0.0f }; // at the last update

    static CProjectile *ms_apProjectile[NUM_PROJECTILES]; // registered

    static void Initialise();
    static void Shutdown();
    static void Update(); // once a frame
    static CProjectileInfo *GetProjectileInfo(int i);

    // False when there is no room, or when the type cannot be thrown. Power 0 to 1.
    static bool AddProjectile(CEntity *source, eWeaponType type, const CVector &position, float power);
    static float FindPowerToReach(eWeaponType type, float distance);
    static void RemoveProjectile(CProjectileInfo *info, CProjectile *projectile);         // sets it off
    static void RemoveNotAdd(CEntity *source, eWeaponType type, const CVector &position); // goes off in the hand
    static void RemoveDetonatorProjectiles(); // sets off what waits for the detonator
    static void RemoveAllProjectiles();       // without a bang
    static bool RemoveIfThisIsAProjectile(CObject *object);
    static bool IsProjectileInRange(float x1, float x2, float y1, float y2, float z1, float z2, bool destroy);
};

extern CProjectileInfo gaProjectileInfo[NUM_PROJECTILES];
