#pragma once

#include "core/math/Vector.h"

struct CBulletTrace {
    CVector m_vecStart;
    CVector m_vecEnd;
    bool m_bInUse;
    bool m_bDrawn = false;
};

const int NUM_BULLET_TRACES = 16;

// The way of each bullet, seen in one picture. It stays for a frame longer, so that the instant replay finds it.
class CBulletTraces {
public:
    static CBulletTrace aTraces[NUM_BULLET_TRACES]; // the instant replay records them and puts them back

    static void Init(); // none in use
    static void AddTrace(const CVector &start, const CVector &end);
    static void Render(); // each is drawn once
};
