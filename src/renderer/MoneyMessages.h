#pragma once

#include "core/Vector.h"

#include <cstdint>

class CMoneyMessages {
public:
    // A text that rises from a point and fades. The text is copied.
    static void RegisterOne(CVector position, const char *text, uint8_t red, uint8_t green, uint8_t blue, float size,
                            float fade);
};
