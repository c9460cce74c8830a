#include "peds/player/PlayerOnFlatGround.h"

class PlayerWalk : public PlayerOnFlatGround {};

TEST_F(PlayerWalk, StartsAtOnceAndRunsAsFastAsHeShould) {
    const CVector start = player->GetPosition();
    PushStick(0.0f, 1.0f);
    Run(0.1f);
    EXPECT_GT((player->GetPosition() - start).Magnitude2D(), 0.03f);
    float slowest = 100.0f;
    const float untilFullRun = RunUntil([&] {
        slowest = std::min(slowest, GetSpeed());
        return player->m_fMoveSpeed >= 2.0f;
    });
    EXPECT_NEAR(untilFullRun + 0.1f, 0.6f, 0.05f);
    EXPECT_GT(slowest, 0.1f) << "he does not stop between the first step and the next";
    Run(1.0f);
    const CVector from = player->GetPosition();
    Run(2.0f);
    EXPECT_NEAR((player->GetPosition() - from).Magnitude2D() / 2.0f, 5.5f, 0.3f);
    EXPECT_EQ(player->m_nMoveState, PEDMOVE_RUN);

    PushStick(0.0f, 0.5f);
    Run(1.0f);
    const CVector slow = player->GetPosition();
    Run(2.0f);
    EXPECT_NEAR((player->GetPosition() - slow).Magnitude2D() / 2.0f, 1.8f, 0.3f);
    EXPECT_NEAR(player->GetPosition().x, 0.0f, 0.1f);

    PushStick(0.0f, 0.0f);
    const CVector stop = player->GetPosition();
    Run(1.0f);
    EXPECT_LT((player->GetPosition() - stop).Magnitude2D(), 0.3f);
    EXPECT_EQ(GetSpeed(), 0.0f);
}

TEST_F(PlayerWalk, SprintsUntilHeIsTired) {
    PushStick(0.0f, 1.0f);
    Run(1.0f);
    pad.NewState.Cross = 255;
    Run(1.0f);
    const CVector from = player->GetPosition();
    Run(1.0f);
    EXPECT_NEAR((player->GetPosition() - from).Magnitude2D(), 8.0f, 0.4f);
    const float tired = RunUntil([&] { return player->m_nMoveState != PEDMOVE_SPRINT; });
    EXPECT_NEAR(tired + 2.0f, 6.0f, 0.4f); // 300 time steps of breath
    Run(1.5f);
    EXPECT_NEAR(GetSpeed(), 5.5f, 1.0f) << "and then he runs on";

    pad.NewState.Cross = 0;
    PushStick(0.0f, 0.0f);
    Run(1.0f);
    EXPECT_TRUE(RpAnimBlendClumpGetAssociation(player->GetClump(), ANIM_IDLE_TIRED));
    Run(7.0f); // he has his breath back
    EXPECT_FALSE(RpAnimBlendClumpGetAssociation(player->GetClump(), ANIM_IDLE_TIRED));
}

TEST_F(PlayerWalk, BrakesAfterASprint) {
    PushStick(0.0f, 1.0f);
    pad.NewState.Cross = 255;
    Run(3.0f);
    PushStick(0.0f, 0.0f);
    const CVector from = player->GetPosition();
    const float standing = RunUntil([&] { return GetSpeed() == 0.0f; });
    EXPECT_LT(standing, 1.0f);
    EXPECT_NEAR((player->GetPosition() - from).Magnitude2D(), 0.9f, 0.2f);
    pad.NewState.Cross = 0;
    PushStick(0.0f, 1.0f);
    const CVector stopped = player->GetPosition();
    Run(1.0f);
    EXPECT_GT((player->GetPosition() - stopped).Magnitude2D(), 2.0f) << "he can go on";
}

// A short touch, and another one before his feet are still.
TEST_F(PlayerWalk, AnswersATouchAfterATouch) {
    for(int i = 0; i < 5; i++) {
        PushStick(0.0f, 1.0f);
        Run(0.1f);
        PushStick(0.0f, 0.0f);
        Run(0.06f + 0.04f * i);
    }
    PushStick(0.0f, 1.0f);
    Run(1.5f);
    EXPECT_NEAR(GetSpeed(), 5.5f, 1.0f);
}

// The classic camera: he turns to where the stick points. With the mouse he looks where the camera looks, and walks
// backwards and sideways.
TEST_F(PlayerWalk, GoesWhereTheStickPoints) {
    const struct { float x, y, heading; } ways[] = { { 1, 0, -HALFPI }, { -1, 0, HALFPI }, { 0, -1, PI }, { 0, 1, 0 } };
    for(const bool usesMouse : { false, true }) {
        CCamera::m_bUseMouse3rdPerson = usesMouse;
        for(const auto &way : ways) {
            PushStick(way.x, way.y);
            Run(1.0f);
            const CVector from = player->GetPosition();
            Run(0.5f);
            const CVector moved = player->GetPosition() - from;
            EXPECT_GT(moved.Magnitude2D(), 1.0f);
            const float off = CGeneral::LimitRadianAngle(moved.Heading() - way.heading);
            EXPECT_NEAR(off, 0.0f, 0.1f) << way.x << " " << way.y << " mouse " << usesMouse;
            const float looks = CGeneral::LimitRadianAngle(player->GetHeading() - (usesMouse ? 0.0f : way.heading));
            EXPECT_NEAR(looks, 0.0f, 0.05f);
        }
    }
}

TEST_F(PlayerWalk, JumpsOverAFenceAndRunsOn) {
    AddBox({ 0.0f, 12.0f, 0.0f }, { 3.0f, 0.05f, 0.8f });
    PushStick(0.0f, 1.0f);
    RunUntil([this] { return player->GetPosition().y > 8.0f; });
    Press(&CControllerState::Square);
    EXPECT_EQ(player->m_nPedState, PED_JUMP);
    float highest = 0.0f, inTheAir = 0.0f;
    for(int i = 0; i < 60; i++) {
        Run(0.02f);
        highest = std::max(highest, player->GetPosition().z - SOLES);
        inTheAir += player->bIsStanding ? 0.0f : 0.02f;
    }
    EXPECT_NEAR(highest, 0.88f, 0.06f);
    EXPECT_NEAR(inTheAir, 0.6f, 0.08f);
    EXPECT_GT(player->GetPosition().y, 13.0f);
    EXPECT_EQ(player->m_nPedState, PED_IDLE);
    EXPECT_NEAR(GetSpeed(), 5.5f, 1.0f);
}

TEST_F(PlayerWalk, IsFreeAfterARestartInMidLanding) {
    player->SetPosition({ 0.0f, 0.0f, SOLES + 2.0f });
    EXPECT_LT(RunUntil([&] { return player->bIsLanding; }), 5.0f);
    player->m_storedWeapon = WEAPONTYPE_SHOTGUN; // he was at the wheel before
    player->m_pVehicleAnim = CAnimManager::BlendAnimation(player->GetClump(), ANIMGROUP_MAN, ANIM_CAR_SIT, 100.0f);
    ASSERT_TRUE(player->m_pVehicleAnim);
    player->SetInitialState();
    EXPECT_EQ(player->m_pVehicleAnim, nullptr); // it went with all the others
    EXPECT_TRUE(player->IsPedInControl());
    EXPECT_EQ(player->m_storedWeapon, WEAPONTYPE_NONE);
}

TEST_F(PlayerWalk, AdrenalineEndsInTimeWhateverHeDoes) {
    player->m_bAdrenalineActive = true;
    player->m_nAdrenalineEndTime = Now() + 100;
    Run(0.04f);
    EXPECT_LT(CTimer::ms_fTimeScale, 0.5f);
    player->SetPedState(PED_ARRESTED); // his legs are not asked any more
    Run(0.6f);
    EXPECT_FALSE(player->m_bAdrenalineActive);
    EXPECT_EQ(CTimer::ms_fTimeScale, 1.0f);
}
