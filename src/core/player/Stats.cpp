#include "core/player/Stats.h"

#include "core/debug/Debug.h"
#include "core/game/GameInfo.h"

#include <algorithm>

void CStats::RegisterLevelAmbulanceMission(int32_t level) {
    HighestLevelAmbulanceMission = std::max(HighestLevelAmbulanceMission, level);
}

void CStats::RegisterLevelVigilanteMission(int32_t level) {
    HighestLevelVigilanteMission = std::max(HighestLevelVigilanteMission, level);
}

void CStats::RegisterLevelFireMission(int32_t level) {
    HighestLevelFireMission = std::max(HighestLevelFireMission, level);
}

void CStats::LongestTimeInBloodRing(int32_t seconds) { BloodRingTime = std::max(BloodRingTime, seconds); }

void CStats::RegisterFastestTime(int32_t index, int32_t seconds) {
    if(KX7_CHECK(index >= 0 && index < TOTAL_FASTEST_TIMES))
        FastestTimes[index] = FastestTimes[index] ? std::min(FastestTimes[index], seconds) : seconds;
}

void CStats::RegisterHighestScore(int32_t index, int32_t score) {
    if(KX7_CHECK(index >= 0 && index < TOTAL_HIGHEST_SCORES))
        HighestScores[index] = std::max(HighestScores[index], score);
}

void CStats::RegisterBestPosition(int32_t index, int32_t position) {
    if(KX7_CHECK(index >= 0 && index < TOTAL_BEST_POSITIONS))
        BestPositions[index] = std::min(BestPositions[index], position);
}

void CStats::AddPropertyAsOwned(int32_t index) {
    if(!KX7_CHECK(index >= 0 && index < TOTAL_PROPERTIES) || PropertyOwned[index])
        return;
    PropertyOwned[index] = true;
    NumPropertyOwned++;
}

float CStats::GetPercentageProgress() {
    const float total = CGameInfo::nastyGame ? TotalProgressInGame : TotalProgressInGame - 1.0f; // without its frenzies
    return total > 0.0f ? std::min(ProgressMade * 100.0f / total, 100.0f) : 0.0f;
}
