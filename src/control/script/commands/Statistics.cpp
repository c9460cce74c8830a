// What missions write into the books.
#include "control/places/GameLogic.h"
#include "control/script/Command.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/player/Stats.h"

#include <algorithm>
#include <cstring>

// ---------------------------------------------------------------- the story

// Two missions are missing where the game was cut.
static int Total(int number) { return CGameInfo::germanGame ? scriptSub(number, 2) : number; }

COMMAND(void, ADD_TO_PROGRESS, int points) { CStats::ProgressMade += static_cast<float>(points); }
COMMAND(void, SET_TOTAL_PROGRESS, int points) { CStats::TotalProgressInGame = static_cast<float>(Total(points)); }
COMMAND(void, SET_TOTAL_NUMBER_OF_MISSIONS, int number) { CStats::SetTotalNumberMissions(Total(number)); }
COMMAND(void, SET_TOTAL_NUMBER_OF_KILL_FRENZIES, int number) { CStats::SetTotalNumberKillFrenzies(number); }
COMMAND(void, SET_PAMPHLET_MISSION_PASSED, int state) { CStats::PamphletMissionPassed = state; }
COMMAND(void, REGISTER_MISSION_GIVEN) { CStats::MissionsGiven++; }

// Who was killed on the way was killed for the mission.
COMMAND(void, REGISTER_MISSION_PASSED, CTextKey name) {
    memcpy(CStats::LastMissionPassedName, name.text, sizeof(CStats::LastMissionPassedName));
    CStats::MissionsPassed++;
    CStats::TotalLegitimateKills += CStats::KillsSinceLastCheckpoint;
    CStats::KillsSinceLastCheckpoint = 0;
    CTheScripts::LastMissionPassedTime = Now();
    CGameLogic::RemoveShortCutDropOffPointForMission(); // nobody needs a cab to it any more
}

// ---------------------------------------------------------------- jumps

template <class T>
static void KeepBest(T &record, T value) {
    record = std::max(record, value);
}
COMMAND(void, REGISTER_JUMP_DISTANCE, float m) { KeepBest(CStats::MaximumJumpDistance, m); }
COMMAND(void, REGISTER_JUMP_HEIGHT, float m) { KeepBest(CStats::MaximumJumpHeight, m); }
COMMAND(void, REGISTER_JUMP_FLIPS, int flips) { KeepBest(CStats::MaximumJumpFlips, flips); }
COMMAND(void, REGISTER_JUMP_SPINS, int degrees) { KeepBest(CStats::MaximumJumpSpins, degrees); }
COMMAND(void, REGISTER_JUMP_STUNT, int stunt) { KeepBest(CStats::BestStuntJump, stunt); }
COMMAND(void, REGISTER_UNIQUE_JUMP_FOUND) { CStats::NumberOfUniqueJumpsFound++; }
COMMAND(void, SET_UNIQUE_JUMPS_TOTAL, int number) { CStats::TotalNumberOfUniqueJumps = number; }

// ---------------------------------------------------------------- work

COMMAND(void, REGISTER_PASSENGER_DROPPED_OFF_TAXI) { CStats::PassengersDroppedOffWithTaxi++; }
COMMAND(void, REGISTER_MONEY_MADE_TAXI, int money) {
    CStats::MoneyMadeWithTaxi = scriptAdd(CStats::MoneyMadeWithTaxi, money);
}
COMMAND(void, REGISTER_LIFE_SAVED) { CStats::AnotherLifeSavedWithAmbulance(); }
COMMAND(void, REGISTER_CRIMINAL_CAUGHT) { CStats::AnotherCriminalCaught(); }
COMMAND(void, REGISTER_FIRE_EXTINGUISHED) { CStats::AnotherFireExtinguished(); }
COMMAND(void, REGISTER_AMBULANCE_LEVEL, int level) { CStats::RegisterLevelAmbulanceMission(level); }
COMMAND(void, REGISTER_POLICE_LEVEL, int level) { CStats::RegisterLevelVigilanteMission(level); }
COMMAND(void, REGISTER_FIRE_LEVEL, int level) { CStats::RegisterLevelFireMission(level); }
COMMAND(void, ADD_STORES_KNOCKED_OFF, int number) { CStats::NumOfStoresKnockedOff(number); }
COMMAND(void, ADD_ASSASSINATIONS, int number) { CStats::NumOfAssassinations(number); }
COMMAND(void, ADD_PIZZAS_DELIVERED, int number) { CStats::NumOfPizzasDelivered(number); }
COMMAND(void, ADD_ICE_CREAM_SOLD, int number) { CStats::NumOfIceCreamSold(number); }
COMMAND(void, ADD_BLOOD_RING_KILLS, int number) { CStats::AddNumBloodRingKills(number); }
COMMAND(void, SET_LONGEST_TIME_IN_BLOOD_RING, int seconds) { CStats::LongestTimeInBloodRing(seconds); }

COMMAND(void, REGISTER_FASTEST_TIME, Index<TOTAL_FASTEST_TIMES> record, int seconds) {
    CStats::RegisterFastestTime(record, seconds);
}
COMMAND(void, REGISTER_HIGHEST_SCORE, Index<TOTAL_HIGHEST_SCORES> record, int score) {
    CStats::RegisterHighestScore(record, score);
}

// ---------------------------------------------------------------- money spent, and what it bought

COMMAND(void, ADD_MONEY_SPENT_ON_CLOTHES, int money) { CStats::MoneySpentOnFashion(money); }
COMMAND(void, ADD_MONEY_SPENT_ON_WEAPONS, int money) { CStats::MoneySpentOnWeapons(money); }
COMMAND(void, ADD_MONEY_SPENT_ON_PROPERTY, int money) { CStats::MoneySpentOnProperty(money); }
COMMAND(void, ADD_PROPERTY_AS_OWNED, Index<TOTAL_PROPERTIES> property) { CStats::AddPropertyAsOwned(property); }
COMMAND(void, SET_STATS_FLAG_INVERTED, bool off) { CStats::abBonusCDs = !off; }

// No command asks for these two.
COMMAND(void, SET_ALL_CARS_FLAG, bool) {}
COMMAND(void, SET_GAME_FLAG_125, bool) {}
