/*
 * Declares a ped kind that carries its present job with it: how far it has come, and the ped,
 * accident or fire it is busy with. All of these start empty, so a new one begins without a job.
 */
#pragma once

#include "peds/body/Ped.h"

struct CAccident;

// The numbers leave gaps, jumping from 2 to 16 and then doubling up to 256, so a state cannot
// serve as an index into a compact table.
enum eEmergencyState : int32_t {
    EMSTATE_WAITING = 0,
    EMSTATE_GOING_TO_CASE = 1,
    EMSTATE_AT_CASE = 2,
    EMSTATE_TURNING_TO_VICTIM = 16,
    EMSTATE_REVIVING = 32,
    EMSTATE_REVIVE_DONE = 64,
    EMSTATE_STANDING_BY = 128,
    EMSTATE_RETURN = 256
};

// A medic or a fireman.
class CEmergencyPed : public CPed {
public:
    CPed *m_pAttendedPed = nullptr;
    eEmergencyState m_nEmergencyState = EMSTATE_WAITING;
    CAccident *m_pAttendedAccident = nullptr;
    CFire *m_pAttendedFire = nullptr;
    bool m_bStartedCpr = false;

    explicit CEmergencyPed(ePedType type);
    ~CEmergencyPed() override;

    void ProcessControl() override;
    void MedicAI();
    void FiremanAI();
    bool InRange(CPed *ped); // of his vehicle

private:
    bool MindsPlayer();
    bool HasCase() const;
    void TakeCase(CAccident *accident);
    void LeaveCase();
    CAccident *ChooseCase(float *distance);
    void GoToCase(CAccident *accident);
    void ApproachCase();
    void StartReviving();
    void StopReviving();
    void KneelAtCase();
    void FinishCase();
    void RunToFire(CFire *fire);
};
