#pragma once

#include "core/math/Rgba.h"
#include "core/math/Vector.h"

#include <cstdint>

// The marker on whom the player has locked on to.
class CWeaponEffects {
public:
    bool m_bActive = false;
    CVector m_vecPos = { 0.0f, 0.0f, 0.0f };
    CRGBA m_colour = { 255, 0, 0, 127 }; // only its alpha is used
    float m_fSize = 1.0f;                // m
    float m_fRotation = 0.0f;            // radians

    static void Init();
    static void Shutdown();
    static void MarkTarget(const CVector &position, uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha,
                           float size);
    static void ClearCrossHair();
    static void Render(); // over everything else
};

extern CWeaponEffects gCrossHair;
