#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// Whips on cars that bend behind the movement. Registered every frame.
class CAntennas {
public:
    static constexpr int MAX_ANTENNAS = 16;

    static void Update(); // the tips swing back; one that nobody registered is gone
    static void RegisterOne(uint64_t id, CVector direction, CVector base, float length);
    static void Render();
};
