#include "extras/looks/PostFX.h"
#include "TestScreen.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "renderer/effects/MBlur.h"
#include "renderer/hud/Sprite2d.h"

#include <gtest/gtest.h>

namespace {

class PostFX : public testing::Test {
public:
    static const int SIZE = 64;

    PostFX() { CTimer::ms_fTimeStep = 50.0f / 30.0f; }
    ~PostFX() {
        CPostFX::Close();
        CPostFX::EffectSwitch = POSTFX_NORMAL;
        CPostFX::Intensity = 1.0f;
        CPostFX::MotionBlurOn = false;
        CMBlur::Drunkness = 0.0f;
    }
    // What becomes of a grey picture.
    int Filter(uint8_t grey, uint8_t colour, eBlurType type = BLUR_NONE) {
        m_screen.Take([=] {
            RwRGBA background = { grey, grey, grey, 255 };
            RwCameraClear(Scene.camera, &background, rw::CLEAR_COLOR);
            CMBlur::MotionBlurRender(Scene.camera, colour, colour, colour, 255, type, 0);
        });
        return m_screen.At(SIZE - 2, SIZE - 2);
    }

    TestScreen m_screen{ SIZE, SIZE };
};

} // namespace

TEST_F(PostFX, FiltersTheWholePicture) {
    // A 30th part of 255 is replaced by twice the tinted picture, and that is added twice.
    const auto expected = [](float grey, float tint) {
        const float share = 30.0f / 255.0f;
        return std::min(grey * (1.0f - share + 2.0f * tint * (1.0f + share)), 255.0f);
    };
    for(const int grey : { 0, 40, 100, 180 }) {
        EXPECT_NEAR(Filter(grey, 20), expected(grey, 20 / 255.0f), 1.5f) << grey;
        EXPECT_NEAR(Filter(grey, 100), expected(grey, 100 / 255.0f), 1.5f) << grey;
    }
    CPostFX::Intensity = 4.0f; // more than blending can do
    EXPECT_NEAR(Filter(60, 100), expected(60, 400 / 255.0f), 1.5f);
    CPostFX::EffectSwitch = POSTFX_MOBILE;
    EXPECT_NEAR(Filter(100, 64), 100 * 1.4f + 255 * (64 / 1536.0f - 0.05f), 1.5f);
    CPostFX::EffectSwitch = POSTFX_NONE;
    EXPECT_EQ(Filter(100, 64), 100);
    EXPECT_TRUE(CPostFX::bJustInitialised);
}

// A weak filter goes into whatever is drawn, which looks as if the finished picture had been filtered.
TEST_F(PostFX, WeakFiltersComeWithTheScene) {
    const auto take = [this](uint8_t colour, bool isTinted) {
        CPostFX::NumValues = 0;
        CPostFX::SmoothColor(colour, colour, colour, 255);
        m_screen.Take([=] {
            if(isTinted)
                CPostFX::TintScene(BLUR_SMOOTHED);
            RwRGBA background = { 120, 120, 120, 255 };
            RwCameraClear(Scene.camera, &background, rw::CLEAR_COLOR);
            const CRGBA veil(200, 200, 200, 128);
            CSprite2d::DrawRectXLU(CRect(0, 0, SIZE / 2, SIZE), veil, veil, veil, veil);
            CMBlur::MotionBlurRender(Scene.camera, colour, colour, colour, 255, BLUR_SMOOTHED, 0);
            CSprite2d::DrawRect(CRect(0, 0, SIZE, SIZE / 2), CRGBA(100, 100, 100, 255)); // what is read, in its colour
        });
    };
    for(const int colour : { 4, 15, 24, 60 }) {
        take(colour, false);
        const int veiled = m_screen.At(2, SIZE - 2), plain = m_screen.At(SIZE - 2, SIZE - 2);
        take(colour, true);
        EXPECT_NEAR(m_screen.At(2, SIZE - 2), veiled, 2) << colour;
        EXPECT_NEAR(m_screen.At(SIZE - 2, SIZE - 2), plain, 2) << colour;
        EXPECT_EQ(m_screen.At(2, 2), 100);
    }
    CPostFX::NumValues = CPostFX::Next = 0;
}

TEST_F(PostFX, TheDrunkSeeTheLastFrames) {
    CPostFX::EffectSwitch = POSTFX_NONE;
    CMBlur::SetDrunkBlur(1.5f);
    EXPECT_EQ(CMBlur::Drunkness, 1.0f);
    EXPECT_EQ(Filter(0, 0), 0);
    const int shares[] = { 31, 53, 68 }; // percent of white after each frame
    for(const int share : shares)
        EXPECT_NEAR(Filter(255, 0) * 100 / 255, share, 1);
    CTimer::ms_fTimeScale = 0.5f;
    CMBlur::ClearDrunkBlur();
    EXPECT_EQ(CTimer::ms_fTimeScale, 1.0f);
}

TEST_F(PostFX, TrailsAreAsLongOnAQuickMachine) {
    CPostFX::EffectSwitch = POSTFX_NONE;
    CMBlur::SetDrunkBlur(1.0f);
    CTimer::ms_fTimeStep = 50.0f / 120.0f;
    Filter(0, 0);
    for(int i = 0; i < 11; i++)
        Filter(255, 0);
    EXPECT_NEAR(Filter(255, 0) * 100 / 255, 68, 1) << "as after three frames at 30 a second";
    CMBlur::ClearDrunkBlur();

    CPostFX::EffectSwitch = POSTFX_NORMAL;
    CPostFX::MotionBlurOn = true;
    const auto settle = [this](float rate) {
        CTimer::ms_fTimeStep = 50.0f / rate;
        int grey = 0;
        for(int i = 0; i < rate; i++)
            grey = Filter(100, 20);
        return grey;
    };
    const int atThirty = settle(30.0f);
    EXPECT_NEAR(settle(20.0f), atThirty, 2);
    EXPECT_NEAR(settle(120.0f), atThirty, 3) << "and the picture is as bright";
}

TEST_F(PostFX, TrailsReplaceTheFilter) {
    CPostFX::MotionBlurOn = true;
    EXPECT_EQ(Filter(255, 20), 255);
    EXPECT_GT(Filter(0, 20), 20) << "the white frame is still seen";
}

TEST(PostFXColour, IsAMeanOfTwentyFrames) {
    CTimer::m_snPreviousTimeInMilliseconds = 0;
    CTimer::m_snTimeInMilliseconds = 33;
    CPostFX::NumValues = CPostFX::Next = 0;
    for(const uint32_t red : { 10, 20, 31 })
        CPostFX::SmoothColor(red, 0, 0, 255);
    EXPECT_EQ(CPostFX::AvgRed, 20);
    for(int i = 0; i < 25; i++)
        CPostFX::SmoothColor(7, 0, 0, 255);
    EXPECT_EQ(CPostFX::AvgRed, 7);
    EXPECT_EQ(CPostFX::AvgAlpha, 255);
    CPostFX::NumValues = CPostFX::Next = 0;
}
