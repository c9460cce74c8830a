#include "core/player/OnscreenTimer.h"

#include "audio/Sounds.h"
#include "control/script/ScriptWorld.h"
#include "core/debug/CallRecord.h"
#include "core/player/User.h"

static const char *const script = "global time = 12500\nglobal count = 7\nend: WAIT 1000\nGOTO end\n";
static const uint32_t TIME = 8, COUNT = 12; // offsets

TEST(OnscreenTimer, CountsDownBeepsAndUnbindsItself) {
    CScriptWorld world(script);
    COnscreenTimer &timer = CUserDisplay::OnscnTimer;
    timer.Init();
    timer.AddClock(TIME, "HURRY", true);
    timer.AddClock(COUNT, nullptr, true); // taken
    timer.AddCounter(COUNT, 1, "LEFT", 2);
    timer.ProcessForDisplay();
    EXPECT_STREQ(timer.m_sClock.m_aTimerBuffer, "00:12");
    EXPECT_STREQ(timer.m_sCounters[2].m_aCounterBuffer, "7");

    const auto process = [&] { timer.Process(); };
    timer.m_bDisabled = true;
    world.CTestWorld::Run(1.0f, process);
    EXPECT_EQ(world.Global(0).i, 12500);
    timer.m_bDisabled = false;
    world.CTestWorld::Run(12.5f, process);
    EXPECT_EQ(world.Global(0).i, 0);
    EXPECT_EQ(AudioCalls.Count("cRzAudio::PlayFrontEndSound", SOUND_COUNTDOWN), 11); // 10 to 0
    EXPECT_EQ(timer.m_sClock.m_nTimerOffset, TIME);
    world.CTestWorld::Run(0.02f, process);
    EXPECT_EQ(timer.m_sClock.m_nTimerOffset, 0u);
    EXPECT_EQ(world.Global(0).i, 0);
}

TEST(OnscreenTimer, ShowsMinutesUpTo99AndBoundsItsKey) {
    CScriptWorld world(script);
    COnscreenTimer &timer = CUserDisplay::OnscnTimer;
    timer.Init();
    timer.AddClock(TIME, "LONGER THAN TEN", false);
    EXPECT_STREQ(timer.m_sClock.m_aTimerText, "LONGER THA");
    for(const auto &[ms, text] : { std::pair{ 3723000, "62:03" }, { 6000000, "00:00" } }) {
        world.Global(0).i = ms;
        timer.ProcessForDisplay();
        EXPECT_STREQ(timer.m_sClock.m_aTimerBuffer, text);
    }
    timer.AddCounter(4000, 0, nullptr, 0); // outside the globals: told, and nothing is touched
    world.ExpectReports(1);
    timer.ProcessForDisplay();
    EXPECT_STREQ(timer.m_sCounters[0].m_aCounterBuffer, "0");
}
