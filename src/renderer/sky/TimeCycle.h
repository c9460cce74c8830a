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

    // --- This frame's values. Ambient and directional light go from 0 to 1, all other colours from 0 to 255.
    inline static float m_fCurrentAmbientRed, m_fCurrentAmbientGreen, m_fCurrentAmbientBlue, m_fCurrentAmbientRed_Obj,
        m_fCurrentAmbientGreen_Obj, m_fCurrentAmbientBlue_Obj, m_fCurrentAmbientRed_Bl, m_fCurrentAmbientGreen_Bl,
        m_fCurrentAmbientBlue_Bl, m_fCurrentAmbientRed_Obj_Bl, m_fCurrentAmbientGreen_Obj_Bl,
        m_fCurrentAmbientBlue_Obj_Bl, m_fCurrentDirectionalRed, m_fCurrentDirectionalGreen, m_fCurrentDirectionalBlue,
        m_fCurrentSunSize, m_fCurrentSpriteSize, m_fCurrentSpriteBrightness, m_fCurrentFarClip, m_fCurrentFogStart,
        m_fCurrentLightsOnGroundBrightness, m_fCurrentBlurRed, m_fCurrentBlurGreen, m_fCurrentBlurBlue,
        m_fCurrentWaterRed, m_fCurrentWaterGreen, m_fCurrentWaterBlue, m_fCurrentWaterAlpha;
    inline static int32_t m_nCurrentSkyTopRed, m_nCurrentSkyTopGreen, m_nCurrentSkyTopBlue, m_nCurrentSkyBottomRed,
        m_nCurrentSkyBottomGreen, m_nCurrentSkyBottomBlue, m_nCurrentSunCoreRed, m_nCurrentSunCoreGreen,
        m_nCurrentSunCoreBlue, m_nCurrentSunCoronaRed, m_nCurrentSunCoronaGreen, m_nCurrentSunCoronaBlue,
        m_nCurrentShadowStrength, m_nCurrentLightShadowStrength, m_nCurrentPoleShadowStrength, m_nCurrentLowCloudsRed,
        m_nCurrentLowCloudsGreen, m_nCurrentLowCloudsBlue, m_nCurrentFluffyCloudsTopRed, m_nCurrentFluffyCloudsTopGreen,
        m_nCurrentFluffyCloudsTopBlue, m_nCurrentFluffyCloudsBottomRed, m_nCurrentFluffyCloudsBottomGreen,
        m_nCurrentFluffyCloudsBottomBlue;
    inline static int32_t m_nCurrentFogColourRed, m_nCurrentFogColourGreen, m_nCurrentFogColourBlue;
    inline static int32_t m_FogReduction; // 0 to 64: how much further one sees than the fog would let

    inline static int32_t m_bExtraColourOn;
    inline static int32_t m_ExtraColour;
    inline static float m_ExtraColourInter;

    // Where the sun stands, and the shadow of an upright ped. The last sixteen frames are kept.
    inline static int32_t m_CurrentStoredValue; // the newest
    inline static CVector m_VectorToSun[NUM_STORED_VALUES];
    inline static float m_fShadowFrontX[NUM_STORED_VALUES], m_fShadowFrontY[NUM_STORED_VALUES];
    inline static float m_fShadowSideX[NUM_STORED_VALUES], m_fShadowSideY[NUM_STORED_VALUES];
    inline static float m_fShadowDisplacementX[NUM_STORED_VALUES], m_fShadowDisplacementY[NUM_STORED_VALUES];

    static const CVector &GetVectorToSun() { return m_VectorToSun[m_CurrentStoredValue]; }

private:
    static void ReadLine(const char *line, int hour, int weather);
    static void BlendExtraColour(float *values); // one for each number of a line
    static void UpdateFogReduction();
};
