#pragma once

#include <cstdint>

const int TOTAL_HIGHEST_SCORES = 5;
enum eHighestScore { SCORE_BEACH_BALL = 3 };

// What the game counts. So far only what others decide by.
class CStats {
public:
    static void Init(); // a new game

    static int32_t DaysPassed;        // midnights
    static int32_t NoMoreHurricanes;  // the story has left the season of storms
    static int32_t PropertyDestroyed; // its value
    static int32_t HighestScores[TOTAL_HIGHEST_SCORES];

    static void RegisterHighestScore(int32_t index, int32_t score); // keeps the larger
};
