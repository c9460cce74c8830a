#include "renderer/PointLights.h"

#include "core/Camera.h"

CPointLight CPointLights::aLights[MAX_LIGHTS];
int16_t CPointLights::NumLights;

void CPointLights::InitPerFrame() { NumLights = 0; }

void CPointLights::AddLight(ePointLightType type, const CVector &coors, const CVector &dir, float radius, float red,
                            float green, float blue, ePointLightFog fogType, bool castExtraShadows) {
    const float MAX_DIST = 22.0f; // m
    const float FADE_START = 0.75f * MAX_DIST;
    const float dist = (coors - TheCamera.GetPosition()).Magnitude();
    if(NumLights == MAX_LIGHTS || dist >= MAX_DIST)
        return;
    const float fade = dist < FADE_START ? 1.0f : (MAX_DIST - dist) / (MAX_DIST - FADE_START);
    aLights[NumLights++] = {
        coors, dir, radius, red * fade, green * fade, blue * fade, type, fogType, castExtraShadows
    };
}
