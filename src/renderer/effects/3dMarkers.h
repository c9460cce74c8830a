#pragma once

#include "core/math/Rgba.h"
#include "core/math/Vector.h"

#include <cstdint>

enum e3dMarkerType : uint16_t {
    MARKERTYPE_ARROW = 1,
    MARKERTYPE_CYLINDER = 4,
};

// A big sign in the world that shows the player where to go.
struct Marker {
    e3dMarkerType type;
    CVector position;
    float size; // m
    CRGBA colour = { 252, 138, 242, 228 };
    uint16_t pulsePeriod = 2048; // ms
    float pulseFraction = 0.1f;  // how far the size swings: a tenth
    int16_t rotateRate = 0;      // radians in a second
};

// They are placed again every frame.
class C3dMarkers {
public:
    static constexpr int MAX_MARKERS = 32; // in one frame

    static void Init(); // looks for the city's own models of them
    static void Shutdown();
    static void Render();

    static void PlaceMarker(const Marker &marker);
    static void PlaceMarkerSet(const Marker &marker); // with its companions, for a place that the player must reach
};
