#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CPed;

// Somebody who lies there hurt.
struct CAccident {
    CPed *m_pVictim = nullptr; // registered; null: the slot is free
    uint32_t m_nMedicsAttending = 0;
    int32_t m_nMedicsReviving = 0;
};

const int NUM_ACCIDENTS = 20;

// Whom medics should go to. Deaths come here from the list of events.
class CAccidentManager {
public:
    CAccident m_aAccidents[NUM_ACCIDENTS];

    void Update();
    void ReportAccident(CPed *victim);
    CAccident *GetNextFreeAccident(); // null when all are taken

    bool WorkToDoForMedics() const;
    bool UnattendedAccidents() const;
    int CountActiveAccidents() const;
    CAccident *FindNearestAccident(const CVector &position, float *distance); // 999999 and null when there is none
};

extern CAccidentManager gAccidentManager;
