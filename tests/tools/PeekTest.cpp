#include "TempFolder.h"
#include "Tool.h"

#include <gtest/gtest.h>

TEST(Peek, PrintsAFactALine) {
    TempFolder folder;
    folder.Write("Pelto.INI", "; mine\n[Graphics]\nWidth = 640\nTitle=a\tb\n");
    EXPECT_EQ(RunTool("peek pelto.ini"), "Graphics.Width: 640\nGraphics.Title: a\\x09b\n");
    EXPECT_EQ(RunTool("peek gone.ini 2>/dev/null"), "[1]");
    EXPECT_EQ(RunTool("peek pelto.ini --png out.png 2>/dev/null"), "[1]");
}
