#include "renderer/water/WaterCannons.h"

#include "core/debug/CallRecord.h"
#include "renderer/effects/Particle.h"

void CWaterCannons::Update() {}

// A jet of drops that fly out and fall, each a little further along than the one before, so that it has no gaps.
void CWaterCannons::UpdateOne(uint64_t, const CVector *nozzle, const CVector *direction) {
    static const float SPEED = 0.55f; // m a time step
    static const int NUM_DROPS = 4, LIFE = 900;
    EffectCalls.Add("CWaterCannons::UpdateOne", 0, 0.0f, *nozzle);
    for(int i = 0; i < NUM_DROPS; i++)
        CParticle::AddParticle(PARTICLE_WATER_JET, *nozzle + *direction * (SPEED * static_cast<float>(i) / NUM_DROPS),
                               *direction * SPEED, nullptr, 0.12f, 0, 0, 0, LIFE);
}
