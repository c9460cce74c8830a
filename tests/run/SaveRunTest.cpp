#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <string>

static std::string Key(const char *name) { return "key " + std::string(name) + "\nwait 130\n"; }
static const std::string PAGE = "wait 700\n"; // until it has appeared

// He walks into the bed and saves in the last place; the next day he begins with the start menu.
TEST(SavedGames, BringEverythingBackByKeysAlone) {
    GameRun save(
        "wait 300\ndebug HUD|Armour and money\n"
        "debug Player|A weapon of each kind\nweather 2\nstand 574 52.5 9.4 -90\nwait 700\nkey W 1300\nwait 900\n" +
        PAGE + "shot asks\n" + Key("UP") + Key("ENTER") + PAGE + Key("DOWN") + Key("ENTER") + PAGE + PAGE +
        "shot saved\n" + Key("ENTER") + "wait 300\nshot before\nquit\n");
    ASSERT_EQ(save.Play(), 0) << save.Output();
    ASSERT_EQ(save.Record("asks", "menu page"), "15");
    ASSERT_EQ(save.Record("saved", "menu page"), "18");

    GameRun load(PAGE + Key("ENTER") + PAGE + Key("DOWN") + Key("ENTER") + PAGE + Key("UP") + Key("UP") +
                 "shot list\n" + Key("ENTER") + PAGE + Key("DOWN") + Key("ENTER") + "wait 2000\nshot after\nquit\n");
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
    EXPECT_GT(load.Look("after").NumColours(), 100) << "the picture is uncovered again";
}
