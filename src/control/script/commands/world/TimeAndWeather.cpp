// The clock of the game, its speed, the weather and the colours of the day.
#include "control/script/Command.h"
#include "core/game/Clock.h"
#include "core/game/Timer.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"

#include <cmath>

// Gives scripts the time, the speed of the game, the weather and the colours of the day. The
// commands keep nothing themselves: each reads or changes the state held by the timer, the clock,
// the weather or the time cycle.
COMMAND(int32_t, GET_GAME_TIMER) { return static_cast<int32_t>(Now()); }
COMMAND(void, SET_TIME_SCALE, CRunningScript &script, float scale) {
    // Infinity and NaN are refused along with negative numbers, and the old scale then stays in
    // force. 0 is allowed.
    if(std::isfinite(scale) && scale >= 0.0f)
        CTimer::ms_fTimeScale = scale;
    else
        script.Report("scale >= 0.0f");
}

COMMAND(Ints<2>, GET_TIME_OF_DAY) { return { CClock::ms_nGameClockHours, CClock::ms_nGameClockMinutes }; }
COMMAND(void, SET_TIME_OF_DAY, int hours, int minutes) {
    // Both numbers are cut to a byte without a check, so 256 arrives as 0.
    CClock::SetGameClock(static_cast<uint8_t>(hours), static_cast<uint8_t>(minutes));
}
COMMAND(int32_t, GET_MINUTES_TO_TIME_OF_DAY, int hours, int minutes) {
    return CClock::GetGameClockMinutesUntil(static_cast<uint8_t>(hours), static_cast<uint8_t>(minutes));
}
COMMAND(void, STORE_CLOCK) { CClock::StoreClock(); }
COMMAND(void, RESTORE_CLOCK) { CClock::RestoreClock(); }

COMMAND(void, FORCE_WEATHER, int type) { CWeather::ForceWeather(static_cast<int16_t>(type)); }
COMMAND(void, FORCE_WEATHER_NOW, int type) { CWeather::ForceWeatherNow(static_cast<int16_t>(type)); }
COMMAND(void, RELEASE_WEATHER) { CWeather::ReleaseWeather(); }

// Colours of interiors count from 1 in the script.
COMMAND(void, SET_EXTRA_COLOURS, int number, bool fades) { CTimeCycle::StartExtraColour(number - 1, fades); }
COMMAND(void, CLEAR_EXTRA_COLOURS, bool fades) { CTimeCycle::StopExtraColour(fades); }
