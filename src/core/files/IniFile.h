#pragma once

// How full the streets are: what the game's folder says in qor3.ini, until the player chooses for himself.
//     [Density]
//     PedNumberMultiplier=1.0
//     CarNumberMultiplier=1.0
// and whether one needs subtitles to understand its films:
//     [Display]
//     Subtitles=0
class CIniFile {
public:
    static void LoadIniFile();    // 1.0 for what the file does not say
    static void ApplyToStreets(); // the most people and cars at a time

    static float PedNumberMultiplier;
    static float CarNumberMultiplier;
    static bool NeedsSubtitles;

    static constexpr float LOWEST = 0.2f, HIGHEST = 3.4f; // that the menus offer
};

// What the multipliers do: the menus tell the one before and the new one.
void PedDensityChange(float before, float multiplier);
void CarDensityChange(float before, float multiplier);
