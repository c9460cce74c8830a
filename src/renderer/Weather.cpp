#include "renderer/Weather.h"

float CWeather::Rain;
float CWeather::WetRoads;
float CWeather::Foggyness;
float CWeather::CloudCoverage;
float CWeather::ExtraSunnyness;
float CWeather::Wind;
