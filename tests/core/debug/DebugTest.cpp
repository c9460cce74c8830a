#include "core/debug/Debug.h"
#include "core/debug/DebugPicture.h"

#include "Reports.h"
#include "TestEngine.h"
#include "core/math/Vector.h"

#include <climits>
#include <string>

#include <gtest/gtest.h>

static std::string LastLine() {
    return CDebug::ms_aTextBuffer[(CDebug::ms_nCurrentTextLine + CDebug::NUM_TEXT_LINES - 1) % CDebug::NUM_TEXT_LINES];
}

TEST(Debug, AFailedCheckIsReportedAndTheGameGoesOn) {
    testing::internal::CaptureStdout();
    kx7_assert("a < b", "src/core/World", 12, "Add");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "\nPelto ASSERT FAILED\n\tFile: src/core/World\n\tLine: 12\n"
                                                      "\tFunction: Add\n\tExpression: a < b\n");
    EXPECT_TRUE(KX7_CHECK(1 < 2));
    EXPECT_FALSE(KX7_CHECK(2 < 1));
    EXPECT_EQ(TakeReports(), 2);
}

TEST(Debug, PrintsGoToTheScreenToo) {
    testing::internal::CaptureStdout();
    kx7_debug("[DBG]: %d\n", 7);
    EXPECT_EQ(LastLine(), "[DBG]: 7\n");
    kx7_trace("src/core/Game", 5, "Init", "state %s", "ready");
    EXPECT_EQ(LastLine(), "[DBG-2]: [src/core/Game.Init:5]: state ready\n");
    kx7_usererror("no sound");
    kx7_debug("%s", std::string(2000, 'x').c_str());
    EXPECT_EQ(LastLine(), std::string(79, 'x'));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "[DBG]: 7\n[DBG-2]: [src/core/Game.Init:5]: state ready\n"
                                                      "\nPelto Error!\n\tno sound\n" +
                                                          std::string(1023, 'x'));
}

TEST(Debug, KeepsTheLastFifteenLines) {
    CDebug::DebugInitTextBuffer();
    for(int i = 1; i <= 16; i++)
        ObrInt(i);
    EXPECT_STREQ(CDebug::ms_aTextBuffer[0], "16");
    EXPECT_STREQ(CDebug::ms_aTextBuffer[1], "2");
    ObrInt2(12, -3);
    EXPECT_EQ(LastLine(), "12  -3");
    ObrInt6(INT_MIN, INT_MIN, 0, 1, 2, INT_MAX);
    EXPECT_EQ(LastLine(), "-2147483648  -2147483648  0  1  2  2147483647");
}

TEST(Debug, TakesAHundredTextsAndLinesInAFrame) {
    for(int i = 0; i < 101; i++) {
        CDebug::PrintAt("speed", i, i);
        CDebug::AddLine(ZERO_VECTOR, CVector(1.0f, 1.0f, 1.0f), 0xFF0000FF, 0x00FF00FF);
    }
    EXPECT_EQ(CDebug::ms_nScreenStrs, 100);
    EXPECT_EQ(CDebug::ms_nLines, 100);

    TestEngine engine;
    rw::recorder::takeLog();
    CDebug::DrawLines();
    const std::string log = rw::recorder::takeLog();
    const std::string line = "3D primitive 1: 2 indices\n";
    int numDrawn = 0;
    for(size_t at = log.find(line); at != std::string::npos; at = log.find(line, at + 1))
        numDrawn++;
    EXPECT_EQ(numDrawn, 100);
    CDebug::DisplayScreenStrings();
    EXPECT_EQ(CDebug::ms_nScreenStrs + CDebug::ms_nLines, 0);
}
