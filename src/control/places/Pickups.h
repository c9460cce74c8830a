#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// Things that lie about and are taken by walking over them. Scripts know them by a handle, -1 for none.
class CPickups {
public:
    static inline int32_t PlayerOnWeaponPickup = 0; // frames left in which a button takes it

    // The text key may be null.
    static int32_t GenerateNewOne(CVector position, int32_t model, uint8_t type, uint32_t quantity, uint32_t rate,
                                  bool forced, const char *textKey);
    static bool IsPickUpPickedUp(int32_t pickup); // true once for each time
    static void RemovePickUp(int32_t pickup);
    static void PassTime(uint32_t ms); // those that are taken come back so much earlier
};
