#include "TestScreen.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "extras/looks/PostFX.h"
#include "extras/looks/ScreenDroplets.h"
#include "objects/ParticleObject.h"
#include "renderer/sky/Weather.h"

#include <gtest/gtest.h>

namespace {

class Droplets : public testing::Test {
public:
    Droplets() {
        RsGlobal.width = 640;
        RsGlobal.height = 480;
        CTimer::ms_fTimeStep = 50.0f / 30.0f;
        CTimer::m_snPreviousTimeInMilliseconds = 0;
        CTimer::m_snTimeInMilliseconds = 33;
        TheCamera.GetMatrix().SetUnity(); // looks north
        ScreenDroplets::Initialise();
        ScreenDroplets::ProcessCameraMovement();
    }
    ~Droplets() {
        CWeather::Rain = 0.0f;
        ScreenDroplets::Initialise();
    }
};

} // namespace

TEST_F(Droplets, RainFallsOnALensThatLooksUp) {
    CWeather::Rain = 1.0f;
    ScreenDroplets::Process();
    EXPECT_EQ(ScreenDroplets::ms_numDropsMoving, 3) << "straight ahead: a third of ten";
    CTimer::m_snPreviousTimeInMilliseconds = 33;
    ScreenDroplets::Process();
    EXPECT_EQ(ScreenDroplets::ms_numDropsMoving, 3) << "not more of them with more frames a second";
    CTimer::m_snPreviousTimeInMilliseconds = 0;
    ScreenDroplets::Initialise();
    TheCamera.GetMatrix().SetRotateX(-1.0f); // down
    ScreenDroplets::Process();
    EXPECT_EQ(ScreenDroplets::ms_numDrops, 0);
}

TEST_F(Droplets, FadeAndLeaveRoomForOthers) {
    ScreenDroplets::ScreenDrop *drop = ScreenDroplets::NewDrop(100, 100, 4, 2000, true, 255, 255, 255);
    ScreenDroplets::SetMoving(drop);
    EXPECT_EQ(drop->magnification, 1.0f);
    drop->time = 1000.0f - 33.0f;
    ScreenDroplets::Fade();
    EXPECT_EQ(drop->a, 127);
    drop->time = 2000.0f;
    ScreenDroplets::Fade();
    EXPECT_EQ(ScreenDroplets::ms_numDrops, 0);
    EXPECT_EQ(ScreenDroplets::ms_numDropsMoving, 0) << "the next drop in its place does not move";
    for(int i = 0; i < ScreenDroplets::MAX_DROPS; i++)
        ScreenDroplets::NewDrop(1, 1, 4, 2000, true, 255, 255, 255);
    EXPECT_EQ(ScreenDroplets::NewDrop(1, 1, 4, 2000, true, 255, 255, 255), nullptr);
}

TEST_F(Droplets, RunDownAndLeaveATrace) {
    ScreenDroplets::ScreenDrop *drop = ScreenDroplets::NewDrop(300, 100, 14, 100000, true, 255, 255, 255);
    ScreenDroplets::SetMoving(drop);
    for(int i = 0; i < 30; i++)
        ScreenDroplets::Process();
    EXPECT_GT(drop->y, 120.0f);
    EXPECT_GT(ScreenDroplets::ms_numDrops, 1);
    for(int i = 0; i < 600; i++)
        ScreenDroplets::Process();
    EXPECT_EQ(ScreenDroplets::ms_numDrops, 0) << "over the edge";
}

TEST_F(Droplets, SplashesNearbyCoverTheLens) {
    CParticleObject splash;
    splash.SetPosition(CVector(0.0f, 8.0f, 0.0f));
    ScreenDroplets::RegisterSplash(&splash);
    EXPECT_EQ(ScreenDroplets::ms_splashDuration, -1) << "too far";
    splash.SetPosition(CVector(0.0f, 5.0f, 0.0f));
    ScreenDroplets::RegisterSplash(&splash);
    for(int i = 0; i < 10; i++)
        ScreenDroplets::Process();
    EXPECT_EQ(ScreenDroplets::ms_numDrops, 0);
    ScreenDroplets::Process();
    EXPECT_EQ(ScreenDroplets::ms_numDrops, 1000);
    ScreenDroplets::Process();
    EXPECT_EQ(ScreenDroplets::ms_numDrops, 2000);
}

// A drop in the middle of a picture that is white above and black below shows it upside down.
TEST(DropletsPicture, StandOnTheirHead) {
    const int SIZE = 128;
    TestScreen screen(SIZE, SIZE);
    ScreenDroplets::InitDraw();
    ScreenDroplets::Initialise();
    ScreenDroplets::NewDrop(SIZE / 2, SIZE / 2, 200, 1000, true, 255, 255, 255)->magnification = 0.2f;
    screen.Take([] {
        Im2DRenderQuad(0, 0, SIZE, SIZE / 2, 0.0f, 1.0f, 0.0f);
        ScreenDroplets::Render();
    });
    screen.Save("droplets");
    EXPECT_GT(screen.At(2, 2), 200) << "outside of it nothing changes";
    EXPECT_LT(screen.At(SIZE / 2, SIZE / 2 - 14), 50);
    EXPECT_GT(screen.At(SIZE / 2, SIZE / 2 + 14), 200);
    ScreenDroplets::Initialise();
    ScreenDroplets::Shutdown();
    CPostFX::Close();
}
