#include "core/game/Clock.h"

#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/player/Stats.h"

#include <gtest/gtest.h>

class Clock : public testing::Test {
protected:
    Clock() {
        CTimer::Initialise();
        CClock::Initialise(1000);
    }
    ~Clock() override {
        gbFastTime = gbFreezeTime = false;
        CTimer::ms_fixedStepMs = 0.0;
    }
    static void Run(int frames, double msPerFrame) {
        CTimer::ms_fixedStepMs = msPerFrame;
        for(int i = 0; i < frames; i++) {
            CTimer::Update();
            CClock::Update();
        }
    }
    static int Now() { return CClock::ms_nGameClockHours * 100 + CClock::ms_nGameClockMinutes; }
};

TEST_F(Clock, PassesAMinuteEachSecond) {
    Run(50, 20.0);
    EXPECT_EQ(Now(), 1200); // a minute passes when more than its time is over
    EXPECT_EQ(CClock::ms_nGameClockSeconds, 59);
    Run(1, 20.0);
    EXPECT_EQ(Now(), 1201);
    EXPECT_EQ(CClock::ms_nGameClockSeconds, 1);
    Run(59 * 50, 20.0);
    EXPECT_EQ(Now(), 1300);
}

TEST_F(Clock, GoesOverMidnight) {
    CStats::Init();
    CClock::SetGameClock(23, 59);
    gbFastTime = true;
    Run(1, 20.0);
    EXPECT_EQ(Now(), 0);
    EXPECT_EQ(CStats::DaysPassed, 1);
    gbFastTime = false;
    gbFreezeTime = true;
    Run(200, 20.0);
    EXPECT_EQ(Now(), 0);
}

TEST_F(Clock, RunsWhileTheDebugButtonIsHeld) {
    CPad::GetPad(1)->NewState.Circle = 255;
    Run(8, 20.0);
    EXPECT_EQ(Now(), 1300);
    CPad::GetPad(1)->NewState.Circle = 0;
    Run(1, 20.0);
    EXPECT_EQ(Now(), 1300);

    CStats::Init();
    CClock::SetGameClock(23, 59);
    CPad::GetPad(1)->NewState.Circle = 255;
    Run(1, 20.0);
    CPad::GetPad(1)->NewState.Circle = 0;
    EXPECT_EQ(Now(), 0);
    EXPECT_EQ(CStats::DaysPassed, 0); // nobody played that day
}

TEST_F(Clock, TakesMinutesBeyondTheHour) {
    CClock::SetGameClock(23, 75);
    EXPECT_EQ(Now(), 15);
    EXPECT_EQ(CClock::GetGameClockMinutesUntil(0, 15), 0);
    EXPECT_EQ(CClock::GetGameClockMinutesUntil(0, 14), 1439);
    EXPECT_EQ(CClock::GetGameClockMinutesUntil(1, 0), 45);
}

TEST_F(Clock, KnowsTheNight) {
    const struct {
        int hour;
        bool isNight, isDay;
    } cases[] = { { 21, false, false }, { 22, true, false }, { 23, true, false }, { 5, true, false },
                  { 6, false, true },   { 19, false, true }, { 20, false, false } };
    for(const auto &c : cases) {
        CClock::SetGameClock(c.hour, 59);
        EXPECT_EQ(CClock::GetIsTimeInRange(22, 6), c.isNight) << c.hour;
        EXPECT_EQ(CClock::GetIsTimeInRange(6, 20), c.isDay) << c.hour;
    }
}

TEST_F(Clock, PutsATimeAside) {
    CClock::SetGameClock(7, 30);
    CClock::StoreClock();
    CClock::SetGameClock(20, 0);
    CClock::RestoreClock();
    EXPECT_EQ(Now(), 730);
}
