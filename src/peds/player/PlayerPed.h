// peds/player: the ped that the player drives.
#pragma once

#include "peds/body/Ped.h"

const int NUM_MELEE_POINTS = 6; // around the player, for those who fight him hand to hand
const int NUM_COVER_POINTS = 6; // at street furniture near him, for those who shoot at him
const int NUM_TARGETTABLE_OBJECTS = 4;

// The ped that the pad drives, on foot and in a vehicle.
class CPlayerPed : public CPed {
public:
    static bool bDontAllowWeaponChange; // from the moment a target is taken until the button is up
    static bool bDebugPlayerInfo;

    CWanted m_wanted; // ask through m_pWanted
    CWanted *m_pWanted = &m_wanted;
    CCopPed *m_pArrestingCop = nullptr;

    float m_fMoveSpeed = 0.0f;         // 0 stands, 1 walks, 2 runs
    float m_fSprintEnergy = 150.0f;    // down to -150
    float m_fMaxSprintEnergy = 150.0f; // grows with practice, up to 1000
    float m_fSprintTime = 0.0f;        // time steps since it grew
    int8_t m_nSelectedWepSlot = 0;     // wanted, not yet in the hand
    bool m_bStoppedMoving = false;
    uint8_t m_nEvadeFrames = 0; // a jump is a dive away from m_pEvadingFrom
    uint32_t m_nStandStillTimer = 0;
    float m_fFireHoldTime = 0.0f; // how far the spray without a target has built up; also the charge of a throw
    bool m_bFireReleased = false;
    CPhysical *m_pEvadingFrom = nullptr;
    int32_t m_nTargettableObjects[NUM_TARGETTABLE_OBJECTS] = { -1, -1, -1, -1 }; // handles

    uint32_t m_nAdrenalineEndTime = 0;
    uint8_t m_nDrunkenness = 0;
    bool m_bFadeDrunkenness = false;
    uint8_t m_nDrunkCountdown = 0;
    bool m_bAdrenalineActive = false;
    bool m_bHasLockOnTarget = false;
    bool m_bCanBeDamaged = true;
    bool m_bFixedFistDamage = false; // each blow that lands takes 20

    bool m_bAllMeleeAttackPtsBlocked = false;
    CVector m_vecAttackPoints[NUM_COVER_POINTS] = {}; // the origin for none
    CPed *m_pPedsAtAttackPoints[NUM_COVER_POINTS] = {};
    CPed *m_pMeleeList[NUM_MELEE_POINTS] = {}; // the player himself marks a blocked point
    int16_t m_nAttackPointProbe = 0;

    float m_fMoveAngleToCamera = 0.0f;
    float m_fQuickAimPitch = 0.0f;
    bool m_bQuickAiming = false;
    CVector m_vecSavedCamSource = { 0.0f, 0.0f, 0.0f }; // from before the mouse aimed
    CVector m_vecSavedCamFront = { 0.0f, 0.0f, 0.0f };
    CVector m_vecSavedCamUp = { 0.0f, 0.0f, 0.0f };

    rw::Atomic *m_pWeaponModel2 = nullptr; // the barrels of a minigun, which spin
    float m_fGunSpinSpeed = 0.0f;          // radians in a time step
    float m_fGunSpinAngle = 0.0f;
    uint32_t m_nLastShotTime = 0;
    int32_t m_nScriptCounter = 0; // grows when a ped with bCountForScriptOnEntry gets in

    CPlayerPed();

    void SetWantedLevel(int32_t level) { m_pWanted->SetWantedLevel(level); }
    void SetWantedLevelNoDrop(int32_t level) { m_pWanted->SetWantedLevelNoDrop(level); }
};
