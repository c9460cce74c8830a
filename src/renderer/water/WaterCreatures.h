#pragma once

#include <cstdint>

// What swims and leaps. CWaterLevel draws it; fish go by the clock alone, dolphins keep their way for as long as they
// stay.
class CWaterCreatures {
public:
    static void RemoveAll(); // others come by where the camera looks then
};

// From 0 to 1, always the same for a flock or a school: nobody has to remember where and how it moves.
inline float fraction(uint32_t seed, uint32_t which) {
    return static_cast<float>((seed * 2654435761u + which * 2246822519u) >> 8 & 0xFFFF) / 65536.0f;
}
