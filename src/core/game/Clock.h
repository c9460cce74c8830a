#pragma once

#include <cstdint>

// The time of day in the city.
class CClock {
public:
    static uint8_t ms_nGameClockHours;
    static uint8_t ms_nGameClockMinutes;
    static uint16_t ms_nGameClockSeconds; // follows from the time since the last minute
    static uint8_t ms_Stored_nGameClockHours;
    static uint8_t ms_Stored_nGameClockMinutes;
    static uint16_t ms_Stored_nGameClockSeconds;
    static uint32_t ms_nMillisecondsPerGameMinute;
    static uint32_t ms_nLastClockTick; // game time of the last minute
    static bool ms_bClockHasBeenStored;

    static void Initialise(uint32_t msPerGameMinute);
    // Once a frame: at most one minute; faster while the second pad's circle is held.
    static void Update();
    static void SetGameClock(uint8_t hours, uint8_t minutes);
    static int GetGameClockMinutesUntil(uint8_t hours, uint8_t minutes); // 0 to 1439
    static bool GetIsTimeInRange(uint8_t fromHour, uint8_t toHour);      // may reach over midnight
    static void StoreClock();                                            // missions put it aside
    static void RestoreClock();

private:
    static bool PassMinutes(int minutes); // true at midnight; what passes the full hour is dropped
};

extern bool gbFastTime;   // a minute every frame
extern bool gbFreezeTime; // the clock stands
