#include "run/GameRun.h"

#include <gtest/gtest.h>

// To Tib at her paint shop, and into the car that she wants. The key to run skips what people say.
static const char *const FETCH_THE_CAR = "wait 500\n"
                                         "stand 510 108 9 180\n"
                                         "hold LSHIFT\n"
                                         "await FETCH 9000\n"
                                         "release LSHIFT\n"
                                         "stand -61 0 13 180\n"
                                         "wait 300\n"
                                         "key F\n"
                                         "await STARS 8000\n"
                                         "shot stars\n";

class MissionRun : public GameRun {
public:
    explicit MissionRun(const std::string &script) : GameRun(FETCH_THE_CAR + script + "quit\n") {
        SetEnvironment("DUNX_AUTOSHOT_BLIND", "1");
        EXPECT_EQ(Play(), 0) << Output();
        EXPECT_EQ(Output().find("this text did not come"), std::string::npos) << Output();
        EXPECT_EQ(Record("stars", "vehicle"), "oldcoupe");
        EXPECT_EQ(Record("stars", "stars"), "2");
    }
};

// Fetched, repainted under the eyes of the police, and delivered.
TEST(Missions, BorrowedDuchessIsPassed) {
    const MissionRun run("debug HUD|Armour and money\n"
                         "stand 500.5 110 9 0\n"
                         "key W 2100\n"
                         "key S 300\n"
                         "await HOME 15000\n"
                         "shot painted\n"
                         "stand 501 109 9 0\n"
                         "await M_PASS 6000\n"
                         "wait 500\n"
                         "shot passed\n");
    EXPECT_EQ(run.Record("painted", "stars"), "0");
    EXPECT_EQ(run.Record("passed", "on a mission"), "0");
    EXPECT_EQ(run.Record("passed", "title"), "MISSION PASSED! $~1~");
    EXPECT_EQ(run.Record("passed", "assertions"), "0") << run.Output();
    EXPECT_EQ(std::stoi(run.Record("passed", "money")), std::stoi(run.Record("painted", "money")) + 400);
}

TEST(Missions, BorrowedDuchessFailsInTheHarbour) {
    const MissionRun run("stand 100 170 8 0\n"
                         "await M_FAIL 15000\n"
                         "shot failed\n");
    EXPECT_EQ(run.Record("failed", "on a mission"), "0");
    EXPECT_EQ(run.Record("failed", "assertions"), "0") << run.Output();
}
