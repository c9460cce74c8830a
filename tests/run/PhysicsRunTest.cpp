#include "run/GameRun.h"

#include <gtest/gtest.h>

// On the market: things fall on a heap, an explosion scatters them and the tables around.
static const char *const market = "view -60 78 12.5 -15 -12\n"
                                  "wait 1500\n"
                                  "debug Physics|Drop things before the camera\n"
                                  "wait 1500\n"
                                  "debug Physics|Explosion before the camera, with a list\n"
                                  "wait 1500\n"
                                  "shot after\n"
                                  "quit\n";

TEST(PhysicsRun, ExplosionScattersTheMarketTheSameWayEachTime) {
    std::string lists[2], pictures[2];
    for(int i = 0; i < 2; i++) {
        GameRun run(market);
        ASSERT_EQ(run.Play(), 0) << run.Output();
        EXPECT_EQ(run.Record("after", "assertions"), "0") << run.Output();
        const std::string output = run.Output();
        const size_t list = output.find("explosion at");
        ASSERT_NE(list, std::string::npos) << output;
        lists[i] = output.substr(list, output.find("[DBG]: ", output.rfind(" m: ")) - list);
        const GameRun::Picture picture = run.Look("after");
        pictures[i].assign(reinterpret_cast<const char *>(picture.pixels.data()), picture.pixels.size());
    }
    EXPECT_NE(lists[0].find("woodcrate1"), std::string::npos);
    EXPECT_NE(lists[0].find("broken"), std::string::npos);
    EXPECT_NE(lists[0].find("thrown"), std::string::npos);
    EXPECT_EQ(lists[0], lists[1]);
    EXPECT_TRUE(pictures[0] == pictures[1]) << "the same throw ends elsewhere";
}
