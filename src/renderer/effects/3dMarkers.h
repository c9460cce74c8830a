#pragma once

#include "core/math/Vector.h"

#include <cstdint>

enum e3dMarkerType : uint16_t {
    MARKERTYPE_ARROW = 1,
    MARKERTYPE_CYLINDER = 4,
};

// Big signs in the world that show the player where to go. Placed again every frame under the same id.
class C3dMarkers {
public:
    static constexpr int MAX_MARKERS = 32; // in one frame

    static void Init(); // looks for the city's own models of them
    static void Shutdown();
    static void Render();

    // pulsePeriod in ms; pulseFraction: how far the size swings, 0.1 = a tenth.
    static void PlaceMarker(uint32_t id, uint16_t type, const CVector &position, float size, uint8_t red, uint8_t green,
                            uint8_t blue, uint8_t alpha, uint16_t pulsePeriod, float pulseFraction, int16_t rotateRate);
    // The same with the marker's companions, for a place that the player must reach.
    static void PlaceMarkerSet(uint32_t id, uint16_t type, const CVector &position, float size, uint8_t red,
                               uint8_t green, uint8_t blue, uint8_t alpha, uint16_t pulsePeriod, float pulseFraction,
                               int16_t rotateRate);
};
