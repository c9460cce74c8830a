#pragma once

#include "core/math/Vector.h"
#include "renderer/scene/EffectTextures.h"

#include <cstdint>

enum eCoronaType : uint8_t { // index into gpCoronaTexture
    CORONA_STAR = 0,
    CORONA_ROUND = 1,
    CORONA_DISC = 2,
    CORONA_REFLECTION = 3,
    CORONA_HEADLIGHT_LINE = 4,
    CORONA_HEX = 5,
    CORONA_CIRCLE = 6,
    CORONA_RING = 7,
    CORONA_STREAK = 8,
};

// Glows around lights. A light registers its corona every frame under the same id; one that is no longer registered
// fades away. Ids: a stable number of the owner plus a small offset for each of its lamps, never an address, so that
// two runs do the same.
class CCoronas {
public:
    static constexpr int MAX_CORONAS = 256; // the nearest ones

    static float LightsMult; // dims the sun and the ambient light; 1 = as they are

    static void Init();
    static void Update(); // once a frame, after everybody registered: fades them in and out
    static void DoSunAndMoon();
    static void Render();
    static void RenderReflections(); // on wet roads, below everything else that shines

    // Colours are those of the light, alpha its strength. The size is half the width in m. The depth test sees the
    // corona `nearDistance` m nearer than it is, so that its own lamp does not cut it. With a streak a moving lamp
    // trails light behind it.
    static void RegisterCorona(uint64_t id, uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha,
                               const CVector &position, float size, float drawDistance, uint8_t coronaType,
                               int8_t flareType = 0, uint8_t reflection = 0, uint8_t lineOfSightTest = 0,
                               uint8_t drawStreak = 0, float angle = 0.0f, bool useNearDistance = false,
                               float nearDistance = 1.5f);

    // Moves a corona that is still alive without lighting it again.
    static void UpdateCoronaCoors(uint64_t id, const CVector &position, float drawDistance, float angle);

    static int GetNumCoronas();
};
