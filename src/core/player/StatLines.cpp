// The page of statistics, line by line.
#include "audio/RzAudio.h"
#include "core/files/SharedBuffers.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/Numbers.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "renderer/hud/Font.h"
#include "text/Text.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <numeric>
#include <span>

// How a number is written. Money and plain fractions are floats, the others whole numbers.
enum eStatType { STAT_NUMBER, STAT_FRACTION, STAT_PERCENT, STAT_MONEY, STAT_DEGREES };

static void CopyText(wchar (&to)[SHARED_TEXT_LENGTH], const wchar *from) {
    int length = 0;
    while(from[length] && length < SHARED_TEXT_LENGTH - 1)
        length++;
    std::copy_n(from, length, to);
    to[length] = 0;
}

static void WriteNumber(char *out, size_t size, const void *stat, int type) {
    const auto number = [&] { return *static_cast<const int32_t *>(stat); };
    const auto fraction = [&] { return static_cast<double>(*static_cast<const float *>(stat)); };
    // The fonts draw "_" as the sign for degrees, except the Japanese one.
    const bool hasDegreeSign = CFont::LanguageSet != FONT_SET_JAPANESE;
    switch(type) {
    case STAT_NUMBER: snprintf(out, size, "%d", number()); break;
    case STAT_FRACTION: snprintf(out, size, "%.2f", fraction()); break;
    case STAT_PERCENT: snprintf(out, size, "%d%%", number()); break;
    case STAT_MONEY: snprintf(out, size, "$%.2f", fraction()); break;
    case STAT_DEGREES: snprintf(out, size, hasDegreeSign ? "%d_" : "%d", number()); break;
    default: *out = '\0';
    }
}

void CStats::BuildStatLine(const char *key, const void *stat, int displayType, const void *stat2, int isTime) {
    if(!key)
        return;
    char first[64] = "", second[64] = "", text[SHARED_TEXT_LENGTH] = "";
    if(isTime == 1 && stat && stat2)
        snprintf(text, sizeof(text), " %d:%02d", *static_cast<const int32_t *>(stat),
                 *static_cast<const int32_t *>(stat2));
    else if(stat) {
        WriteNumber(first, sizeof(first), stat, displayType);
        if(stat2) {
            WriteNumber(second, sizeof(second), stat2, displayType);
            if(CFont::LanguageSet == FONT_SET_JAPANESE)
                snprintf(text, sizeof(text), "  %s/%s", first, second);
            else
                snprintf(text, sizeof(text), "  %s %s %s", first, UnicodeToAscii(TheText.Get("FEST_OO")), second);
        } else
            snprintf(text, sizeof(text), "%s", first);
    }
    CopyText(gUString, TheText.Get(key));
    CFont::FilterOutTokensFromString(gUString);
    AsciiToUnicode(text, gUString2);
}

// Goes over all lines in their order and builds the one that is asked for. A line that is left out takes no number.
class CStatPage {
public:
    explicit CStatPage(int32_t wanted) : m_wanted(wanted) {}

    void Add(const char *key, int32_t value, eStatType type = STAT_NUMBER) {
        if(IsNext())
            CStats::BuildStatLine(key, &value, type, nullptr, 0);
    }
    void Add(const char *key, float value, eStatType type = STAT_FRACTION) {
        if(IsNext())
            CStats::BuildStatLine(key, &value, type, nullptr, 0);
    }
    void AddIfAny(const char *key, int32_t value) {
        if(value > 0)
            Add(key, value);
    }
    void AddOf(const char *key, int32_t value, int32_t total) {
        if(IsNext())
            CStats::BuildStatLine(key, &value, STAT_NUMBER, &total, 0);
    }
    // Minutes and seconds, or hours and minutes: two parts, 60 to one.
    void AddTime(const char *key, int32_t smallParts) {
        const int32_t whole = smallParts / 60, rest = smallParts % 60;
        if(IsNext())
            CStats::BuildStatLine(key, &whole, STAT_NUMBER, &rest, 1);
    }
    void AddLabel(const char *key) {
        if(IsNext())
            CStats::BuildStatLine(key, nullptr, STAT_NUMBER, nullptr, 0);
    }
    void AddText(const wchar *text) {
        if(!IsNext())
            return;
        gUString[0] = 0;
        CopyText(gUString2, text);
    }
    void AddText(const char *name, int number, int digits = 1) {
        AddText(CStats::FindNumberedText(name, number, digits));
    }
    bool IsNext() { return m_count++ == m_wanted; }
    int32_t GetAnswer() const { return m_wanted >= 0 && m_wanted < m_count ? 0 : m_count; }

private:
    const int32_t m_wanted;
    int32_t m_count = 0;
};

static const int32_t MINUTE = 60000; // ms

static void AddStory(CStatPage &page) {
    using S = CStats;
    const CPlayerInfo &player = FindPlayerInfo();
    page.Add("PER_COM", truncToInt(S::GetPercentageProgress()), STAT_PERCENT);
    page.Add("NMISON", S::MissionsGiven);
    page.AddTime("ST_TIME", static_cast<int32_t>(Now() / MINUTE));
    page.Add("DAYSPS", S::DaysPassed);
    page.Add("NUMSHV", S::SafeHouseVisits);
    if(CGameInfo::nastyGame)
        page.AddOf("FEST_RP", S::NumberKillFrenziesPassed, S::TotalNumberKillFrenzies);
    page.AddOf("PERPIC", player.m_nCollectedPackages, player.m_nTotalPackages);
}

static void AddHarm(CStatPage &page) {
    using S = CStats;
    if(CGameInfo::nastyGame) {
        page.Add("PE_WAST", S::PeopleKilledByPlayer);
        page.Add("PE_WSOT", S::PeopleKilledByOthers);
    }
    page.Add("CAR_EXP", S::CarsExploded);
    page.Add("BOA_EXP", S::BoatsExploded);
    page.Add("HEL_DST", S::HelisDestroyed);
    page.Add("TYREPOP", S::TyresPopped);
    page.Add("ST_STAR", S::WantedStarsAttained);
    page.Add("ST_STGN", S::WantedStarsEvaded);
    page.Add("TM_BUST", S::TimesArrested);
    page.Add("TM_DED", S::TimesDied);
    if(CFont::LanguageSet != FONT_SET_JAPANESE)
        page.Add("ST_HEAD", S::HeadsPopped);
}

// Another made-up sum each day.
static float GetPoliceSpending() {
    static int32_t lastProcessedDay = -1;
    static float lastPoliceSpending;
    if(lastProcessedDay != CStats::DaysPassed) {
        lastProcessedDay = CStats::DaysPassed;
        lastPoliceSpending = static_cast<float>(Now() & 335) * 255.44f;
    }
    return lastPoliceSpending;
}

static void AddEnemies(CStatPage &page) {
    using S = CStats;
    if(page.IsNext()) {
        const float spending = GetPoliceSpending();
        S::BuildStatLine("DAYPLC", &spending, STAT_MONEY, nullptr, 0);
    }
    const std::span gangs(&S::PedsKilledOfThisType[PEDTYPE_GANG1], PEDTYPE_GANG9 - PEDTYPE_GANG1 + 1);
    const std::span named = gangs.first(gangs.size() - 1); // the last one has no name
    const auto favourite = std::ranges::max_element(named);
    if(*favourite > 0) {
        page.AddLabel("ST_GANG");
        page.AddText("ST_GNG", static_cast<int>(favourite - named.begin()) + 1);
    }
    page.Add("GNG_WST", std::accumulate(gangs.begin(), gangs.end(), 0));
    page.Add("DED_CRI", S::PedsKilledOfThisType[PEDTYPE_CRIMINAL]);
    page.Add("KGS_EXP", S::KgsOfExplosivesUsed);
    page.Add("BUL_FIR", S::RoundsFiredByPlayer);
    page.Add("BUL_HIT", S::BulletsThatHit);
    const int64_t rounds = S::RoundsFiredByPlayer;
    page.Add("ACCURA", rounds > 0 ? static_cast<int32_t>(S::BulletsThatHit * 100LL / rounds) : 0, STAT_PERCENT);
}

static void AddWays(CStatPage &page) {
    using S = CStats;
    page.Add("FESTDFM", S::DistanceTravelledOnFoot);
    page.Add("FESTDCM", S::DistanceTravelledByCar);
    page.Add("DISTBIM", S::DistanceTravelledByBike);
    page.Add("DISTBOM", S::DistanceTravelledByBoat);
    page.Add("DISTGOM", S::DistanceTravelledByGolfCart);
    page.Add("DISTHEM", S::DistanceTravelledByHelicoptor);
    page.Add("TOTDISM", S::DistanceTravelledOnFoot + S::DistanceTravelledByCar + S::DistanceTravelledByBoat +
                            S::DistanceTravelledByBike + S::DistanceTravelledByGolfCart +
                            S::DistanceTravelledByHelicoptor + S::DistanceTravelledByPlane);
}

static void AddStunts(CStatPage &page) {
    using S = CStats;
    static const char *const stunts[] = { "NOSTUC", "INSTUN", "PRINST", "DBINST", "DBPINS",
                                          "TRINST", "PRTRST", "QUINST", "PQUINS" };
    page.Add("MXCARDM", S::MaximumJumpDistance);
    page.Add("MXCARJM", S::MaximumJumpHeight);
    page.Add("MXFLIP", S::MaximumJumpFlips);
    page.AddOf("NOUNIF", S::NumberOfUniqueJumpsFound, S::TotalNumberOfUniqueJumps);
    page.Add("MXJUMP", S::MaximumJumpSpins, STAT_DEGREES);
    page.AddLabel("BSTSTU");
    const bool isKnown = S::BestStuntJump > 0 && S::BestStuntJump < static_cast<int32_t>(std::size(stunts));
    page.AddText(TheText.Get(stunts[isKnown ? S::BestStuntJump : 0]));
    page.Add("ST_WHEE", S::LongestWheelie);
    page.Add("ST_WHED", S::LongestWheelieDist);
    page.Add("ST_STOP", S::LongestStoppie);
    page.Add("ST_STOD", S::LongestStoppieDist);
    page.Add("ST_2WHE", S::Longest2Wheel);
    page.Add("ST_2WHD", S::Longest2WheelDist);
}

static void AddWork(CStatPage &page) {
    using S = CStats;
    page.AddIfAny("ST_LOAN", S::LoanSharks);
    page.Add("FEST_CC", S::CriminalsCaught);
    page.Add("FEST_HV", S::HighestLevelVigilanteMission);
    page.Add("PASDRO", S::PassengersDroppedOffWithTaxi);
    page.Add("MONTAX", static_cast<float>(S::MoneyMadeWithTaxi), STAT_MONEY);
    page.Add("FEST_LS", S::LivesSavedWithAmbulance);
    page.Add("FEST_HA", S::HighestLevelAmbulanceMission);
    page.Add("FEST_FE", S::FiresExtinguished);
    page.Add("FIRELVL", S::HighestLevelFireMission);
    page.Add("ST_STOR", S::StoresKnockedOff);
    page.AddIfAny("ST_MOVI", S::MovieStunts);
    page.Add("ST_ASSI", S::Assassinations);
    page.AddIfAny("ST_PHOT", S::PhotosTaken);
    page.AddIfAny("ST_PIZZ", S::PizzasDelivered);
    page.AddIfAny("ST_GARB", S::GarbagePickups);
    page.AddIfAny("ST_ICEC", S::IceCreamSold);
}

// Scripts number times and scores as they stand in the tables; the texts count from 1.
static void AddRecords(CStatPage &page) {
    using S = CStats;
    const int NUM_RACES = 20;
    const auto addScore = [&](const char *key, int index) {
        if(S::HighestScores[index] != 0)
            page.Add(key, S::HighestScores[index]);
    };
    const auto addTime = [&](const char *key, int index) {
        if(S::FastestTimes[index] != 0)
            page.AddTime(key, S::FastestTimes[index]);
    };
    addScore("STHC_02", 1);
    for(int i = 0; i < NUM_RACES; i++) {
        char key[20];
        snprintf(key, sizeof(key), "STFT_%02d", i + 1);
        addTime(key, i);
    }
    addScore("STHC_01", 0);
    addTime("STFT_23", 22);
    addScore("STHC_04", 3);
    addScore("STHC_03", 2);
    if(S::BestPositions[0] != NO_BEST_POSITION)
        page.Add("STHC_05", S::BestPositions[0]);
    if(S::FastestTimes[21] != 0) // a sprint: thousandths, shown as seconds
        page.Add("STFT_22", static_cast<float>(S::FastestTimes[21] / 10) / 100.0f);
    addTime("STFT_21", 20);
    page.AddIfAny("TOP_SHO", S::TopShootingRangeScore);
    page.AddIfAny("SHO_RAN", S::ShootingRank);
}

static int FindPilotRank(int32_t minutes) {
    // Minutes in which a rank ends; the one behind the last has no end.
    static const int32_t ends[] = { 10,     20,     30,     60,      90,      120,     150,     180,     210,
                                    4 * 60, 5 * 60, 6 * 60, 11 * 60, 21 * 60, 26 * 60, 31 * 60, 51 * 60, 101 * 60 };
    return static_cast<int>(std::ranges::upper_bound(ends, minutes) - ends) + 1;
}

static void AddFlightAndEnds(CStatPage &page) {
    using S = CStats;
    const int32_t minutes = S::FlightTime / MINUTE;
    page.AddTime("ST_FTIM", minutes);
    if(minutes >= 5) {
        page.AddLabel("ST_PRAN");
        page.AddText("ST_PR", FindPilotRank(minutes), 2);
    }
    page.AddIfAny("ST_BRK", S::BloodRingKills);
    page.AddIfAny("ST_LTBR", S::BloodRingTime);
    page.Add("ST_DRWN", S::TimesDrowned);
    page.AddIfAny("SEAGULL", S::SeagullsKilled);
}

static void AddRadio(CStatPage &page) {
    CStats::PopulateFavoriteRadioStationList();
    const std::span all(CStats::FavoriteRadioStationList);
    if(std::ranges::all_of(all, [](float time) { return time == 0.0f; }))
        return;
    const auto addStation = [&](const char *label, std::ptrdiff_t station) {
        page.AddLabel(label);
        if(station == RADIO_USER_MUSIC)
            page.AddText(TheText.Get("FEA_MP3"));
        else
            page.AddText("FEA_FM", static_cast<int>(station));
    };
    addStation("FST_MFR", std::ranges::max_element(all) - all.begin());
    // Only who has music of his own can dislike it.
    const std::span stations = RzAudio.IsMP3RadioChannelAvailable() ? all : all.first(RADIO_USER_MUSIC);
    addStation("FST_LFR", std::ranges::min_element(stations) - stations.begin());
}

static void AddMoney(CStatPage &page) {
    using S = CStats;
    page.Add("SPRAYIN", S::Sprayings);
    page.Add("ST_WEAP", S::WeaponBudget, STAT_MONEY);
    page.Add("ST_FASH", S::FashionBudget, STAT_MONEY);
    page.Add("ST_PROP", S::PropertyBudget, STAT_MONEY);
    page.Add("ST_AUTO", S::AutoPaintingBudget, STAT_MONEY);
    page.Add("ST_DAMA", static_cast<float>(S::PropertyDestroyed), STAT_MONEY);
    page.AddIfAny("PROPOWN", S::NumPropertyOwned);
    for(int i = 0; i < TOTAL_PROPERTIES; i++)
        if(S::PropertyOwned[i])
            page.AddText("STPR_", i + 1);
}

int32_t CStats::ConstructStatLine(int32_t index) {
    CStatPage page(index);
    AddStory(page);
    AddHarm(page);
    AddEnemies(page);
    AddWays(page);
    AddStunts(page);
    AddWork(page);
    AddRecords(page);
    AddFlightAndEnds(page);
    AddRadio(page);
    AddMoney(page);
    page.Add("CHASE", truncToInt(HighestChaseValue));
    page.AddText(FindChaseString(HighestChaseValue));
    return page.GetAnswer();
}
