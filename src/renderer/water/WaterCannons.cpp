#include "renderer/water/WaterCannons.h"

#include "core/debug/CallRecord.h"
#include "core/events/Fire.h"
#include "core/game/Timer.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "renderer/effects/Particle.h"

void CWaterCannons::Update() {}

// Whoever stands on his feet is washed off them.
static void KnockPeopleOver(const CVector &drop, const CVector &speed) {
    static const float REACH = 1.0f, PUSH = 0.25f; // m; part of the water's speed
    static const int MOST = 4, LIES = 1000;        // ms
    CEntity *near[MOST];
    int16_t count = 0;
    CWorld::FindObjectsInRange(drop, REACH, false, &count, MOST, near, PEDS);
    for(int i = 0; i < count; i++) {
        CPed &ped = *static_cast<CPed *>(near[i]);
        if(ped.m_bInVehicle || ped.m_nPedState == PED_FALL || !ped.IsPedInControl())
            continue;
        const bool isFromBehind = DotProduct(ped.GetForward(), speed) > 0.0f;
        ped.SetFall(LIES, isFromBehind ? ANIM_KO_SKID_BACK : ANIM_KO_SKID_FRONT, false);
        ped.m_vecMoveSpeed += speed * PUSH;
    }
}

// The jet falls as its drops do. Water puts out the first fire that it reaches.
static void WetWhatIsThere(const CVector &nozzle, const CVector &speed) {
    static const float GRAVITY = 0.0075f, REACH = 2.5f; // m a time step, in each; m
    static const int NUM_PLACES = 20, STEPS_BETWEEN = 3;
    bool hasMetFire = false;
    for(int i = 1; i <= NUM_PLACES; i++) {
        const float steps = static_cast<float>(i * STEPS_BETWEEN);
        const CVector drop = nozzle + speed * steps - CVector(0.0f, 0.0f, 0.5f * GRAVITY * steps * steps);
        hasMetFire = hasMetFire || gFireManager.ExtinguishPointWithWater(drop, REACH);
        KnockPeopleOver(drop, speed);
    }
}

// A jet of drops that fly out and fall, each a little further along than the one before, so that it has no gaps.
void CWaterCannons::UpdateOne(uint64_t, const CVector *nozzle, const CVector *direction) {
    static const float SPEED = 0.55f; // m a time step
    static const int LIFE = 1400;     // ms
    const int numDrops = CTimer::GetTunedAmount(6);
    const float way = SPEED * CTimer::ms_fTimeStep; // of a drop, until the next ones come
    EffectCalls.Add("CWaterCannons::UpdateOne", 0, 0.0f, *nozzle);
    WetWhatIsThere(*nozzle, *direction * SPEED);
    for(int i = 0; i < numDrops; i++)
        CParticle::AddParticle(PARTICLE_WATER_JET,
                               *nozzle + *direction * (way * static_cast<float>(i) / static_cast<float>(numDrops)),
                               *direction * SPEED, { .size = 0.17f, .lifeSpan = LIFE });
}
