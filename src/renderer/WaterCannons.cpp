#include "renderer/WaterCannons.h"

#include "core/CallRecord.h"

void CWaterCannons::Update() {}

void CWaterCannons::UpdateOne(uint64_t, const CVector *nozzle, const CVector *) {
    EffectCalls.Add("CWaterCannons::UpdateOne", 0, 0.0f, *nozzle);
}
