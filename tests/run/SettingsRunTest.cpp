#include "run/GameRun.h"

#include <fstream>

#include <gtest/gtest.h>

static const char *const FILE_NAME = "home/Library/Application Support/Pelto/Pelto.ini";

static std::string ReadFile(const std::filesystem::path &path) {
    std::ifstream file(path, std::ios::binary);
    return { std::istreambuf_iterator<char>(file), {} };
}

TEST(SettingsRun, WhatIsTurnedInTheDebugMenuStaysInThePlayersFile) {
    const std::string toggle = "hold LCTRL\n key M\n release LCTRL\n";
    GameRun run("debug Render|Fix Radar\n" + toggle + "shot menu\n" + toggle + "shot after\n quit\n");
    const std::filesystem::path file = run.Folder() / FILE_NAME;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << "; the way I like it\n[Draw]\nFixRadar=1\nMyOwn=7\n\n; loud\n[Audio]\nSfxVolume=60\n";
    ASSERT_EQ(run.Play(), 0) << run.Output();

    const std::string text = ReadFile(file);
    EXPECT_EQ(text.find("; the way I like it\n[Draw]\nFixRadar=0\nMyOwn=7\n"), 0u) << text;
    EXPECT_NE(text.find("\n; loud\n[Audio]\nSfxVolume=60\n"), std::string::npos) << text;
    EXPECT_NE(text.find("GO_FORWARD=kbd:"), std::string::npos) << text;

    // The title in white letters, and only while the menu is open.
    const auto brightest = [&run](const char *picture) {
        const GameRun::Picture look = run.Look(picture);
        int most = 0;
        for(float x = 40.0f; x < 130.0f; x++)
            for(float y = 40.0f; y < 56.0f; y++)
                most = std::max(most, look.At((x + 0.5f) / 1280.0f, (y + 0.5f) / 720.0f).Sum());
        return most;
    };
    EXPECT_EQ(brightest("menu"), 3 * 255);
    EXPECT_LT(brightest("after"), 3 * 255);
}
