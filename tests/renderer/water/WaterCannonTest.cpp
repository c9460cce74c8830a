#include "renderer/water/WaterCannons.h"

#include "peds/fight/FightingRing.h"

class WaterCannon : public Fights {};

TEST_F(WaterCannon, QuenchesFireAndKnocksPeopleOver) {
    const CVector hearth(START + 12.0f, 0.0f, HEIGHT + 0.5f);
    gFireManager.StartFire(hearth, 0.8f, false);
    CPed *inTheWay = AddPed(6.0f, 0.0f), *aside = AddPed(6.0f, 5.0f);
    Run(0.2f);
    ASSERT_EQ(gFireManager.m_nTotalFires, 1);

    const CVector nozzle(START + 1.5f, 0.0f, HEIGHT + 1.2f), ahead(1.0f, 0.0f, 0.05f);
    RunUntil(
        [&] {
            CWaterCannons::UpdateOne(1, &nozzle, &ahead);
            return inTheWay->m_nPedState == PED_FALL;
        },
        2.0f);
    EXPECT_EQ(inTheWay->m_nPedState, PED_FALL);
    EXPECT_NE(aside->m_nPedState, PED_FALL);
    RunUntil(
        [&] {
            CWaterCannons::UpdateOne(1, &nozzle, &ahead);
            return gFireManager.m_nTotalFires == 0;
        },
        10.0f);
    EXPECT_EQ(gFireManager.m_nTotalFires, 0);
}
