#include "renderer/sky/Weather.h"

int16_t CWeather::OldWeatherType = WEATHER_EXTRA_SUNNY;
int16_t CWeather::NewWeatherType = WEATHER_EXTRA_SUNNY;
int16_t CWeather::ForcedWeatherType = WEATHER_NOT_FORCED;
int32_t CWeather::WeatherTypeInList;
float CWeather::InterpolationValue;
float CWeather::Rain;
float CWeather::WetRoads;
float CWeather::Foggyness;
float CWeather::CloudCoverage;
float CWeather::ExtraSunnyness;
float CWeather::SunGlare;
float CWeather::Rainbow;
float CWeather::Wind;
float CWeather::WindClipped;
float CWeather::TrafficLightBrightness;
uint8_t CWeather::LightningFlash;
uint8_t CWeather::LightningBurst;
uint32_t CWeather::LightningStart;
uint32_t CWeather::LightningFlashLastChange;
uint32_t CWeather::LightningDuration;
uint32_t CWeather::WhenToPlayLightningSound;
uint8_t CWeather::bScriptsForceRain;

static bool isWeather(int type) { return type >= 0 && type < NUM_WEATHERS; }

void CWeather::ForceWeather(int16_t type) {
    if(isWeather(type))
        ForcedWeatherType = type;
}

void CWeather::ForceWeatherNow(int16_t type) {
    if(isWeather(type))
        OldWeatherType = NewWeatherType = ForcedWeatherType = type;
}

void CWeather::ReleaseWeather() { ForcedWeatherType = WEATHER_NOT_FORCED; }
