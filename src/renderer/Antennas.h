#pragma once

#include "core/Vector.h"

#include <cstdint>

// Whips on cars that bend behind the movement. Registered every frame.
class CAntennas {
public:
    static void Update();
    static void RegisterOne(uint64_t id, CVector direction, CVector base, float length);
};
