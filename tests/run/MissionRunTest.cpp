#include "ScriptText.h"
#include "TestData.h"
#include "run/Days.h"
#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

// Whatever the play awaits must come.
class MissionRun : public GameRun {
public:
    explicit MissionRun(const std::string &script, int limit = 240) : GameRun("wait 500\n" + script + "quit\n") {
        SetWindow(320, 180); // nobody looks at the pictures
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

static void ExpectPassed(const MissionPlay &play) {
    const std::string PURSE = "debug HUD|Armour and money\nshot start\n"; // by then he has earned some
    const MissionRun run(PURSE + play.script + "wait 500\nshot passed\n", 400);
    EXPECT_NEAR(run.Money("passed"), run.Money("start") + play.reward, play.moreOrLess);
}

// The town's next version, with a mission more. All code has moved.
static void AddMission(GameRun &run) {
    const std::string name = "DATA/main.scm";
    std::ifstream file(TestData(name), std::ios::binary);
    const std::vector<uint8_t> script{ std::istreambuf_iterator<char>(file), {} };
    std::string errors;
    const std::string text = DisassembleScript(script, errors) + "\nmission\nTERMINATE_THIS_SCRIPT\n";
    run.SetData(name, AssembleScript({ { "the next version", text } }, errors));
    EXPECT_EQ(errors, "");
}

// The first minutes of a new game: to Orla, who has sold the lighthouse, to the suitcase, in her car to the pier. Then
// he sleeps, and the next day brings the same game back, in a new version of the town, too.
TEST(Missions, TheFirstDayAndTheSecond) {
    const std::string day = FindPlay(2).script;
    const MissionRun run("near 1\n" + day.substr(day.find('\n') + 1) + "wait 500\nshot passed\n" + Sleep(true), 150);
    EXPECT_EQ(run.Money("passed"), FIRST_MONEY + 100);
    EXPECT_NE(run.Record("passed", "mark"), "") << "somebody has work";
    EXPECT_EQ(run.Record("evening", "health"), "100") << "who sleeps is rested";

    for(const bool isNewVersion : { false, true }) {
        SCOPED_TRACE(isNewVersion);
        GameRun next(WAKE_UP + "near 1\n"
                               "await SCHOOL 15000 LSHIFT\n"
                               "shot work\n"
                               "quit\n");
        if(isNewVersion)
            AddMission(next);
        next.SetEnvironment("HOME", (run.Folder() / "home").string());
        next.SetEnvironment("DUNX_AUTOSHOT_MENU", "1");
        ASSERT_EQ(next.Play(), 0) << next.Output();
        for(const char *field : { "money", "blips", "weapons" })
            EXPECT_EQ(next.Record("morning", field), run.Record("evening", field)) << field;
        if(!isNewVersion) {
            EXPECT_EQ(next.Record("morning", "scripts"), run.Record("evening", "scripts"));
        }
        EXPECT_EQ(next.Output().find("this text did not come"), std::string::npos) << "the second mission begins";
        EXPECT_EQ(next.Record("work", "on a mission"), "1");
        // The log says in which two numbers the scripts differ.
        EXPECT_EQ(next.Record("work", "assertions"), isNewVersion ? "2" : "0") << next.Output();
    }
}

// He comes running, with a key held, and still hears what he is told; who skips that by a click does not shoot. He
// dies, and gets up on the same evening.
TEST(Missions, TheFirstDayIsNeverLost) {
    const std::string day = FindPlay(2).script;
    const MissionRun run(day.substr(0, day.find("await ORLA1")) + "weapon 17\n"
                                                                  "hold LSHIFT\n"
                                                                  "await ORLA1 9000\n"
                                                                  "await ORLA2 7000\n"
                                                                  "release LSHIFT\n"
                                                                  "await CASE 9000 NUM0\n"
                                                                  "wait 500\n"
                                                                  "shot alive\n"
                                                                  "debug Player|Dies\n"
                                                                  "await GETSUP 15000\n"
                                                                  "wait 6500\n"
                                                                  "near 9\n"
                                                                  "await FIGHT 6000\n"
                                                                  "shot again\n");
    EXPECT_NE(run.Record("alive", "weapons").find("17/200"), std::string::npos);
    EXPECT_EQ(run.Money("again"), FIRST_MONEY);
    EXPECT_EQ(run.Record("again", "clock").substr(0, 2), run.Record("alive", "clock").substr(0, 2));
    EXPECT_EQ(run.Record("again", "on a mission"), "1");
}

// Fetched, refused with the police behind her, repainted under their eyes, and delivered.
TEST(Missions, BorrowedDuchessIsPassed) {
    const MissionRun run(FETCH_THE_DUCHESS + "stand 313 107 9 0\nawait SEEN 9000\n" + "debug HUD|Armour and money\n" +
                         HAVE_IT_PAINTED + "shot painted\n" + LEAVE_IT_IN_THE_SHED +
                         "await M_PASS 9000\nwait 500\nshot passed\n");
    EXPECT_EQ(run.Record("stars", "vehicle"), "oldcoupe");
    EXPECT_EQ(run.Record("stars", "stars"), "2");
    EXPECT_EQ(run.Record("painted", "stars"), "0");
    EXPECT_EQ(run.Money("passed"), run.Money("painted") + 600) << "without a scratch";
}

TEST(Missions, BorrowedDuchessFailsInTheHarbour) {
    const MissionRun run(FETCH_THE_DUCHESS + std::string("stand 100 170 8 0\n"
                                                         "await M_FAIL 15000\n"
                                                         "shot failed\n"));
    EXPECT_EQ(run.Record("failed", "vehicle"), "oldcoupe");
}

// What he shall fetch bursts behind the town hall, while he stands on Orla's mark: her mission waits until he comes
// back.
TEST(Missions, WhoFailsOnAMarkLeavesItFirst) {
    const std::string bursts = "debug Physics|Explosion before the camera, with a list\nwait 300\n";
    const MissionRun run("mission 4\n"
                         "await FETCH 9000 LSHIFT\n"
                         "stand -86 74 9 0\n"
                         "view -61 -14 12 0 -5\n" +
                         bursts + bursts + bursts +
                         "await M_FAIL 9000\n"
                         "wait 4000\n"
                         "shot failed\n"
                         "stand -86 70 9 0\n"
                         "wait 500\n"
                         "stand -86 74 9 0\n"
                         "wait 500\n"
                         "shot again\n");
    EXPECT_EQ(run.Record("failed", "menu page"), "-1") << "he is still reading why";
    EXPECT_EQ(run.Record("again", "on a mission"), "1");
}

// What he is sent to bursts before he gets there. Each mission says so and ends, and leaves nothing to the next one.
TEST(Missions, EndWithTheVehicleThatTheyNeed) {
    const struct {
        int number;
        const char *sent, *lost;
    } missions[] = {
        { 4, "FETCH", "WRECK" },  { 5, "GETCAB", "WRECK" }, { 6, "BOAT", "REEF" },    { 11, "HELI", "WRECK" },
        { 12, "TRUCK", "SCRAP" }, { 14, "BOAT", "SCRAP" },  { 15, "TAKE1", "SCRAP" },
    };
    const std::string noMore = "wait 6000\nkey DOWN\nwait 150\nkey ENTER\nwait 1200\n"; // "Try again? No"
    std::string play = "wait 3000\nshot before\n";
    for(const auto &mission : missions)
        play += "mission " + std::to_string(mission.number) + "\nawait " + mission.sent +
                " 9000 LSHIFT\ndestroy\nawait " + mission.lost + " 3000\nawait M_FAIL 3000\n" + noMore;
    const MissionRun run(play + "shot failed\n");
    EXPECT_EQ(run.Record("failed", "blips"), run.Record("before", "blips"));
}

// By helicopter from the airfield to a tower, through rings over the hill, and down among the houses.
TEST(Missions, AirMail) { ExpectPassed(FindPlay(11)); }

// The others take minutes. After a change of what missions use:
//     run_tests --gtest_also_run_disabled_tests --gtest_filter='*AllMissions*'
class AllMissions : public testing::TestWithParam<MissionPlay> {};

TEST_P(AllMissions, IsPassed) { ExpectPassed(GetParam()); }

TEST_P(AllMissions, FailsWithThePlayer) {
    if(GetParam().number == 0 || GetParam().number == 2)
        GTEST_SKIP() << "nobody races on foot, and the first day is never lost";
    const MissionRun run(GetDeath(GetParam().script) + "shot failed\n", 100);
    EXPECT_EQ(run.Money("failed"), FIRST_MONEY);
}

// Each with the text behind which its clock runs, and what is said when it has run out.
TEST(Missions, DISABLED_EndWhenTheTimeIsUp) {
    const struct {
        int number;
        const char *clockRuns, *timeIsUp;
    } clocks[] = {
        { 3, "await SCHOOL", "await LATE 365000" },
        { 8, "await DRIVE", "await LATE 185000" },
        { 14, "await BEACHX", "await REEF 305000" },
        { 15, "await TAKE1", "await LATE 725000" },
    };
    for(const auto &clock : clocks) {
        SCOPED_TRACE(FindPlay(clock.number).name);
        const std::string play = FindPlay(clock.number).script;
        const size_t begins = play.find('\n', play.find(clock.clockRuns)) + 1;
        MissionRun(play.substr(0, begins) + clock.timeIsUp +
                   "\nawait M_FAIL 1000\nwait 3000\nshot failed\n"); // he reads why
    }
    MissionRun("drive 146 200 98 9 90\nwait 500\nkey CAPSLOCK 200\nawait AMBU1 9000\nawait JOBLATE 95000\n");
}

INSTANTIATE_TEST_SUITE_P(DISABLED_, AllMissions, testing::ValuesIn(missionPlays),
                         [](const testing::TestParamInfo<MissionPlay> &info) { return info.param.name; });
