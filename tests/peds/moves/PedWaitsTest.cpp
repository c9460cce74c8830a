#include "fakerw/Rp.h"
#include "peds/body/PeopleOnFlatGround.h"
#include "peds/kinds/PedStats.h"

#include <cmath>

class PedWaits : public PeopleOnFlatGround {
protected:
    // s until he waits no more.
    float TimeWait(CPed &ped, eWaitState state) {
        ped.SetWaitState(state);
        float seconds = 0.0f;
        for(; ped.m_nWaitState == state && seconds < 20.0f; seconds += 0.02f)
            Run(0.02f);
        return seconds;
    }
    static const RwMatrix &GetBone(CPed &ped, int node) {
        ped.UpdateRpHAnim();
        RpHAnimHierarchy *bones = GetAnimHierarchyFromSkinClump(ped.GetClump());
        return bones->matrices[RpHAnimIDGetIndex(bones, ped.m_pFrames[node]->nodeID)];
    }
    static float GetHeadHeading(CPed &ped) {
        const RwMatrix &head = GetBone(ped, PED_NODE_HEAD);
        return std::atan2(head.up.x, -head.up.y);
    }
};

TEST_F(PedWaits, LastAsLongAsTheyShould) {
    const struct {
        eWaitState state;
        float seconds;
    } waits[] = { { WAITSTATE_DOUBLE_BACK, 3.0f },
                  { WAITSTATE_PAUSE_CROSSROAD, 1.0f },
                  { WAITSTATE_LOOK_ABOUT, 5.0f },
                  { WAITSTATE_HANDSUP_SIMPLE, 3.0f },
                  { WAITSTATE_PLAY_DUCK, 3.0f } };
    for(const auto &wait : waits) {
        CPed *ped = AddPed();
        EXPECT_NEAR(TimeWait(*ped, wait.state), wait.seconds, 0.1f) << wait.state;
        Run(6.0f);
        EXPECT_EQ(ped->m_nWaitState, WAITSTATE_NONE) << wait.state;
        EXPECT_EQ(ped->m_fHeadingRate, ped->m_pedStats->headingChangeRate) << wait.state;
        CPopulation::RemovePed(ped);
    }
}

TEST_F(PedWaits, TurnsAboutOnceAndSmoothly) {
    CPed *ped = AddPed();
    Run(0.1f);
    ped->SetWaitState(WAITSTATE_TURN_180);
    float last = GetHeadHeading(*ped), turned = 0.0f, worst = 0.0f;
    for(int i = 0; i < 200; i++) {
        Run(0.02f);
        const float now = GetHeadHeading(*ped), step = CGeneral::LimitRadianAngle(now - last);
        turned += step;
        worst = std::max(worst, std::abs(step));
        last = now;
    }
    EXPECT_NEAR(std::abs(turned), PI, 0.3f);
    EXPECT_LT(worst, 0.4f);
    EXPECT_EQ(ped->m_nWaitState, WAITSTATE_NONE);
}

TEST_F(PedWaits, EndWithHisLife) {
    CPed *ped = AddPed();
    ped->SetWaitState(WAITSTATE_PLAY_COWER);
    ped->SetDie();
    Run(0.1f);
    EXPECT_EQ(ped->m_nWaitState, WAITSTATE_NONE);
    ped->SetWaitState(WAITSTATE_PLAY_CHAT);
    EXPECT_EQ(ped->m_nWaitState, WAITSTATE_NONE);
}

TEST_F(PedWaits, HeadsFollowWhoPassesBy) {
    CPed *ped = AddPed(), *passer = AddPed(-4.0f, 5.0f);
    passer->m_fRotationCur = passer->m_fRotationDest = -HALFPI;
    passer->m_nMoveState = PEDMOVE_WALK;
    Run(0.1f);
    ped->SetLookFlag(passer, true);
    Run(0.5f);
    float worst = 0.0f;
    for(int i = 0; i < 150; i++) {
        Run(0.02f);
        const CVector way = passer->GetPosition() - ped->GetPosition();
        worst = std::max(worst, std::abs(CGeneral::LimitRadianAngle(way.Heading() - GetHeadHeading(*ped))));
    }
    EXPECT_LT(worst, 0.1f);
    ped->ClearLookFlag();
    Run(1.0f);
    EXPECT_NEAR(GetHeadHeading(*ped), 0.0f, 0.1f);
    EXPECT_FALSE(ped->bIsRestoringLook);

    CPopulation::RemovePed(passer);
    ped->SetLookFlag(-0.5f, false);
    EXPECT_FALSE(ped->bIsLooking) << "he has just looked round";
    ped->SetLookFlag(PI, false, true);
    Run(1.0f);
    EXPECT_FALSE(ped->bIsLooking) << "nobody looks behind himself";
}

TEST_F(PedWaits, GunsPointAtTheTarget) {
    struct Case {
        float heading; // radians, where the target is
        bool usesArm, isReached;
    };
    const Case cases[] = { { 0.6f, false, true },
                           { -0.8f, false, true },
                           { 1.4f, false, false },
                           { -1.8f, true, true },
                           { 1.5f, true, true } };
    for(const Case &c : cases) {
        CPed *ped = AddPed();
        CAnimBlendAssociation *aims = CAnimManager::AddAnimation(ped->GetClump(), ANIMGROUP_COLT45, ANIM_ATTACK_1);
        ASSERT_TRUE(aims);
        aims->SetCurrentTime(0.4f);
        aims->speed = 0.0f;
        Run(0.1f);
        const RwMatrix before = GetBone(*ped, PED_NODE_HAND_R); // its x axis is the barrel
        ped->SetAimFlag(c.heading);
        ped->m_pedIK.bUseArm = c.usesArm;
        Run(0.6f);
        const RwMatrix &after = GetBone(*ped, PED_NODE_HAND_R);
        const float turned = CVector(after.right).Heading() - CVector(before.right).Heading();
        EXPECT_EQ(ped->bCanPointGunAtTarget, c.isReached) << c.heading;
        if(c.isReached) {
            EXPECT_NEAR(CGeneral::LimitRadianAngle(turned - c.heading), 0.0f, 0.05f) << c.heading;
        }
        ped->ClearAimFlag();
        Run(0.6f);
        EXPECT_FALSE(ped->bIsRestoringGun);
        EXPECT_NEAR(GetBone(*ped, PED_NODE_HAND_R).right.x, before.right.x, 0.01f);
        CPopulation::RemovePed(ped);
    }
}
