#include "renderer/water/WaterCannons.h"

#include "core/debug/CallRecord.h"
#include "core/events/Fire.h"
#include "renderer/effects/Particle.h"

void CWaterCannons::Update() {}

// Water puts out the first fire that it falls on. The jet falls as its drops do.
static void DouseFires(const CVector &nozzle, const CVector &speed) {
    static const float GRAVITY = 0.003f, REACH = 2.5f; // m a time step, in each; m
    static const int NUM_PLACES = 8, STEPS_BETWEEN = 6;
    for(int i = 1; i <= NUM_PLACES; i++) {
        const float steps = static_cast<float>(i * STEPS_BETWEEN);
        const CVector drop = nozzle + speed * steps - CVector(0.0f, 0.0f, 0.5f * GRAVITY * steps * steps);
        if(gFireManager.ExtinguishPointWithWater(drop, REACH))
            return;
    }
}

// A jet of drops that fly out and fall, each a little further along than the one before, so that it has no gaps.
void CWaterCannons::UpdateOne(uint64_t, const CVector *nozzle, const CVector *direction) {
    static const float SPEED = 0.55f; // m a time step
    static const int NUM_DROPS = 4, LIFE = 900;
    EffectCalls.Add("CWaterCannons::UpdateOne", 0, 0.0f, *nozzle);
    DouseFires(*nozzle, *direction * SPEED);
    for(int i = 0; i < NUM_DROPS; i++)
        CParticle::AddParticle(PARTICLE_WATER_JET, *nozzle + *direction * (SPEED * static_cast<float>(i) / NUM_DROPS),
                               *direction * SPEED, nullptr, 0.12f, 0, 0, 0, LIFE);
}
