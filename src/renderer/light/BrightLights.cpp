#include "renderer/light/BrightLights.h"

#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "renderer/light/Coronas.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "rw/RwHelper.h"

static const float RANGE = 60.0f; // m

static struct {
    CVector position, right, forward, up;
    uint8_t type;
    CRGBA colour;
} lights[CBrightLights::MAX_LIGHTS];
static int numLights; // of this frame

void CBrightLights::RegisterOne(CVector position, CVector right, CVector forward, CVector up, uint8_t type, uint8_t red,
                                uint8_t green, uint8_t blue) {
    EffectCalls.Add("CBrightLights::RegisterOne", type, 0.0f, position);
    static const CRGBA colours[] = { CRGBA(0, 0, 0, 0),  CRGBA(70, 255, 120),  CRGBA(255, 180, 40),
                                     CRGBA(255, 50, 40), CRGBA(255, 250, 235), CRGBA(255, 40, 30) };
    const bool isNear = (position - TheCamera.GetPosition()).MagnitudeSqr() < RANGE * RANGE;
    if(type == BRIGHTLIGHT_TRAFFIC_OFF || numLights == MAX_LIGHTS || !isNear)
        return;
    const bool hasColour = red | green | blue;
    const int look = type < BRIGHTLIGHT_HEADLIGHT ? type : type < BRIGHTLIGHT_TAILLIGHT ? 4 : 5;
    lights[numLights++] = { position, right, forward, up, type, hasColour ? CRGBA(red, green, blue) : colours[look] };
}

// Discs just before the glass, seen from both sides. Those of traffic lights have a hard edge, those of cars glow.
static void RenderThose(bool areOfCars) {
    static const float TRAFFIC_SIZE = 0.12f, CAR_SIZE = 0.19f, BEFORE = 0.03f; // m
    CEffectStates::SetTexture(gpCoronaTexture[areOfCars ? CORONA_ROUND : CORONA_DISC]);
    RenderBuffer::ClearRenderBuffer();
    for(int i = 0; i < numLights; i++) {
        const auto &light = lights[i];
        if((light.type >= BRIGHTLIGHT_HEADLIGHT) != areOfCars)
            continue;
        const bool isBefore = DotProduct(TheCamera.GetPosition() - light.position, light.forward) > 0.0f;
        const CVector middle = light.position + light.forward * (isBefore ? BEFORE : -BEFORE);
        const float size = areOfCars ? CAR_SIZE : TRAFFIC_SIZE;
        const CVector right = light.right * size, up = light.up * size;
        RenderBuffer::StoreQuad({ middle - right + up, middle + right + up, middle + right - up, middle - right - up },
                                light.colour);
    }
    RenderBuffer::RenderStuffInBuffer();
}

void CBrightLights::Render() {
    if(numLights == 0)
        return;
    PushRendergroup("CBrightLights::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    RenderThose(false);
    RenderThose(true);
    numLights = 0;
    PopRendergroup();
}
