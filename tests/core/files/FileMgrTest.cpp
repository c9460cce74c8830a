#include "core/files/FileMgr.h"

#include "Reports.h"
#include "TempFolder.h"

#include <cstdio>
#include <string>

#include <gtest/gtest.h>

class FileMgr : public testing::Test {
protected:
    FileMgr() { CFileMgr::Initialise(); }
    static std::string ReadAll(const char *name, const char *mode) {
        char buffer[64];
        const int fd = CFileMgr::OpenFile(name, mode);
        const std::string text(buffer, CFileMgr::Read(fd, buffer, sizeof(buffer)));
        CFileMgr::CloseFile(fd);
        return text;
    }
    TempFolder folder;
};

TEST_F(FileMgr, FindsFilesInAnyLetterCase) {
    folder.Write("data/Maps/DEFAULT.DAT", "city");
    EXPECT_EQ(ReadAll("DATA\\maps\\default.dat  ", "r"), "city");
    CFileMgr::SetDir("DATA\\MAPS");
    EXPECT_EQ(ReadAll("Default.dat", "r"), "city");
    CFileMgr::SetDir("");
    EXPECT_EQ(CFileMgr::OpenFile("default.dat"), 0);
    EXPECT_EQ(CFileMgr::OpenFile(""), 0); // the folder itself is no file
}

TEST_F(FileMgr, BuildsFolderNames) {
    const std::string root = folder.Path().string() + "\\";
    EXPECT_EQ(CFileMgr::ms_rootDirName, root);
    CFileMgr::SetDir("DATA\\MAPS\\");
    EXPECT_EQ(CFileMgr::ms_dirName, root + "DATA\\MAPS\\");
    CFileMgr::SetDir("DATA");
    CFileMgr::ChangeDir("TXD");
    EXPECT_EQ(CFileMgr::ms_dirName, root + "DATA\\TXD\\");
    CFileMgr::ChangeDir("\\TXD");
    EXPECT_EQ(CFileMgr::ms_dirName, root + "TXD\\");
    CFileMgr::ChangeDir("\\");
    EXPECT_EQ(CFileMgr::ms_dirName, root);
}

TEST_F(FileMgr, RefusesAFolderLongerThanAnyPath) {
    CFileMgr::SetDir(std::string(CFileMgr::MAX_DIR_LENGTH, 'x').c_str());
    EXPECT_EQ(TakeReports(), 1);
    EXPECT_EQ(std::filesystem::current_path(), folder.Path());
}

TEST_F(FileMgr, FoldsLineEndsOfTexts) {
    folder.Write("a.txt", "a\r\nb\rc");
    EXPECT_EQ(ReadAll("a.txt", "r"), "a\nb\rc");
    EXPECT_EQ(ReadAll("a.txt", "rb"), "a\r\nb\rc");

    const int fd = CFileMgr::OpenFile("b.txt", "w");
    EXPECT_EQ(CFileMgr::Write(fd, "x\ny", 3), 3);
    EXPECT_EQ(CFileMgr::CloseFile(fd), 0);
    EXPECT_EQ(folder.Read("b.txt"), "x\r\ny");
}

TEST_F(FileMgr, TextsLoseTheMarkOfTheirEditor) {
    folder.Write("a.txt", "\xEF\xBB\xBFobjs\n");
    EXPECT_EQ(ReadAll("a.txt", "r"), "objs\n");
    EXPECT_EQ(ReadAll("a.txt", "rb").size(), 8u);
    char table[16];
    EXPECT_EQ(CFileMgr::LoadFile("a.txt", table, sizeof(table)), 5);
    EXPECT_STREQ(table, "objs\n");
    folder.Write("b.txt", "ab");
    EXPECT_EQ(ReadAll("b.txt", "r"), "ab");
}

TEST_F(FileMgr, ReadsLines) {
    folder.Write("a.txt", "one\r\ntwo three\n");
    char line[6];
    const int fd = CFileMgr::OpenFile("a.txt");
    EXPECT_TRUE(CFileMgr::ReadLine(fd, line, 1));
    EXPECT_STREQ(line, "");
    for(const char *expected : { "one\n", "two t", "hree\n" }) {
        EXPECT_TRUE(CFileMgr::ReadLine(fd, line, sizeof(line)));
        EXPECT_STREQ(line, expected);
    }
    EXPECT_FALSE(CFileMgr::ReadLine(fd, line, sizeof(line)));
    EXPECT_NE(CFileMgr::GetErrorReadWrite(fd), 0);
    EXPECT_FALSE(CFileMgr::Seek(fd, 4, SEEK_SET)); // false is success
    EXPECT_TRUE(CFileMgr::ReadLine(fd, line, sizeof(line)));
    EXPECT_TRUE(CFileMgr::Seek(fd, -1, SEEK_SET));
    CFileMgr::CloseFile(fd);
}

TEST_F(FileMgr, HandsOutNineteenFiles) {
    folder.Write("a", "");
    for(int fd = 1; fd < 20; fd++)
        EXPECT_EQ(CFileMgr::OpenFile("a"), fd);
    EXPECT_EQ(CFileMgr::OpenFile("a"), 0);
    EXPECT_EQ(CFileMgr::CloseFile(7), 0);
    EXPECT_EQ(CFileMgr::CloseFile(7), -1);
    EXPECT_EQ(CFileMgr::OpenFile("a"), 7);
    EXPECT_EQ(CFileMgr::CloseFile(0), -1);
    EXPECT_EQ(TakeReports(), 0);
    EXPECT_EQ(CFileMgr::CloseFile(20), -1);
    for(int fd = 1; fd < 20; fd++)
        CFileMgr::CloseFile(fd);
    EXPECT_EQ(TakeReports(), 1);
}

TEST_F(FileMgr, LoadsWholeFiles) {
    const std::string text(0x4000, 'x'); // as long as a block of reading
    folder.Write("a", text);
    folder.Write("empty", "");
    char buffer[0x4000 + 2];
    buffer[0x4001] = '!';
    EXPECT_EQ(CFileMgr::LoadFile("a", buffer, 0x4001), 0x4000);
    EXPECT_EQ(buffer, text);
    EXPECT_EQ(CFileMgr::LoadFile("empty", buffer, sizeof(buffer)), 0);
    EXPECT_STREQ(buffer, "");
    EXPECT_EQ(CFileMgr::LoadFile("none", buffer, sizeof(buffer)), -1);
    EXPECT_EQ(TakeReports(), 0);

    EXPECT_EQ(CFileMgr::LoadFile("a", buffer, 0x4000), 0x3FFF); // one too long: cut and reported
    EXPECT_EQ(TakeReports(), 1);
    EXPECT_EQ(buffer[0x3FFF], '\0');
    EXPECT_EQ(buffer[0x4001], '!');
}
