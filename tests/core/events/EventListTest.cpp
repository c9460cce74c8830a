#include "core/events/EventList.h"

#include "TestModels.h"
#include "TestWorld.h"
#include "core/player/PlayerInfo.h"
#include "peds/player/PlayerPed.h"

#include <algorithm>

class Events : public testing::Test {
protected:
    Events() { CEventList::Initialise(); }
    ~Events() override { FindPlayerInfo().m_pPed = nullptr; }

    CPed *Make(const CVector &position, ePedType type = PEDTYPE_CIVMALE) {
        return city.Place(new CPed(type), 1000, position);
    }
    bool Exists(eEventType type) {
        int index;
        return CEventList::GetEvent(type, &index);
    }

    CTestWorld world;
    CTestCity city;
    CTestModel body{ 1000, { 0.3f, 0.3f, 1.0f } };
};

TEST_F(Events, LastUntilTheirTimeAndLongerWhenTheyHappenAgain) {
    CPed *victim = Make({ 0.0f, 0.0f, 0.0f });
    CEventList::RegisterEvent(EVENT_HIT_PED, EVENT_ENTITY_PED, victim, nullptr, 1000);
    world.Run(0.6f, CEventList::Update);
    CEventList::RegisterEvent(EVENT_HIT_PED, EVENT_ENTITY_PED, victim, nullptr, 1000);
    world.Run(0.6f, CEventList::Update);
    EXPECT_TRUE(Exists(EVENT_HIT_PED));
    world.Run(0.5f, CEventList::Update);
    EXPECT_FALSE(Exists(EVENT_HIT_PED));
}

// Whoever looks about only now and then hears a shot as often on a quick machine.
TEST_F(Events, ClearedOnesAndShotsAreNoticedForAMomentMore) {
    CPed *gunman = Make({ 0.0f, 0.0f, 0.0f });
    for(const int frame : { 8, 33, 100 }) { // ms
        CTimer::ms_fixedStepMs = frame;
        CEventList::RegisterEvent(EVENT_GUNSHOT, EVENT_ENTITY_PED, gunman, nullptr, 1000);
        CEventList::RegisterEvent(EVENT_PED_DIED, { 1.0f, 2.0f, 3.0f }, 10000);
        int index = -1, time = 0;
        ASSERT_TRUE(CEventList::GetEvent(EVENT_PED_DIED, &index));
        for(; Exists(EVENT_PED_DIED) && time < 1000; time += frame) {
            EXPECT_TRUE(Exists(EVENT_GUNSHOT)) << time;
            CEventList::ClearEvent(index);
            CEventList::RegisterEvent(EVENT_PED_DIED, { 1.0f, 2.0f, 3.0f }, 10000); // too late to last longer
            CTimer::Update();
            CEventList::Update();
        }
        EXPECT_FALSE(Exists(EVENT_GUNSHOT));
        EXPECT_GE(time, std::max(40, 2 * frame)) << frame;
        EXPECT_LE(time, std::max(66, 2 * frame)) << frame;
    }
}

TEST_F(Events, TheClosestWithinSixtyMetresIsFound) {
    CEventList::RegisterEvent(EVENT_FIRE, { 60.0f, 0.0f, 0.0f }, 1000);
    int index = -1;
    EXPECT_FALSE(CEventList::FindClosestEvent(EVENT_FIRE, { 0.0f, 0.0f, 0.0f }, &index));
    CEventList::RegisterEvent(EVENT_FIRE, { 59.9f, 0.0f, 0.0f }, 1000);
    CEventList::RegisterEvent(EVENT_FIRE, { 0.0f, 30.0f, 0.0f }, 1000);
    CEventList::RegisterEvent(EVENT_EXPLOSION, { 0.0f, 1.0f, 0.0f }, 1000);
    ASSERT_TRUE(CEventList::FindClosestEvent(EVENT_FIRE, { 0.0f, 0.0f, 0.0f }, &index));
    EXPECT_EQ(CEventList::ms_aEvents[index].m_position.y, 30.0f);
}

TEST_F(Events, AFullTableForgetsNothingOld) {
    for(int i = 0; i < NUM_EVENTS; i++)
        CEventList::RegisterEvent(EVENT_FIRE, { static_cast<float>(i), 0.0f, 0.0f }, 1000);
    CEventList::RegisterEvent(EVENT_EXPLOSION, { 0.0f, 0.0f, 0.0f }, 1000);
    EXPECT_FALSE(Exists(EVENT_EXPLOSION));
}

TEST_F(Events, ForgetWhoDidItWhenHeIsGone) {
    CPed *criminal = Make({ 5.0f, 0.0f, 0.0f });
    CEventList::RegisterEvent(EVENT_HIT_PED, EVENT_ENTITY_PED, Make({ 0.0f, 0.0f, 0.0f }), criminal, 1000);
    CWorld::Remove(criminal);
    delete criminal;
    int index = -1;
    ASSERT_TRUE(CEventList::GetEvent(EVENT_HIT_PED, &index));
    EXPECT_EQ(CEventList::ms_aEvents[index].m_criminal, nullptr);
}

TEST_F(Events, StoppingAFugitiveIsRewarded) {
    CPlayerPed *player = city.Place(new CPlayerPed, 1000, { 0.0f, 0.0f, 0.0f });
    CPlayerInfo &info = FindPlayerInfo();
    info.m_pPed = player;
    info.m_nMoney = 0;
    CPed *fugitive = Make({ 1.0f, 0.0f, 0.0f });
    fugitive->bHuntedByCop = true;
    CEventList::RegisterEvent(EVENT_HIT_PED, EVENT_ENTITY_PED, fugitive, player, 2000);
    CEventList::RegisterEvent(EVENT_HIT_PED, EVENT_ENTITY_PED, fugitive, player, 2000);
    EXPECT_EQ(info.m_nMoney, 50); // once for each
}
