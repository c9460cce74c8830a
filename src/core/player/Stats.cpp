#include "core/player/Stats.h"

#include "audio/RzAudio.h"
#include "core/debug/Debug.h"
#include "core/game/Game.h"

#include <algorithm>

int32_t CStats::PeopleKilledByPlayer, CStats::PeopleKilledByOthers;
int32_t CStats::PedsKilledOfThisType[NUM_PED_TYPES];
int32_t CStats::CarsExploded, CStats::BoatsExploded, CStats::HelisDestroyed, CStats::TyresPopped;
int32_t CStats::RoundsFiredByPlayer, CStats::BulletsThatHit, CStats::KgsOfExplosivesUsed, CStats::HeadsPopped;
int32_t CStats::SeagullsKilled;
int32_t CStats::PropertyDestroyed;
int32_t CStats::KillsSinceLastCheckpoint, CStats::TotalLegitimateKills;
int32_t CStats::WantedStarsAttained, CStats::WantedStarsEvaded, CStats::TimesArrested, CStats::TimesDied,
    CStats::TimesDrowned;
float CStats::HighestChaseValue;
int32_t CStats::ShowChaseStatOnScreen;
int32_t CStats::DaysPassed;
int32_t CStats::SafeHouseVisits;
float CStats::ProgressMade, CStats::TotalProgressInGame;
int32_t CStats::MissionsGiven, CStats::MissionsPassed, CStats::TotalNumberMissions;
int32_t CStats::NumberKillFrenziesPassed, CStats::TotalNumberKillFrenzies;
int32_t CStats::NumberOfUniqueJumpsFound, CStats::TotalNumberOfUniqueJumps;
int32_t CStats::IndustrialPassed, CStats::CommercialPassed, CStats::SuburbanPassed, CStats::PamphletMissionPassed;
int32_t CStats::NoMoreHurricanes;
char CStats::LastMissionPassedName[9];
int32_t CStats::CheatedCount;
uint8_t CStats::abBonusCDs;
float CStats::DistanceTravelledOnFoot, CStats::DistanceTravelledByCar, CStats::DistanceTravelledByBike,
    CStats::DistanceTravelledByBoat;
float CStats::DistanceTravelledByGolfCart, CStats::DistanceTravelledByHelicoptor, CStats::DistanceTravelledByPlane;
int32_t CStats::FlightTime;
float CStats::MaximumJumpDistance, CStats::MaximumJumpHeight;
int32_t CStats::MaximumJumpFlips, CStats::MaximumJumpSpins, CStats::BestStuntJump;
int32_t CStats::LongestWheelie, CStats::LongestStoppie, CStats::Longest2Wheel;
float CStats::LongestWheelieDist, CStats::LongestStoppieDist, CStats::Longest2WheelDist;
int32_t CStats::PassengersDroppedOffWithTaxi, CStats::MoneyMadeWithTaxi;
int32_t CStats::LivesSavedWithAmbulance, CStats::CriminalsCaught, CStats::FiresExtinguished;
int32_t CStats::HighestLevelAmbulanceMission, CStats::HighestLevelVigilanteMission, CStats::HighestLevelFireMission;
int32_t CStats::LoanSharks, CStats::StoresKnockedOff, CStats::MovieStunts, CStats::Assassinations,
    CStats::PizzasDelivered;
int32_t CStats::GarbagePickups, CStats::IceCreamSold, CStats::TopShootingRangeScore, CStats::ShootingRank;
int32_t CStats::PhotosTaken, CStats::BloodRingKills, CStats::BloodRingTime;
float CStats::WeaponBudget, CStats::FashionBudget, CStats::PropertyBudget, CStats::AutoPaintingBudget;
int32_t CStats::Sprayings;
bool CStats::PropertyOwned[TOTAL_PROPERTIES];
int32_t CStats::NumPropertyOwned;
int32_t CStats::FastestTimes[TOTAL_FASTEST_TIMES];
int32_t CStats::HighestScores[TOTAL_HIGHEST_SCORES];
int32_t CStats::BestPositions[TOTAL_BEST_POSITIONS];
float CStats::FavoriteRadioStationList[TOTAL_LISTEN_TIMES];

void CStats::Init() {
    for(int32_t *counter : { &PeopleKilledByPlayer,
                             &PeopleKilledByOthers,
                             &CarsExploded,
                             &BoatsExploded,
                             &HelisDestroyed,
                             &TyresPopped,
                             &RoundsFiredByPlayer,
                             &BulletsThatHit,
                             &KgsOfExplosivesUsed,
                             &HeadsPopped,
                             &SeagullsKilled,
                             &PropertyDestroyed,
                             &KillsSinceLastCheckpoint,
                             &TotalLegitimateKills,
                             &WantedStarsAttained,
                             &WantedStarsEvaded,
                             &TimesArrested,
                             &TimesDied,
                             &TimesDrowned,
                             &ShowChaseStatOnScreen,
                             &DaysPassed,
                             &SafeHouseVisits,
                             &MissionsGiven,
                             &MissionsPassed,
                             &TotalNumberMissions,
                             &NumberKillFrenziesPassed,
                             &TotalNumberKillFrenzies,
                             &NumberOfUniqueJumpsFound,
                             &TotalNumberOfUniqueJumps,
                             &IndustrialPassed,
                             &CommercialPassed,
                             &SuburbanPassed,
                             &PamphletMissionPassed,
                             &NoMoreHurricanes,
                             &CheatedCount,
                             &FlightTime,
                             &MaximumJumpFlips,
                             &MaximumJumpSpins,
                             &BestStuntJump,
                             &LongestWheelie,
                             &LongestStoppie,
                             &Longest2Wheel,
                             &PassengersDroppedOffWithTaxi,
                             &MoneyMadeWithTaxi,
                             &LivesSavedWithAmbulance,
                             &CriminalsCaught,
                             &FiresExtinguished,
                             &HighestLevelAmbulanceMission,
                             &HighestLevelVigilanteMission,
                             &HighestLevelFireMission,
                             &LoanSharks,
                             &StoresKnockedOff,
                             &MovieStunts,
                             &Assassinations,
                             &PizzasDelivered,
                             &GarbagePickups,
                             &IceCreamSold,
                             &TopShootingRangeScore,
                             &ShootingRank,
                             &PhotosTaken,
                             &BloodRingKills,
                             &BloodRingTime,
                             &Sprayings,
                             &NumPropertyOwned })
        *counter = 0;
    for(float *counter : { &HighestChaseValue, &ProgressMade, &DistanceTravelledOnFoot, &DistanceTravelledByCar,
                           &DistanceTravelledByBike, &DistanceTravelledByBoat, &DistanceTravelledByGolfCart,
                           &DistanceTravelledByHelicoptor, &DistanceTravelledByPlane, &MaximumJumpDistance,
                           &MaximumJumpHeight, &LongestWheelieDist, &LongestStoppieDist, &Longest2WheelDist,
                           &WeaponBudget, &FashionBudget, &PropertyBudget, &AutoPaintingBudget })
        *counter = 0.0f;
    abBonusCDs = 0;
    std::ranges::fill(PedsKilledOfThisType, 0);
    std::ranges::fill(LastMissionPassedName, '\0');
    std::ranges::fill(PropertyOwned, false);
    std::ranges::fill(FastestTimes, 0);
    std::ranges::fill(HighestScores, 0);
    std::ranges::fill(BestPositions, NO_BEST_POSITION);
    std::fill_n(RzAudio.GetListenTimeArray(), TOTAL_LISTEN_TIMES, 0.0f);
    PopulateFavoriteRadioStationList();
}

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
    const float total = CGame::nastyGame ? TotalProgressInGame : TotalProgressInGame - 1.0f; // without its frenzies
    return total > 0.0f ? std::min(ProgressMade * 100.0f / total, 100.0f) : 0.0f;
}
