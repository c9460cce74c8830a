// What the counters add up to: the rating of the criminal and of his chases.
#include "core/input/Pad.h"
#include "core/math/Numbers.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "text/Text.h"

#include <algorithm>
#include <cstdio>
#include <span>

int32_t CStats::FindCriminalRatingNumber() {
    const int32_t money = FindPlayerInfo().m_nMoney;
    int32_t rating = (HighestLevelFireMission + HighestLevelAmbulanceMission) * 10 + FiresExtinguished +
                     CriminalsCaught + LivesSavedWithAmbulance + HelisDestroyed * 30 + TotalLegitimateKills +
                     money / 5000 - TimesDied * 3 - TimesArrested * 3;
    if(CPad::bHasPlayerCheated || CheatedCount > 0) {
        rating -= CheatedCount;
        if(rating < -9999)
            rating = -10000;
    } else
        rating = std::max(rating, 0);

    float sum = static_cast<float>(rating);
    if(RoundsFiredByPlayer > 100)
        sum += static_cast<float>(BulletsThatHit) / static_cast<float>(RoundsFiredByPlayer) * 500.0f;
    if(TotalProgressInGame != 0.0f)
        sum += ProgressMade / TotalProgressInGame * 1000.0f;
    return truncToInt(sum);
}

// How many of the bounds, which rise, a value has reached.
template <class T>
static int CountReached(std::span<const T> bounds, T value) {
    return static_cast<int>(std::ranges::upper_bound(bounds, value) - bounds.begin());
}

const wchar *CStats::FindNumberedText(const char *name, int number, int digits) {
    char key[32];
    snprintf(key, sizeof(key), "%s%0*d", name, digits, number);
    return TheText.Get(key);
}

const wchar *CStats::FindCriminalRatingString() {
    static const int32_t bounds[] = { 20,     50,     75,     100,    120,    150,    200,   240,   270,
                                      300,    335,    370,    400,    450,    500,    550,   600,   610,
                                      650,    700,    850,    1000,   1005,   1150,   1300,  1500,  1700,
                                      2000,   2100,   2300,   2500,   2750,   3000,   3500,  4000,  5000,
                                      7500,   10000,  20000,  30000,  40000,  50000,  65000, 80000, 100000,
                                      150000, 200000, 300000, 375000, 500000, 1000000 };
    static const int32_t cheatBounds[] = { 500, 2000, 4000, 6000 };
    const int RANK_OF_THE_ARRESTED = 25, RANK_OF_PILOTS = 50, HIGHEST_RANK = 52, FIRST_RANK_OF_CHEATS = 53;
    const int32_t HOURS_OF_PILOTS = 39599999; // ms; 11 hours
    const int32_t RICH = 10000000;            // dollars

    const int32_t rating = FindCriminalRatingNumber();
    if(rating < 0)
        return FindNumberedText("RATNG", FIRST_RANK_OF_CHEATS + CountReached<int32_t>(cheatBounds, -rating));
    int rank = CountReached<int32_t>(bounds, rating) + 1;
    // Three ranks need a deed as well.
    const bool isMissed = (rank == RANK_OF_THE_ARRESTED && TimesArrested <= 0) ||
                          (rank == RANK_OF_PILOTS && FlightTime <= HOURS_OF_PILOTS) ||
                          (rank == HIGHEST_RANK && FindPlayerInfo().m_nShownMoney <= RICH);
    return FindNumberedText("RATNG", isMissed ? rank - 1 : rank);
}

const wchar *CStats::FindChaseString(float value) {
    static const float bounds[] = {
        20.0f,  50.0f,  75.0f,  100.0f, 150.0f, 200.0f,  250.0f,  300.0f,  350.0f,  400.0f,
        500.0f, 600.0f, 700.0f, 800.0f, 900.0f, 1000.0f, 1200.0f, 1400.0f, 1600.0f, 1800.0f
    };
    return FindNumberedText("CHASE", CountReached<float>(bounds, value) + 1);
}
