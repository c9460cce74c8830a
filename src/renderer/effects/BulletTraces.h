#pragma once

#include "core/math/Vector.h"

#include <cstdint>

struct CBulletTrace {
    CVector m_vecStart;
    CVector m_vecEnd;
    bool m_bInUse;
    uint32_t m_nSeenSince = 0; // ms; 0 for not yet

    float GetLight() const; // in the picture of this frame, 0 to 1
};

const int NUM_BULLET_TRACES = 16;

// The way of each bullet, seen for 1/30 s. Where a picture stands for longer, it is fainter.
class CBulletTraces {
public:
    static CBulletTrace aTraces[NUM_BULLET_TRACES]; // the instant replay records them and puts them back

    static void Init(); // none in use
    static void AddTrace(const CVector &start, const CVector &end);
    static void Render();
};
