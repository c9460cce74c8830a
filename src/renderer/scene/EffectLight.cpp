#include "renderer/scene/EffectLight.h"

#include "renderer/sky/TimeCycle.h"

#include <algorithm>

float FindAirBrightness() {
    const float sky = CTimeCycle::m_fCurrentAmbientRed_Obj_Bl + CTimeCycle::m_fCurrentAmbientGreen_Obj_Bl +
                      CTimeCycle::m_fCurrentAmbientBlue_Obj_Bl;
    const float sun = CTimeCycle::m_fCurrentDirectionalRed + CTimeCycle::m_fCurrentDirectionalGreen +
                      CTimeCycle::m_fCurrentDirectionalBlue;
    return std::clamp(0.3f + 0.45f * sky + 0.15f * sun, 0.0f, 1.0f);
}

CRGBA LitByAir(const CRGBA &colour) {
    const auto lit = [](uint8_t part, float sky, float sun) {
        return static_cast<uint8_t>(static_cast<float>(part) * std::min(sky + 0.5f * sun, 1.0f));
    };
    return { lit(colour.r, CTimeCycle::m_fCurrentAmbientRed_Obj_Bl, CTimeCycle::m_fCurrentDirectionalRed),
             lit(colour.g, CTimeCycle::m_fCurrentAmbientGreen_Obj_Bl, CTimeCycle::m_fCurrentDirectionalGreen),
             lit(colour.b, CTimeCycle::m_fCurrentAmbientBlue_Obj_Bl, CTimeCycle::m_fCurrentDirectionalBlue), colour.a };
}
