#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <ostream>

// What there is to do beside the story, each from its start to its reward by somebody who drives himself: nobody sets
// him down at a mark. Who is late or falls off his bike tries again, as a player would.
struct SideWork {
    const char *name;
    std::string begins; // where and in what, until the clock runs
    const char *won;    // the texts that tell it
    const char *lost;
    int pace = 0;         // m/s; 0 for that of somebody who has time
    std::string way = ""; // before he follows the marks
    bool followsMarks = true;
};
static void PrintTo(const SideWork &work, std::ostream *out) { *out << work.name; }

static const std::string startsShift = "wait 500\nkey CAPSLOCK 200\nwait 1500\n",
                         startsRace = "wait 500\nmission 0\nawait GO 9000\n",
                         startsClock = "wait 500\nmission 0\nwait 3000\n",
                         startsToys = "wait 500\nmission 16\nwait 3000\n",
                         startsBumper = "wait 500\nmission 1\nawait RULES 5000\n";
static const char shiftEnds[] = "JOBLATE/JOBOFF/DEAD/BUSTED", othersWin[] = "SECOND/THIRD/WALKS/DEAD";

// He stops at a corner, where three customers come; the tune plays on to the next one.
static std::string SellAtCorners() {
    static const char *const corners[] = { "-172 103", "-100 103", "-20 103", "60 103",
                                           "132 60",   "132 -20",  "60 -30",  "-14 -25" };
    std::string play;
    for(const char *corner : corners)
        play += std::string("travel there 60000 ") + corner + " 12\npad 0 r1 1\nwait 1500\npad 0 r1 0\n" +
                (corner == corners[0] ? "pad 0 leftstick 1\nwait 60\npad 0 leftstick 0\n" : "") +
                "await JOBLEV/ICE9 70000\n" + (corner == corners[7] ? "" : "wait 3500\n");
    return play;
}

static std::string RollInCircles() {
    std::string play = "hold A\n";
    for(int second = 0; second < 100; second++)
        play += "key W 700\nwait 300\n";
    return play + "release A\n";
}

static const SideWork sideWorks[] = {
    { "Taxi", "drive 150 373.9 100 9 180\n" + startsShift, "TAXIALL", shiftEnds, 22 },
    { "Ambulance", "drive 146 235 -50 11 0\n" + startsShift, "AMBU9", shiftEnds },
    { "FireEngine", "drive 137 -514 30 9 90\n" + startsShift, "FIRE9", shiftEnds },
    { "Police", "drive 157 225 -34 10 90\n" + startsShift, "COP9", shiftEnds, 28 },
    { "FishSuppers", "drive 178 -166 108 9 90\n" + startsShift, "FISH9", shiftEnds },
    { "IceCream", "drive 153 -250 102 9 270\n" + startsShift, "ICE9", shiftEnds, 0, SellAtCorners() },
    { "Cars", "drive 205 204 98 9 270\n" + startsRace, "WON", othersWin, 28 },
    { "Scooters", "drive 192 -135 102 9 270\n" + startsRace, "WON", othersWin, 20 },
    { "DirtBikes", "drive 198 -350 84 9 103\n" + startsRace, "WON", othersWin, 17 },
    { "Boats", "drive 182 -298 146 7 0\n" + startsClock, "PAR", "SLOW/DEAD", 0,
      "travel there 60000 -310 300\ntravel there 60000 -230 305\n" // round the pier
      "travel there 60000 -150 200\ntravel there 60000 0 260\ntravel there 60000 150 300\n"
      "travel there 60000 240 250\ntravel there 60000 0 260\ntravel there 60000 -230 305\n"
      "travel there 60000 -310 300\n" },
    { "Helicopters", "drive 199 466 -325 16 0\n" + startsClock, "PAR", "SLOW/DEAD" },
    { "ToyCars", "stand 341 -52 10 180\n" + startsToys, "TOYWON", "TOYLATE/TOYBNG" },
    { "ToyHelicopters", "stand 371 -52 10 180\n" + startsToys, "TOYWON", "TOYLATE/TOYBNG" },
    { "BumperSunday", "drive 131 566 -101 12 0\n" + startsBumper, "ROLLS", "DENT/OUTOF/DEAD", 0, RollInCircles(),
      false },
};

class SideWorks : public testing::TestWithParam<SideWork> {};

// All of them take a quarter of an hour:
//     run_tests --gtest_also_run_disabled_tests --gtest_filter='*SideWorks*'
TEST_P(SideWorks, AreWon) {
    const SideWork &work = GetParam();
    const std::string follows =
        work.followsMarks ? std::string("travel ") + work.won + "/" + work.lost + " 1800000\n" : "";
    GameRun run("wait 500\n"
                "debug Player|The police looks away, or here again\n" // he is no careful driver
                "pace " +
                std::to_string(work.pace) + "\nshot start\nuntil " + work.won + " 12\n" + work.begins + "shot begun\n" +
                work.way + follows + "shot end\nwait 9000\nrepeat\nshot counted\nquit\n");
    run.SetWindow(320, 180);
    run.SetLimit(1500);
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Output().find("what it was for did not come"), std::string::npos);
    EXPECT_EQ(run.Record("end", "assertions"), "0") << run.Output();
    EXPECT_GT(std::atof(run.Record("counted", "progress").c_str()), std::atof(run.Record("start", "progress").c_str()));
    const auto time = [&](const char *picture) { return std::atoi(run.Record(picture, "time").c_str()) / 1000; };
    std::printf("%-16s %5d s, the last try %5d s\n", work.name, time("end") - time("start"),
                time("end") - time("begun"));
}

INSTANTIATE_TEST_SUITE_P(DISABLED_, SideWorks, testing::ValuesIn(sideWorks),
                         [](const testing::TestParamInfo<SideWork> &info) { return info.param.name; });
