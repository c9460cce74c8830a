#include "renderer/light/Lights.h"

#include "core/game/Timer.h"
#include "core/menu/MenuState.h"
#include "extras/looks/PostFX.h"
#include "fakerw/Rp.h"
#include "fakerw/Rw.h"
#include "renderer/light/Coronas.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"

#include <algorithm>
#include <cstdlib>

RpLight *pAmbient;
RpLight *pDirect;
RpLight *pExtraDirectionals[NUM_EXTRA_DIRECTIONALS];
int32_t NumExtraDirLightsInWorld;
RwRGBAf AmbientLightColourForFrame;
RwRGBAf AmbientLightColourForFrame_PedsCarsAndObjects;
RwRGBAf DirectionalLightColourForFrame;

static const RwRGBAf FullLight = { 1.0f, 1.0f, 1.0f, 1.0f };
static const float DIRECTIONAL_RADIUS = 2.0f;
static float LightStrengths[NUM_EXTRA_DIRECTIONALS]; // largest component of each extra light's colour

static RwRGBAf scaled(const RwRGBAf &c, float factor) {
    return { c.red * factor, c.green * factor, c.blue * factor, c.alpha };
}

static void setColour(RpLight *light, const RwRGBAf &colour) {
    if(light)
        RpLightSetColor(light, &colour);
}

static void setColours(const RwRGBAf &ambient, const RwRGBAf &sun) {
    setColour(pAmbient, ambient);
    setColour(pDirect, sun);
}

// ---------------------------------------------------------------- life cycle

static RpLight *makeDirectional(RpWorld *world, uint32_t flags, const RwRGBAf &colour) {
    RpLight *light = RpLightCreate(RpLight::DIRECTIONAL);
    RpLightSetFlags(light, flags);
    RpLightSetColor(light, &colour);
    RpLightSetRadius(light, DIRECTIONAL_RADIUS);
    RpLightSetFrame(light, RwFrameCreate());
    RpWorldAddLight(world, light);
    return light;
}

RpWorld *LightsCreate(RpWorld *world) {
    if(!world)
        return nullptr;
    pAmbient = RpLightCreate(RpLight::AMBIENT);
    RpLightSetFlags(pAmbient, RpLight::LIGHTATOMICS);
    setColour(pAmbient, { 0.25f, 0.25f, 0.2f, 1.0f });
    RpWorldAddLight(world, pAmbient);

    pDirect = makeDirectional(world, RpLight::LIGHTATOMICS, { 1.0f, 0.85f, 0.45f, 1.0f });
    const RwV3d axis = { 1.0f, 1.0f, 0.0f };
    RwFrameRotate(RpLightGetFrame(pDirect), &axis, 160.0f, rwPRECOMBINE);
    for(RpLight *&light : pExtraDirectionals)
        light = makeDirectional(world, 0, { 1.0f, 0.5f, 0.0f, 1.0f });
    return world;
}

static void destroyLight(RpWorld *world, RpLight *&light) {
    if(!light)
        return;
    RpWorldRemoveLight(world, light);
    RwFrame *frame = RpLightGetFrame(light);
    if(frame) {
        RpLightSetFrame(light, nullptr);
        RwFrameDestroy(frame);
    }
    RpLightDestroy(light);
    light = nullptr;
}

void LightsDestroy(RpWorld *world) {
    if(!world)
        return;
    destroyLight(world, pAmbient);
    destroyLight(world, pDirect);
    for(RpLight *&light : pExtraDirectionals)
        destroyLight(world, light);
}

// ---------------------------------------------------------------- the frame's colours

static void brighten(RwRGBAf &colour, float factor) {
    colour = { std::min(colour.red * factor, 1.0f), std::min(colour.green * factor, 1.0f),
               std::min(colour.blue * factor, 1.0f), colour.alpha };
}

static void pointSun() {
    const CVector toSun = CTimeCycle::GetVectorToSun();
    CVector right = CrossProduct(CVector(0.0f, 0.0f, 1.0f), toSun);
    right.Normalise();
    const CVector up = CrossProduct(right, toSun);
    RwMatrix matrix;
    RwMatrixSetIdentity(&matrix);
    matrix.right = up;
    matrix.up = right;
    matrix.at = -toSun;
    RwMatrixUpdate(&matrix);
    RwFrameTransform(RpLightGetFrame(pDirect), &matrix, rwREPLACE);
}

// The table has a set of its own for pictures that only get a simple filter.
static void setFrameAmbient() {
    using T = CTimeCycle;
    if(CPostFX::EffectSwitch == POSTFX_SIMPLE) {
        AmbientLightColourForFrame = { T::m_fCurrentAmbientRed, T::m_fCurrentAmbientGreen, T::m_fCurrentAmbientBlue,
                                       1.0f };
        AmbientLightColourForFrame_PedsCarsAndObjects = { T::m_fCurrentAmbientRed_Obj, T::m_fCurrentAmbientGreen_Obj,
                                                          T::m_fCurrentAmbientBlue_Obj, 1.0f };
    } else {
        AmbientLightColourForFrame = { T::m_fCurrentAmbientRed_Bl, T::m_fCurrentAmbientGreen_Bl,
                                       T::m_fCurrentAmbientBlue_Bl, 1.0f };
        AmbientLightColourForFrame_PedsCarsAndObjects = { T::m_fCurrentAmbientRed_Obj_Bl,
                                                          T::m_fCurrentAmbientGreen_Obj_Bl,
                                                          T::m_fCurrentAmbientBlue_Obj_Bl, 1.0f };
    }
}

void SetLightsWithTimeOfDayColour(RpWorld *) {
    const float mult = CCoronas::LightsMult;
    if(pAmbient) {
        setFrameAmbient();
        AmbientLightColourForFrame = scaled(AmbientLightColourForFrame, mult);
        AmbientLightColourForFrame_PedsCarsAndObjects = scaled(AmbientLightColourForFrame_PedsCarsAndObjects, mult);
        if(CWeather::IsFlashSeen())
            AmbientLightColourForFrame = AmbientLightColourForFrame_PedsCarsAndObjects = FullLight;
        setColour(pAmbient, AmbientLightColourForFrame);
    }
    if(pDirect) {
        DirectionalLightColourForFrame = { CTimeCycle::m_fCurrentDirectionalRed * mult,
                                           CTimeCycle::m_fCurrentDirectionalGreen * mult,
                                           CTimeCycle::m_fCurrentDirectionalBlue * mult, 1.0f };
        setColour(pDirect, DirectionalLightColourForFrame);
        pointSun();
    }
    // Reaches the lights when somebody sets them for the first time in this frame.
    if(MenuState.m_PrefsBrightness > 256) {
        const float boost = (MenuState.m_PrefsBrightness / 256.0f - 1.0f) * 0.6f;
        brighten(AmbientLightColourForFrame, 1.0f + 3.0f * boost);
        brighten(AmbientLightColourForFrame_PedsCarsAndObjects, 1.0f + 2.0f * boost);
        brighten(DirectionalLightColourForFrame, 1.0f + 2.0f * boost);
    }
}

void WorldReplaceNormalLightsWithScorched(RpWorld *, float level) {
    setColour(pAmbient, { level, level, level, 1.0f });
    DeActivateDirectional();
}

void WorldReplaceScorchedLightsWithNormal(RpWorld *) {
    setColour(pAmbient, AmbientLightColourForFrame);
    ActivateDirectional();
}

// ---------------------------------------------------------------- lamps nearby

void AddAnExtraDirectionalLight(RpWorld *, float dirX, float dirY, float dirZ, float red, float green, float blue) {
    const float strength = std::max({ red, green, blue });
    int slot = NumExtraDirLightsInWorld;
    if(slot >= NUM_EXTRA_DIRECTIONALS) {
        slot = std::min_element(LightStrengths, LightStrengths + NUM_EXTRA_DIRECTIONALS) - LightStrengths;
        if(LightStrengths[slot] >= strength)
            return;
    }
    RpLight *light = pExtraDirectionals[slot];
    if(!light)
        return;
    setColour(light, { red, green, blue, 1.0f });
    RwFrame *frame = RpLightGetFrame(light);
    RwFrameGetMatrix(frame)->at = { -dirX, -dirY, -dirZ };
    RwMatrixUpdate(RwFrameGetMatrix(frame));
    RwFrameUpdateObjects(frame);
    RpLightSetFlags(light, RpLight::LIGHTATOMICS);
    LightStrengths[slot] = strength;
    NumExtraDirLightsInWorld = std::min(NumExtraDirLightsInWorld + 1, NUM_EXTRA_DIRECTIONALS);
}

void RemoveExtraDirectionalLights(RpWorld *) {
    for(int i = 0; i < NumExtraDirLightsInWorld; i++)
        RpLightSetFlags(pExtraDirectionals[i], 0);
    NumExtraDirLightsInWorld = 0;
}

// ---------------------------------------------------------------- presets

void DeActivateDirectional() {
    if(pDirect)
        RpLightSetFlags(pDirect, 0);
}
void ActivateDirectional() {
    if(pDirect)
        RpLightSetFlags(pDirect, RpLight::LIGHTATOMICS);
}

void SetAmbientAndDirectionalColours(float factor) {
    setColours(scaled(AmbientLightColourForFrame, factor), scaled(DirectionalLightColourForFrame, factor));
}

static void flash(float factor, float brightLevel) {
    if(Now() & 0x100)
        setColours({ brightLevel, brightLevel, brightLevel, 1.0f }, DirectionalLightColourForFrame);
    else
        SetAmbientAndDirectionalColours(factor);
}
void SetFlashyColours(float factor) { flash(0.75f * factor, 1.0f); }
void SetFlashyColours_Mild(float factor) { flash(0.9f * factor, 0.65f); }

void SetBrightMarkerColours(float) {
    const RwRGBAf &sun = DirectionalLightColourForFrame;
    const auto lighter = [](float value) { return value + (1.0f - value) * 0.4f; };
    setColours({ 0.6f, 0.6f, 0.6f, 1.0f }, { lighter(sun.red), lighter(sun.green), lighter(sun.blue), 1.0f });
}

void ReSetAmbientAndDirectionalColours() { setColours(AmbientLightColourForFrame, DirectionalLightColourForFrame); }
void SetFullAmbient() { setColour(pAmbient, FullLight); }
void SetAmbientColours() { setColour(pAmbient, AmbientLightColourForFrame); }
void SetAmbientColoursForPedsCarsAndObjects() { setColour(pAmbient, AmbientLightColourForFrame_PedsCarsAndObjects); }
void SetAmbientColours(RwRGBAf *colour) { setColour(pAmbient, *colour); }

void SetAmbientColoursToIndicateRoadGroup(int group) {
    static const RwRGBAf colours[] = { { 0, 0, 0, 1 }, { 1, 0, 0, 1 }, { 0, 1, 0, 1 }, { 0, 0, 1, 1 },
                                       { 1, 1, 0, 1 }, { 1, 0, 1, 1 }, { 0, 1, 1, 1 } };
    setColour(pAmbient, colours[std::abs(group % 7)]);
}
