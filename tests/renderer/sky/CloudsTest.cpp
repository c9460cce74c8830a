#include "renderer/sky/Clouds.h"
#include "TestScreen.h"
#include "core/camera/Camera.h"
#include "renderer/scene/EffectTextures.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

// Stripes: clear sky, and clouds.
static RwTexture *makeClouds() {
    const int SIZE = 16;
    RwImage *image = RwImageCreate(SIZE, SIZE, 32);
    RwImageAllocatePixels(image);
    for(int i = 0; i < SIZE * SIZE; i++)
        std::fill_n(RwImageGetPixels(image) + i * 4, 4, i % SIZE < SIZE / 2 ? 0 : 200);
    return MakeTexture(image);
}

TEST(Clouds, LookTheSameDrawnWithTheSkyOrOverIt) {
    const int SIZE = 64;
    TestScreen screen(SIZE, SIZE);
    RwTexture *const clouds = makeClouds();
    std::fill(std::begin(gpCloudTex), std::end(gpCloudTex), clouds);
    CTimeCycle::m_VectorToSun[CTimeCycle::m_CurrentStoredValue] = CVector(0.0f, 0.6f, 0.8f); // no moon, no stars
    CTimeCycle::m_nCurrentSkyTopBlue = 220;
    CTimeCycle::m_nCurrentSkyBottomGreen = 130;
    CTimeCycle::m_nCurrentLowCloudsRed = CTimeCycle::m_nCurrentFluffyCloudsTopRed = 250;
    RwMatrix *const eye = RwFrameGetMatrix(RwCameraGetFrame(Scene.camera));
    eye->right = { 1.0f, 0.0f, 0.0f }, eye->up = { 0.0f, -0.5f, 0.866f }, eye->at = { 0.0f, 0.866f, 0.5f };
    RwMatrixUpdate(eye);
    RwFrameUpdateObjects(RwCameraGetFrame(Scene.camera));
    for(const float coverage : { 0.0f, 0.4f, 1.0f }) {
        CWeather::CloudCoverage = coverage;
        int brightness[SIZE * SIZE], brightest = 0, darkest = 255;
        screen.Take(CClouds::Render); // one over the other
        for(int i = 0; i < SIZE * SIZE; i++) {
            brightness[i] = screen.At(i % SIZE, i / SIZE);
            brightest = std::max(brightest, brightness[i]), darkest = std::min(darkest, brightness[i]);
        }
        EXPECT_GT(brightest, darkest + 20) << coverage;
        CClouds::InitDraw();
        screen.Take(CClouds::Render);
        CClouds::Shutdown();
        int difference = 0;
        for(int i = 0; i < SIZE * SIZE; i++)
            difference = std::max(difference, std::abs(screen.At(i % SIZE, i / SIZE) - brightness[i]));
        EXPECT_LE(difference, 4) << coverage; // what is nearly clear is left out where it lies over the sky
    }
    CWeather::CloudCoverage = 0.0f;
    std::fill(std::begin(gpCloudTex), std::end(gpCloudTex), nullptr);
    RwTextureDestroy(clouds);
}
