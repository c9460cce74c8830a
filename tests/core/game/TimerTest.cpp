#include "core/game/Timer.h"

#include "control/steering/Record.h"
#include "core/math/Random.h"
#include "renderer/effects/SpecialFX.h"
#include "skel/RsGlobal.h"

#include <chrono>
#include <thread>

#include <gtest/gtest.h>

class Timer : public testing::Test {
protected:
    Timer() {
        CSpecialFX::bSnapShotActive = false;
        CRecordDataForGame::Init();
        CRecordDataForChase::Init();
        CTimer::Initialise();
    }
    static void Frame(double ms) {
        CTimer::ms_fixedStepMs = ms;
        CTimer::Update();
    }
};

TEST_F(Timer, CountsStepsAndLogicalFrames) {
    uint32_t logicalFrames = 0;
    for(int i = 0; i < 77; i++) {
        Frame(40.0);
        EXPECT_FLOAT_EQ(CTimer::ms_fTimeStep, 2.0f);
        logicalFrames += CTimer::m_LogicalFramesPassed;
    }
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 3080u);
    EXPECT_EQ(CTimer::GetFrameNumber(), 77u);
    EXPECT_EQ(CTimer::m_LogicalFrameCounter, 92u);
    EXPECT_EQ(logicalFrames, 92u);
}

TEST_F(Timer, KeepsFractionsOfAMillisecond) {
    for(int i = 0; i < 600; i++)
        Frame(1000.0 / 60.0);
    EXPECT_NEAR(CTimer::m_snTimeInMilliseconds, 10000, 1);
    EXPECT_EQ(CTimer::m_LogicalFrameCounter, 300u);
}

TEST_F(Timer, LimitsAHitch) {
    Frame(1000.0);
    EXPECT_FLOAT_EQ(CTimer::ms_fTimeStep, 3.0f);
    EXPECT_FLOAT_EQ(CTimer::ms_fTimeStepNonClipped, 50.0f);
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 60u);
    EXPECT_EQ(CTimer::m_snTimeInMillisecondsNonClipped, 1000u);
    EXPECT_EQ(CTimer::m_LogicalFramesPassed, 30u);
}

TEST_F(Timer, StandsWhilePaused) {
    Frame(20.0);
    const uint32_t realTime = CTimer::m_snTimeInMillisecondsPauseMode;
    CTimer::StartUserPause();
    Frame(100.0);
    EXPECT_EQ(CTimer::ms_fTimeStep, 0.0f);
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 20u);
    EXPECT_EQ(CTimer::m_snTimeInMillisecondsPauseMode, realTime + 100);
    EXPECT_EQ(CTimer::m_LogicalFramesPassed, 3u);
    CTimer::EndUserPause();
    Frame(20.0);
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 40u);
}

TEST_F(Timer, SlowMotionSlowsTheGameOnly) {
    const uint32_t realTime = CTimer::m_snTimeInMillisecondsPauseMode;
    CTimer::ms_fTimeScale = 0.5f;
    EXPECT_TRUE(CTimer::GetIsSlowMotionActive());
    Frame(40.0);
    EXPECT_FLOAT_EQ(CTimer::ms_fTimeStep, 1.0f);
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 20u);
    EXPECT_EQ(CTimer::m_snTimeInMillisecondsPauseMode, realTime + 40);
    EXPECT_EQ(CTimer::m_LogicalFramesPassed, 1u);
}

TEST_F(Timer, StepsByNothingOnlyForAPhoto) {
    Frame(0.001);
    EXPECT_FLOAT_EQ(CTimer::ms_fTimeStep, 0.01f);
    CSpecialFX::bSnapShotActive = true;
    Frame(0.001);
    EXPECT_LT(CTimer::ms_fTimeStep, 0.01f);
}

TEST_F(Timer, ObeysTheRecorders) {
    CRecordDataForGame::RecordingState = CRecordDataForGame::STATE_PLAYBACK;
    CRecordDataForGame::SaveOrRetrieveDataForThisFrame();
    Frame(100.0);
    EXPECT_FLOAT_EQ(CTimer::ms_fTimeStep, 5.0f);
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 100u);
    CRecordDataForChase::Status = CRecordDataForChase::STATE_RECORD;
    CRecordDataForChase::SaveOrRetrieveDataForThisFrame();
    Frame(100.0);
    EXPECT_FLOAT_EQ(CTimer::ms_fTimeStep, 1.0f);
    EXPECT_EQ(CTimer::m_snTimeInMilliseconds, 116u);
}

// Ten seconds, as fast and as slow machines play them.
TEST_F(Timer, GivesEveryMachineTheSame) {
    for(const double rate : { 20.0, 30.0, 60.0, 144.0, 400.0 }) {
        SCOPED_TRACE(rate);
        CTimer::Initialise();
        mysrand(1);
        float frames = 0.0f;
        uint32_t ms = 0, particles = 0, thirds = 0, events = 0;
        for(int i = 0; i < 10 * rate; i++) {
            Frame(1000.0 / rate);
            frames += CTimer::GetTunedFrames();
            ms += CTimer::GetPassedMs();
            particles += CTimer::GetEffectFrames();
            thirds += CTimer::GetEffectFrames(3, 1);
            for(int j = 0; j < 200; j++)
                events += CTimer::HappensIn(20.0f);
        }
        EXPECT_NEAR(frames, 300.0f, 0.1f);
        EXPECT_NEAR(ms, 10000, 1);
        EXPECT_NEAR(particles, 300, 1);
        EXPECT_NEAR(thirds, 100, 1);
        EXPECT_NEAR(events, 3000, 250);
    }
}

TEST_F(Timer, SuspendedTimeDoesNotCount) {
    CTimer::ms_fixedStepMs = 0.0;
    const double start = RsTimer();
    CTimer::Update();
    CTimer::Suspend();
    CTimer::Suspend();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    CTimer::Resume();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    CTimer::Resume();
    const uint32_t counted = CTimer::GetCurrentTimeInCycles();
    EXPECT_LE(counted, RsTimer() - start - 40.0); // holds on a busy machine too
    CTimer::Resume();                             // one too many changes nothing
    CTimer::ms_bNoMeasurement = true;
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    EXPECT_EQ(CTimer::GetCurrentTimeInCycles(), 0u);
}
