#include "TempFolder.h"
#include "TestArchive.h"
#include "TestData.h"
#include "Tool.h"

#include <gtest/gtest.h>

TEST(Peek, PrintsAFactALine) {
    TempFolder folder;
    folder.Write("Pelto.INI", "; mine\n[Graphics]\nWidth = 640\nTitle=a\tb\n");
    EXPECT_EQ(RunTool("peek pelto.ini"), "Graphics.Width: 640\nGraphics.Title: a\\x09b\n");
    EXPECT_EQ(RunTool("peek gone.ini 2>/dev/null"), "[1]");
    EXPECT_EQ(RunTool("peek pelto.ini --png out.png 2>/dev/null"), "[1]");
}

TEST(Peek, KnowsTheZonesOfAPlace) {
    TempFolder folder;
    folder.Write("town.ipl", "inst\n1, house, 0, 1, 2, 3\nend\n"
                             "zone\n# name, type, box, level\nHarbour, 0, 0, 0, 0, 100, 100, 50, 1\n"
                             "Pier, 1, 10, 10, 0, 20, 20, 50, 1\nbroken, 3, 1\nwest, 3, 0,0,0, 50,50,50, 2\nend\n"
                             "cull\n15, 15, 0, 10, 10, 0, 20, 20, 50, 8, 30\nend\n");
    EXPECT_EQ(RunTool("peek town.ipl --at 15 15 1"), "level: 2\ninfo: CITYINF\ndistrict: HARBOUR\nshown: PIER\n"
                                                     "attributes: 8\nwantedLevelDrop: 30\n");
    EXPECT_EQ(RunTool("peek town.ipl --at 60 15 1"), "level: 0\ninfo: CITYINF\ndistrict: HARBOUR\n"
                                                     "attributes: 0\nwantedLevelDrop: 0\n");
    EXPECT_NE(RunTool("peek town.ipl").find("map[1].label: WEST\n"), std::string::npos);
    EXPECT_EQ(RunTool("peek town.ipl --at 15 15 x 2>/dev/null"), "[2]");
}

TEST(Peek, BuildsThePathNetwork) {
    TempFolder folder;
    std::string road = "path\n1, 0, road\n2, 1, 0, -800, 0, 160, 0, 1, 1, 1, 0, 1.0\n"
                       "2, -1, 0, 800, 0, 160, 0, 1, 1, 1, 0, 1.0\n";
    for(int i = 0; i < 10; i++)
        road += "0, -1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0\n";
    folder.Write("roads.ipl", road + "end\n");
    EXPECT_NE(RunTool("peek roads.ipl").find("cars[1].position: 50 0 10\ncars[1].group: 1\ncars[1].leadsTo: 0\n"),
              std::string::npos);
    EXPECT_EQ(RunTool("peek roads.ipl --png roads.png"), "");
    EXPECT_EQ(folder.Read("roads.png").substr(1, 3), "PNG");
}

TEST(Peek, TakesPicturesOutOfATextureDictionary) {
    TempFolder folder;
    const std::string dictionary = TestData("models/particle.txd");
    EXPECT_NE(RunTool("peek " + dictionary).find("textures[0].name: white\ntextures[0].filter: 6\n"),
              std::string::npos);
    EXPECT_EQ(RunTool("peek " + dictionary + " --pngs out"), "");
    EXPECT_EQ(folder.Read("out/white.png").substr(1, 3), "PNG");
    EXPECT_EQ(RunTool("peek " + dictionary + " --png sheet.png"), "");
    EXPECT_EQ(folder.Read("sheet.png").substr(1, 3), "PNG");
}

TEST(Peek, ListsAndUnpacksArchives) {
    TempFolder folder;
    TestArchive archive;
    archive.Add("../up.txt", "x");
    archive.AddDemo("docks.col");
    archive.Write(folder, "Town");
    EXPECT_TRUE(RunTool("peek town.img")
                    .starts_with("files[0].name: ../up.txt\nfiles[0].sector: 0\n"
                                 "files[0].sectors: 1\nfiles[1].name: docks.col\n"));
    EXPECT_EQ(RunTool("peek town.dir --files out"), "");
    EXPECT_EQ(folder.Read("out/docks.col"), TestArchive::ReadDemo("docks.col"));
    EXPECT_EQ(RunTool("peek town.img/Docks.col"), RunTool("peek out/docks.col"));
    EXPECT_EQ(folder.Read("out/.._up.txt")[0], 'x') << "nothing is written outside the folder";

    std::filesystem::resize_file("Town.img", TestArchive::SECTOR);
    EXPECT_EQ(RunTool("peek town.img --files out 2>/dev/null"), "[1]");
}
