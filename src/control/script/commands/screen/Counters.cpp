// The clock and the counters of a mission on the screen, which follow globals of the script.
#include "control/script/Command.h"
#include "core/player/User.h"

static COnscreenTimer &timer = CUserDisplay::OnscnTimer;

// Those with a text read on before they look: so says their report.
struct GlobalWithText : GlobalOffset {
    explicit GlobalWithText(CRunningScript &script)
        : GlobalOffset(script, "CTheScripts::ScriptSpace[m_nIp++] == ARGUMENT_GLOBALVAR") {}
};

COMMAND(void, DISPLAY_ONSCREEN_TIMER, GlobalOffset ms, bool goingDown) { timer.AddClock(ms, nullptr, goingDown); }
COMMAND(void, DISPLAY_ONSCREEN_TIMER_WITH_STRING, GlobalWithText ms, bool goingDown, CTextKey key) {
    timer.AddClock(ms, key, goingDown);
}
COMMAND(void, CLEAR_ONSCREEN_TIMER, GlobalOffset ms) { timer.ClearClock(ms); }

COMMAND(void, DISPLAY_ONSCREEN_COUNTER, GlobalOffset value, int type) {
    timer.AddCounter(value, static_cast<uint16_t>(type), nullptr, 0);
}
COMMAND(void, DISPLAY_ONSCREEN_COUNTER_WITH_STRING, GlobalWithText value, int type, CTextKey key) {
    timer.AddCounter(value, static_cast<uint16_t>(type), key, 0);
}
COMMAND(void, DISPLAY_ONSCREEN_COUNTER_WITH_STRING_1271, GlobalWithText value, int type,
        Index<NUM_ONSCREEN_COUNTERS, 1> place, CTextKey key) {
    timer.AddCounter(value, static_cast<uint16_t>(type), key, static_cast<uint16_t>(place));
}
COMMAND(void, CLEAR_ONSCREEN_COUNTER, GlobalOffset value) { timer.ClearCounter(value); }
