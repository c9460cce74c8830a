#include "renderer/MotionBlurStreaks.h"

#include "core/CallRecord.h"

void CMotionBlurStreaks::RegisterStreak(uint64_t, uint8_t, uint8_t, uint8_t, CVector start, CVector) {
    EffectCalls.Add("CMotionBlurStreaks::RegisterStreak", 0, 0.0f, start);
}
