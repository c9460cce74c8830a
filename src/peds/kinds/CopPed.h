#pragma once

#include "objects/Stinger.h"
#include "peds/body/Ped.h"

enum eCopType : int32_t {
    COPTYPE_PATROL,
    COPTYPE_AGENT,
    COPTYPE_SWAT,
    COPTYPE_ROPE_SWAT, // comes down from a helicopter, then is COPTYPE_SWAT
    COPTYPE_SOLDIER,
    COPTYPE_SPECIAL
};

// On patrol, hunting the player, arresting him.
class CCopPed : public CPed {
public:
    float m_fDistanceToTarget = 0.0f; // to the player, or to what he drives
    bool m_bIsInPursuit = false;      // stands in the player's list of pursuing cops
    bool m_bStopAndShoot = false;     // does not chase
    bool m_bVanishWhenUnseen = false; // gave up
    bool m_bZoneDisabled = false;     // the player is where the police do not go
    bool m_bDragsPlayerFromCar = false;
    float m_fAbseilPos = 0.0f; // 0 to 1 along the rope
    eCopType m_nCopType = COPTYPE_PATROL;
    CEntity *m_pRopeOwner = nullptr; // registered; without one he lets go
    uintptr_t m_nRopeId = 0;
    uint32_t m_nHassleTimer = 0;
    uint32_t m_nPursuitResumeTime = 0;
    int32_t m_nLookAboutCount = 0;

    bool m_bDeploysStinger = false;
    CStinger m_stinger; // ask through m_pStinger
    CStinger *m_pStinger = &m_stinger;

    // --- CopPed.cpp
    explicit CCopPed(eCopType type = COPTYPE_PATROL, int modifier = 0); // the modifier: which of COPTYPE_SPECIAL
    ~CCopPed() override;

    static int GetModelOfType(eCopType type, int modifier);

    void ProcessControl() override;
    void HangOnRope(uintptr_t rope, CEntity *owner); // of COPTYPE_ROPE_SWAT, at its top
    void ProcessHeliSwat();
    void ProcessStingerCop();

    // --- CopAI.cpp, CopPursuit.cpp
    void CopAI();
    void ScanForCrimes();
    void SetPursuit(bool force);
    void ClearPursuit();
    void SetArrestPlayer(CPed *player);
    void ArrestPlayer();
};
