#pragma once

#include "animation/AnimIds.h"
#include "core/math/Vector.h"
#include "weapons/WeaponType.h"

#include <array>

enum eWeaponFire : int32_t {
    WEAPON_FIRE_MELEE,
    WEAPON_FIRE_INSTANT_HIT,
    WEAPON_FIRE_PROJECTILE,
    WEAPON_FIRE_AREA_EFFECT,
    WEAPON_FIRE_CAMERA,
    NUM_WEAPON_FIRES
};

enum eWeaponFlag : uint32_t {
    WEAPONFLAG_SHOT_SLOWS_DOWN = 0x2, // of shots that fill an area
    WEAPONFLAG_SHOT_RANDOM_SPEED = 0x8,
    WEAPONFLAG_SHOT_GROWS = 0x10,
    WEAPONFLAG_CAN_AIM = 0x40,
    WEAPONFLAG_AIMS_WITH_ARM = 0x80, // and fires on the run
    WEAPONFLAG_HEAVY = 0x200,        // nobody sprints or jumps with it
    WEAPONFLAG_THROWN = 0x400,
    WEAPONFLAG_RELOADS_TO_LOOP_START = 0x800,
    WEAPONFLAG_SECOND_ATTACK = 0x1000,
    WEAPONFLAG_GROUND_ATTACK_2 = 0x2000, // the second attack is for those who lie
    WEAPONFLAG_THIRD_ATTACK = 0x4000,
    WEAPONFLAG_RELOAD_ANIM = 0x8000,
    WEAPONFLAG_FIGHT_MODE = 0x10000, // swung like fists
    WEAPONFLAG_CROUCH_FIRE = 0x20000,
    WEAPONFLAG_COP_FIRE = 0x40000, // the police have a way of their own
    WEAPONFLAG_GROUND_ATTACK_3 = 0x80000,
    WEAPONFLAG_HELD_ATTACK = 0x100000,
    WEAPONFLAG_DETONATES = 0x200000 // pressed, not fired
};

// How each weapon works: the table "WEAPON.DAT", read when a game starts. Distances are m, speeds m in a time step,
// times of animations seconds.
class CWeaponInfo {
public:
    eWeaponFire m_eWeaponFire = WEAPON_FIRE_INSTANT_HIT;
    float m_fRange = 0.0f;
    uint32_t m_nFiringRate = 0;        // ms between shots
    uint32_t m_nReload = 0;            // ms; between blows for what is swung
    int32_t m_nAmountofAmmunition = 0; // in a clip
    uint32_t m_nDamage = 0;            // of one hit
    float m_fSpeed = 0.0f;             // of what flies
    float m_fRadius = 0.0f;
    float m_fLifespan = 0.0f; // ms
    float m_fSpread = 0.0f;
    CVector m_vecFireOffset = { 0.0f, 0.0f, 0.0f }; // the muzzle
    AssocGroupId m_AnimToPlay = ANIMGROUP_UNARMED;
    float m_fAnimLoopStart = 0.0f;
    float m_fAnimLoopEnd = 0.0f;
    float m_fAnimFrameFire = 0.0f; // the shot falls then
    float m_fAnim2LoopStart = 0.0f;
    float m_fAnim2LoopEnd = 0.0f;
    float m_fAnim2FrameFire = 0.0f;
    float m_fAnimBreakout = 0.0f; // one may move on from then
    int32_t m_nModelId = -1;
    int32_t m_nModel2Id = -1;
    uint32_t m_nFlags = 0x3B;
    int32_t m_nWeaponSlot = 0; // eWeaponSlot; -1: nobody can carry it

    // Columns of the table in WeaponTraits.cpp.
    static const std::array<const char *, NUM_WEAPON_TYPES> ms_aWeaponNames;
    static const std::array<int32_t, NUM_WEAPON_TYPES> ms_aMaxAmmoForWeapon;  // -1: as much as one likes
    static const std::array<uint16_t, NUM_WEAPON_TYPES> ms_aReloadSampleTime; // ms before the end at which it is heard

    static void Initialise();
    static void LoadWeaponData();
    static void Shutdown();

    void LoadModels() const; // waits for the disk: without them nobody can hold it

    // Never null: what is no weapon is reported, and has the record of bare hands.
    static CWeaponInfo *GetWeaponInfo(eWeaponType type);
    static eWeaponType FindWeaponType(const char *name);
    static eWeaponFire FindWeaponFireType(const char *name);
};
