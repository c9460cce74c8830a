#include "renderer/sky/TimeCycle.h"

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
