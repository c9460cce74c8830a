#include "weapons/shots/Explosion.h"

#include "weapons/FiringRange.h"

class Explosions : public FiringRange {
protected:
    CObject *AddBarrel(const CVector &position) {
        MI_EXPLODINGBARREL = BARREL;
        CObject *object = new CObject;
        object->m_fMass = object->m_fTurnMass = 100.0f;
        object->bIsAtRest = true;
        return city.Place(object, BARREL, position);
    }
    static int Count() {
        return static_cast<int>(
            std::ranges::count_if(gaExplosion, [](const CExplosion &explosion) { return explosion.m_nIteration; }));
    }
    ~Explosions() override { MI_EXPLODINGBARREL = -1; }
    static constexpr CVector PLACE{ 0.0f, 0.0f, 1.0f };
};

TEST_F(Explosions, ThrowCarsByTheirDistance) {
    CAutomobile *near = AddCar({ 4.5f, 0.0f, 1.0f }), *far = AddCar({ -6.75f, 0.0f, 1.0f }),
                *out = AddCar({ 0.0f, 9.0f, 1.0f });
    EXPECT_TRUE(CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_GRENADE, PLACE, 0));
    EXPECT_NEAR(near->m_vecMoveSpeed.x, 0.214f, 0.001f);
    EXPECT_NEAR(far->m_vecMoveSpeed.x, -0.107f, 0.001f);
    EXPECT_EQ(out->m_vecMoveSpeed.Magnitude(), 0.0f);
    EXPECT_TRUE(Happened(EVENT_EXPLOSION));
}

TEST_F(Explosions, MayWaitAndComeOnce) {
    CAutomobile *car = AddCar({ 3.0f, 0.0f, 1.0f });
    CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_GRENADE, PLACE, 500);
    world.Run(0.4f, CExplosion::Update);
    EXPECT_EQ(car->m_vecMoveSpeed.x, 0.0f);
    EXPECT_EQ(CExplosion::GetExplosionFlashStrength(0), 0.0f);
    world.Run(0.2f, CExplosion::Update);
    EXPECT_NEAR(car->m_vecMoveSpeed.x, 0.214f, 0.001f);
    EXPECT_NEAR(CExplosion::GetExplosionFlashStrength(0), 650.0f / 750.0f, 0.05f);
    world.Run(1.0f, CExplosion::Update);
    EXPECT_NEAR(car->m_vecMoveSpeed.x, 0.214f, 0.001f);
    EXPECT_EQ(Count(), 0);
}

TEST_F(Explosions, OfCarsBurnToTheirEndAtAnyFrameRate) {
    CTimer::ms_fixedStepMs = 5.0; // 850 frames
    CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_CAR, PLACE, 0);
    for(int i = 0; i < 840; i++) {
        CTimer::Update();
        CExplosion::Update();
    }
    EXPECT_EQ(Count(), 1);
    world.Run(0.5f, CExplosion::Update);
    EXPECT_EQ(Count(), 0);
}

TEST_F(Explosions, HaveRoomForFortyEight) {
    for(int i = 0; i < NUM_EXPLOSIONS; i++)
        EXPECT_TRUE(CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_SMALL, { 0.0f, i * 4.0f, 1.0f }, 0));
    EXPECT_FALSE(CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_SMALL, PLACE, 0));
    EXPECT_TRUE(CExplosion::TestForExplosionInArea(EXPLOSION_SMALL, -1.0f, 1.0f, 4.0f, 4.0f, 0.0f, 2.0f));
    CExplosion::RemoveAllExplosionsInArea(PLACE, 5.0f);
    EXPECT_EQ(Count(), NUM_EXPLOSIONS - 2);
}

TEST_F(Explosions, RunAlongARowOfBarrels) {
    for(int i = 0; i < 4; i++)
        AddBarrel({ 0.0f, i * 5.0f, 0.6f });
    CWeapon::BlowUpExplosiveThings(AddBarrel({ 0.0f, -5.0f, 0.6f }), nullptr);
    EXPECT_EQ(Count(), 1);
    world.Run(0.25f, CExplosion::Update);
    const int soon = Count();
    world.Run(0.75f, CExplosion::Update);
    EXPECT_TRUE(soon > 1 && soon < 5) << soon;
    EXPECT_EQ(EffectCalls.Count("CShadows::AddPermanentShadow"), 5); // each left its mark
}

TEST_F(Explosions, OfPetrolBurnOnTheGround) {
    CAutomobile *car = AddCar({ 4.0f, 0.0f, 1.0f });
    EXPECT_TRUE(CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_MOLOTOV, PLACE, 0));
    CExplosion::Update();
    EXPECT_TRUE(car->m_pCarFire);
    EXPECT_EQ(car->m_vecMoveSpeed.Magnitude(), 0.0f);
    EXPECT_EQ(gFireManager.GetTotalActiveFires(), 2);
}
