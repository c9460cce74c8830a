/*
 * Lets a policeman throw a spike strip and checks how far it unrolls, what stops it and which
 * tyres it bursts. Deploy starts the throw; after that, each frame of Run advances his animation
 * and then the strip, which waits for the throw before it unrolls. The tests look at the strip's
 * state, the number of segments and the place of the last one. A car that records its burst tyres
 * in a shared list stands in for traffic.
 */
#include "objects/Stinger.h"

#include "TestWorld.h"
#include "animation/AnimatedPeople.h"
#include "entities/Building.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/VehicleModelInfo.h"
#include "peds/kinds/CopPed.h"
#include "vehicles/cars/Automobile.h"

#include <vector>

// Outlives the single test, so the fixture's constructor clears it.
static std::vector<int> burstTyres;

class TestCar : public CAutomobile {
public:
    TestCar() : CAutomobile(VEHICLE_CREATED_RANDOM) {}
    // Only records the call and leaves the tyre whole, so the same tyre may be entered many times.
    void BurstTyre(uint8_t tyre, bool) override { burstTyres.push_back(tyre); }
};

// A policeman who looks north, on flat ground.
class SpikeStrip : public testing::Test {
protected:
    static constexpr int SPIKES = 1010, GROUND = 1011, CAR = 1012, WALL = 1013;

    SpikeStrip() {
        CCollision::Init();
        MI_PLC_STINGER = SPIKES;
        burstTyres.clear();
        CTestCity::Place(new CBuilding, GROUND, { 0.0f, 0.0f, -1.0f });
        cop->SetModelIndex(1);
        RpAnimBlendClumpInit(cop->GetClump());
        cop->SetPosition({ 0.0f, 0.0f, 1.0f });
        cop->SetPedState(PED_IDLE);
        CWorld::Add(cop);
    }
    ~SpikeStrip() override {
        // Also runs after a test that has removed the strip itself, which is why a second Remove
        // must be harmless.
        cop->m_pStinger->Remove();
        MI_PLC_STINGER = -1;
        CWorld::ShutDown();
        CCollision::Shutdown();
    }
    void Run(float seconds) {
        world.Run(seconds, [this] {
            // Advanced by hand, because Run calls this function and not CWorld::Process; without
            // it the throw would not progress.
            RpAnimBlendClumpUpdateAnimations(cop->GetClump(), 0.02f, true);
            cop->m_pStinger->Process();
        });
    }
    CVector End() const { return cop->m_pStinger->segments[NUM_STINGER_SEGMENTS - 1]->GetPosition(); }

    CTestWorld world;
    AnimatedPeople people;
    CTestModel spikes{ SPIKES, { 0.2f, 0.2f, 0.05f } };
    CTestModel ground{ GROUND, { 100.0f, 100.0f, 1.0f } };
    CTestModel wall{ WALL, { 5.0f, 0.2f, 3.0f } };
    CCopPed *cop = new CCopPed;
};

TEST_F(SpikeStrip, UnrollsAcrossTheRoad) {
    cop->m_pStinger->Deploy(cop);
    ASSERT_TRUE(cop->m_pStinger->isDeployed);
    EXPECT_EQ(cop->m_nPedState, PED_DEPLOY_STINGER);
    cop->m_pStinger->Deploy(cop); // once is enough
    EXPECT_EQ(NumOfStingerSegments, NUM_STINGER_SEGMENTS);
    Run(0.3f);
    EXPECT_EQ(cop->m_pStinger->spikeState, SPIKE_WAITING_FOR_THROW);
    Run(3.0f);
    EXPECT_EQ(cop->m_pStinger->spikeState, SPIKE_LAID);
    // 6 * 1.8 * 0.857 is about 9.26 m, where 0.857 is the sine of 59 degrees.
    EXPECT_NEAR(End().y, 6 * 1.8f * 0.857f, 0.1f); // six steps at 59 degrees
    EXPECT_NEAR(End().z, 0.15f, 0.01f);
    cop->m_pStinger->Remove();
    cop->m_pStinger->Remove();
    EXPECT_EQ(NumOfStingerSegments, 0);
}

TEST_F(SpikeStrip, StopsAtAWall) {
    // The wall stands at 5 m, well short of the 9.26 m that the strip reaches on open ground.
    CTestCity::Place(new CBuilding, WALL, { 0.0f, 5.0f, 0.0f });
    cop->m_pStinger->Deploy(cop);
    Run(4.0f);
    EXPECT_GT(End().y, 2.0f);
    EXPECT_LT(End().y, 5.0f);
}

TEST_F(SpikeStrip, BurstsTheTyresThatTouchIt) {
    CVehicleModelInfo model;
    model.m_wheelScale = 0.7f;
    CColModel volumes;
    MakeCar().Fill(volumes);
    model.SetColModel(&volumes, false);
    CModelInfo::SetModelInfo(CAR, &model);
    TestCar *car = new TestCar;
    car->SetModelIndexNoCreate(CAR);
    car->SetPosition({ 3.0f, 4.6f, 0.5f });
    CWorld::Add(car);
    // The strip lies along x = 0. Wheel 0 is 0.1 m beside it, wheels 1 and 3 are 6 m away, and
    // wheel 2 is right above the line but off the ground. So wheel 0 alone may burst, reported as
    // tyre 13.
    const CVector wheels[] = { { 0.1f, 4.6f, 0.0f }, { 6.0f, 4.6f, 0.0f }, { 0.0f, 3.1f, 0.0f }, { 6.0f, 3.1f, 0.0f } };
    for(int i = 0; i < 4; i++) {
        car->m_wheelColPoints[i].point = wheels[i];
        car->m_suspensionRatio[i] = i == 2 ? 1.0f : 0.5f; // one hangs in the air
    }
    cop->m_pStinger->Deploy(cop);
    Run(4.0f);
    EXPECT_FALSE(burstTyres.empty());
    for(const int tyre : burstTyres)
        EXPECT_EQ(tyre, 13);
    CWorld::Remove(car);
    delete car;
    // The model is a local variable registered by pointer, so it is taken out of the table before
    // it goes out of scope, and after the car that uses it is deleted.
    CModelInfo::SetModelInfo(CAR, nullptr);
}
