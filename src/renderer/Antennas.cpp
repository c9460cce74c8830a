#include "renderer/Antennas.h"

#include "core/CallRecord.h"

void CAntennas::Update() {}

void CAntennas::RegisterOne(uint64_t, CVector, CVector base, float length) {
    EffectCalls.Add("CAntennas::RegisterOne", 0, length, base);
}
