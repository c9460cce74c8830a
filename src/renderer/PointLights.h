#pragma once

#include "core/Vector.h"

#include <cstdint>

enum ePointLightType : uint8_t {
    POINTLIGHT_POINT,
    POINTLIGHT_DIRECTIONAL, // a cone along its direction
    POINTLIGHT_DARKEN,
    POINTLIGHT_FOG_ONLY,
    POINTLIGHT_FOG_ONLY2
};

enum ePointLightFog : uint8_t {
    POINTLIGHT_FOG_NONE,
    POINTLIGHT_FOG_NORMAL, // as thick as the weather's
    POINTLIGHT_FOG_ALWAYS
};

struct CPointLight {
    CVector coors;
    CVector dir;
    float radius;           // m
    float red, green, blue; // 0 to 1, less far from the camera
    ePointLightType type;
    ePointLightFog fogType;
    bool castExtraShadows;
};

// The lamps, fires and lit things near the camera, handed in anew each frame.
class CPointLights {
public:
    static const int MAX_LIGHTS = 64;
    static CPointLight aLights[MAX_LIGHTS];
    static int16_t NumLights;

    static void InitPerFrame();
    // What is too far away, or one too many, is left out.
    static void AddLight(ePointLightType type, const CVector &coors, const CVector &dir, float radius, float red,
                         float green, float blue, ePointLightFog fogType, bool castExtraShadows);
};
