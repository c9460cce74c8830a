#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CMoneyMessages {
public:
    static constexpr int MAX_MESSAGES = 16;

    // A text that rises from a point and fades. The text is copied. The size is that of its letters in m, the fade how
    // fast it goes: 1 takes a second.
    static void RegisterOne(CVector position, const char *text, uint8_t red, uint8_t green, uint8_t blue, float size,
                            float fade);
    static void Render(); // with the texts over the picture
};
