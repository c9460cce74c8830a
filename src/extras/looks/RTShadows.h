#pragma once

#include "core/math/Vector.h"

class CEntity;

// Shadows traced by the graphics card. No device that draws here can do that: the switch then says so once, and nothing
// is collected for it.
class CRTShadows {
public:
    static bool Enabled();                     // the player wants them
    static bool Active() { return false; }     // they are there
    static bool IsBakedShadowModel(int model); // a shadow painted on the ground, which traced ones replace
    static float PrelitMargin();               // by which baked light may stay brighter than the shade
    static bool IsDark();                      // the sun is too low for shadows

    static void CaptureEntity(CEntity *) {}
    static void RegisterMuzzleFlash(const CVector &, const CVector &, float) {}
    static void RegisterRocketExhaust(const CVector &, const CVector &) {}
};
