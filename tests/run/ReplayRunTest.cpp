#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <vector>

// What follows each of the words in the output, to the end of the line.
static std::vector<std::string> FindAll(const std::string &output, const std::string &words) {
    std::vector<std::string> found;
    for(size_t at = 0; (at = output.find(words, at)) != std::string::npos;) {
        at += words.size();
        found.push_back(output.substr(at, output.find('\n', at) - at));
    }
    return found;
}

// In a busy street: the last seconds again, once from memory and once from the file, and the game goes on as it was.
TEST(CityReplay, LeavesTheStreetAsItWas) {
    GameRun run("wait 1200\n"
                "key W 1000\n"
                "key F2\n"
                "shot before\n"
                "key F1\n"
                "wait 700\n"
                "shot replay\n"
                "key F1\n"
                "shot after\n"
                "key F3\n"
                "wait 300\n"
                "key F1\n"
                "key W 300\n"
                "key F1\n" // and the program ends while it plays
                "wait 200\n"
                "quit\n");
    ASSERT_EQ(run.Play(), 0) << run.Output();
    EXPECT_EQ(run.Record("after", "assertions"), "0") << run.Output();
    const std::vector<std::string> aside = FindAll(run.Output(), "the world is put aside: ");
    EXPECT_EQ(aside.size(), 3u);
    EXPECT_EQ(aside, FindAll(run.Output(), "the world is back: "));
    EXPECT_EQ(run.Record("replay", "lost"), "0");
    EXPECT_LT(std::stoi(run.Record("replay", "time")), std::stoi(run.Record("before", "time")));
    // Traffic goes on for the moments before the picture.
    EXPECT_NEAR(std::stoi(run.Record("after", "vehicles")), std::stoi(run.Record("before", "vehicles")), 2);
}
