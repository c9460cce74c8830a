#include "core/debug/CallRecord.h"
#include "renderer/effects/Particle.h"
#include "renderer/light/Shadows.h"

#include "Reports.h"

#include <gtest/gtest.h>

TEST(Effects, RecordKeepsTheNewestCalls) {
    EffectCalls.Clear();
    for(int i = 0; i < CCallRecord::CAPACITY; i++)
        EffectCalls.Add("old");
    CParticle::AddParticle(PARTICLE_FLAME, CVector(1, 2, 3), CVector(0, 0, 1), { .size = 0.5f });
    CParticle::AddParticle(PARTICLE_FLAME, CVector(4, 5, 6), CVector(0, 0, 1),
                           { .size = 0.5f, .colour = CRGBA(1, 2, 3) });
    EXPECT_EQ(EffectCalls.Count("old"), CCallRecord::CAPACITY - 2);
    EXPECT_EQ(EffectCalls.Count("CParticle::AddParticle", PARTICLE_FLAME), 2);
    EXPECT_EQ(EffectCalls.Get(0).position.x, 4.0f);
}

TEST(Effects, ParticleTypeFromAFileIsChecked) {
    EffectCalls.Clear();
    EXPECT_FALSE(CParticle::AddParticle(static_cast<tParticleType>(200), ZERO_VECTOR, ZERO_VECTOR));
    EXPECT_EQ(TakeReports(), 1);
    EXPECT_EQ(EffectCalls.Count("CParticle::AddParticle"), 0);
}

TEST(Effects, TablesHoldOneTurn) {
    EXPECT_NEAR(CParticle::m_SinTable[256], 1.0f, 1e-6f);
    EXPECT_NEAR(CParticle::m_CosTable[512], -1.0f, 1e-6f);
}

// A quad of a body's width that begins under the feet and points away from the sun.
TEST(Effects, PedShadowFollowsTheSun) {
    float front[2], side[2], shift[2];
    CShadows::CalcPedShadowValues(CVector(0.6f, 0.0f, 0.8f), &front[0], &front[1], &side[0], &side[1], &shift[0],
                                  &shift[1]);
    EXPECT_NEAR(front[0], -0.675f, 1e-4f); // half of 1.8 x 0.6 / 0.8
    EXPECT_NEAR(shift[0], -0.325f, 1e-4f);
    EXPECT_NEAR(front[0] * side[0] + front[1] * side[1], 0.0f, 1e-6f);

    for(const CVector &sun : { CVector(0, 0, 1), CVector(1, 0, 0), CVector(0.6f, 0, -0.8f), ZERO_VECTOR }) {
        CShadows::CalcPedShadowValues(sun, &front[0], &front[1], &side[0], &side[1], &shift[0], &shift[1]);
        for(float value : { front[0], front[1], side[0], side[1], shift[0], shift[1] })
            EXPECT_LE(std::abs(value), 2.5f);
    }
}
