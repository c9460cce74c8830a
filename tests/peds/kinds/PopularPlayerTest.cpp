#include "peds/player/PlayerOnFlatGround.h"

// The cheat: a woman who comes by goes along with him, and on her own way again when it is over.
TEST_F(PlayerOnFlatGround, IsFollowedWhenHeIsPopular) {
    CPed *woman = CPopulation::AddPed(PEDTYPE_CIVFEMALE, PERSON, { 5.0f, 0.0f, SOLES });
    CPed *man = CPopulation::AddPed(PEDTYPE_CIVMALE, PERSON, { -5.0f, 0.0f, SOLES });
    Run(0.2f);
    EXPECT_EQ(woman->m_leader, nullptr);
    CPed::bFannyMagnetCheat = true;
    Run(0.2f);
    EXPECT_EQ(woman->m_leader, player);
    EXPECT_EQ(man->m_leader, nullptr);
    player->SetPosition({ 0.0f, 20.0f, SOLES });
    EXPECT_LT(RunUntil([&] { return (woman->GetPosition() - player->GetPosition()).Magnitude() < 3.0f; }), 8.0f);
    CPed::bFannyMagnetCheat = false;
    Run(0.1f);
    EXPECT_EQ(woman->m_leader, nullptr);
}
