#include "core/game/LoadingScreen.h"

#include "TestData.h"
#include "TestScreen.h"
#include "core/files/FileMgr.h"
#include "core/menu/Frontend.h"
#include "renderer/hud/Font.h"
#include "renderer/hud/Sprite2d.h"

#include <gtest/gtest.h>

TEST(LoadingScreen, ShowsAPictureAndHowFarItIs) {
    TestScreen screen(1280, 720);
    std::filesystem::current_path(TestData());
    CFileMgr::Initialise();
    CFont::Initialise();
    LoadingScreen(nullptr, nullptr, "loadsc0");
    for(int i = 0; i < 11; i++)
        LoadingScreen("Loading the Game", "Setup paths", nullptr);
    screen.TakeShown([] { LoadingScreen("Loading the Game", "Setup paths", nullptr); });
    screen.Save("loading");
    EXPECT_GT(screen.Count(0, 0, 1280, 360, 60), 1280 * 300) << "the sky";
    EXPECT_GT(screen.At(400, 673), 200);
    EXPECT_LT(screen.At(900, 673), 60) << "half way";

    const int sky = screen.At(640, 100);
    FrontEndMenuManager.m_PrefsBrightness = 128;
    screen.TakeShown([] { LoadingScreen("Loading the Game", "Setup paths", nullptr); });
    FrontEndMenuManager.m_PrefsBrightness = 256;
    EXPECT_LT(screen.At(640, 100), sky * 3 / 4) << "the player wants it darker";

    EXPECT_NE(LoadSplash("loadsc9")->m_pTexture, nullptr) << "there is always one";
    UnloadSplash();
    CFont::Shutdown();
}
