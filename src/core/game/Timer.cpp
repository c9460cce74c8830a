#include "core/game/Timer.h"

#include "core/debug/Debug.h"
#include "core/math/Random.h"
#include "skel/RsGlobal.h"

#include <algorithm>
#include <cmath>

static const double LOGICAL_FRAME_MS = 1000.0 / 30.0;
static const double ROUNDING_MS = 1e-6;   // a second is 30 logical frames, though thirty times a thirtieth is less
static const float MIN_TIME_STEP = 0.01f; // code divides by the step
static const float MAX_TIME_STEP = 3.0f;  // longer steps tunnel through walls
static const uint32_t MAX_FRAME_MS = 60;  // the same limit in milliseconds

static const uint32_t CHASE_FRAME_MS = 16; // of a recorded chase

uint32_t CTimer::m_snTimeInMilliseconds;
uint32_t CTimer::m_snTimeInMillisecondsNonClipped;
uint32_t CTimer::m_snPreviousTimeInMilliseconds;
uint32_t CTimer::m_snTimeInMillisecondsPauseMode = 1;
uint32_t CTimer::m_FrameCounter;
uint32_t CTimer::m_LogicalFrameCounter;
uint32_t CTimer::m_LogicalFramesPassed;
float CTimer::ms_fTimeScale = 1.0f;
float CTimer::ms_fTimeStep = 1.0f;
float CTimer::ms_fTimeStepNonClipped;
bool CTimer::m_UserPause;
bool CTimer::m_CodePause;
double CTimer::ms_fixedStepMs;
bool CTimer::ms_bNoMeasurement;

// Real time, in ms.
static double oldPcTimer;     // at the last Update, moved on by what was suspended since
static double suspendPcTimer; // at the outermost Suspend
static int suspendDepth;

// What was too short to count in the last frame, in ms.
static double logicalStepRemainderMs;
static double pauseModeFractionMs;
static double timeFractionMs;

void CTimer::Initialise() {
    kx7_debug("[DBG]: Initialising CTimer...\n");
    ms_fTimeScale = 1.0f;
    ms_fTimeStep = 1.0f;
    suspendDepth = 0;
    m_UserPause = false;
    m_CodePause = false;
    m_snTimeInMilliseconds = 0;
    m_snTimeInMillisecondsNonClipped = 0;
    m_snPreviousTimeInMilliseconds = 0;
    m_FrameCounter = 0;
    ResetStepFractions();
    kx7_debug("[DBG-2]: %s\n", "Performance counter not available, using millesecond timer\n");
    oldPcTimer = RsTimer();
    kx7_debug("[DBG]: CTimer ready\n");
}

void CTimer::Shutdown() {}

// Adds what passed to the part of a millisecond left over before, and gives the whole milliseconds.
static uint32_t TakeWholeMs(double passed, double &fraction) {
    const double sum = passed + fraction;
    const double whole = std::floor(sum);
    fraction = sum - whole;
    return static_cast<uint32_t>(static_cast<uint64_t>(whole));
}

void CTimer::Update() {
    m_snPreviousTimeInMilliseconds = m_snTimeInMilliseconds;
    const double now = RsTimer();
    const double delta = ms_fixedStepMs > 0.0 ? ms_fixedStepMs : std::max(now - oldPcTimer, 0.0);
    const double scaled = delta * ms_fTimeScale;
    oldPcTimer = now;

    logicalStepRemainderMs += delta;
    m_LogicalFramesPassed = static_cast<uint32_t>((logicalStepRemainderMs + ROUNDING_MS) / LOGICAL_FRAME_MS);
    logicalStepRemainderMs -= m_LogicalFramesPassed * LOGICAL_FRAME_MS;
    m_LogicalFrameCounter += m_LogicalFramesPassed;

    m_snTimeInMillisecondsPauseMode += TakeWholeMs(delta, pauseModeFractionMs);
    const uint32_t gameMs = TakeWholeMs(scaled, timeFractionMs); // dropped while paused

    float step = 0.0f;
    if(!GetIsPaused()) {
        m_snTimeInMilliseconds += gameMs;
        m_snTimeInMillisecondsNonClipped += gameMs;
        step = static_cast<float>(scaled / 1000.0 * 50.0);
        if(!ms_bMayStandStill)
            step = std::max(step, MIN_TIME_STEP);
    }
    ms_fTimeStepNonClipped = step;
    if(!ms_bIsPlayedBack) {
        step = std::min(step, MAX_TIME_STEP);
        if(m_snTimeInMilliseconds - m_snPreviousTimeInMilliseconds > MAX_FRAME_MS)
            m_snTimeInMilliseconds = m_snPreviousTimeInMilliseconds + MAX_FRAME_MS;
    }
    if(ms_bIsChase) {
        step = 1.0f;
        m_snTimeInMilliseconds = m_snPreviousTimeInMilliseconds + CHASE_FRAME_MS;
    }
    ms_fTimeStep = step;
    m_FrameCounter++;
}

int CTimer::GetTunedAmount(int perFrame) {
    const auto count = [=](uint32_t ms) { return int64_t(ms) * 3 * perFrame / 100; };
    return static_cast<int>(count(m_snTimeInMilliseconds) - count(m_snTimeInMilliseconds - GetPassedMs()));
}

float CTimer::GetTunedShare(float part) { return 1.0f - std::pow(1.0f - part, GetTunedFrames()); }

bool CTimer::HappensIn(float frames) {
    const double stays = std::pow(1.0 - 1.0 / std::max(frames, 1.0f), GetTunedFrames());
    return myrand() / 2147483648.0 >= stays;
}

// To the nearest, so that a steady 30 frames a second have one each.
static uint32_t CountEffectFrames(uint32_t ms) { return static_cast<uint32_t>((uint64_t(ms) * 3 + 50) / 100); }

uint32_t CTimer::GetEffectFrameNumber() { return CountEffectFrames(m_snTimeInMilliseconds); }

uint32_t CTimer::GetEffectFrames(uint32_t every, uint32_t seed) {
    const uint32_t now = CountEffectFrames(m_snTimeInMilliseconds),
                   passed = now - CountEffectFrames(m_snTimeInMilliseconds - GetPassedMs());
    return (now + seed) / every - (now - std::min(passed, 2u) + seed) / every;
}

void CTimer::Suspend() {
    if(++suspendDepth == 1)
        suspendPcTimer = RsTimer();
}

void CTimer::Resume() {
    if(suspendDepth == 0)
        return; // a restart inside a suspended part has already begun anew
    if(--suspendDepth == 0)
        oldPcTimer += RsTimer() - suspendPcTimer;
}

void CTimer::Stop() { m_snPreviousTimeInMilliseconds = m_snTimeInMilliseconds; }

uint32_t CTimer::GetCurrentTimeInCycles() {
    return ms_bNoMeasurement ? 0 : static_cast<uint32_t>(std::max(RsTimer() - oldPcTimer, 0.0));
}

void CTimer::ResetStepFractions() {
    logicalStepRemainderMs = 0.0;
    pauseModeFractionMs = 0.0;
    timeFractionMs = 0.0;
    m_LogicalFramesPassed = 0;
    m_LogicalFrameCounter = 0;
}
