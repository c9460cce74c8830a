#pragma once

#include <cstdint>

class CPickups {
public:
    static inline int32_t PlayerOnWeaponPickup = 0; // frames left in which a button takes it
};
