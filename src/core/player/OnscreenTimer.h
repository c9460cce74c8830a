#pragma once

#include <cstdint>

const int NUM_ONSCREEN_COUNTERS = 3;
const int ONSCREEN_KEY_LENGTH = 10;
const int ONSCREEN_TEXT_LENGTH = 42;

struct COnscreenTimerEntry {
    uint32_t m_nTimerOffset; // of the script's global that holds the ms; 0 for none
    char m_aTimerText[ONSCREEN_KEY_LENGTH + 1];
    char m_aTimerBuffer[ONSCREEN_TEXT_LENGTH];
    bool m_bTimerProcessed; // has a text for this frame
    bool m_bTimerGoingDown;

    void Process();
    void ProcessForDisplayClock();
};

struct COnscreenCounterEntry {
    uint32_t m_nCounterOffset;
    uint16_t m_nType; // a number or a bar
    char m_aCounterText[ONSCREEN_KEY_LENGTH + 1];
    char m_aCounterBuffer[ONSCREEN_TEXT_LENGTH];
    bool m_bCounterProcessed;

    void ProcessForDisplayCounter();
};

// The clock and the three counters that a mission can show. They follow globals of the script: the clock also moves its
// own, the counters only read theirs. The HUD draws the texts.
class COnscreenTimer {
public:
    COnscreenTimerEntry m_sClock;
    COnscreenCounterEntry m_sCounters[NUM_ONSCREEN_COUNTERS];
    bool m_bProcessed; // there is something to show
    bool m_bDisabled;

    void Init();
    void Process();           // once a frame
    void ProcessForDisplay(); // when the HUD is about to draw

    // The key names a text beside the number; null for none. Nothing happens when the place is taken.
    void AddClock(uint32_t offset, const char *key, bool goingDown);
    void AddCounter(uint32_t offset, uint16_t type, const char *key, uint16_t slot);
    void ClearClock(uint32_t offset);
    void ClearCounter(uint32_t offset);
};
