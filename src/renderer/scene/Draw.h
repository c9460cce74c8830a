#pragma once

#include <cstdint>

// The shape of the picture and the colour that covers it. Angles are in degrees.
class CDraw {
public:
    static float ms_fAspectRatio;
    static float ms_fFOV;       // asked for, as on a 4:3 screen
    static float ms_fScaledFOV; // used: the same height of view at this aspect ratio
    static float ms_fNearClipZ;
    static float ms_fFarClipZ;

    static bool ms_bProperScaling;
    static bool ms_bFixRadar;
    static bool ms_bFixSprites;

    static uint8_t FadeValue; // 0 clear to 255 covered
    static uint8_t FadeRed;
    static uint8_t FadeGreen;
    static uint8_t FadeBlue;

    static float CalculateAspectRatio(); // for this frame; also stored
    static float ConvertFOV(float fov);
    static void SetFOV(float fov);
    static float ScaleY(float y) { return ms_bProperScaling ? y : y * 1.0714285f; }
};

// What the player chose in the settings, or the shape of the screen.
float FindAspectRatio();
