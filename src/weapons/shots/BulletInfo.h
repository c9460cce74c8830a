#pragma once

#include "core/math/Vector.h"
#include "weapons/WeaponType.h"

class CEntity;

const int NUM_BULLETS = 100;

// Bullets that need time to arrive: those of the sniper's rifle.
class CBulletInfo {
public:
    eWeaponType m_eWeaponType = WEAPONTYPE_COLT45;
    CEntity *m_pSource = nullptr; // registered
    uint32_t m_nTimer = 0;        // ms; it ends then
    bool m_bInUse = false;
    CVector m_vecPosition = { 0.0f, 0.0f, 0.0f };
    CVector m_vecSpeed = { 0.0f, 0.0f, 0.0f }; // m in a time step
    int16_t m_nDamage = 0;

    static void Initialise();
    static void Shutdown();
    static void Update(); // once a frame

    // False when there is no room: the shot is lost.
    static bool AddBullet(CEntity *source, eWeaponType type, const CVector &position, const CVector &speed);

    // Whether a round of a sniper's rifle has just gone through the box.
    static bool TestForSniperBullet(float x1, float x2, float y1, float y2, float z1, float z2);
};

extern CBulletInfo gaBulletInfo[NUM_BULLETS];

extern bool bPlayerSniperBullet; // one moved in the last update, from here to there
extern CVector PlayerSniperBulletStart;
extern CVector PlayerSniperBulletEnd;
