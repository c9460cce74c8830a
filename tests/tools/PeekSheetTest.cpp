#include "DemoArchive.h"
#include "TempFolder.h"
#include "TestData.h"
#include "Tool.h"

#include <gtest/gtest.h>

TEST(Peek, DrawsWhatAFileDefines) {
    TempFolder folder;
    const std::string cars = TestData("DATA/VEHICLES.IDE");
    EXPECT_NE(RunTool("peek " + cars).find("cars[0].id: 130\ncars[0].name: "), std::string::npos);
    EXPECT_EQ(RunTool("peek " + cars + " --png cars.png 2>/dev/null"), "");
    EXPECT_GT(folder.Read("cars.png").size(), 100000u) << "an empty sheet is smaller";
}

TEST(Peek, ShowsAnimations) {
    TempFolder folder;
    const std::string ped = TestData("ANIM/PED.IFP");
    const std::string facts = RunTool("peek " + ped);
    EXPECT_EQ(facts.find("animations[0].name: walk_civi\nanimations[0].seconds: 1.0"), 0u);
    EXPECT_NE(facts.find("animations[219].name: "), std::string::npos);

    // The person that moves comes from the archive beside the file.
    std::filesystem::create_symlink(TestData("models"), "models");
    const std::vector<uint8_t> van = DemoArchive(".ifp")["van.ifp"];
    folder.Write("van.ifp", std::string(van.begin(), van.end()));
    EXPECT_EQ(RunTool("peek van.ifp --png van.png 2>/dev/null"), "");
    EXPECT_GT(folder.Read("van.png").size(), 50000u) << "an empty sheet is smaller";
}
