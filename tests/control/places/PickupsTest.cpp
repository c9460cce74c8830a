#include "control/places/Pickups.h"

#include "core/files/SaveBuffer.h"
#include "core/player/PlayerInfo.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerOnFlatGround.h"

class Pickups : public PlayerOnFlatGround {
protected:
    static constexpr int THING = 1090;
    Pickups() {
        CPickups::Init();
        MI_MONEY = THING;
    }
    ~Pickups() override {
        CPickups::Init();
        MI_MONEY = -1;
    }
    int32_t Drop(float x, uint8_t type, uint32_t quantity = 0) {
        return CPickups::GenerateNewOne({ x, 0.0f, 0.5f }, THING, type, quantity, 1000, false, nullptr);
    }
    void Pass(float seconds) { world.Run(seconds, CPickups::Update); }

    CTestModel thing{ THING, { 0.2f, 0.2f, 0.2f } };
};

TEST_F(Pickups, MoneyIsTakenAtOnceAndToldOnce) {
    CPlayerInfo &info = FindPlayerInfo();
    info.m_nMoney = 0;
    const int32_t near = Drop(0.5f, PICKUP_MONEY, 30), second = Drop(-0.5f, PICKUP_MONEY, 12);
    const int32_t far = Drop(20.0f, PICKUP_MONEY, 100);
    Pass(0.1f);
    EXPECT_EQ(info.m_nMoney, 42);
    EXPECT_TRUE(CPickups::IsPickUpPickedUp(near));
    EXPECT_FALSE(CPickups::IsPickUpPickedUp(near));
    EXPECT_TRUE(CPickups::IsPickUpPickedUp(second));
    EXPECT_GE(CPickups::GetActualPickupIndex(far), 0);
    Pass(30.1f);
    EXPECT_EQ(CPickups::aPickUps[far & 0xFFFF].m_type, PICKUP_NONE) << "the wind has it";
}

TEST_F(Pickups, MoneyGivesWayWhenAllPlacesAreTaken) {
    for(int i = 0; i < NUM_GENERAL_PICKUPS; i++)
        Drop(100.0f, i == 7 ? PICKUP_MONEY : i == 3 ? PICKUP_ONCE_TIMEOUT : PICKUP_ONCE);
    EXPECT_EQ(Drop(100.0f, PICKUP_ONCE) & 0xFFFF, 7);
    EXPECT_EQ(Drop(100.0f, PICKUP_ONCE) & 0xFFFF, 3);
    EXPECT_EQ(Drop(100.0f, PICKUP_ONCE), -1);
    CPickups::RemovePickUp(0x7FFF);
}

TEST_F(Pickups, RevenueGrowsWhileHeIsAwayAndIsSaved) {
    const int32_t till = Drop(50.0f, PICKUP_REVENUE, 5000);
    Pass(60.0f);
    EXPECT_NEAR(CPickups::aPickUps[till & 0xFFFF].m_revenue, 41.7f, 0.2f);
    uint8_t block[17556];
    uint32_t size = 0;
    CPickups::Save(block, &size);
    ASSERT_EQ(size, sizeof(block));
    CPickup &pickup = CPickups::aPickUps[till & 0xFFFF];
    const CPickup before = pickup;
    pickup = CPickup();
    CPickups::Load(block, size);
    EXPECT_EQ(pickup.m_revenue, before.m_revenue);
    EXPECT_EQ(pickup.m_object, before.m_object);
    EXPECT_EQ(CPickups::GetActualPickupIndex(till), till & 0xFFFF);
}
