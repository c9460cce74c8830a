#include "renderer/sky/TimeCycle.h"

#include "animation/CutsceneMgr.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"
#include "core/game/Clock.h"
#include "core/game/Timer.h"
#include "core/world/ZoneCull.h"
#include "renderer/light/Shadows.h"
#include "renderer/sky/Weather.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>

static const int EXTRA_COLOURS = 6;            // their place among the weathers
static const float EXTRA_COLOUR_FADE = 120.0f; // time steps from nothing to all of it
static const int MAX_FOG_REDUCTION = 64;
static const float REDUCED_FOG_FAR_CLIP = 650.0f; // m
static const int BLUR_AMOUNT = 5;

uint8_t CTimeCycle::m_nAmbientRed[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nAmbientGreen[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nAmbientBlue[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nAmbientRed_Obj[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nAmbientGreen_Obj[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nAmbientBlue_Obj[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nAmbientRed_Bl[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nAmbientGreen_Bl[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nAmbientBlue_Bl[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nAmbientRed_Obj_Bl[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nAmbientGreen_Obj_Bl[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nAmbientBlue_Obj_Bl[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nDirectionalRed[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nDirectionalGreen[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nDirectionalBlue[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nSkyTopRed[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nSkyTopGreen[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nSkyTopBlue[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nSkyBottomRed[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nSkyBottomGreen[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nSkyBottomBlue[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nSunCoreRed[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nSunCoreGreen[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nSunCoreBlue[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nSunCoronaRed[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nSunCoronaGreen[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nSunCoronaBlue[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_fSunSize[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_fSpriteSize[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_fSpriteBrightness[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nShadowStrength[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nLightShadowStrength[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nPoleShadowStrength[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_fLightsOnGroundBrightness[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nLowCloudsRed[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nLowCloudsGreen[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nLowCloudsBlue[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_nFluffyCloudsTopRed[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nFluffyCloudsTopGreen[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nFluffyCloudsTopBlue[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nFluffyCloudsBottomRed[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nFluffyCloudsBottomGreen[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_nFluffyCloudsBottomBlue[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_fBlurRed[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_fBlurGreen[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_fBlurBlue[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_fWaterRed[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_fWaterGreen[NUM_HOURS][NUM_WEATHERS],
    CTimeCycle::m_fWaterBlue[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_fWaterAlpha[NUM_HOURS][NUM_WEATHERS];
int16_t CTimeCycle::m_fFarClip[NUM_HOURS][NUM_WEATHERS], CTimeCycle::m_fFogStart[NUM_HOURS][NUM_WEATHERS];
float CTimeCycle::m_fCurrentAmbientRed, CTimeCycle::m_fCurrentAmbientGreen, CTimeCycle::m_fCurrentAmbientBlue,
    CTimeCycle::m_fCurrentAmbientRed_Obj, CTimeCycle::m_fCurrentAmbientGreen_Obj, CTimeCycle::m_fCurrentAmbientBlue_Obj,
    CTimeCycle::m_fCurrentAmbientRed_Bl, CTimeCycle::m_fCurrentAmbientGreen_Bl, CTimeCycle::m_fCurrentAmbientBlue_Bl,
    CTimeCycle::m_fCurrentAmbientRed_Obj_Bl, CTimeCycle::m_fCurrentAmbientGreen_Obj_Bl,
    CTimeCycle::m_fCurrentAmbientBlue_Obj_Bl, CTimeCycle::m_fCurrentDirectionalRed,
    CTimeCycle::m_fCurrentDirectionalGreen, CTimeCycle::m_fCurrentDirectionalBlue, CTimeCycle::m_fCurrentSunSize,
    CTimeCycle::m_fCurrentSpriteSize, CTimeCycle::m_fCurrentSpriteBrightness, CTimeCycle::m_fCurrentFarClip,
    CTimeCycle::m_fCurrentFogStart, CTimeCycle::m_fCurrentLightsOnGroundBrightness, CTimeCycle::m_fCurrentBlurRed,
    CTimeCycle::m_fCurrentBlurGreen, CTimeCycle::m_fCurrentBlurBlue, CTimeCycle::m_fCurrentWaterRed,
    CTimeCycle::m_fCurrentWaterGreen, CTimeCycle::m_fCurrentWaterBlue, CTimeCycle::m_fCurrentWaterAlpha;
int32_t CTimeCycle::m_nCurrentSkyTopRed, CTimeCycle::m_nCurrentSkyTopGreen, CTimeCycle::m_nCurrentSkyTopBlue,
    CTimeCycle::m_nCurrentSkyBottomRed, CTimeCycle::m_nCurrentSkyBottomGreen, CTimeCycle::m_nCurrentSkyBottomBlue,
    CTimeCycle::m_nCurrentSunCoreRed, CTimeCycle::m_nCurrentSunCoreGreen, CTimeCycle::m_nCurrentSunCoreBlue,
    CTimeCycle::m_nCurrentSunCoronaRed, CTimeCycle::m_nCurrentSunCoronaGreen, CTimeCycle::m_nCurrentSunCoronaBlue,
    CTimeCycle::m_nCurrentShadowStrength, CTimeCycle::m_nCurrentLightShadowStrength,
    CTimeCycle::m_nCurrentPoleShadowStrength, CTimeCycle::m_nCurrentLowCloudsRed, CTimeCycle::m_nCurrentLowCloudsGreen,
    CTimeCycle::m_nCurrentLowCloudsBlue, CTimeCycle::m_nCurrentFluffyCloudsTopRed,
    CTimeCycle::m_nCurrentFluffyCloudsTopGreen, CTimeCycle::m_nCurrentFluffyCloudsTopBlue,
    CTimeCycle::m_nCurrentFluffyCloudsBottomRed, CTimeCycle::m_nCurrentFluffyCloudsBottomGreen,
    CTimeCycle::m_nCurrentFluffyCloudsBottomBlue;
int32_t CTimeCycle::m_nCurrentFogColourRed, CTimeCycle::m_nCurrentFogColourGreen, CTimeCycle::m_nCurrentFogColourBlue;
int32_t CTimeCycle::m_FogReduction;
int32_t CTimeCycle::m_bExtraColourOn;
int32_t CTimeCycle::m_ExtraColour;
float CTimeCycle::m_ExtraColourInter;
int32_t CTimeCycle::m_CurrentStoredValue;
CVector CTimeCycle::m_VectorToSun[NUM_STORED_VALUES];
float CTimeCycle::m_fShadowFrontX[NUM_STORED_VALUES], CTimeCycle::m_fShadowFrontY[NUM_STORED_VALUES];
float CTimeCycle::m_fShadowSideX[NUM_STORED_VALUES], CTimeCycle::m_fShadowSideY[NUM_STORED_VALUES];
float CTimeCycle::m_fShadowDisplacementX[NUM_STORED_VALUES], CTimeCycle::m_fShadowDisplacementY[NUM_STORED_VALUES];

// How a number of the file is kept, and what becomes of it.
enum FieldKind {
    COLOUR,   // whole
    LIGHT,    // whole; the current value goes from 0 to 1
    PLAIN,    // cut to a whole number
    TENTHS,   // kept times ten
    DISTANCE, // m, 16 bits
};
enum ExtraColourRule { ALWAYS, SKY }; // SKY: only by an extra colour that brings a sky of its own

struct CTimeCycle::Field {
    FieldKind kind;
    ExtraColourRule extraColour;
    void *table;   // [hour][weather]
    void *current; // int32_t for COLOUR, else float

    float Get(int hour, int weather) const {
        const int index = hour * NUM_WEATHERS + weather;
        if(kind == DISTANCE)
            return static_cast<int16_t *>(table)[index];
        const float value = static_cast<uint8_t *>(table)[index];
        return kind == TENTHS ? value / 10.0f : value;
    }
    void Set(int hour, int weather, const char *text) const {
        const int index = hour * NUM_WEATHERS + weather;
        const float number = static_cast<float>(atof(text));
        if(kind == DISTANCE)
            static_cast<int16_t *>(table)[index] = static_cast<int16_t>(std::clamp(number, -32768.0f, 32767.0f));
        else
            static_cast<uint8_t *>(table)[index] =
                static_cast<uint8_t>(std::clamp(kind == TENTHS ? number * 10.0f : number, 0.0f, 255.0f));
    }
    void SetCurrent(float value) const {
        if(kind == COLOUR)
            *static_cast<int32_t *>(current) = static_cast<int32_t>(value);
        else
            *static_cast<float *>(current) = kind == LIGHT ? value / 255.0f : value;
    }
};

// In the order of the file.
const CTimeCycle::Field CTimeCycle::ms_fields[] = {
    { LIGHT, ALWAYS, m_nAmbientRed, &m_fCurrentAmbientRed },
    { LIGHT, ALWAYS, m_nAmbientGreen, &m_fCurrentAmbientGreen },
    { LIGHT, ALWAYS, m_nAmbientBlue, &m_fCurrentAmbientBlue },
    { LIGHT, ALWAYS, m_nAmbientRed_Obj, &m_fCurrentAmbientRed_Obj },
    { LIGHT, ALWAYS, m_nAmbientGreen_Obj, &m_fCurrentAmbientGreen_Obj },
    { LIGHT, ALWAYS, m_nAmbientBlue_Obj, &m_fCurrentAmbientBlue_Obj },
    { LIGHT, ALWAYS, m_nAmbientRed_Bl, &m_fCurrentAmbientRed_Bl },
    { LIGHT, ALWAYS, m_nAmbientGreen_Bl, &m_fCurrentAmbientGreen_Bl },
    { LIGHT, ALWAYS, m_nAmbientBlue_Bl, &m_fCurrentAmbientBlue_Bl },
    { LIGHT, ALWAYS, m_nAmbientRed_Obj_Bl, &m_fCurrentAmbientRed_Obj_Bl },
    { LIGHT, ALWAYS, m_nAmbientGreen_Obj_Bl, &m_fCurrentAmbientGreen_Obj_Bl },
    { LIGHT, ALWAYS, m_nAmbientBlue_Obj_Bl, &m_fCurrentAmbientBlue_Obj_Bl },
    { LIGHT, ALWAYS, m_nDirectionalRed, &m_fCurrentDirectionalRed },
    { LIGHT, ALWAYS, m_nDirectionalGreen, &m_fCurrentDirectionalGreen },
    { LIGHT, ALWAYS, m_nDirectionalBlue, &m_fCurrentDirectionalBlue },
    { COLOUR, SKY, m_nSkyTopRed, &m_nCurrentSkyTopRed },
    { COLOUR, SKY, m_nSkyTopGreen, &m_nCurrentSkyTopGreen },
    { COLOUR, SKY, m_nSkyTopBlue, &m_nCurrentSkyTopBlue },
    { COLOUR, SKY, m_nSkyBottomRed, &m_nCurrentSkyBottomRed },
    { COLOUR, SKY, m_nSkyBottomGreen, &m_nCurrentSkyBottomGreen },
    { COLOUR, SKY, m_nSkyBottomBlue, &m_nCurrentSkyBottomBlue },
    { COLOUR, SKY, m_nSunCoreRed, &m_nCurrentSunCoreRed },
    { COLOUR, SKY, m_nSunCoreGreen, &m_nCurrentSunCoreGreen },
    { COLOUR, SKY, m_nSunCoreBlue, &m_nCurrentSunCoreBlue },
    { COLOUR, SKY, m_nSunCoronaRed, &m_nCurrentSunCoronaRed },
    { COLOUR, SKY, m_nSunCoronaGreen, &m_nCurrentSunCoronaGreen },
    { COLOUR, SKY, m_nSunCoronaBlue, &m_nCurrentSunCoronaBlue },
    { TENTHS, SKY, m_fSunSize, &m_fCurrentSunSize },
    { TENTHS, ALWAYS, m_fSpriteSize, &m_fCurrentSpriteSize },
    { TENTHS, ALWAYS, m_fSpriteBrightness, &m_fCurrentSpriteBrightness },
    { COLOUR, ALWAYS, m_nShadowStrength, &m_nCurrentShadowStrength },
    { COLOUR, ALWAYS, m_nLightShadowStrength, &m_nCurrentLightShadowStrength },
    { COLOUR, ALWAYS, m_nPoleShadowStrength, &m_nCurrentPoleShadowStrength },
    { DISTANCE, ALWAYS, m_fFarClip, &m_fCurrentFarClip },
    { DISTANCE, ALWAYS, m_fFogStart, &m_fCurrentFogStart },
    { TENTHS, ALWAYS, m_fLightsOnGroundBrightness, &m_fCurrentLightsOnGroundBrightness },
    { COLOUR, SKY, m_nLowCloudsRed, &m_nCurrentLowCloudsRed },
    { COLOUR, SKY, m_nLowCloudsGreen, &m_nCurrentLowCloudsGreen },
    { COLOUR, SKY, m_nLowCloudsBlue, &m_nCurrentLowCloudsBlue },
    { COLOUR, SKY, m_nFluffyCloudsTopRed, &m_nCurrentFluffyCloudsTopRed },
    { COLOUR, SKY, m_nFluffyCloudsTopGreen, &m_nCurrentFluffyCloudsTopGreen },
    { COLOUR, SKY, m_nFluffyCloudsTopBlue, &m_nCurrentFluffyCloudsTopBlue },
    { COLOUR, SKY, m_nFluffyCloudsBottomRed, &m_nCurrentFluffyCloudsBottomRed },
    { COLOUR, SKY, m_nFluffyCloudsBottomGreen, &m_nCurrentFluffyCloudsBottomGreen },
    { COLOUR, SKY, m_nFluffyCloudsBottomBlue, &m_nCurrentFluffyCloudsBottomBlue },
    { PLAIN, ALWAYS, m_fBlurRed, &m_fCurrentBlurRed },
    { PLAIN, ALWAYS, m_fBlurGreen, &m_fCurrentBlurGreen },
    { PLAIN, ALWAYS, m_fBlurBlue, &m_fCurrentBlurBlue },
    { PLAIN, SKY, m_fWaterRed, &m_fCurrentWaterRed },
    { PLAIN, SKY, m_fWaterGreen, &m_fCurrentWaterGreen },
    { PLAIN, SKY, m_fWaterBlue, &m_fCurrentWaterBlue },
    { PLAIN, SKY, m_fWaterAlpha, &m_fCurrentWaterAlpha },
};

// ---------------------------------------------------------------- the file

// One noon for every hour: the city can be seen, and the missing table is noticed.
static const char *const substituteLine =
    "80 80 80 90 90 90 80 80 80 90 90 90 255 250 230 70 120 200 160 200 230 255 255 200 255 220 120 2.0 1.0 1.0 120 60 "
    "80 800.0 100.0 1.0 120 140 160 230 230 240 200 200 215 10 10 10 85 90 100 200";

void CTimeCycle::ReadLine(const char *line, int hour, int weather) {
    for(const Field &field : ms_fields) {
        line += strspn(line, " \t,");
        if(*line == '\0') // the rest stays as the line before had it
            return kx7_usererror("TIMECYC.DAT: the line of weather %d, hour %d is too short", weather, hour);
        field.Set(hour, weather, line);
        line += strcspn(line, " \t,");
    }
}

void CTimeCycle::Initialise() {
    kx7_debug("[DBG]: Intialising CTimeCycle...\n");
    CFileMgr::SetDir("DATA");
    const int length = CFileMgr::LoadFile("TIMECYC.DAT", work_buff, sizeof(work_buff), "rb");
    CFileMgr::SetDir("");

    const char *text = reinterpret_cast<char *>(work_buff), *const end = text + std::max(length, 0);
    int numLines = 0;
    while(text < end && numLines < NUM_HOURS * NUM_WEATHERS) {
        const char *const lineEnd = std::find_if(text, end, [](char c) { return c == '\n' || c == '\r' || c == '\0'; });
        const bool isData = lineEnd > text && *text != '/' && *text != ' ';
        if(isData) {
            char line[1024];
            snprintf(line, sizeof(line), "%.*s", static_cast<int>(lineEnd - text), text);
            ReadLine(line, numLines % NUM_HOURS, numLines / NUM_HOURS);
            numLines++;
        }
        text = lineEnd + 1;
    }
    if(numLines < NUM_HOURS * NUM_WEATHERS)
        kx7_usererror("TIMECYC.DAT has %d of %d lines: the others get one noon for all hours", numLines,
                      NUM_HOURS * NUM_WEATHERS);
    for(; numLines < NUM_HOURS * NUM_WEATHERS; numLines++)
        ReadLine(substituteLine, numLines % NUM_HOURS, numLines / NUM_HOURS);
    m_FogReduction = 0;
    kx7_debug("[DBG]: CTimeCycle ready\n");
}

// ---------------------------------------------------------------- blending

static struct {
    int oldWeather, newWeather;
    float oldThisHour, oldNextHour, newThisHour, newNextHour;
} weights;

template <class Row>
static float interpolate(const Row *thisHour, const Row *nextHour) {
    return thisHour[weights.oldWeather] * weights.oldThisHour + nextHour[weights.oldWeather] * weights.oldNextHour +
           thisHour[weights.newWeather] * weights.newThisHour + nextHour[weights.newWeather] * weights.newNextHour;
}
float CTimeCycle::Interpolate(const int8_t *thisHour, const int8_t *nextHour) {
    return interpolate(thisHour, nextHour);
}
float CTimeCycle::Interpolate(const uint8_t *thisHour, const uint8_t *nextHour) {
    return interpolate(thisHour, nextHour);
}
float CTimeCycle::Interpolate(const int16_t *thisHour, const int16_t *nextHour) {
    return interpolate(thisHour, nextHour);
}

void CTimeCycle::StartExtraColour(int extraColour, bool fade) {
    if(extraColour < 0 || extraColour >= NUM_HOURS)
        return;
    m_bExtraColourOn = 1;
    m_ExtraColour = extraColour;
    m_ExtraColourInter = fade ? 0.0f : 1.0f;
}

void CTimeCycle::StopExtraColour(bool fade) {
    m_bExtraColourOn = 0;
    if(!fade)
        m_ExtraColourInter = 0.0f;
}

void CTimeCycle::BlendExtraColour(float *values) {
    const float step = CTimer::ms_fTimeStep / EXTRA_COLOUR_FADE;
    if(m_bExtraColourOn)
        m_ExtraColourInter = std::min(m_ExtraColourInter + step, 1.0f);
    else
        m_ExtraColourInter = m_ExtraColourInter < step ? 0.0f : m_ExtraColourInter - step;
    const bool isKnown = m_ExtraColour >= 0 && m_ExtraColour < NUM_HOURS; // a saved game may say anything
    if(m_ExtraColourInter <= 0.0f || !isKnown)
        return;
    const bool hasSky = m_nSkyTopRed[m_ExtraColour][EXTRA_COLOURS] || m_nSkyTopGreen[m_ExtraColour][EXTRA_COLOURS] ||
                        m_nSkyTopBlue[m_ExtraColour][EXTRA_COLOURS];
    for(const Field &field : ms_fields) {
        float &value = *values++;
        if(field.extraColour == ALWAYS || hasSky)
            value += m_ExtraColourInter * (field.Get(m_ExtraColour, EXTRA_COLOURS) - value);
    }
}

// Where it cannot rain, and straight down, fog would only hide the ground.
void CTimeCycle::UpdateFogReduction() {
    const bool isDry = ((CCullZones::CurrentFlags_Camera | CCullZones::CurrentFlags_Player) & CULLZONE_ROOFED) ||
                       CCutsceneMgr::ms_running;
    const bool seesClear = TheCamera.GetForward().z < -0.9f || (!CWeather::bScriptsForceRain && isDry);
    m_FogReduction = std::clamp(m_FogReduction + (seesClear ? 1 : -1), 0, MAX_FOG_REDUCTION);
}

void CTimeCycle::Update() {
    const int hour = CClock::ms_nGameClockHours, nextHour = (hour + 1) % NUM_HOURS;
    const float minutes = CClock::ms_nGameClockSeconds / 60.0f + CClock::ms_nGameClockMinutes;
    const float t = minutes / 60.0f, h = CWeather::InterpolationValue;
    weights = { CWeather::OldWeatherType, CWeather::NewWeatherType, (1.0f - h) * (1.0f - t),
                (1.0f - h) * t,           h * (1.0f - t),           h * t };
    const int oldWeather = weights.oldWeather, newWeather = weights.newWeather;
    float values[std::size(ms_fields)];
    for(size_t i = 0; i < std::size(ms_fields); i++) {
        const Field &field = ms_fields[i];
        values[i] =
            field.Get(hour, oldWeather) * weights.oldThisHour + field.Get(nextHour, oldWeather) * weights.oldNextHour +
            field.Get(hour, newWeather) * weights.newThisHour + field.Get(nextHour, newWeather) * weights.newNextHour;
        if(field.current == &m_fCurrentFarClip && m_FogReduction != 0)
            values[i] = std::max(values[i], m_FogReduction * REDUCED_FOG_FAR_CLIP / MAX_FOG_REDUCTION);
    }
    BlendExtraColour(values);
    for(size_t i = 0; i < std::size(ms_fields); i++)
        ms_fields[i].SetCurrent(values[i]);

    m_CurrentStoredValue = (m_CurrentStoredValue + 1) & (NUM_STORED_VALUES - 1);
    const int now = m_CurrentStoredValue;
    const float angle = (minutes + 60.0f * hour) * 6.2831855f / 1440.0f;
    m_VectorToSun[now] = CVector(std::sin(angle), 1.0f, 0.2f - std::cos(angle));
    m_VectorToSun[now].Normalise();

    if(TheCamera.m_nMotionBlurType == 0 || TheCamera.m_nMotionBlurType == 2)
        TheCamera.SetMotionBlur(static_cast<int>(m_fCurrentBlurRed), static_cast<int>(m_fCurrentBlurGreen),
                                static_cast<int>(m_fCurrentBlurBlue), BLUR_AMOUNT, 2);
    m_nCurrentFogColourRed = (m_nCurrentSkyTopRed + 2 * m_nCurrentSkyBottomRed) / 3;
    m_nCurrentFogColourGreen = (m_nCurrentSkyTopGreen + 2 * m_nCurrentSkyBottomGreen) / 3;
    m_nCurrentFogColourBlue = (m_nCurrentSkyTopBlue + 2 * m_nCurrentSkyBottomBlue) / 3;

    CShadows::CalcPedShadowValues(m_VectorToSun[now], &m_fShadowFrontX[now], &m_fShadowFrontY[now],
                                  &m_fShadowSideX[now], &m_fShadowSideY[now], &m_fShadowDisplacementX[now],
                                  &m_fShadowDisplacementY[now]);
    UpdateFogReduction();
}
