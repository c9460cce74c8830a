#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>

static std::string Key(const char *name) { return "key " + std::string(name) + "\nwait 70\n"; }
static std::string Pad(const char *part) {
    return "pad 0 " + std::string(part) + " 1\nwait 100\npad 0 " + part + " 0\nwait 100\n";
}
static const std::string PAGE = "wait 700\n"; // until it has appeared

// From the start menu into the game, and out of it again.
TEST(Menus, AControllerIsEnough) {
    GameRun run(PAGE + "shot start\n" + Pad("south") + PAGE + Pad("south") + "shot begins\nwait 1000\nshot plays\n" +
                Pad("start") + PAGE + "shot paused\n" + Pad("up") + Pad("south") + PAGE + "shot question\n" +
                Pad("lefty") + Pad("south") + "wait 9000\nshot never\nquit\n");
    run.SetEnvironment("DUNX_AUTOSHOT_MENU", "1");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("start", "menu page"), "29");
    EXPECT_EQ(run.Record("plays", "menu page"), "-1");
    const auto brightness = [&run](const char *shot) { return run.Look(shot).Mean(0.3f, 0.2f, 0.6f, 0.5f).g; };
    EXPECT_LT(brightness("begins"), 0.7f * brightness("plays")) << "it comes out of the dark";
    EXPECT_EQ(run.Record("paused", "menu page"), "32");
    EXPECT_EQ(run.Record("question", "menu page"), "28");
    EXPECT_EQ(run.Record("question", "assertions"), "0");
    EXPECT_EQ(run.Record("never", "frame"), "") << "it has quit by itself";
    EXPECT_GT(run.Look("paused").NumColours(), 50);
}

// The mouse opens the options and turns the music down; keys lead back, and time stands all the while.
TEST(Menus, SettingsActAndLast) {
    GameRun run("wait 300\nshot before\n" + Key("ESC") + PAGE + "mouse 640 448\nwait 100\nclick left\n" + // options
                PAGE + "mouse 0 -166\nwait 100\nclick left\n" + PAGE +                                    // sound
                "mouse 300 -137\nwait 100\nclick left 500\nwait 100\nshot quieter\n" + Key("ESC") + PAGE + Key("ESC") +
                PAGE + "shot paused\n" + Key("ESC") + "wait 300\nshot after\nquit\n");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("quieter", "menu page"), "3");
    EXPECT_EQ(run.Record("paused", "menu page"), "32");
    EXPECT_EQ(run.Record("after", "menu page"), "-1");
    EXPECT_EQ(run.Record("after", "assertions"), "0");
    EXPECT_LT(std::stoi(run.Record("after", "time")), std::stoi(run.Record("before", "time")) + 1500);
    std::ifstream file(run.Folder() / "home/Library/Application Support/Pelto/Pelto.ini");
    const std::string settings{ std::istreambuf_iterator<char>(file), {} };
    EXPECT_NE(settings.find("MusicVolume=17"), std::string::npos) << settings;
}

// The list of keys: the first row is to fire. Escape only ends the question, as START of a controller does, and leads
// back after it. Who knows the way waits for no page.
TEST(Menus, AKeyIsBoundByPressingIt) {
    GameRun run("wait 300\n" + Key("ESC") + Key("UP") + Key("UP") + Key("ENTER") + Key("ENTER") + Key("DOWN") +
                Key("ENTER") + Key("ENTER") + PAGE + PAGE + Key("K") + Key("DOWN") + Key("ENTER") + Key("ESC") +
                Pad("south") + Pad("start") + "wait 300\nshot keys\n" + Key("ESC") + "wait 40\nshot controls\nquit\n");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("keys", "menu page"), "30");
    EXPECT_EQ(run.Record("controls", "menu page"), "26");
    std::ifstream file(run.Folder() / "home/Library/Application Support/Pelto/Pelto.ini");
    const std::string settings{ std::istreambuf_iterator<char>(file), {} };
    EXPECT_NE(settings.find("PED_FIREWEAPON=kbd:PADINS,mouse:LEFT,2ndKbd:K"), std::string::npos) << settings;
    EXPECT_EQ(settings.find("joy:12"), std::string::npos) << settings;
}

// From the start menu into the game, to another size of the picture, and out again.
TEST(Menus, AKeyboardIsEnough) {
    GameRun run(PAGE + Key("ENTER") + PAGE + Key("ENTER") + "wait 1000\n" + Key("ESC") + PAGE + Key("UP") + Key("UP") +
                Key("ENTER") + PAGE + Key("DOWN") + Key("DOWN") + Key("DOWN") + Key("ENTER") + PAGE + Key("LEFT") +
                "shot offered\n" + Key("ENTER") + "wait 300\nshot smaller\n" + Key("ESC") + PAGE + Key("ESC") + PAGE +
                Key("DOWN") + Key("ENTER") + PAGE + Key("DOWN") + Key("ENTER") + "wait 9000\nshot never\nquit\n");
    run.SetEnvironment("DUNX_AUTOSHOT_MENU", "1");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("smaller", "menu page"), "40");
    EXPECT_EQ(run.Record("smaller", "assertions"), "0");
    EXPECT_LT(run.Look("smaller").width, run.Look("offered").width);
    EXPECT_EQ(run.Record("never", "frame"), "") << "it has quit by itself";
    std::ifstream file(run.Folder() / "home/Library/Application Support/Pelto/Pelto.ini");
    const std::string settings{ std::istreambuf_iterator<char>(file), {} };
    EXPECT_NE(settings.find("Width=" + std::to_string(run.Look("smaller").width)), std::string::npos) << settings;
}
