#pragma once

#include <cstdint>

enum eAreaName : int32_t { // an interior, or the city
    AREA_MAIN_MAP = 0,
    AREA_MALL = 4,
};

// What everybody may ask of the game: where it plays, and what may be seen of it. CGame starts, moves and ends it.
class CGameInfo {
public:
    static inline int32_t currLevel;                // part of the map whose buildings are in memory
    static inline int32_t currArea = AREA_MAIN_MAP; // eAreaName

    // What the language and the player's country allow to be shown.
    static inline bool nastyGame = true;
    static inline bool germanGame;
    static inline bool frenchGame;
    static inline bool russianGame;
    static inline bool japaneseGame;
    static inline bool noProstitutes;

    static inline bool bDemoMode;
    static inline bool playingIntro;

    static bool CanSeeWaterFromCurrArea() { return currArea >= 0 && currArea <= 2; }
};
