#pragma once

#include "objects/Object.h"

// A thrown or fired weapon in flight.
class CProjectile : public CObject {
public:
    CProjectile() {
        m_fMass = 1.0f;
        m_fTurnMass = 1.0f;
        m_fAirResistance = 0.99999f;
        m_fElasticity = 0.75f;
        m_fBuoyancy = 0.0008f;
        bExplosionProof = true;
        creatorKind = OBJECT_CREATED_BY_MISSION;
    }
};
