#pragma once

#include "core/math/Vector.h"

#include <cstdint>

struct CBulletTrace {
    CVector m_vecStart;
    CVector m_vecEnd;
    bool m_bInUse;
    uint32_t m_nSeenSince = 0; // ms; 0 for not yet
};

const int NUM_BULLET_TRACES = 16;

// The way of each bullet, seen for 1/30 s, and in one picture at least.
class CBulletTraces {
public:
    static CBulletTrace aTraces[NUM_BULLET_TRACES]; // the instant replay records them and puts them back

    static void Init(); // none in use
    static void AddTrace(const CVector &start, const CVector &end);
    static void Render();
};
