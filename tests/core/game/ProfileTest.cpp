#include "core/game/Profile.h"

#include "skel/RsGlobal.h"

#include <gtest/gtest.h>

#include <cstring>

static void Wait(double ms) {
    const double end = RsTimer() + ms;
    while(RsTimer() < end) {
    }
}

TEST(Profile, NamesEachPhaseOnce) {
    for(int frame = 0; frame < 2; frame++) {
        {
            PROFILE("outer");
            for(int i = 0; i < 3; i++) {
                PROFILE("inner");
                Wait(1.0);
            }
        }
        CProfile::EndFrame();
    }
    const CProfile::Phase &outer = CProfile::FindPhase("outer"), &inner = CProfile::FindPhase("inner");
    EXPECT_EQ(inner.calls, 6u);
    EXPECT_GE(inner.totalTime, 6.0);
    EXPECT_GE(outer.totalTime, inner.totalTime);
    EXPECT_EQ(inner.depth, outer.depth + 1);

    char *text = nullptr;
    size_t size = 0;
    FILE *file = open_memstream(&text, &size);
    CProfile::Print(file);
    fclose(file);
    EXPECT_TRUE(strstr(text, "\nouter ") && strstr(text, "\n  inner "));
    free(text);
}
