#include "run/GameRun.h"
#include "run/MissionPlays.h"

#include <gtest/gtest.h>

// Whatever the play awaits must come.
class MissionRun : public GameRun {
public:
    explicit MissionRun(const std::string &script, int limit = 60) : GameRun("wait 500\n" + script + "quit\n") {
        SetEnvironment("DUNX_AUTOSHOT_BLIND", "1");
        SetLimit(limit);
        EXPECT_EQ(Play(), 0) << Output();
        EXPECT_EQ(Output().find("this text did not come"), std::string::npos) << Output();
        for(const char *picture : { "passed", "failed" })
            if(const std::string mission = Record(picture, "on a mission"); !mission.empty()) {
                EXPECT_EQ(mission, "0") << picture;
                EXPECT_EQ(Record(picture, "assertions"), "0") << Output();
            }
    }
    int Money(const std::string &picture) const { return std::atoi(Record(picture, "money").c_str()); }
};

static const int FIRST_MONEY = 9; // of a new game

// The first minutes of a new game: to Orla, who has sold the lighthouse, to the suitcase, in her car to the pier. Then
// he sleeps, and the next day brings the same game back.
TEST(Missions, TheFirstDayAndTheSecond) {
    const MissionRun run("near 1\n"
                         "wait 3500\n"
                         "key SPACE\n" // enough of the film
                         "await ORLA1 9000\n"
                         "hold LSHIFT\n"
                         "await CASE 9000\n"
                         "release LSHIFT\n"
                         "near 9\n"
                         "await FIGHT 6000\n"
                         "debug People|Everybody is shot\n"
                         "await TAKE 5000\n"
                         "near 0\n"
                         "await CAR 3000\n"
                         "near 4\n"
                         "wait 300\n"
                         "key F\n"
                         "await PIER 9000\n"
                         "near 1\n"
                         "await LIGHT 5000\n"
                         "key F\n"
                         "wait 2500\n"
                         "near 1\n"
                         "hold LSHIFT\n"
                         "await M_PASS 15000\n"
                         "release LSHIFT\n"
                         "wait 500\n"
                         "shot passed\n"
                         "stand 574 52.5 9.4 -90\n"
                         "wait 700\n"
                         "key W 1300\n" // into the bed
                         "wait 1600\n"
                         "key UP\nwait 130\nkey ENTER\nwait 830\n"
                         "key DOWN\nwait 130\nkey ENTER\nwait 1530\n"
                         "key ENTER\nwait 430\n"
                         "shot evening\n",
                         150);
    EXPECT_EQ(run.Money("passed"), FIRST_MONEY + 100);
    EXPECT_NE(run.Record("passed", "mark"), "") << "somebody has work";

    GameRun next("wait 700\nkey ENTER\nwait 830\nkey DOWN\nwait 130\nkey ENTER\nwait 830\n"
                 "key UP\nwait 130\nkey UP\nwait 130\nkey ENTER\nwait 830\n"
                 "key DOWN\nwait 130\nkey ENTER\nwait 2130\n"
                 "shot morning\n"
                 "near 1\n"
                 "hold LSHIFT\n"
                 "await SCHOOL 15000\n"
                 "shot work\n"
                 "quit\n");
    next.SetEnvironment("HOME", (run.Folder() / "home").string());
    next.SetLimit(150);
    next.SetEnvironment("DUNX_AUTOSHOT_MENU", "1");
    next.SetEnvironment("DUNX_AUTOSHOT_BLIND", "1");
    ASSERT_EQ(next.Play(), 0) << next.Output();
    for(const char *field : { "money", "scripts", "blips", "weapons" })
        EXPECT_EQ(next.Record("morning", field), run.Record("evening", field)) << field;
    EXPECT_EQ(next.Output().find("this text did not come"), std::string::npos) << "the second mission begins";
    EXPECT_EQ(next.Record("work", "on a mission"), "1");
    EXPECT_EQ(next.Record("work", "assertions"), "0") << next.Output();
}

// Fetched, repainted under the eyes of the police, and delivered.
TEST(Missions, BorrowedDuchessIsPassed) {
    const MissionRun run(FETCH_THE_DUCHESS + std::string("debug HUD|Armour and money\n"
                                                         "stand 500.5 110 9 0\n"
                                                         "key W 2100\n"
                                                         "key S 300\n"
                                                         "await HOME 15000\n"
                                                         "shot painted\n"
                                                         "stand 501 109 9 0\n"
                                                         "await M_PASS 6000\n"
                                                         "wait 500\n"
                                                         "shot passed\n"));
    EXPECT_EQ(run.Record("stars", "vehicle"), "oldcoupe");
    EXPECT_EQ(run.Record("stars", "stars"), "2");
    EXPECT_EQ(run.Record("painted", "stars"), "0");
    EXPECT_EQ(run.Money("passed"), run.Money("painted") + 400);
}

TEST(Missions, BorrowedDuchessFailsInTheHarbour) {
    const MissionRun run(FETCH_THE_DUCHESS + std::string("stand 100 170 8 0\n"
                                                         "await M_FAIL 15000\n"
                                                         "shot failed\n"));
    EXPECT_EQ(run.Record("failed", "vehicle"), "oldcoupe");
}

// By helicopter from the airfield to a tower, through rings over the hill, and down among the houses.
TEST(Missions, AirMail) {
    const MissionRun run("mission 11\n"
                         "hold LSHIFT\n"
                         "await HELI 9000\n"
                         "release LSHIFT\n"
                         "near 3\n"
                         "wait 500\n"
                         "key F\n"
                         "await ROOF 9000\n"
                         "stand 338 -19 58 0\n"
                         "await FLY 25000\n"
                         "near 0\nwait 200\nnear 0\nwait 200\nnear 0\nwait 200\n"
                         "near 0\nwait 200\nnear 0\nwait 200\nnear 0\n"
                         "await LAND 4000\n"
                         "near 0\n"
                         "await M_PASS 9000\n"
                         "wait 500\n"
                         "shot passed\n");
    EXPECT_EQ(run.Money("passed"), FIRST_MONEY + 1500);
}

// The others take minutes. After a change of what missions use:
//     run_tests --gtest_also_run_disabled_tests --gtest_filter='*AllMissions*'
class AllMissions : public testing::TestWithParam<MissionPlay> {};

TEST_P(AllMissions, IsPassed) {
    const MissionRun run(std::string(GetParam().script) + "release LSHIFT\nwait 500\nshot passed\n", 400);
    const int SMALL_CHANGE = 60; // lies about in the streets
    EXPECT_NEAR(run.Money("passed"), FIRST_MONEY + GetParam().reward, SMALL_CHANGE);
}

TEST_P(AllMissions, FailsWithThePlayer) {
    if(GetParam().number == 0)
        GTEST_SKIP() << "nobody races on foot";
    const MissionRun run("mission " + std::to_string(GetParam().number) + "\n" +
                             "hold LSHIFT\n"
                             "wait 6000\n" // nobody dies while people talk
                             "release LSHIFT\n"
                             "debug Player|Dies\n"
                             "await M_FAIL 15000\n"
                             "shot failed\n",
                         100);
    EXPECT_EQ(run.Money("failed"), FIRST_MONEY);
}

INSTANTIATE_TEST_SUITE_P(DISABLED_, AllMissions, testing::ValuesIn(missionPlays),
                         [](const testing::TestParamInfo<MissionPlay> &info) { return info.param.name; });
