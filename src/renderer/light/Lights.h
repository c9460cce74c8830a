#pragma once

#include "fakerw/RwTypes.h"

#include <cstdint>

// The six lights of the world: one ambient light, the sun, and four more that stand in for lamps near the thing that is
// being drawn. Once a frame they take the colours of the time of day; everybody who changes them for a draw puts them
// back afterwards.
extern RpLight *pAmbient;
extern RpLight *pDirect;
const int NUM_EXTRA_DIRECTIONALS = 4;
extern RpLight *pExtraDirectionals[NUM_EXTRA_DIRECTIONALS];
extern int32_t NumExtraDirLightsInWorld;

extern RwRGBAf AmbientLightColourForFrame;
extern RwRGBAf AmbientLightColourForFrame_PedsCarsAndObjects;
extern RwRGBAf DirectionalLightColourForFrame;

RpWorld *LightsCreate(RpWorld *world);
void LightsDestroy(RpWorld *world);
void SetLightsWithTimeOfDayColour(RpWorld *world);

// Burnt things: no sun, and the same dim light from everywhere.
void WorldReplaceNormalLightsWithScorched(RpWorld *world, float level);
void WorldReplaceScorchedLightsWithNormal(RpWorld *world);

// The direction points to the light. With all four in use the weakest gives way to a stronger one.
void AddAnExtraDirectionalLight(RpWorld *world, float dirX, float dirY, float dirZ, float red, float green, float blue);
void RemoveExtraDirectionalLights(RpWorld *world);

void DeActivateDirectional();
void ActivateDirectional();
void SetAmbientAndDirectionalColours(float factor);
void SetFlashyColours(float factor); // things that want to be found
void SetFlashyColours_Mild(float factor);
void SetBrightMarkerColours(float factor);
void ReSetAmbientAndDirectionalColours();
void SetFullAmbient();
void SetAmbientColours();
void SetAmbientColoursForPedsCarsAndObjects();
void SetAmbientColoursToIndicateRoadGroup(int group); // one of seven colours
void SetAmbientColours(RwRGBAf *colour);
