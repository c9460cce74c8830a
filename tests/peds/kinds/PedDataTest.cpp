#include "Reports.h"
#include "TempFolder.h"
#include "core/files/FileMgr.h"
#include "peds/kinds/PedStats.h"
#include "peds/kinds/PedType.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

class PedData : public testing::Test {
protected:
    ~PedData() override {
        CPedType::Shutdown();
        CPedStats::Shutdown();
    }
    void LoadTypes(const std::string &text) {
        m_folder.Write("DATA/PED.DAT", text);
        CFileMgr::Initialise();
        CPedType::Initialise();
    }
    TempFolder m_folder;
};

TEST_F(PedData, TypesKnowTheirEnemies) {
    LoadTypes("Threat GUN\n" // of nobody
              "FIREMAN, 50,100,25\t3 4\r\n"
              "  Threat COP GUN nonsense\n"
              "Threat GUN EXPLOSION # later lines replace\n"
              "Avoid COP_CAR FIREMAN\n"
              "PIRATE 1 1 1 1 1\n"
              "Threat COP\n"
              "SPECIAL 50 50 50 1 1\n");
    const CPedType &fireman = *CPedType::ms_apPedType[PEDTYPE_FIREMAN];
    EXPECT_EQ(fireman.flag, 0x1000000u);
    EXPECT_EQ(fireman.threats, 0x100000u | 0x800000u);
    EXPECT_EQ(fireman.avoids, 0x200000u | 0x1000000u);
    EXPECT_EQ(fireman.numbers[1], 2.0f);
    EXPECT_EQ(fireman.numbers[4], 4.0f);
    EXPECT_EQ(CPedType::ms_apPedType[PEDTYPE_SPECIAL]->flag, 0x80000u);
    EXPECT_EQ(CPedType::ms_apPedType[PEDTYPE_SPECIAL]->threats, 0u);
    EXPECT_EQ(CPedType::ms_apPedType[PEDTYPE_COP]->flag, 1u); // no line
    EXPECT_EQ(CPedType::FindPedType("PROSTITUTE"), 20);
    EXPECT_EQ(CPedType::FindPedType("GUN"), NUM_PED_TYPES); // frightens, and is nobody
}

TEST_F(PedData, TypesAreSaved) {
    LoadTypes("");
    for(int i = 0; i < NUM_PED_TYPES; i++)
        *CPedType::ms_apPedType[i] = { 1u << i, { i + 0.1f, 1, 2, 3, 4 }, 100u + i, 200u + i };
    uint8_t block[800], again[800];
    uint32_t size = 0;
    CPedType::Save(block, &size);
    ASSERT_EQ(size, 744u);
    EXPECT_EQ(memcmp(block, "PTP", 4), 0);

    CPedType::Initialise();
    CPedType::Load(block, size);
    CPedType::Save(again, &size);
    EXPECT_EQ(memcmp(block, again, size), 0);

    block[8]++;
    CPedType::Load(block, size - 32); // cut short
    block[0] = 'X';
    CPedType::Load(block, size);
    EXPECT_GE(TakeReports(), 2);
    EXPECT_EQ(CPedType::ms_apPedType[0]->flag, 1u);
}

TEST_F(PedData, StatsFollowTheLines) {
    m_folder.Write("DATA/PEDSTATS.DAT", "# name ...\nPLAYER 20 15 50 60 70 200 1.5 0.5 32\n"
                                        "a_name_of_more_than_23_letters 1, 2\n");
    CFileMgr::Initialise();
    CPedStats::Initialise();
    const CPedStats &player = *CPedStats::ms_apPedStats[CPedStats::GetPedStatType("PLAYER")];
    EXPECT_EQ(player.statType, 0u);
    EXPECT_EQ(player.temper, 60);
    EXPECT_EQ(player.sexiness, -56); // eight bits
    EXPECT_EQ(player.defendWeakness, 0.5f);
    EXPECT_EQ(player.flags, 32);
    EXPECT_STREQ(CPedStats::ms_apPedStats[1]->name, "a_name_of_more_than_23_");
    EXPECT_EQ(CPedStats::ms_apPedStats[2]->fear, 50); // no line
    EXPECT_EQ(CPedStats::GetPedStatType("NOBODY"), NUM_PED_STATS);
}
