#pragma once

#include "core/math/Vector.h"
#include "weapons/WeaponType.h"

class CEntity;

const int NUM_SHOTS = 100;
const int NUM_SHOT_RANDOMS = 20;

// Balls of fire from the flame thrower: whoever is near their way burns.
class CShotInfo {
public:
    eWeaponType m_weapon = WEAPONTYPE_COLT45;
    CVector m_startPos = { 0.0f, 0.0f, 0.0f };     // where it is now
    CVector m_areaAffected = { 0.0f, 0.0f, 0.0f }; // m in a time step
    float m_radius = 1.0f;
    CEntity *m_sourceEntity = nullptr; // registered
    float m_timeout = 0.0f;            // ms
    bool m_inUse = false;

    static float ms_afRandTable[NUM_SHOT_RANDOMS];

    static void Initialise();
    static void Shutdown();
    static void Update(); // once a frame
    static bool AddShot(CEntity *source, eWeaponType type, const CVector &start, const CVector &end);
};

extern CShotInfo gaShotInfo[NUM_SHOTS];
