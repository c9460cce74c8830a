#include "run/GameRun.h"
#include "run/SideWorks.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

class SideWorks : public testing::TestWithParam<SideWork> {};

// All of them take a quarter of an hour:
//     run_tests --gtest_also_run_disabled_tests --gtest_filter='*SideWorks*'
TEST_P(SideWorks, AreWon) {
    const SideWork &work = GetParam();
    GameRun run("wait 500\n"
                "debug Player|The police looks away, or here again\n" // he is no careful driver
                "shot start\n" +
                work.Play(false) + "shot counted\nquit\n");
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
