// renderer/moving: what moves without anybody: ropes, antennas, paper in the wind, gulls, trails behind planes.
#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// The white trail of an airliner, as long as it flew in the last quarter of a minute. Points come every frame under the
// plane's number; the trail outlives the plane.
class CPlaneTrails {
public:
    static constexpr uint32_t MAX_TRAILS = 6;

    static void Init();
    static void Update();
    static void Render();
    static void RegisterPoint(const CVector &plane, uint32_t number);
};

// A cloth with words on it, towed by a small plane. Gone when the plane no longer registers.
class CPlaneBanners {
public:
    static constexpr uint32_t MAX_BANNERS = 5;

    static void Init();
    static void Update();
    static void Render();
    static void RegisterPoint(const CVector &plane, uint32_t number);
    static bool FindEnds(uint32_t number, CVector &outFront, CVector &outBack); // false when nobody tows it
};

// Boards of lamps over which the words for tonight run. The map places them: models named "eventboard".
class CScrollBar {
public:
    static constexpr int32_t NUM_EVENTS = 4; // texts EVENT0, EVENT1 ...
    static int32_t TonightsEvent;

    static void Init(); // after the map was loaded: finds the boards
    static void Render();
};

// Hands that go round with the game's clock. The map places their dials: models named "clockdial", which look along
// their own -y.
class CTownClocks {
public:
    static void Init(); // after the map was loaded: finds the dials
    static void Render();
};

// Scenery that moves by itself.
class CMovingThings {
public:
    static void Init();
    static void Update();
    static void Render();
};
