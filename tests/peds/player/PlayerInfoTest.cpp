#include "core/player/PlayerInfo.h"
#include "TestVehicles.h"
#include "core/player/Stats.h"
#include "peds/player/PlayerOnFlatGround.h"

#include <vector>

class PlayerInfo : public PlayerOnFlatGround {
protected:
    CPlayerInfo &info = FindPlayerInfo();
    ~PlayerInfo() override { info.Clear(); }
};

TEST_F(PlayerInfo, MoneyRunsAfterWhatHeHas) {
    info.m_nShownMoney = 0;
    info.m_nMoney = 1050;
    info.Process();
    EXPECT_EQ(info.m_nShownMoney, 123);
    info.m_nShownMoney = 999;
    info.Process();
    EXPECT_EQ(info.m_nShownMoney, 999 + 42);
    info.Process();
    EXPECT_EQ(info.m_nShownMoney, 999 + 43);
    info.m_nMoney = 2000000000;
    info.Process();
    EXPECT_EQ(info.m_nMoney, 999999999);
}

TEST_F(PlayerInfo, DiesOnce) {
    const int died = CStats::TimesDied, arrested = CStats::TimesArrested;
    info.KillPlayer();
    info.ArrestPlayer();
    info.KillPlayer();
    EXPECT_TRUE(info.IsRestartingAfterDeath());
    EXPECT_EQ(CStats::TimesDied, died + 1);
    EXPECT_EQ(CStats::TimesArrested, arrested);
}

TEST_F(PlayerInfo, SavedRecordHoldsEveryField) {
    info.m_nMoney = 11;
    info.m_nRestartStateTime = 12;
    info.m_nTrafficAllowance = 13;
    info.m_fRoadDensity = 1.4f;
    info.m_nShownMoney = 15;
    info.m_nCollectedPackages = 16;
    info.m_nTotalPackages = 17;
    info.m_bFastReload = info.m_bFreeDeath = true;
    info.m_nMaxHealth = 150;
    info.m_nMaxArmour = 151;
    info.m_bCanDoDriveBy = false;
    info.m_aSavedBytes[69] = 99;
    info.m_nNextBustedSpeech = 20;
    std::vector<uint8_t> buffer(416), again(416);
    uint32_t size;
    info.SavePlayerInfo(buffer.data(), &size);
    ASSERT_EQ(size, 416u);
    EXPECT_EQ(buffer[30], 150);
    EXPECT_EQ(buffer[35 + 69], 99);
    EXPECT_EQ(buffer[106], 20);

    info.Clear();
    EXPECT_EQ(info.m_nMoney, 0);
    EXPECT_EQ(info.m_aSavedBytes[69], 99) << "what outlives a game";
    info.LoadPlayerInfo(buffer.data(), size);
    info.SavePlayerInfo(again.data(), &size);
    EXPECT_EQ(buffer, again);
    info.LoadPlayerInfo(buffer.data(), 4); // cut off: the rest reads as zeros
    EXPECT_EQ(info.m_nNextBustedSpeech, 1);
}

TEST_F(PlayerInfo, WheelieCountsFrom5Seconds) {
    CBike &bike = *new CTestVehicle<CBike>(VEHICLE_CREATED_PERMANENT);
    player->m_bInVehicle = true;
    player->m_pMyVehicle = &bike;
    CStats::LongestWheelie = 0;
    const auto ride = [&](float seconds, bool onRearWheel) {
        for(int i = 0; i < 4; i++)
            bike.m_suspensionRatio[i] = onRearWheel && i < 2 ? 1.0f : 0.5f;
        bike.m_fDistanceTravelled = 0.5f;
        world.Run(seconds, [&] { info.Process(); });
    };
    ride(4.98f, true);
    ride(0.02f, false);
    EXPECT_EQ(CStats::LongestWheelie, 0);
    ride(5.0f, true);
    ride(0.02f, false);
    EXPECT_EQ(CStats::LongestWheelie, 5);
    EXPECT_NEAR(CStats::LongestWheelieDist, 125.0f, 1.0f);
    EXPECT_EQ(info.m_nLastTimeOnWheelie, 5000u);
    EXPECT_EQ(info.m_nTimeOnWheelie, 0u);
    player->m_bInVehicle = false;
    player->m_pMyVehicle = nullptr;
    delete &bike;
}
