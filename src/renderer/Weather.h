#pragma once

// What the weather is like at the moment, for everything that slips, sways or gets wet. All from 0 to 1 but the wind,
// which a storm takes to 2.
class CWeather {
public:
    static float Rain;
    static float WetRoads;
    static float Foggyness;
    static float CloudCoverage;
    static float ExtraSunnyness;
    static float Wind;
};
