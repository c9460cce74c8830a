#pragma once

#include "core/math/Vector.h"

#include <cstdint>

enum eBrightLightType : uint8_t {
    BRIGHTLIGHT_TRAFFIC_OFF = 0,
    BRIGHTLIGHT_TRAFFIC_GREEN = 1,
    BRIGHTLIGHT_TRAFFIC_AMBER = 2,
    BRIGHTLIGHT_TRAFFIC_RED = 3,
    BRIGHTLIGHT_HEADLIGHT = 4, // plus the vehicle's front light type, up to 3
    BRIGHTLIGHT_TAILLIGHT = 8, // plus that of its rear lights
};

// The lit glass of a lamp, for this frame. Without a colour it has that of its type.
class CBrightLights {
public:
    static constexpr int MAX_LIGHTS = 256;

    static void RegisterOne(CVector position, CVector right, CVector forward, CVector up, uint8_t type, uint8_t red = 0,
                            uint8_t green = 0, uint8_t blue = 0);
    static void Render();
};
