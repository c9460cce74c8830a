#include "renderer/scene/Draw.h"

#include "core/math/General.h"
#include "core/menu/MenuState.h"
#include "skel/RsGlobal.h"

#include <cmath>

float CDraw::ms_fAspectRatio = 1.3333334f;
float CDraw::ms_fFOV = 70.0f;
float CDraw::ms_fScaledFOV = 70.0f;
float CDraw::ms_fNearClipZ = 0.9f;
float CDraw::ms_fFarClipZ = 1000.0f;
bool CDraw::ms_bProperScaling = true;
bool CDraw::ms_bFixRadar = true;
bool CDraw::ms_bFixSprites = true;
uint8_t CDraw::FadeValue;
uint8_t CDraw::FadeRed;
uint8_t CDraw::FadeGreen;
uint8_t CDraw::FadeBlue;

float FindAspectRatio() {
    switch(MenuState.m_PrefsAspectRatio) {
    case ASPECT_RATIO_AUTO:
        if(RsGlobal.height > 0)
            return static_cast<float>(RsGlobal.width) / static_cast<float>(RsGlobal.height);
        return 1.3333334f;
    case ASPECT_RATIO_5_4: return 1.25f;
    case ASPECT_RATIO_16_10: return 1.6f;
    case ASPECT_RATIO_16_9: return 1.7777778f;
    case ASPECT_RATIO_21_9: return 2.3333333f;
    default: return 1.3333334f;
    }
}

float CDraw::ConvertFOV(float fov) {
    const float half = std::atan(std::tan(DegToRad(fov) * 0.5f) / 1.3333334f);
    return RadToDeg(2.0f * std::atan(std::tan(half) * ms_fAspectRatio));
}
