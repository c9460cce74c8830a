#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// What aircraft call and nobody has built yet. Who builds one deletes its lines here and includes the real one.

class CPlaneTrails {
public:
    static void RegisterPoint(const CVector &, uint32_t) {}
};

class CPlaneBanners {
public:
    static void RegisterPoint(const CVector &, uint32_t) {}
};
