#include "extras/looks/TweakTables.h"

#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"
#include "core/game/Clock.h"
#include "renderer/sky/Weather.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <initializer_list>

namespace CustomPipes {

InterpolatedFloat Fresnel(0.4f);
InterpolatedFloat Power(18.0f);
InterpolatedLight DiffColor({ 0.0f, 0.0f, 0.0f, 0.0f });
InterpolatedLight SpecColor({ 0.7f, 0.7f, 0.7f, 1.0f });
InterpolatedFloat WorldLightmapBlend(1.0f);
InterpolatedColor RampStart({ 0.0f, 0.0f, 0.0f, 1.0f });
InterpolatedColor RampEnd({ 1.0f, 1.0f, 1.0f, 1.0f });
InterpolatedFloat Offset(0.5f);
InterpolatedFloat Scale(1.5f);
InterpolatedFloat Scaling(2.0f);

// ---------------------------------------------------------------- between hours and weathers

static float Mix(const float (&corners)[4], const float (&shares)[4]) {
    return corners[0] * shares[0] + corners[1] * shares[1] + corners[2] * shares[2] + corners[3] * shares[3];
}

// Calls mix(corners, shares) with the four entries round this moment.
template <class Entry, class MixEntries>
static auto Interpolate(const Entry (&table)[TWEAK_HOURS][TWEAK_WEATHERS], MixEntries mix) {
    const int hour = CClock::ms_nGameClockHours % TWEAK_HOURS, next = (hour + 1) % TWEAK_HOURS;
    const float t = (CClock::ms_nGameClockSeconds / 60.0f + CClock::ms_nGameClockMinutes) / 60.0f;
    const int before = std::clamp<int>(CWeather::OldWeatherType, 0, TWEAK_WEATHERS - 1);
    const int after = std::clamp<int>(CWeather::NewWeatherType, 0, TWEAK_WEATHERS - 1);
    const float w = CWeather::InterpolationValue;
    const float shares[4] = { (1.0f - w) * (1.0f - t), (1.0f - w) * t, w * (1.0f - t), w * t };
    const Entry *corners[4] = { &table[hour][before], &table[next][before], &table[hour][after], &table[next][after] };
    return mix(corners, shares);
}

InterpolatedFloat::InterpolatedFloat(float value) {
    for(auto &hour : table)
        std::fill(std::begin(hour), std::end(hour), value);
}

void InterpolatedFloat::Read(const char *cell, int hour, int weather) { sscanf(cell, "%f", &table[hour][weather]); }

float InterpolatedFloat::Get() {
    const float second = CClock::ms_nGameClockSeconds;
    if(curTime != second) {
        curVal = Interpolate(table, [](const float *(&corners)[4], const float(&shares)[4]) {
            return Mix({ *corners[0], *corners[1], *corners[2], *corners[3] }, shares);
        });
        curTime = second;
    }
    return curVal;
}

InterpolatedColor::InterpolatedColor(const Color &value) {
    for(auto &hour : table)
        std::fill(std::begin(hour), std::end(hour), value);
}

static void ReadColor(const char *cell, float alphaRange, Color &color) {
    int r, g, b, a;
    if(sscanf(cell, "%i, %i, %i, %i", &r, &g, &b, &a) == 4)
        color = { r / 255.0f, g / 255.0f, b / 255.0f, a / alphaRange };
}

void InterpolatedColor::Read(const char *cell, int hour, int weather) { ReadColor(cell, 255.0f, table[hour][weather]); }
void InterpolatedLight::Read(const char *cell, int hour, int weather) { ReadColor(cell, 100.0f, table[hour][weather]); }

Color InterpolatedColor::Get() {
    const float second = CClock::ms_nGameClockSeconds;
    if(curTime != second) {
        curVal = Interpolate(table, [](const Color *(&c)[4], const float(&shares)[4]) {
            return Color{ Mix({ c[0]->r, c[1]->r, c[2]->r, c[3]->r }, shares),
                          Mix({ c[0]->g, c[1]->g, c[2]->g, c[3]->g }, shares),
                          Mix({ c[0]->b, c[1]->b, c[2]->b, c[3]->b }, shares),
                          Mix({ c[0]->a, c[1]->a, c[2]->a, c[3]->a }, shares) };
        });
        curTime = second;
    }
    return curVal;
}

// ---------------------------------------------------------------- files

static const char *SkipLine(const char *text) {
    while(*text && *text != '\n')
        text++;
    return *text ? text + 1 : text;
}

const char *ReadTweakValueTable(const char *text, InterpolatedValue &value) {
    const int MAX_CELL = 23;
    for(int hour = 0; hour < TWEAK_HOURS && *text;) {
        if(*text == '#') {
            text = SkipLine(text);
            continue;
        }
        for(int weather = 0; weather < TWEAK_WEATHERS; weather++) {
            while(*text == '\t')
                text++;
            if(!*text || *text == '\n')
                break;
            char cell[MAX_CELL + 1];
            int length = 0;
            for(; *text && *text != '\t' && *text != '\n'; text++)
                if(length < MAX_CELL)
                    cell[length++] = *text;
            cell[length] = '\0';
            value.Read(cell, hour, weather);
        }
        text = SkipLine(text);
        hour++;
    }
    return text;
}

static void ReadFile(const char *path, std::initializer_list<InterpolatedValue *> values) {
    if(CFileMgr::LoadFile(path, work_buff, sizeof(work_buff), "r") < 1) {
        printf("Error: couldn't open '%s'\n", path);
        return;
    }
    const char *text = reinterpret_cast<const char *>(work_buff);
    for(InterpolatedValue *value : values)
        text = ReadTweakValueTable(text, *value);
}

void ReadVehicleTweakTable() { ReadFile("neo/carTweakingTable.dat", { &Fresnel, &Power, &DiffColor, &SpecColor }); }
void ReadWorldTweakTable() { ReadFile("neo/worldTweakingTable.dat", { &WorldLightmapBlend }); }
void ReadRimTweakTable() { ReadFile("neo/rimTweakingTable.dat", { &RampStart, &RampEnd, &Offset, &Scale, &Scaling }); }

} // namespace CustomPipes
