#include "renderer/moving/Ropes.h"

#include "peds/fight/FightingRing.h"

class Ropes : public Fights {
protected:
    Ropes() { CRopes::Init(); }
    static void RunWithRopes(float seconds) {
        RunUntil(
            [] {
                CRopes::Update();
                return false;
            },
            seconds);
    }
    static CCopPed *FindOfficer() {
        for(CPed *ped : *CPools::ms_pPedPool)
            if(ped->m_nPedType == PEDTYPE_COP)
                return static_cast<CCopPed *>(ped);
        return nullptr;
    }
};

TEST_F(Ropes, AnOfficerComesDown) {
    const CVector top(START + 20.0f, 5.0f, HEIGHT + 25.0f);
    CRopes::CreateRopeWithSwatComingDown(top);
    CCopPed *officer = FindOfficer();
    ASSERT_TRUE(officer);
    RunWithRopes(3.0f);
    EXPECT_EQ(officer->m_nPedState, PED_ABSEIL);
    EXPECT_LT(officer->GetPosition().z, top.z - 5.0f);
    EXPECT_GT(officer->GetPosition().z, HEIGHT + 5.0f);
    RunWithRopes(6.0f);
    EXPECT_EQ(officer->m_nCopType, COPTYPE_SWAT);
    EXPECT_TRUE(officer->bRespondsToCollision);
    EXPECT_NEAR(officer->GetPosition().z, HEIGHT + SOLES, 0.2f);
    RunWithRopes(12.0f);
    EXPECT_EQ(CRopes::GetNumRopes(), 0);
}

TEST_F(Ropes, WhoIsShotThereFallsAndStaysDead) {
    CRopes::CreateRopeWithSwatComingDown({ START + 20.0f, 5.0f, HEIGHT + 25.0f });
    CCopPed *officer = FindOfficer();
    ASSERT_TRUE(officer);
    RunWithRopes(3.0f);
    officer->SetDie(ANIM_KO_SHOT_FRONT, 4.0f, 0.0f);
    RunUntil(
        [&] {
            CRopes::Update();
            EXPECT_TRUE(officer->IsDyingOrDead()) << officer->m_nPedState;
            return false;
        },
        6.0f);
    EXPECT_EQ(officer->m_nPedState, PED_DEAD);
    EXPECT_LT(officer->GetPosition().z, HEIGHT + SOLES + 0.2f);
}

TEST_F(Ropes, FollowWhoHoldsThemAndFallWhenNobodyDoes) {
    CVector top(START, 5.0f, HEIGHT + 20.0f), point;
    const auto hold = [&](float seconds) {
        RunUntil(
            [&] {
                top.x += 0.02f; // 1 m a second
                EXPECT_TRUE(CRopes::RegisterRope(7, top));
                CRopes::Update();
                return false;
            },
            seconds);
    };
    hold(5.0f);
    for(const float part : { 0.0f, 0.3f, 0.6f, 0.9f }) { // it hangs, and trails a little
        ASSERT_TRUE(CRopes::FindCoorsAlongRope(7, part, &point));
        EXPECT_NEAR(point.z, top.z - part * 21.5f, 0.5f);
        EXPECT_NEAR(point.x, top.x, 3.0f);
    }
    EXPECT_FALSE(CRopes::FindCoorsAlongRope(7, 1.01f, &point));
    EXPECT_FALSE(CRopes::FindCoorsAlongRope(8, 0.5f, &point));

    for(uintptr_t id = 100; id < 100 + CRopes::MAX_ROPES - 1; id++)
        EXPECT_TRUE(CRopes::RegisterRope(id, top));
    EXPECT_FALSE(CRopes::RegisterRope(200, top));

    CRopes::SetSpeedOfTopNode(7, CVector(0.06f, 0.05f, -0.025f));
    RunWithRopes(3.0f);
    ASSERT_TRUE(CRopes::FindCoorsAlongRope(7, 0.0f, &point));
    EXPECT_NEAR(point.z, HEIGHT, 0.1f);
    RunWithRopes(2.0f);
    EXPECT_EQ(CRopes::GetNumRopes(), 0);
}
