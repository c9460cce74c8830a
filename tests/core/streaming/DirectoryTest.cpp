#include "core/streaming/Directory.h"
#include "Reports.h"
#include "TempFolder.h"
#include "core/files/FileMgr.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace std::string_literals;

static CDirectory::DirectoryInfo Entry(const char *name, uint32_t offset, uint32_t size) {
    CDirectory::DirectoryInfo entry{ offset, size, "" };
    memcpy(entry.name, name, strnlen(name, sizeof(entry.name)));
    return entry;
}

struct DirectoryTest : testing::Test {
    TempFolder folder;
    uint32_t offset = 7, size = 7;

    DirectoryTest() { CFileMgr::Initialise(); }
    bool Finds(const CDirectory &directory, const char *name, uint32_t atOffset, uint32_t ofSize) {
        return directory.FindItem(name, offset, size) && offset == atOffset && size == ofSize;
    }
};

TEST_F(DirectoryTest, FirstEntryOfANameWinsInAnyLetterCase) {
    CDirectory directory(4);
    directory.AddItem(Entry("Harbour.dff", 5, 2), 1);
    directory.AddItem(Entry("HARBOUR.DFF", 9, 1));
    EXPECT_EQ(directory.numEntries, 1);
    EXPECT_TRUE(Finds(directory, "harbour.DFF", 0x1000005, 2));
    offset = size = 7;
    EXPECT_FALSE(directory.FindItem("harbour", offset, size));
    EXPECT_TRUE(offset == 7 && size == 7);
}

TEST_F(DirectoryTest, FullDirectoryTakesNoMore) {
    CDirectory directory(1);
    directory.AddItem(Entry("a.dff", 1, 1));
    directory.AddItem(Entry("b.dff", 2, 1));
    EXPECT_EQ(TakeReports(), 1);
    EXPECT_EQ(directory.numEntries, 1);
}

TEST_F(DirectoryTest, FileIsAnArrayOfEntries) {
    CDirectory written(3);
    written.AddItem(Entry("a.dff", 5, 2));
    written.AddItem(Entry("twenty-four-characters-x", 7, 1)); // no room for an end mark
    ASSERT_TRUE(written.WriteDirFile("A.DIR"));
    EXPECT_EQ(folder.Read("A.DIR").substr(0, 32), "\5\0\0\0\2\0\0\0a.dff"s.append(19, '\0'));

    folder.Write("A.DIR", folder.Read("A.DIR") + "\1\0\0\0\2\0\0\0cut.d"s);
    CDirectory read(3);
    read.ReadDirFile("a.dir");
    EXPECT_EQ(read.numEntries, 3);
    EXPECT_TRUE(Finds(read, "a.dff", 5, 2));
    EXPECT_TRUE(Finds(read, "twenty-four-characters-x", 7, 1));
    EXPECT_TRUE(Finds(read, "cut.d", 1, 2));

    CDirectory empty(1);
    empty.ReadDirFile("missing.dir");
    EXPECT_EQ(empty.numEntries, 0);
}
