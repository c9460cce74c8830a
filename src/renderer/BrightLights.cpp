#include "renderer/BrightLights.h"

#include "core/CallRecord.h"

void CBrightLights::RegisterOne(CVector position, CVector, CVector, CVector, uint8_t type, uint8_t, uint8_t, uint8_t) {
    EffectCalls.Add("CBrightLights::RegisterOne", type, 0.0f, position);
}
