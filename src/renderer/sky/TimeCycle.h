#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// The colours and distances of this moment, from a table with a line for each hour of each weather. Between four lines
// the values are blended: this hour and the next, the weather that goes and the one that comes. A mission may lay an
// extra colour over them, for interiors.
class CTimeCycle {
public:
    static const int NUM_HOURS = 24;
    static const int NUM_WEATHERS = 7; // the last one holds the extra colours, by number in place of the hour
    static const int NUM_STORED_VALUES = 16;

    static void Initialise(); // reads DATA\TIMECYC.DAT
    static void Update();     // once a frame

    static void StartExtraColour(int extraColour, bool fade); // ignored when there is none of that number
    static void StopExtraColour(bool fade);

    // A value between two rows of a table, with the weights of this frame.
    static float Interpolate(const int8_t *thisHour, const int8_t *nextHour);
    static float Interpolate(const uint8_t *thisHour, const uint8_t *nextHour);
    static float Interpolate(const int16_t *thisHour, const int16_t *nextHour);

    // --- This frame's values. Ambient and directional light go from 0 to 1, all other colours from 0 to 255.
    static float m_fCurrentAmbientRed, m_fCurrentAmbientGreen, m_fCurrentAmbientBlue, m_fCurrentAmbientRed_Obj,
        m_fCurrentAmbientGreen_Obj, m_fCurrentAmbientBlue_Obj, m_fCurrentAmbientRed_Bl, m_fCurrentAmbientGreen_Bl,
        m_fCurrentAmbientBlue_Bl, m_fCurrentAmbientRed_Obj_Bl, m_fCurrentAmbientGreen_Obj_Bl,
        m_fCurrentAmbientBlue_Obj_Bl, m_fCurrentDirectionalRed, m_fCurrentDirectionalGreen, m_fCurrentDirectionalBlue,
        m_fCurrentSunSize, m_fCurrentSpriteSize, m_fCurrentSpriteBrightness, m_fCurrentFarClip, m_fCurrentFogStart,
        m_fCurrentLightsOnGroundBrightness, m_fCurrentBlurRed, m_fCurrentBlurGreen, m_fCurrentBlurBlue,
        m_fCurrentWaterRed, m_fCurrentWaterGreen, m_fCurrentWaterBlue, m_fCurrentWaterAlpha;
    static int32_t m_nCurrentSkyTopRed, m_nCurrentSkyTopGreen, m_nCurrentSkyTopBlue, m_nCurrentSkyBottomRed,
        m_nCurrentSkyBottomGreen, m_nCurrentSkyBottomBlue, m_nCurrentSunCoreRed, m_nCurrentSunCoreGreen,
        m_nCurrentSunCoreBlue, m_nCurrentSunCoronaRed, m_nCurrentSunCoronaGreen, m_nCurrentSunCoronaBlue,
        m_nCurrentShadowStrength, m_nCurrentLightShadowStrength, m_nCurrentPoleShadowStrength, m_nCurrentLowCloudsRed,
        m_nCurrentLowCloudsGreen, m_nCurrentLowCloudsBlue, m_nCurrentFluffyCloudsTopRed, m_nCurrentFluffyCloudsTopGreen,
        m_nCurrentFluffyCloudsTopBlue, m_nCurrentFluffyCloudsBottomRed, m_nCurrentFluffyCloudsBottomGreen,
        m_nCurrentFluffyCloudsBottomBlue;
    static int32_t m_nCurrentFogColourRed, m_nCurrentFogColourGreen, m_nCurrentFogColourBlue;
    static int32_t m_FogReduction; // 0 to 64: how much further one sees than the fog would let

    static int32_t m_bExtraColourOn;
    static int32_t m_ExtraColour;
    static float m_ExtraColourInter;

    // Where the sun stands, and the shadow of an upright ped. The last sixteen frames are kept.
    static int32_t m_CurrentStoredValue; // the newest
    static CVector m_VectorToSun[NUM_STORED_VALUES];
    static float m_fShadowFrontX[NUM_STORED_VALUES], m_fShadowFrontY[NUM_STORED_VALUES];
    static float m_fShadowSideX[NUM_STORED_VALUES], m_fShadowSideY[NUM_STORED_VALUES];
    static float m_fShadowDisplacementX[NUM_STORED_VALUES], m_fShadowDisplacementY[NUM_STORED_VALUES];

    static const CVector &GetVectorToSun() { return m_VectorToSun[m_CurrentStoredValue]; }

private:
    struct Field;
    static const Field ms_fields[];

    static void ReadLine(const char *line, int hour, int weather);
    static void BlendExtraColour(float *values); // one for each field
    static void UpdateFogReduction();

    static uint8_t m_nAmbientRed[NUM_HOURS][NUM_WEATHERS], m_nAmbientGreen[NUM_HOURS][NUM_WEATHERS],
        m_nAmbientBlue[NUM_HOURS][NUM_WEATHERS], m_nAmbientRed_Obj[NUM_HOURS][NUM_WEATHERS],
        m_nAmbientGreen_Obj[NUM_HOURS][NUM_WEATHERS], m_nAmbientBlue_Obj[NUM_HOURS][NUM_WEATHERS],
        m_nAmbientRed_Bl[NUM_HOURS][NUM_WEATHERS], m_nAmbientGreen_Bl[NUM_HOURS][NUM_WEATHERS],
        m_nAmbientBlue_Bl[NUM_HOURS][NUM_WEATHERS], m_nAmbientRed_Obj_Bl[NUM_HOURS][NUM_WEATHERS],
        m_nAmbientGreen_Obj_Bl[NUM_HOURS][NUM_WEATHERS], m_nAmbientBlue_Obj_Bl[NUM_HOURS][NUM_WEATHERS],
        m_nDirectionalRed[NUM_HOURS][NUM_WEATHERS], m_nDirectionalGreen[NUM_HOURS][NUM_WEATHERS],
        m_nDirectionalBlue[NUM_HOURS][NUM_WEATHERS], m_nSkyTopRed[NUM_HOURS][NUM_WEATHERS],
        m_nSkyTopGreen[NUM_HOURS][NUM_WEATHERS], m_nSkyTopBlue[NUM_HOURS][NUM_WEATHERS],
        m_nSkyBottomRed[NUM_HOURS][NUM_WEATHERS], m_nSkyBottomGreen[NUM_HOURS][NUM_WEATHERS],
        m_nSkyBottomBlue[NUM_HOURS][NUM_WEATHERS], m_nSunCoreRed[NUM_HOURS][NUM_WEATHERS],
        m_nSunCoreGreen[NUM_HOURS][NUM_WEATHERS], m_nSunCoreBlue[NUM_HOURS][NUM_WEATHERS],
        m_nSunCoronaRed[NUM_HOURS][NUM_WEATHERS], m_nSunCoronaGreen[NUM_HOURS][NUM_WEATHERS],
        m_nSunCoronaBlue[NUM_HOURS][NUM_WEATHERS], m_fSunSize[NUM_HOURS][NUM_WEATHERS],
        m_fSpriteSize[NUM_HOURS][NUM_WEATHERS], m_fSpriteBrightness[NUM_HOURS][NUM_WEATHERS],
        m_nShadowStrength[NUM_HOURS][NUM_WEATHERS], m_nLightShadowStrength[NUM_HOURS][NUM_WEATHERS],
        m_nPoleShadowStrength[NUM_HOURS][NUM_WEATHERS], m_fLightsOnGroundBrightness[NUM_HOURS][NUM_WEATHERS],
        m_nLowCloudsRed[NUM_HOURS][NUM_WEATHERS], m_nLowCloudsGreen[NUM_HOURS][NUM_WEATHERS],
        m_nLowCloudsBlue[NUM_HOURS][NUM_WEATHERS], m_nFluffyCloudsTopRed[NUM_HOURS][NUM_WEATHERS],
        m_nFluffyCloudsTopGreen[NUM_HOURS][NUM_WEATHERS], m_nFluffyCloudsTopBlue[NUM_HOURS][NUM_WEATHERS],
        m_nFluffyCloudsBottomRed[NUM_HOURS][NUM_WEATHERS], m_nFluffyCloudsBottomGreen[NUM_HOURS][NUM_WEATHERS],
        m_nFluffyCloudsBottomBlue[NUM_HOURS][NUM_WEATHERS], m_fBlurRed[NUM_HOURS][NUM_WEATHERS],
        m_fBlurGreen[NUM_HOURS][NUM_WEATHERS], m_fBlurBlue[NUM_HOURS][NUM_WEATHERS],
        m_fWaterRed[NUM_HOURS][NUM_WEATHERS], m_fWaterGreen[NUM_HOURS][NUM_WEATHERS],
        m_fWaterBlue[NUM_HOURS][NUM_WEATHERS], m_fWaterAlpha[NUM_HOURS][NUM_WEATHERS];
    static int16_t m_fFarClip[NUM_HOURS][NUM_WEATHERS], m_fFogStart[NUM_HOURS][NUM_WEATHERS];
};
