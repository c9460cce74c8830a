#include "peds/player/PlayerOnFlatGround.h"

#include "core/camera/views/CamMath.h"

// The player with a rifle at his eye.
class SightCamera : public PlayerOnFlatGround {
protected:
    SightCamera() {
        cam.Mode = MODE_SNIPER;
        cam.m_bRestartMode = true;
        cam.SetTarget(player);
    }
    ~SightCamera() override {
        cam.SetTarget(nullptr);
        CPad::NewMouseControllerState.Clear();
    }
    void Look(float mouseX, float mouseY, int frames = 1) {
        CPad::NewMouseControllerState.x = mouseX;
        CPad::NewMouseControllerState.y = mouseY;
        for(int i = 0; i < frames; i++) {
            CTimer::Update();
            cam.Process();
        }
        CPad::NewMouseControllerState.Clear();
    }
    CCam &cam = TheCamera.GetActiveCam();
};

TEST_F(SightCamera, LooksWhereHeIsTurned) {
    Look(0.0f, 0.0f);
    EXPECT_NEAR(cam.Front.y, 1.0f, 0.01f) << "north, as he stands";
    EXPECT_LT((cam.Source - player->GetPosition()).Magnitude(), 1.2f) << "from his head";
    Look(20.0f, 0.0f);
    EXPECT_GT(cam.Front.x, 0.01f);
    EXPECT_NEAR(Wrapped(player->m_fRotationCur - std::atan2(-cam.Front.x, cam.Front.y)), 0.0f, 1e-3f);
    Look(0.0f, 1000.0f, 50);
    EXPECT_NEAR(cam.Alpha, DegToRad(60.0f), 1e-4f);
}

TEST_F(SightCamera, LooksAheadOfWhoLookedBehindBefore) {
    pad.NewState.RightShock = 255;
    cam.Mode = MODE_FOLLOW_PED;
    Look(0.0f, 0.0f);
    EXPECT_EQ(cam.LookDirection, LOOKING_BEHIND);
    cam.Mode = MODE_SNIPER;
    cam.m_bRestartMode = true;
    Look(0.0f, 0.0f);
    EXPECT_LT((cam.Source - player->GetPosition()).Magnitude(), 1.2f) << "from his head";
    EXPECT_EQ(cam.LookDirection, LOOKING_FORWARD);
    pad.NewState.RightShock = 0;
}

TEST_F(SightCamera, ZoomsAsFarAsItsGlassAllows) {
    Look(0.0f, 0.0f);
    pad.NewState.Square = 255;
    Look(0.0f, 0.0f);
    EXPECT_NEAR(cam.FOV, 70.0f / 1.0255f, 1e-3f);
    Look(0.0f, 0.0f, 200);
    EXPECT_FLOAT_EQ(cam.FOV, 15.0f);
    cam.Mode = MODE_CAMERA;
    Look(0.0f, 0.0f, 200);
    EXPECT_FLOAT_EQ(cam.FOV, 3.0f);
    pad.NewState.Square = 0;
}

TEST_F(SightCamera, StepsRockTheViewOnlyOfWhoWantsThat) {
    cam.Mode = MODE_1ST_PERSON_RUN_ABOUT;
    PushStick(0.0f, 1.0f);
    const auto measureBob = [&](bool isWanted) {
        TheCamera.m_bHeadBob = isWanted;
        float lowest = 10.0f, highest = -10.0f;
        for(int i = 0; i < 100; i++) {
            Run(0.02f);
            cam.Process();
            const float height = cam.Source.z - player->GetPosition().z;
            if(i < 50) // he gets going
                continue;
            lowest = std::min(lowest, height);
            highest = std::max(highest, height);
        }
        return highest - lowest;
    };
    EXPECT_GT(measureBob(true), 0.03f);
    EXPECT_LT(measureBob(false), 0.01f);
}
