#include "run/DayScenes.h"
#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <string>

static const int SECONDS_OF_A_ROUND = 280; // when other runs take their share of the machine
#ifdef __SANITIZE_ADDRESS__
static const int MOST_MEMORY = 2000; // MB; what was freed stays for a while, so that its use is noticed
#else
static const int MOST_MEMORY = 900;
#endif

static const std::string DRIVE_ACROSS_TOWN = "drive 140 204 98 9 270\nwait 1500\nshot leaves\n"
                                             "hold W\nwait 4000\nkey A 500\nwait 4000\nrelease W\nshot arrives\n";

// One round takes more than seven hours of the town, of which he sleeps six. PELTO_ROUNDS plays more, each in other
// weather:
//     PELTO_ROUNDS=8 build/sanitize/bin/run_tests --gtest_filter='Day.*'
static int GetNumRounds() {
    const char *wanted = std::getenv("PELTO_ROUNDS");
    return wanted ? std::max(std::atoi(wanted), 1) : 1;
}

// He does whatever can be done in the town. Nothing is reported, nobody is lost, and nothing fills up.
TEST(Day, LeavesNothingBehind) {
    const int numRounds = GetNumRounds();
    std::string script = "wait 500\n" + DRIVE_ACROSS_TOWN;
    for(int round = 0; round < numRounds; round++) {
        script += "weather " + std::to_string(round % 7) + "\n";
        for(const DayScene &scene : dayScenes)
            script += "say " + std::string(scene.name) + "\n" + scene.script;
        script += "shot round" + std::to_string(round) + "\n";
    }
    GameRun run(script + "quit\n");
    run.SetLimit(numRounds * SECONDS_OF_A_ROUND * (numRounds > 1 ? 20 : 1)); // the sanitizers take their time
    run.SetWindow(480, 270);
    ASSERT_EQ(run.Play(), 0) << run.Output();

    const auto number = [&run](int round, const char *field) {
        const std::string text = run.Record("round" + std::to_string(round), field);
        return text.empty() ? -1 : std::stoi(text);
    };
    EXPECT_EQ(run.Record("arrives", "files waited for"), run.Record("leaves", "files waited for"))
        << "a frame waited for the disk";
    const std::pair<const char *, int> limits[] = { { "references", 400 },    { "list nodes", 20000 },
                                                    { "entry nodes", 2900 },  { "collision models", 2200 },
                                                    { "sound objects", 20 },  { "objects", 300 },
                                                    { "memory", MOST_MEMORY } };
    for(int round = 0; round < numRounds; round++) {
        EXPECT_EQ(number(round, "assertions"), 0) << run.Output();
        EXPECT_EQ(number(round, "lost"), 0) << "somebody is nowhere";
        EXPECT_EQ(number(round, "menu page"), -1) << "the saved game was loaded";
        for(const auto &[field, limit] : limits) {
            EXPECT_GT(number(round, field), 0) << field;
            EXPECT_LT(number(round, field), limit) << field << " in round " << round;
        }
    }
}
