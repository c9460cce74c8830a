#include "core/player/OnscreenTimer.h"

#include "audio/RzAudio.h"
#include "control/replay/Replay.h"
#include "control/script/Script.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/math/Numbers.h"
#include "core/player/User.h"

#include <cstdio>

static const int32_t LAST_SECONDS = 11999; // ms; from here on each second is heard

// Null, after a report, when there is no such global.
static tScriptParam *FindGlobal(uint32_t offset) {
    const bool exists = KX7_CHECK(offset >= 8 && offset < CTheScripts::GetSizeOfVariableSpace());
    return exists ? reinterpret_cast<tScriptParam *>(CTheScripts::ScriptSpace + offset) : nullptr;
}

template <size_t N>
static void CopyKey(char (&to)[N], const char *key) {
    snprintf(to, N, "%s", key ? key : "");
}

void COnscreenTimer::Init() {
    *this = {};
    m_sClock.m_bTimerGoingDown = true;
}

void COnscreenTimer::Process() {
    if(!CReplay::IsPlayingBack() && !m_bDisabled)
        m_sClock.Process();
}

void COnscreenTimerEntry::Process() {
    if(m_nTimerOffset == 0)
        return;
    tScriptParam *timer = FindGlobal(m_nTimerOffset);
    if(!timer)
        return;
    const int32_t step = static_cast<int32_t>(CTimer::GetPassedMs());
    if(!m_bTimerGoingDown) {
        timer->i = scriptAdd(timer->i, step);
        return;
    }
    const int32_t before = timer->i;
    timer->i = scriptSub(before, step);
    if(timer->i < 0) {
        timer->i = 0;
        m_nTimerOffset = 0;
        m_aTimerText[0] = '\0';
        m_bTimerProcessed = false;
    } else if(before <= LAST_SECONDS && before / 1000 != timer->i / 1000 && !TheCamera.m_bWideScreenOn &&
              TheCamera.GetScreenFadeStatus() == PICTURE_CLEAR) {
        RzAudio.PlayFrontEndSound(SOUND_COUNTDOWN, static_cast<uint32_t>(timer->i / 1000));
    }
}

void COnscreenTimer::ProcessForDisplay() {
    m_bProcessed = false;
    if(m_sClock.m_nTimerOffset) {
        m_sClock.ProcessForDisplayClock();
        m_bProcessed = true;
    }
    for(COnscreenCounterEntry &counter : m_sCounters) {
        if(counter.m_nCounterOffset) {
            counter.ProcessForDisplayCounter();
            m_bProcessed = true;
        }
    }
}

void COnscreenTimerEntry::ProcessForDisplayClock() {
    const tScriptParam *timer = FindGlobal(m_nTimerOffset);
    const int32_t ms = timer ? timer->i : 0;
    snprintf(m_aTimerBuffer, sizeof(m_aTimerBuffer), "%02d:%02d", ms / 60000 % 100, ms / 1000 % 60);
    m_bTimerProcessed = true;
}

void COnscreenCounterEntry::ProcessForDisplayCounter() {
    const tScriptParam *counter = FindGlobal(m_nCounterOffset);
    snprintf(m_aCounterBuffer, sizeof(m_aCounterBuffer), "%d", counter ? counter->i : 0);
    m_bCounterProcessed = true;
}

void COnscreenTimer::AddClock(uint32_t offset, const char *key, bool goingDown) {
    if(m_sClock.m_nTimerOffset)
        return;
    m_sClock.m_nTimerOffset = offset;
    m_sClock.m_bTimerGoingDown = goingDown;
    CopyKey(m_sClock.m_aTimerText, key);
}

void COnscreenTimer::AddCounter(uint32_t offset, uint16_t type, const char *key, uint16_t slot) {
    if(!KX7_CHECK(slot < NUM_ONSCREEN_COUNTERS) || m_sCounters[slot].m_nCounterOffset)
        return;
    m_sCounters[slot].m_nCounterOffset = offset;
    m_sCounters[slot].m_nType = type;
    CopyKey(m_sCounters[slot].m_aCounterText, key);
}

void COnscreenTimer::ClearClock(uint32_t offset) {
    if(m_sClock.m_nTimerOffset != offset)
        return;
    m_sClock = {};
    m_sClock.m_bTimerGoingDown = true;
}

void COnscreenTimer::ClearCounter(uint32_t offset) {
    for(COnscreenCounterEntry &counter : m_sCounters)
        if(counter.m_nCounterOffset == offset)
            counter = {};
}
