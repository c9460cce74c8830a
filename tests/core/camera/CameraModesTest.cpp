#include "TestModels.h"
#include "TestWorld.h"
#include "core/camera/views/CamMath.h"
#include "core/math/General.h"
#include "core/menu/Frontend.h"
#include "core/player/PlayerInfo.h"
#include "entities/Building.h"
#include "peds/kinds/CivilianPed.h"
#include "peds/player/PlayerPed.h"
#include "renderer/scene/Draw.h"
#include "renderer/scene/Renderer.h"
#include "vehicles/cars/Automobile.h"

class ParkedVan : public CAutomobile {
public:
    ParkedVan() : CAutomobile(VEHICLE_CREATED_BY_MISSION) {}
};

// Somebody on a flat floor, who looks along +y, and the camera after him.
class CameraModes : public testing::Test {
protected:
    enum { FLOOR = 1000, WALL, VAN, PERSON };

    CTestWorld world;
    CTestCity city;
    CTestModel floor{ FLOOR, { 40.0f, 40.0f, 1.0f } };
    CTestModel wall{ WALL, { 10.0f, 0.2f, 5.0f } };
    CTestModel van{ VAN, { 1.0f, 2.5f, 1.25f } };
    CTestModel person{ PERSON, { 0.3f, 0.3f, 0.9f } };
    CPlayerPed *player = nullptr;
    const float nearClip = CDraw::ms_fNearClipZ; // sights look nearer

    void SetUp() override {
        FrontEndMenuManager.m_PrefsAspectRatio = ASPECT_RATIO_16_9;
        city.Place(new CBuilding, FLOOR, { 0.0f, 0.0f, -1.0f });
        player = city.Place(new CPlayerPed, PERSON, { 0.0f, 0.0f, 1.04f });
        FindPlayerInfo().m_pPed = player;
    }
    void TearDown() override {
        TheCamera.Init();
        FindPlayerInfo().m_pPed = nullptr;
        CCamera::m_bUseMouse3rdPerson = true;
        CCamera::bFreeCam = false;
        CPad::NewMouseControllerState.Clear();
        CPad::GetPad(0)->Clear(true);
        CDraw::ms_fNearClipZ = nearClip;
    }

    static CCam &Cam() { return TheCamera.GetActiveCam(); }
    CVector Head() const { return player->GetPosition() + CVector(0.0f, 0.0f, 0.8f); }
    float Distance() const { return (TheCamera.GetPosition() - Head()).Magnitude(); }

    // Runs the camera and answers how far the picture jumped at most in one frame.
    float Watch(float seconds) {
        float most = 0.0f;
        world.Run(seconds, [&] {
            const CVector before = TheCamera.GetPosition();
            TheCamera.Process();
            most = std::max(most, (TheCamera.GetPosition() - before).Magnitude());
        });
        return most;
    }
    void Walk(const CVector &speed, float seconds) { // m/s
        world.Run(seconds, [&] {
            player->SetPosition(player->GetPosition() + speed * (CTimer::ms_fTimeStep / 50.0f));
            player->m_nMoveState = PEDMOVE_WALK;
            TheCamera.Process();
        });
    }
};

TEST_F(CameraModes, StandsBehindWhoeverAppears) {
    Watch(0.02f);
    EXPECT_NEAR(TheCamera.GetPosition().x, 0.0f, 0.01f);
    EXPECT_NEAR(Distance(), 3.65f, 0.01f);
    EXPECT_LT(TheCamera.GetPosition().y, -3.0f);
    EXPECT_TRUE(TheCamera.IsSphereVisible(Head(), 0.1f));
}

TEST_F(CameraModes, MouseMovesThePictureOfThisFrameByItsWayAlone) {
    Watch(0.1f);
    float turned[2];
    int i = 0;
    for(const double step : { 1000.0 / 30.0, 1000.0 / 144.0 }) {
        CTimer::ms_fixedStepMs = step;
        const float before = TheCamera.m_fOrientation;
        CPad::NewMouseControllerState.x = 40.0f;
        CTimer::Update();
        TheCamera.Process();
        turned[i++] = Wrapped(TheCamera.m_fOrientation - before);
        CPad::NewMouseControllerState.Clear();
    }
    EXPECT_NEAR(turned[0], 40.0f * 2.5f * 0.0025f * 70.0f / 80.0f, 0.001f); // to the right
    EXPECT_NEAR(turned[0], turned[1], 0.001f);
    EXPECT_NEAR(Wrapped(player->GetHeading() + TheCamera.m_fOrientation), 0.0f, 0.001f); // he turned with it

    // A stick turns it by the time that it is held.
    CTimer::ms_fixedStepMs = CTestWorld::STEP_MS;
    CPad::GetPad(0)->NewState.RightStickX = 127;
    const float start = TheCamera.m_fOrientation;
    Watch(0.4f);
    const float slow = Wrapped(TheCamera.m_fOrientation - start);
    CTimer::ms_fixedStepMs = CTestWorld::STEP_MS / 4.0;
    for(int i = 0; i < 4; i++)
        Watch(0.4f);
    EXPECT_GT(slow, 1.5f);
    EXPECT_NEAR(Wrapped(TheCamera.m_fOrientation - start), Wrapped(2.0f * slow), 0.01f);
}

TEST_F(CameraModes, ComesInSoftlyBeforeAWallAndNeverBehindIt) {
    city.Place(new CBuilding, WALL, { 0.0f, -6.0f, 4.0f }); // its face at -5.8
    Watch(1.0f);
    float most = 0.0f, before = Distance(), mostTurn = 0.0f, heading = TheCamera.m_fOrientation;
    world.Run(2.6f, [&] {
        player->SetPosition(player->GetPosition() - CVector(0.0f, 0.04f, 0.0f)); // backwards, 2 m/s
        TheCamera.Process();
        EXPECT_GT(TheCamera.GetPosition().y, -5.8f);
        most = std::max(most, std::abs(Distance() - before));
        before = Distance();
        mostTurn = std::max(mostTurn, std::abs(Wrapped(TheCamera.m_fOrientation - heading)));
        heading = TheCamera.m_fOrientation;
    });
    EXPECT_LT(Distance(), 1.0f);
    EXPECT_LT(most, 0.15f);
    Watch(0.5f);
    EXPECT_GT(Distance(), 0.6f) << "past his shoulder";
    EXPECT_TRUE(TheCamera.IsSphereVisible(Head(), 0.0f));
    EXPECT_LT(mostTurn, DegToRad(3.0f));
    const float tilt = Cam().Alpha;
    Cam().Alpha = DegToRad(45.0f);
    for(const float turn : { 0.0f, 0.5f, 1.0f }) { // askew to the wall
        Cam().Beta -= turn;
        Watch(0.5f);
        EXPECT_TRUE(TheCamera.IsSphereVisible(Head(), 0.0f)) << "also when he looks up, " << turn;
        Cam().Beta += turn;
    }
    Cam().Alpha = tilt;

    world.Run(0.55f, [&] { // he jumps away: most of the way out again in half a second
        player->SetPosition({ 0.0f, 10.0f, 1.04f });
        TheCamera.Process();
    });
    EXPECT_GT(Distance(), 0.9f * 3.65f);
    EXPECT_LT(Distance(), 3.65f);
}

// He runs past the end of a wall: the camera goes round it, and the hand that holds the mouse still turns nothing.
TEST_F(CameraModes, SlidesRoundACornerWithoutAJump) {
    city.Place(new CBuilding, WALL, { -10.0f, -2.0f, 4.0f }); // ends at x = 0, between him and the camera's place
    player->SetPosition({ 1.5f, 0.0f, 1.04f });
    Watch(0.5f);
    const float heading = TheCamera.m_fOrientation;
    float most = 0.0f, farthestAside = 0.0f;
    CVector before = TheCamera.GetPosition() - Head();
    for(int i = 0; i < 50; i++) {
        Walk({ -5.5f, 0.0f, 0.0f }, 0.02f);
        const CVector now = TheCamera.GetPosition() - Head();
        most = std::max(most, (now - before).Magnitude());
        farthestAside = std::max(farthestAside, now.x);
        before = now;
        EXPECT_TRUE(CWorld::GetIsLineOfSightClear(Head(), TheCamera.GetPosition(), BUILDINGS));
        EXPECT_NEAR(TheCamera.m_fOrientation, heading, 0.001f);
    }
    EXPECT_LT(most, 0.35f);
    EXPECT_GT(farthestAside, 0.1f);
    EXPECT_LT(Distance(), 2.2f); // before the wall by now
    EXPECT_NEAR(before.x, 0.0f, 0.1f);
}

// Whatever the frame takes, he stays where he is in the picture.
TEST_F(CameraModes, PictureIsSteadyAtAnyFrameRate) {
    for(const bool isMouse : { true, false })
        for(const double framesPerSecond : { 30.0, 60.0, 144.0 }) {
            CCamera::m_bUseMouse3rdPerson = isMouse;
            CTimer::ms_fixedStepMs = 1000.0 / framesPerSecond;
            player->SetPosition({ 0.0f, -20.0f, 1.04f });
            TheCamera.SetCameraDirectlyBehindForFollowPed_CamOnAString();
            Walk({ 0.0f, 5.5f, 0.0f }, 4.0f); // until it has its distance
            CVector before = TheCamera.GetPosition() - player->GetPosition();
            float most = 0.0f;
            for(int i = 0; i < 40; i++) {
                Walk({ 0.0f, 5.5f, 0.0f }, 0.02f);
                const CVector now = TheCamera.GetPosition() - player->GetPosition();
                most = std::max(most, (now - before).Magnitude());
                before = now;
            }
            EXPECT_LT(most, 0.003f) << (isMouse ? "mouse " : "classic ") << framesPerSecond;
        }
}

TEST_F(CameraModes, ScriptTakesTheCameraAndGivesItBackWithoutAJump) {
    Watch(1.0f);
    TheCamera.SetCamPositionForFixedMode({ 8.0f, 8.0f, 4.0f }, { 0.0f, 0.0f, 0.0f });
    TheCamera.TakeControlNoEntity({ 0.0f, 0.0f, 1.0f }, INTERPOLATION, CAMCONTROL_SCRIPT);
    TheCamera.TakeControl(player, MODE_FOLLOW_PED, JUMP_CUT, CAMCONTROL_CINEMA); // refused
    EXPECT_LT(Watch(1.5f), 0.45f);
    EXPECT_NEAR((TheCamera.GetPosition() - CVector(8.0f, 8.0f, 4.0f)).Magnitude(), 0.0f, 0.01f);

    TheCamera.Restore();
    EXPECT_LT(Watch(1.5f), 0.45f);
    EXPECT_EQ(Cam().Mode, MODE_FOLLOW_PED);
    EXPECT_NEAR(player->GetHeading(), 0.0f, 0.01f); // he still looks where he did
    EXPECT_NEAR(Distance(), 3.65f, 0.05f);

    TheCamera.TakeControlNoEntity({ 0.0f, 0.0f, 1.0f }, JUMP_CUT, CAMCONTROL_SCRIPT);
    Watch(0.02f);
    EXPECT_NEAR((TheCamera.GetPosition() - CVector(8.0f, 8.0f, 4.0f)).Magnitude(), 0.0f, 0.01f);
    TheCamera.SetCameraDirectlyBehindForFollowPed_CamOnAString();
    TheCamera.RestoreWithJumpCut();
    Watch(0.02f);
    EXPECT_TRUE(TheCamera.m_bCamJumped);
    EXPECT_NEAR(Distance(), 3.65f, 0.05f);
    const CVector behind = TheCamera.GetPosition() - Head();
    EXPECT_NEAR(Wrapped(HeadingOf(behind) - HeadingOf(-player->GetForward())), 0.0f, 0.01f);
}

TEST_F(CameraModes, ChangeInNoTimeEndsAtOnce) {
    Watch(0.5f);
    TheCamera.SetCamPositionForFixedMode({ 8.0f, 8.0f, 4.0f }, { 0.0f, 0.0f, 0.0f });
    TheCamera.SetParametersForScriptInterpolation(0.0f, 100.0f, 0);
    TheCamera.TakeControlNoEntity({ 0.0f, 0.0f, 1.0f }, INTERPOLATION, CAMCONTROL_SCRIPT);
    Watch(0.06f);
    EXPECT_NEAR((TheCamera.GetPosition() - CVector(8.0f, 8.0f, 4.0f)).Magnitude(), 0.0f, 0.01f);
}

// ---------------------------------------------------------------- without the mouse

TEST_F(CameraModes, ClassicCameraTrailsAndRisesOverAVan) {
    CCamera::m_bUseMouse3rdPerson = false;
    Watch(1.0f);
    EXPECT_NEAR((TheCamera.GetPosition() - player->GetPosition()).Magnitude2D(), 3.35f, 0.05f);
    Walk({ 2.0f, 0.0f, 0.0f }, 6.0f); // to the right: it swings behind him
    EXPECT_LT(TheCamera.GetPosition().x, player->GetPosition().x - 3.0f);

    const float before = TheCamera.GetPosition().z;
    ParkedVan *vehicle = city.Place(new ParkedVan, VAN, player->GetPosition() + CVector(-1.7f, 0.0f, 0.2f));
    EXPECT_LT(Watch(2.0f), 0.2f);
    EXPECT_GT(TheCamera.GetPosition().z, before + 0.8f);
    CWorld::Remove(vehicle);
    delete vehicle;
    Watch(6.0f);
    EXPECT_NEAR(TheCamera.GetPosition().z, before, 0.1f);
}

TEST_F(CameraModes, ClassicCameraTurnsAwayFromAWall) {
    CCamera::m_bUseMouse3rdPerson = false;
    Watch(1.0f);
    city.Place(new CBuilding, WALL, { 0.0f, -0.9f, 4.0f }); // close behind his back
    EXPECT_LT(Watch(4.0f), 4.0f);
    EXPECT_GT(TheCamera.GetPosition().y, -0.7f);
    EXPECT_GT(Distance(), 1.5f);
}

// A wall pushes the camera, but not the rope on which it hangs: the view neither sinks nor stays there.
TEST_F(CameraModes, ClassicFreeCameraKeepsItsTiltBeforeAWall) {
    CCamera::m_bUseMouse3rdPerson = false;
    CCamera::bFreeCam = true;
    Cam().Source = { 0.0f, -3.0f, 2.0f };
    Watch(1.0f);
    const float free = Distance(), tilt = TheCamera.GetForward().z;
    CBuilding *obstacle = city.Place(new CBuilding, WALL, { 0.0f, -1.5f, 4.0f });
    Watch(2.0f);
    EXPECT_LT(Distance(), free - 0.5f);
    EXPECT_NEAR(TheCamera.GetForward().z, tilt, 0.1f);
    CWorld::Remove(obstacle);
    delete obstacle;
    Watch(2.0f);
    EXPECT_NEAR(Distance(), free, 0.1f);
    EXPECT_NEAR(TheCamera.GetForward().z, tilt, 0.02f);
}

TEST_F(CameraModes, StaysNearWhoeverFallsIntoTheWater) {
    player->SetPosition({ 30.0f, 30.0f, 1.04f }); // far from the middle of the map
    Watch(1.0f);
    world.Run(2.0f, [&] {
        player->bIsInWaterThisFrame = true;
        TheCamera.Process();
        EXPECT_LT(Distance(), 10.0f);
    });
    EXPECT_EQ(Cam().Mode, MODE_PLAYER_FALLEN_WATER);
    EXPECT_TRUE(TheCamera.IsSphereVisible(Head(), 0.0f));
}

TEST_F(CameraModes, ZoomButtonsGoRound) {
    CCamera::m_bUseMouse3rdPerson = false;
    CPad &pad = *CPad::GetPad(0);
    const auto press = [&](int16_t CControllerState::*button) {
        pad.NewState.*button = 255;
        Watch(0.02f);
        pad.OldState = pad.NewState;
        pad.NewState.*button = 0;
        Watch(0.02f);
        pad.OldState = pad.NewState;
    };
    Watch(0.1f);
    FrontEndMenuManager.m_ControlMethod = CONTROL_STANDARD;
    press(&CControllerState::Select);
    EXPECT_EQ(TheCamera.m_nPedZoomIndex, 3);
    press(&CControllerState::Select);
    EXPECT_EQ(TheCamera.m_nPedZoomIndex, 1);
    FrontEndMenuManager.m_ControlMethod = CONTROL_CLASSIC;
    press(&CControllerState::Select);
    EXPECT_EQ(TheCamera.m_nPedZoomIndex, 3);
    press(&CControllerState::Select);
    EXPECT_EQ(TheCamera.m_nPedZoomIndex, 2);
    FrontEndMenuManager.m_ControlMethod = CONTROL_STANDARD;
}

TEST_F(CameraModes, LooksAroundUntilTheStickRests) {
    CCamera::m_bUseMouse3rdPerson = false;
    CPad &pad = *CPad::GetPad(0);
    Watch(0.1f);
    pad.NewState.RightStickX = 127;
    Watch(0.02f);
    EXPECT_TRUE(TheCamera.m_bLookingAroundOnFoot);
    EXPECT_EQ(Cam().Mode, MODE_1ST_PERSON);
    pad.NewState.RightStickX = 0;
    Watch(2.84f);
    EXPECT_TRUE(TheCamera.m_bLookingAroundOnFoot);
    Watch(0.04f);
    EXPECT_FALSE(TheCamera.m_bLookingAroundOnFoot);
}

TEST_F(CameraModes, SeesHimAndAtWhomHeAims) {
    CCamera::m_bUseMouse3rdPerson = false;
    Watch(1.0f);
    CPed *aim = city.Place(new CCivilianPed(PEDTYPE_CIVMALE, 0), PERSON, { 1.0f, 12.0f, 1.04f });
    player->m_pPointGunAt = aim;
    CPad::GetPad(0)->NewState.RightShoulder1 = 255;
    TheCamera.SetNewPlayerWeaponMode(MODE_SYPHON, 0, 0);
    const auto watchBoth = [&](float seconds) {
        TheCamera.UpdateAimingCoors(aim->GetPosition());
        Watch(seconds);
        EXPECT_TRUE(TheCamera.IsSphereVisible(aim->GetPosition(), 0.1f));
        EXPECT_TRUE(TheCamera.IsSphereVisible(Head(), 0.1f));
    };
    watchBoth(1.0f);
    EXPECT_EQ(Cam().Mode, MODE_SYPHON);
    EXPECT_NEAR((TheCamera.GetPosition() - player->GetPosition()).Magnitude2D(), 2.42f, 0.1f);
    EXPECT_LT(TheCamera.GetPosition().y, -1.0f);

    aim->SetPosition({ 0.0f, 2.0f, 1.04f });
    aim->SetPedState(PED_DIE); // at his feet: from a place that stays
    watchBoth(1.0f);
    EXPECT_EQ(Cam().Mode, MODE_SPECIAL_FIXED_FOR_SYPHON);
    const CVector place = Cam().Source;
    player->SetPosition({ 0.5f, 0.0f, 1.04f });
    watchBoth(0.5f);
    EXPECT_LT((Cam().Source - place).Magnitude(), 0.01f);
    player->m_pPointGunAt = nullptr;
}

TEST_F(CameraModes, FollowsHimOutOfTheLighthouse) {
    CCamera::m_bUseMouse3rdPerson = false;
    const CVector axis(474.3f, -1717.6f, 58.0f);
    player->SetPosition(axis + CVector(2.5f, 0.0f, 0.0f));
    Watch(0.1f);
    EXPECT_EQ(Cam().Mode, MODE_LIGHTHOUSE);
    EXPECT_NEAR(Cam().Source.x, axis.x + 0.5f, 0.01f); // from inside
    player->SetPosition(axis + CVector(3.6f, 0.0f, 0.0f));
    Watch(0.4f);
    EXPECT_LT(Cam().Source.x, player->GetPosition().x);
    Watch(0.3f); // half a second later from over the rail
    EXPECT_GT(Cam().Source.x, player->GetPosition().x + 4.0f);
}

TEST_F(CameraModes, ThingsAreDrawnAsFarAsThePlayerWants) {
    Watch(0.1f);
    const float usual = TheCamera.m_fLODDistMultiplier;
    CRenderer::ms_lodDistScale = 1.5f;
    Watch(0.1f);
    EXPECT_NEAR(TheCamera.m_fLODDistMultiplier, 1.5f * usual, 0.001f);
    EXPECT_NEAR(TheCamera.m_fGenerationDistMultiplier, usual, 0.001f); // people appear where they did
    CRenderer::ms_lodDistScale = 1.0f;
}

TEST_F(CameraModes, TiltsAsBeforeWhenTheSightsAreDown) {
    Watch(0.5f);
    Cam().Alpha = 0.4f;
    CPad::GetPad(0)->NewState.RightShoulder1 = 255;
    TheCamera.SetNewPlayerWeaponMode(MODE_SNIPER, 0, 0);
    Watch(0.5f);
    EXPECT_EQ(Cam().Mode, MODE_SNIPER);
    EXPECT_EQ(Cam().Alpha, 0.0f) << "he looks level at first";
    TheCamera.ClearPlayerWeaponMode();
    Watch(0.1f);
    EXPECT_EQ(Cam().Mode, MODE_FOLLOW_PED);
    EXPECT_NEAR(Cam().Alpha, 0.4f, 0.01f);
}
