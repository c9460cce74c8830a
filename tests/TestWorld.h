#pragma once

#include "Reports.h"
#include "audio/RzAudio.h"
#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "core/debug/Debug.h"
#include "core/game/Game.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>

// A small flat world for tests of the game. It starts the shared modules as a new game does, with a fixed step and a
// fixed seed, so that a test always sees the same run; at its end it fails the test if the game reported a failed check
// that nobody expected. One at a time.
class CTestWorld {
public:
    static constexpr double STEP_MS = 20.0; // a time step of 1

    explicit CTestWorld(uint32_t seed = 1) {
        mysrand(seed);
        CGame::RestartClock();
        CTimer::ms_fixedStepMs = STEP_MS;
        CTimer::ms_bNoMeasurement = true;
        CPad::Initialise();
        TheCamera.Init();
        // Until a test looks somewhere, everything is in view.
        std::fill(std::begin(TheCamera.m_vecFrustumNormals), std::end(TheCamera.m_vecFrustumNormals), CVector());
        EffectCalls.Clear();
        AudioCalls.Clear();
    }
    ~CTestWorld() {
        EXPECT_EQ(TakeReports(), m_expectedReports) << "failed checks: see the output, or ExpectReports()";
        RzAudio.DestroyAllGameCreatedEntities(); // whoever was in it is gone, or goes now
        CTimer::ms_fixedStepMs = 0.0;
        CTimer::ms_bNoMeasurement = false;
    }
    CTestWorld(const CTestWorld &) = delete;

    void ExpectReports(int count) { m_expectedReports += count; }

    // One frame. `process` stands for the module under test and is called as the game would call it.
    template <class Process>
    void Run(float seconds, Process process) {
        const int frames = static_cast<int>(seconds * 1000.0f / STEP_MS + 0.5f);
        for(int i = 0; i < frames; i++) {
            CTimer::Update();
            process();
        }
    }
    void Run(float seconds) {
        Run(seconds, [] {});
    }

private:
    int m_expectedReports = 0;
};
