#include "core/player/Stats.h"

#include "core/debug/Debug.h"

#include <algorithm>

int32_t CStats::DaysPassed;
int32_t CStats::NoMoreHurricanes;
int32_t CStats::PropertyDestroyed;
int32_t CStats::HighestScores[TOTAL_HIGHEST_SCORES];

void CStats::Init() {
    DaysPassed = 0;
    NoMoreHurricanes = 0;
    PropertyDestroyed = 0;
    std::fill_n(HighestScores, TOTAL_HIGHEST_SCORES, 0);
}

void CStats::RegisterHighestScore(int32_t index, int32_t score) {
    if(KX7_CHECK(index >= 0 && index < TOTAL_HIGHEST_SCORES))
        HighestScores[index] = std::max(HighestScores[index], score);
}
