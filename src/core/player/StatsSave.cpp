// What saved games keep of the statistics, 595 bytes without a gap, and what a new game begins with.
#include "audio/RzAudio.h"
#include "core/files/SaveBuffer.h"
#include "core/player/Stats.h"

#include <algorithm>
#include <cstring>
#include <type_traits>

static const uint32_t BLOCK_SIZE = 595;

// Every way through the block, so that none can differ.
template <class Field>
static void Exchange(Field field) {
    using S = CStats;
    field(S::PeopleKilledByPlayer), field(S::PeopleKilledByOthers);
    field(S::CarsExploded), field(S::BoatsExploded), field(S::TyresPopped), field(S::RoundsFiredByPlayer);
    field(S::PedsKilledOfThisType);
    field(S::HelisDestroyed);
    field(S::ProgressMade), field(S::TotalProgressInGame);
    field(S::KgsOfExplosivesUsed), field(S::BulletsThatHit), field(S::HeadsPopped);
    field(S::WantedStarsAttained), field(S::WantedStarsEvaded), field(S::TimesArrested), field(S::TimesDied);
    field(S::DaysPassed), field(S::SafeHouseVisits), field(S::Sprayings);
    field(S::MaximumJumpDistance), field(S::MaximumJumpHeight);
    field(S::MaximumJumpFlips), field(S::MaximumJumpSpins), field(S::BestStuntJump);
    field(S::NumberOfUniqueJumpsFound), field(S::TotalNumberOfUniqueJumps);
    field(S::MissionsGiven), field(S::PassengersDroppedOffWithTaxi), field(S::MoneyMadeWithTaxi);
    field(S::IndustrialPassed), field(S::CommercialPassed), field(S::SuburbanPassed);
    field(S::PamphletMissionPassed), field(S::NoMoreHurricanes);
    field(S::DistanceTravelledOnFoot), field(S::DistanceTravelledByCar), field(S::DistanceTravelledByBike);
    field(S::DistanceTravelledByBoat), field(S::DistanceTravelledByGolfCart);
    field(S::DistanceTravelledByHelicoptor), field(S::DistanceTravelledByPlane);
    field(S::LivesSavedWithAmbulance), field(S::CriminalsCaught), field(S::FiresExtinguished);
    field(S::HighestLevelVigilanteMission), field(S::HighestLevelAmbulanceMission), field(S::HighestLevelFireMission);
    field(S::PhotosTaken), field(S::NumberKillFrenziesPassed), field(S::TotalNumberKillFrenzies);
    field(S::TotalNumberMissions), field(S::FlightTime), field(S::TimesDrowned), field(S::SeagullsKilled);
    field(S::WeaponBudget), field(S::FashionBudget);
    field(S::LoanSharks), field(S::StoresKnockedOff), field(S::MovieStunts), field(S::Assassinations);
    field(S::PizzasDelivered), field(S::GarbagePickups), field(S::IceCreamSold);
    field(S::TopShootingRangeScore), field(S::ShootingRank);
    field(S::LongestWheelie), field(S::LongestStoppie), field(S::Longest2Wheel);
    field(S::LongestWheelieDist), field(S::LongestStoppieDist), field(S::Longest2WheelDist);
    field(S::PropertyBudget), field(S::AutoPaintingBudget);
    field(S::PropertyDestroyed), field(S::NumPropertyOwned);
    field(S::BloodRingKills), field(S::BloodRingTime);

    uint8_t isOwned[TOTAL_PROPERTIES]; // a file may hold more than 0 and 1
    std::ranges::copy(S::PropertyOwned, isOwned);
    field(isOwned);
    std::ranges::transform(isOwned, S::PropertyOwned, [](uint8_t byte) { return byte != 0; });

    field(S::HighestChaseValue);
    field(S::FastestTimes), field(S::HighestScores), field(S::BestPositions);
    field(S::KillsSinceLastCheckpoint), field(S::TotalLegitimateKills);
    char mission[sizeof(S::LastMissionPassedName) - 1];
    std::copy_n(S::LastMissionPassedName, sizeof(mission), mission);
    field(mission);
    std::ranges::copy(mission, S::LastMissionPassedName);
    field(S::CheatedCount);
    field(S::FavoriteRadioStationList);
}

void CStats::Init() {
    const float total = TotalProgressInGame; // the script may have told it already
    Exchange([](auto &value) { memset(&value, 0, sizeof(value)); });
    TotalProgressInGame = total;
    MissionsPassed = ShowChaseStatOnScreen = 0;
    abBonusCDs = 0;
    std::ranges::fill(BestPositions, NO_BEST_POSITION);
    std::fill_n(RzAudio.GetListenTimeArray(), TOTAL_LISTEN_TIMES, 0.0f);
}

void CStats::SaveStats(uint8_t *buffer, uint32_t *size) {
    TotalLegitimateKills += KillsSinceLastCheckpoint; // a save is a checkpoint
    KillsSinceLastCheckpoint = 0;
    PopulateFavoriteRadioStationList();

    CSaveWriter writer(buffer);
    Exchange([&](const auto &value) { writer.Write(value); });
    writer.Finish(BLOCK_SIZE, "buf - buf_start == *size");
    *size = BLOCK_SIZE;
}

void CStats::LoadStats(uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    Exchange([&](auto &value) {
        reader.Read(value);
        if constexpr(std::is_same_v<decltype(value), int32_t &>)
            value = TakeCount(value);
    });
    std::ranges::transform(PedsKilledOfThisType, PedsKilledOfThisType, TakeCount);
    reader.Finish("buf - buf_start == size");
    std::ranges::copy(FavoriteRadioStationList, RzAudio.GetListenTimeArray()); // it counts on from there
}

// ---------------------------------------------------------------- radio

void CStats::PopulateFavoriteRadioStationList() {
    std::copy_n(RzAudio.GetListenTimeArray(), TOTAL_LISTEN_TIMES, FavoriteRadioStationList);
}

float CStats::GetFavoriteRadioStationList(int32_t station) {
    return station >= 0 && station < TOTAL_LISTEN_TIMES ? FavoriteRadioStationList[station] : 0.0f;
}
