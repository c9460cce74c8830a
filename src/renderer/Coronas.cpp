#include "renderer/Coronas.h"

#include "core/CallRecord.h"
#include "core/Debug.h"

rw::Texture *gpCoronaTexture[NUM_CORONA_TEXTURES];
float CCoronas::LightsMult = 1.0f;

void CCoronas::Update() {}
void CCoronas::DoSunAndMoon() {}

void CCoronas::RegisterCorona(uint64_t, uint8_t, uint8_t, uint8_t, uint8_t, const CVector &position, float size, float,
                              uint8_t coronaType, int8_t, uint8_t, uint8_t, uint8_t, float, bool, float) {
    if(KX7_CHECK(coronaType < NUM_CORONA_TEXTURES)) // scripts choose it
        EffectCalls.Add("CCoronas::RegisterCorona", coronaType, size, position);
}

void CCoronas::UpdateCoronaCoors(uint64_t, const CVector &position, float, float) {
    EffectCalls.Add("CCoronas::UpdateCoronaCoors", 0, 0.0f, position);
}
