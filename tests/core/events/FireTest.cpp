#include "weapons/FiringRange.h"

#include "peds/body/PedStates.h"

class Fires : public FiringRange {
protected:
    float GetBurningTime(const CFire *fire) {
        float seconds = 0.0f;
        for(; fire->m_bActive && seconds < 20.0f; seconds += 0.1f)
            world.Run(0.1f, [] { gFireManager.Update(); });
        return seconds;
    }
};

TEST_F(Fires, BurnForTheirTime) {
    CFire *puddle = gFireManager.StartFire({ 30.0f, 0.0f, 0.0f }, 1.0f, true);
    EXPECT_NEAR(GetBurningTime(puddle), 10.0f, 0.2f);
    CAutomobile *car = AddCar({ 0.0f, 0.0f, 1.0f });
    CFire *fire = gFireManager.StartFire(car, nullptr, 0.8f, true);
    ASSERT_TRUE(fire);
    EXPECT_EQ(gFireManager.StartFire(car, nullptr, 0.8f, true), nullptr); // it burns already
    const float time = GetBurningTime(fire);
    EXPECT_TRUE(time > 3.9f && time < 5.2f) << time;
    EXPECT_EQ(car->m_pCarFire, nullptr);
    EXPECT_EQ(gFireManager.GetTotalActiveFires(), 0);
}

TEST_F(Fires, JumpOverToThePlayer) {
    CPlayerPed *player = AddPlayer({ 1.5f, 0.0f, 1.0f });
    gFireManager.StartFire({ 0.0f, 0.0f, 1.0f }, 1.0f, true);
    gFireManager.Update();
    EXPECT_EQ(player->m_pFire, nullptr);
    player->SetPosition({ 1.4f, 0.0f, 1.0f });
    gFireManager.Update();
    ASSERT_TRUE(player->m_pFire);
    CFire *fire = player->m_pFire;
    player->SetPosition({ 50.0f, 0.0f, 1.0f });
    EXPECT_NEAR(GetBurningTime(fire), 3.4f, 0.2f);
}

TEST_F(Fires, AreReportedWithWhoLaidThem) {
    CPed *culprit = AddPed({ 10.0f, 0.0f, 1.0f }), *cop = AddPed({ 0.0f, 0.0f, 1.0f }, PEDTYPE_COP);
    CFire *fire = gFireManager.StartFire(cop, culprit, 0.8f, true);
    ASSERT_TRUE(fire);
    EXPECT_EQ(cop->m_nPedState, PED_ON_FIRE);
    EXPECT_TRUE(Happened(EVENT_COP_SET_ON_FIRE) && Happened(EVENT_FIRE));
    CWorld::Remove(cop);
    delete cop;
    EXPECT_FALSE(fire->m_bActive); // goes with him
}

TEST_F(Fires, BurnAlsoWhoWasToldToStay) {
    CPed *ped = AddPed({ 0.0f, 0.0f, 1.0f });
    ped->bStayInPlace = true;
    CFire *fire = gFireManager.StartFire(ped, nullptr, 0.8f, true);
    ASSERT_TRUE(fire);
    EXPECT_EQ(ped->m_nPedState, PED_ON_FIRE);
    EXPECT_GT(ped->m_fleeTimer, CTimer::m_snTimeInMilliseconds + 5000) << "until then nobody puts it out";
    EXPECT_TRUE(ped->bStayInPlace) << "afterwards";
}

TEST_F(Fires, OfScriptsMakeNeitherDriversNorTheDeadRun) {
    CPed *dead = AddPed({ 0.0f, 0.0f, 1.0f }), *driver = AddPed({ 10.0f, 0.0f, 1.0f });
    dead->SetDie();
    driver->WarpPedIntoCar(AddCar({ 10.0f, 0.0f, 1.0f }));
    for(CPed *ped : { dead, driver }) {
        const ePedState before = ped->m_nPedState;
        gFireManager.StartScriptFire(ped->GetPosition(), ped, 0.8f, true);
        EXPECT_TRUE(ped->m_pFire);
        EXPECT_EQ(ped->m_nPedState, before);
    }
}

TEST_F(Fires, OfScriptsKeepTheirSlot) {
    const int32_t index = gFireManager.StartScriptFire({ 0.0f, 0.0f, 0.0f }, nullptr, 0.8f, true);
    world.Run(15.0f, [] { gFireManager.Update(); });
    EXPECT_FALSE(gFireManager.IsScriptFireExtinguish(index));
    EXPECT_EQ(gFireManager.GetTotalActiveFires(), 0);
    float distance;
    EXPECT_EQ(gFireManager.FindNearestFire({ 0.0f, 0.0f, 0.0f }, &distance), nullptr);
    gFireManager.ExtinguishPoint({ 0.0f, 0.0f, 0.0f }, 1.0f);
    EXPECT_TRUE(gFireManager.IsScriptFireExtinguish(index));

    int numFires = 0;
    while(gFireManager.StartFire({ 10.0f, 0.0f, 0.0f }, 1.0f, true))
        numFires++;
    EXPECT_EQ(numFires, NUM_FIRES - 1); // the script has not let go
    EXPECT_EQ(gFireManager.StartScriptFire({ 0.0f, 0.0f, 0.0f }, nullptr, 0.8f, true), -1);
    EXPECT_TRUE(gFireManager.IsScriptFireExtinguish(-1));
}

TEST_F(Fires, WaterPutsOneOutAndTheNextBurnsAsEver) {
    const CVector place(0.0f, 0.0f, 0.0f);
    CFire *fire = gFireManager.StartFire(place, 1.0f, true);
    int steps = 0;
    for(; fire->m_bActive; steps++)
        world.Run(0.02f, [&] {
            gFireManager.Update();
            gFireManager.ExtinguishPointWithWater(place, 2.0f);
        });
    EXPECT_NEAR(steps, 100, 2);
    EXPECT_EQ(gFireManager.StartFire(place, 1.0f, true)->m_fIntensity, 1.0f);
}
