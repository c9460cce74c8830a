#include "DemoArchive.h"
#include "TempFolder.h"
#include "Tool.h"

#include <gtest/gtest.h>

TEST(Peek, ShowsTheTreeOfAModel) {
    TempFolder folder;
    const std::vector<uint8_t> taxi = DemoArchive(".dff")["taxi.dff"];
    ASSERT_FALSE(taxi.empty());
    folder.Write("taxi.dff", std::string(taxi.begin(), taxi.end()));
    const std::string facts = RunTool("peek taxi.dff");
    for(const char *fact : { "frames[0].name: taxi\n", ".name: wheel_lf_dummy\n",
                             "atomics[0].geometry: ", "geometries[0].triangles: ", "lights: 0\n" })
        EXPECT_NE(facts.find(fact), std::string::npos) << fact;
    EXPECT_EQ(RunTool("peek taxi.dff --png taxi.png"), "");
    EXPECT_EQ(folder.Read("taxi.png").substr(1, 3), "PNG");

    folder.Write("cut.dff", std::string(taxi.begin(), taxi.begin() + 5000));
    EXPECT_EQ(RunTool("peek cut.dff 2>/dev/null"), "[1]");
}
