#include "core/player/Stats.h"

#include "TestData.h"
#include "TestWorld.h"
#include "audio/RzAudio.h"
#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"
#include "core/game/GameInfo.h"
#include "core/player/PlayerInfo.h"
#include "text/Text.h"

#include <cstring>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

class Stats : public testing::Test {
protected:
    Stats() {
        std::filesystem::current_path(TestData());
        CFileMgr::Initialise();
        TheText.Load();
        FindPlayerInfo().Clear();
        CStats::Init();
        CStats::TotalProgressInGame = 0.0f;
    }
    ~Stats() override {
        CStats::Init();
        CStats::TotalProgressInGame = 0.0f;
        FindPlayerInfo().Clear();
    }
    static std::string Text(const wchar *text) { return UnicodeToAscii(text); }

    // The whole page: label and value; a text alone stands under the label before it.
    std::map<std::string, std::string> ReadPage() {
        std::map<std::string, std::string> page;
        std::string label;
        for(numLines = 0; CStats::ConstructStatLine(numLines) == 0; numLines++) {
            if(gUString[0])
                label = Text(gUString);
            page[label] += Text(gUString2);
        }
        EXPECT_EQ(CStats::ConstructStatLine(99999), numLines);
        return page;
    }
    int numLines = 0;
    CTestWorld world;
};

TEST_F(Stats, PageShowsWhatWasCounted) {
    ReadPage();
    const int numLinesOfBeginner = numLines;
    CStats::TotalProgressInGame = 200.0f;
    CStats::ProgressMade = 51.0f;
    CStats::NumberKillFrenziesPassed = 3;
    CStats::TotalNumberKillFrenzies = 35;
    CStats::RoundsFiredByPlayer = 80;
    CStats::BulletsThatHit = 20;
    CStats::PedsKilledOfThisType[PEDTYPE_GANG3] = 5;
    CStats::PedsKilledOfThisType[PEDTYPE_GANG4] = 5;
    CStats::MaximumJumpSpins = 360;
    CStats::BestStuntJump = 4;
    CStats::PropertyDestroyed = 1234;
    CStats::RegisterFastestTime(1, 185);
    CStats::RegisterFastestTime(1, 190);
    CStats::FlightTime = 65 * 60000;
    CStats::AddPropertyAsOwned(2);
    CStats::AddPropertyAsOwned(2);
    RzAudio.GetListenTimeArray()[4] = 12.0f;
    const auto page = ReadPage();
    const struct {
        const char *key;
        std::string value;
    } rows[] = {
        { "PER_COM", "25%" },
        { "FEST_RP", "  3 of 35" },
        { "ACCURA", "25%" },
        { "ST_GANG", Text(TheText.Get("ST_GNG3")) },
        { "GNG_WST", "10" },
        { "MXJUMP", "360_" },
        { "BSTSTU", Text(TheText.Get("DBPINS")) },
        { "ST_DAMA", "$1234.00" },
        { "STFT_02", " 3:05" },
        { "ST_FTIM", " 1:05" },
        { "ST_PRAN", Text(TheText.Get("ST_PR05")) },
        { "PROPOWN", "1" + Text(TheText.Get("STPR_3")) },
        { "FST_MFR", Text(TheText.Get("FEA_FM4")) },
        { "FST_LFR", Text(TheText.Get("FEA_FM0")) },
        { "CHASE", "0" + Text(TheText.Get("CHASE1")) },
    };
    for(const auto &row : rows) {
        const auto line = page.find(Text(TheText.Get(row.key)));
        ASSERT_NE(line, page.end()) << row.key;
        EXPECT_EQ(line->second, row.value) << row.key;
    }
    for(const auto &[label, value] : page)
        EXPECT_EQ((label + value).find("missing"), std::string::npos) << label << value;
    EXPECT_EQ(numLines, numLinesOfBeginner + 11);

    CStats::ConstructStatLine(9);
    EXPECT_EQ(Text(gUString), Text(TheText.Get("CAR_EXP")));
    CGameInfo::nastyGame = false;
    CStats::ConstructStatLine(6);
    EXPECT_EQ(Text(gUString), Text(TheText.Get("CAR_EXP")));
    CGameInfo::nastyGame = true;
}

TEST_F(Stats, RatingsNameTheCriminal) {
    const auto rate = [](int kills) {
        CStats::TotalLegitimateKills = kills;
        return Text(CStats::FindCriminalRatingString());
    };
    const auto rank = [](int number) { return Text(TheText.Get(("RATNG" + std::to_string(number)).c_str())); };
    const struct {
        int kills, rank;
    } rows[] = { { 0, 1 },     { 19, 1 },      { 20, 2 },      { 1149, 24 },   { 1299, 24 },
                 { 1300, 26 }, { 374999, 49 }, { 400000, 49 }, { 500000, 51 }, { 2000000, 51 } };
    for(const auto &row : rows)
        EXPECT_EQ(rate(row.kills), rank(row.rank)) << row.kills;
    CStats::TimesArrested = 1;
    EXPECT_EQ(rate(1200), rank(25));

    CStats::CheatedCount = 1997; // and 3 for the arrest
    EXPECT_EQ(rate(0), rank(55));
    EXPECT_EQ(rate(1), rank(54));
    CStats::CheatedCount = 50000;
    EXPECT_EQ(CStats::FindCriminalRatingNumber(), -10000);

    EXPECT_EQ(Text(CStats::FindChaseString(19.9f)), Text(TheText.Get("CHASE1")));
    EXPECT_EQ(Text(CStats::FindChaseString(1800.0f)), Text(TheText.Get("CHASE21")));
}

TEST_F(Stats, SavedBlockHoldsEveryCounter) {
    std::vector<uint8_t> block(595), again(700, 0xEE);
    for(size_t i = 0; i < block.size(); i++)
        block[i] = static_cast<uint8_t>((i * 7 + 1) % 113); // no counter is near its end
    for(int i = 0; i < TOTAL_PROPERTIES; i++)
        block[400 + i] = i % 2;
    memset(&block[535], 0, 4); // nothing left to bank
    CStats::LoadStats(block.data(), 595);
    float chase;
    memcpy(&chase, &block[415], sizeof(chase));
    EXPECT_EQ(CStats::HighestChaseValue, chase);

    uint32_t size = 0;
    CStats::SaveStats(again.data(), &size);
    ASSERT_EQ(size, 595u);
    EXPECT_EQ(again[595], 0xEE);
    again.resize(595);
    EXPECT_EQ(block, again);

    CStats::Init();
    CStats::KillsSinceLastCheckpoint = 4;
    CStats::TotalLegitimateKills = 6;
    CStats::SaveStats(again.data(), &size);
    EXPECT_EQ(CStats::TotalLegitimateKills, 10);
    EXPECT_EQ(CStats::KillsSinceLastCheckpoint, 0);
}
