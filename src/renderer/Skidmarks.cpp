#include "renderer/Skidmarks.h"

#include "core/CallRecord.h"

void CSkidmarks::Clear() { EffectCalls.Add("CSkidmarks::Clear"); }
void CSkidmarks::Update() {}

void CSkidmarks::RegisterOne(uint64_t, const CVector &pos, float, float, eSkidmarkType type, bool *) {
    EffectCalls.Add("CSkidmarks::RegisterOne", type, 0.0f, pos);
}
