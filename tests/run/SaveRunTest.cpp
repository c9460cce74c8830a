#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include <unistd.h>

static std::string Key(const char *name) { return "key " + std::string(name) + "\nwait 130\n"; }
static const std::string PAGE = "wait 700\n"; // until it has appeared

// He walks into the bed and saves in the last place; the next day the start menu offers him that one first.
TEST(SavedGames, BringEverythingBackByKeysAlone) {
    GameRun save(
        "wait 300\ndebug HUD|Armour and money\n"
        "debug Player|A weapon of each kind\nweather 2\nstand 574 52.5 9.4 -90\nwait 700\nkey W 1300\nwait 900\n" +
        PAGE + "shot asks\n" + Key("UP") + Key("ENTER") + PAGE + Key("ENTER") + PAGE + PAGE + "shot saved\n" +
        Key("ENTER") + "wait 300\nshot before\nquit\n");
    ASSERT_EQ(save.Play(), 0) << save.Output();
    ASSERT_EQ(save.Record("asks", "menu page"), "15");
    ASSERT_EQ(save.Record("saved", "menu page"), "18");

    GameRun load(PAGE + Key("ENTER") + PAGE + Key("DOWN") + Key("ENTER") + PAGE + "shot list\n" + Key("ENTER") + PAGE +
                 Key("ENTER") + "wait 300\nshot first\nwait 1700\nshot after\nquit\n");
    load.SetEnvironment("HOME", (save.Folder() / "home").string());
    load.SetEnvironment("DUNX_AUTOSHOT_MENU", "1");
    ASSERT_EQ(load.Play(), 0) << load.Output();
    EXPECT_EQ(load.Record("list", "menu page"), "8");
    EXPECT_EQ(load.Record("after", "menu page"), "-1");
    for(const char *field : { "money", "weapons", "armour", "weather", "scripts", "blips" })
        EXPECT_EQ(load.Record("after", field), save.Record("before", field)) << field;
    EXPECT_NEAR(std::stof(load.Record("after", "player")), std::stof(save.Record("before", "player")), 1.0f);
    EXPECT_EQ(load.Record("after", "clock").substr(0, 2), "18") << "he slept for six hours";
    EXPECT_EQ(load.Record("after", "assertions"), "0") << load.Output();
    const auto brightness = [&](const char *shot) { return load.Look(shot).Mean(0.0f, 0.0f, 1.0f, 1.0f).Sum(); };
    EXPECT_GT(load.Look("after").NumColours(), 100) << "the picture is uncovered again";
    EXPECT_LT(brightness("first"), brightness("after") / 2) << "and not all at once";
}

// Its fourth mission fails after two seconds. He sits in a car when it begins.
static const char *const SHORT_STORY = R"(
global player
global on_mission
    DECLARE_MISSION_FLAG $on_mission
    CREATE_PLAYER 0 -88.0 92.0 8.4 $player
    SET_PLAYER_CONTROL $player 1
    WAIT 3000
    LOAD_AND_LAUNCH_MISSION fourth
loop:
    WAIT 250
    GOTO loop
mission first
    TERMINATE_THIS_SCRIPT
mission second
    TERMINATE_THIS_SCRIPT
mission third
    TERMINATE_THIS_SCRIPT
mission fourth
    SCRIPT_NAME LAWYER1
    ADD_SCORE $player 7
    WAIT 2000
    PRINT_BIG M_FAIL 2000 1
    TERMINATE_THIS_SCRIPT
)";

TEST(SavedGames, GiveAFailedMissionASecondTry) {
    GameRun run("wait 500\ndebug Spawn|Spawn Car\nwait 300\ndebug Spawn|Drive the last one\nwait 7600\nshot fails\n" +
                Key("ENTER") + "wait 700\nshot again\nwait 4600\n" + Key("DOWN") + Key("ENTER") +
                "wait 900\nshot enough\nquit\n");
    run.RemoveData("DATA/main.scm");
    const std::string text = run.Folder() / "story.txt", tool = "/proc/" + std::to_string(getpid()) + "/exe";
    std::ofstream(text) << SHORT_STORY;
    const std::string assemble = (std::filesystem::canonical(tool).parent_path() / "scriptasm").string() + " build " +
                                 (run.Folder() / "Pelto.app/Contents/Resources/GameData/DATA/main.scm").string() + " " +
                                 text;
    ASSERT_EQ(system(assemble.c_str()), 0);
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("fails", "menu page"), "43");
    EXPECT_EQ(run.Record("again", "menu page"), "-1");
    EXPECT_EQ(run.Record("again", "money"), "7") << "it has begun once, and what came before is undone";
    EXPECT_EQ(run.Record("again", "vehicle"), run.Record("fails", "vehicle"));
    EXPECT_NE(run.Record("again", "vehicle"), "none");
    EXPECT_LT(std::stoi(run.Record("again", "time")), std::stoi(run.Record("fails", "time")));
    EXPECT_EQ(run.Record("enough", "menu page"), "-1") << "he has declined";
    EXPECT_EQ(run.Record("enough", "assertions"), "0") << run.Output();
}
