#include "skel/CrossPlatform.h"

#include "TempFolder.h"

#include <cstdlib>
#include <string>

#include <gtest/gtest.h>

static std::string Corrected(const std::string &path) {
    char *result = casepath(path.c_str(), false);
    const std::string text = result;
    free(result);
    return text;
}

TEST(CasePath, FindsTheSpellingOnDisk) {
    TempFolder folder;
    folder.Write("Models/Coll/PEDS.COL", "");
    folder.Write("Save", "");
    folder.Write("save", "");
    const std::string root = folder.Path();
    const struct {
        std::string path, expected;
    } cases[] = {
        { "models\\coll\\peds.col", "./Models/Coll/PEDS.COL" },
        { "models//COLL\\", "./Models/Coll/" },
        { "MODELS/coll/peds.col \r\n", "./Models/Coll/PEDS.COL" },
        { root + "\\\\models", root + "/Models" },
        { "models\\Gone\\coll", "./Models/Gone/coll" }, // what is missing stays as written, and all behind it
        { "models\\coll\\peds.col\\X", "./Models/Coll/PEDS.COL/X" },
        { "Save", "./Save" }, // the exact name wins over a neighbour
        { "save", "./save" },
        { "..\\" + folder.Path().filename().string(), "./../" + folder.Path().filename().string() },
        { "", "./" },
        { "  ", "./" },
        { "\\", "/" },
    };
    for(const auto &c : cases)
        EXPECT_EQ(Corrected(c.path), c.expected) << c.path;
    EXPECT_EQ(casepath("Models/Coll", true), nullptr);
}

TEST(CasePath, RenamesOverNothing) {
    TempFolder folder;
    folder.Write("a.txt", "a");
    folder.Write("B.txt", "b");
    EXPECT_EQ(_caserename("A.TXT", "B.txt"), -1);
    EXPECT_EQ(_caserename("A.TXT", "b.TXT"), -1); // the same file for the player
    EXPECT_EQ(folder.Read("B.txt"), "b");
    EXPECT_EQ(_caserename("A.TXT", "c.txt"), 0);
    EXPECT_EQ(folder.Read("c.txt"), "a");
}

TEST(FindFile, ListsFilesByTheirEnding) {
    TempFolder folder;
    folder.Write("Skins/a.BMP", "");
    folder.Write("Skins/b.txt", "");
    folder.Write("Skins/c.bmp/inside", "");
    std::filesystem::create_symlink("gone", "Skins/d.bmp");
    std::filesystem::create_directory("empty");
    WIN32_FIND_DATA found;
    DIR *listing = FindFirstFile("skins\\*.bmp", &found);
    ASSERT_NE(listing, nullptr);
    EXPECT_STREQ(found.cFileName, "a.BMP");
    SYSTEMTIME then, now;
    FileTimeToSystemTime(&found.ftLastWriteTime, &then);
    GetLocalTime_CP(&now);
    EXPECT_NEAR(then.wYear, now.wYear, 1);
    EXPECT_EQ(FindNextFile(listing, &found), 0);
    closedir(listing);
    EXPECT_EQ(FindFirstFile("empty\\*", &found), nullptr);
    EXPECT_EQ(FindFirstFile("none\\*.bmp", &found), nullptr);
    EXPECT_EQ(FindFirstFile(std::string(2000, 'x').append("*").c_str(), &found), nullptr);
}

TEST(Dates, ConvertFromSeconds) {
    const int64_t leapDay = 1078012799; // 28 February 2004, 23:59:59
    SYSTEMTIME time;
    FileTimeToSystemTime(&leapDay, &time);
    EXPECT_EQ(time.wYear, 2004);
    EXPECT_EQ(time.wMonth, 2);
    EXPECT_EQ(time.wDay, 28);
    EXPECT_EQ(time.wDayOfWeek, 6);
    EXPECT_EQ(time.wHour * 10000 + time.wMinute * 100 + time.wSecond, 235959);
    char text[16];
    EXPECT_EQ(GetDateFormat(0, 0, &time, nullptr, text, sizeof(text)), 8);
    EXPECT_STREQ(text, "02/28/04");
    EXPECT_EQ(GetDateFormat(0, 0, &time, nullptr, text, 4), 0);
    EXPECT_STREQ(text, "");
}

TEST(Texts, ChangeInPlace) {
    char text[] = "Qor \xE4 9 \t\n";
    EXPECT_STREQ(trim(text), "Qor \xE4 9");
    EXPECT_STREQ(strupr(text), "QOR \xE4 9");
    EXPECT_STREQ(strlwr(text), "qor \xE4 9");
    EXPECT_EQ(trim(nullptr), nullptr);
    wchar *wide = AllocUnicode("a\xE4");
    EXPECT_EQ(std::u16string(wide), u"a\u00E4");
    free(wide);
}
