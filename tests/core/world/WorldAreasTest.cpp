#include "TestModels.h"
#include "TestVehicles.h"
#include "TestWorld.h"
#include "control/paths/PathFind.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "entities/Building.h"
#include "modelinfo/ModelIndices.h"
#include "objects/Object.h"
#include "objects/ParticleObject.h"
#include "peds/kinds/CivilianPed.h"

class Areas : public testing::Test {
protected:
    Areas() {
        CParticle::Initialise();
        ThePaths.Init();
    }
    CAutomobile *AddCar(const CVector &position, eVehicleCreator creator = VEHICLE_CREATED_RANDOM) {
        CAutomobile *car = city.Place(new CTestCar(creator), 1000, position);
        car->m_fMass = 1400.0f;
        car->m_fTurnMass = 3000.0f;
        return car;
    }
    CObject *AddObject(const CVector &position, float uprootLimit) {
        CObject *object = new CObject;
        object->m_fMass = object->m_fTurnMass = 140.0f;
        object->uprootLimit = uprootLimit;
        object->collisionDamageMultiplier = 1.0f;
        object->bIsAtRest = true;
        return city.Place(object, 1000, position);
    }
    static int CountCars() { return CPools::ms_pVehiclePool->GetNoOfUsedSpaces(); }

    CTestWorld world;
    CTestCity city;
    CTestModel box{ 1000, { 0.5f, 0.5f, 0.5f } };
};

TEST_F(Areas, CarsOfMissionsStay) {
    AddCar({ 0.0f, 0.0f, 0.0f });
    AddCar({ 10.0f, 5.0f, 0.0f }); // on the edge
    AddCar({ 20.0f, 0.0f, 0.0f }); // outside
    AddCar({ 1.0f, 0.0f, 0.0f }, VEHICLE_CREATED_BY_MISSION);
    AddCar({ 2.0f, 0.0f, 0.0f })->bIsLocked = true;
    AddCar({ 3.0f, 0.0f, 0.0f })->m_numGettingIn = 1;
    CWorld::ClearCarsFromArea(10.0f, 5.0f, 10.0f, -10.0f, -5.0f, -10.0f);
    EXPECT_EQ(CountCars(), 4);
    CWorld::ClearExcitingStuffFromArea({ 20.0f, 0.0f, 50.0f }, 5.0f, true); // height does not matter
    EXPECT_EQ(CountCars(), 3);
}

TEST_F(Areas, WhoFellOutOfTheMapComesBackOrGoes) {
    AddCar({ 0.0f, 0.0f, -101.0f });
    AddCar({ 0.0f, 0.0f, -99.0f });
    AddCar({ 5.0f, 0.0f, -101.0f }, VEHICLE_CREATED_BY_MISSION)->m_vecMoveSpeed.z = -3.0f;
    city.Place(new CCivilianPed(PEDTYPE_CIVMALE), 1000, { 0.0f, 0.0f, -101.0f });
    CWorld::RemoveFallenCars();
    CWorld::RemoveFallenPeds();
    EXPECT_EQ(CountCars(), 2);
    EXPECT_EQ(CPools::ms_pPedPool->GetNoOfUsedSpaces(), 0);
    EXPECT_EQ(CPools::ms_pVehiclePool->GetSlot(2)->m_vecMoveSpeed.z, 0.0f);
}

TEST_F(Areas, DebrisBelowTheMapGoes) {
    for(const eObjectCreator creator : { OBJECT_CREATED_TEMPORARY, OBJECT_CREATED_BY_MISSION })
        for(const float z : { -99.0f, -101.0f })
            AddObject({ 0.0f, 0.0f, z }, 50.0f)->creatorKind = creator;
    CTimer::SetFrameNumber(3); // this has its turn
    CWorld::Process();
    EXPECT_EQ(CPools::ms_pObjectPool->GetNoOfUsedSpaces(), 3); // a mission misses its own
}

TEST_F(Areas, ARestartTakesWhatMovesAndLeavesTheMap) {
    CBuilding *house = city.Place(new CBuilding, 1000, { 0.0f, 0.0f, 0.0f });
    AddCar({ 10.0f, 0.0f, 0.0f }, VEHICLE_CREATED_BY_MISSION);
    city.Place(new CCivilianPed(PEDTYPE_CIVMALE), 1000, { 20.0f, 0.0f, 0.0f });
    for(const eObjectCreator creator : { OBJECT_CREATED_TEMPORARY, OBJECT_CREATED_BY_MISSION, OBJECT_CREATED_BY_GAME })
        AddObject({ 30.0f, 0.0f, 0.0f }, 50.0f)->creatorKind = creator;
    CWorld::ClearForRestart(); // reports who is left
    EXPECT_EQ(CPools::ms_pObjectPool->GetNoOfUsedSpaces(), 0);
    EXPECT_EQ(CPools::ms_pDummyPool->GetNoOfUsedSpaces(), 1) << "furniture stands in its place again";
    EXPECT_TRUE(CPools::ms_pBuildingPool->IsInUse(house));
    CWorld::RemoveStaticObjects();
    EXPECT_EQ(CPools::ms_pDummyPool->GetNoOfUsedSpaces() + CPools::ms_pBuildingPool->GetNoOfUsedSpaces(), 0);
}

TEST_F(Areas, ExplosionThrowsWhatItUproots) {
    CObject *loose = AddObject({ 2.0f, 0.0f, 0.0f }, 50.0f), *firm = AddObject({ -2.0f, 0.0f, 0.0f }, 5000.0f),
            *far = AddObject({ 9.0f, 0.0f, 0.0f }, 0.0f), *armoured = AddObject({ 0.0f, 2.0f, 0.0f }, 0.0f);
    armoured->bExplosionProof = true;
    CWorld::TriggerExplosion({ 0.0f, 0.0f, 0.0f }, 8.0f, 300.0f, nullptr, false);
    // Strength 1 up to half the radius: 300 / 1400 of its mass, whatever the distance.
    EXPECT_FALSE(loose->bIsAtRest);
    EXPECT_NEAR(loose->m_vecMoveSpeed.x, 300.0f / 1400.0f, 1e-5f);
    for(const CObject *object : { firm, far, armoured }) {
        EXPECT_TRUE(object->bIsAtRest);
        EXPECT_EQ(object->m_vecMoveSpeed, ZERO_VECTOR);
    }
}

TEST_F(Areas, HydrantSpringsOneLeak) {
    MI_FIRE_HYDRANT = 1000;
    CObject *hydrant = AddObject({ 2.0f, 0.0f, 0.0f }, 50.0f);
    for(int i = 0; i < 2; i++) {
        hydrant->bIsAtRest = true;
        CWorld::TriggerExplosion({ 0.0f, 0.0f, 0.0f }, 8.0f, 300.0f, nullptr, false);
    }
    MI_FIRE_HYDRANT = -1;
    const CParticleObject *leak = CParticleObject::pCloseListHead;
    ASSERT_TRUE(leak && !leak->nextEmitter);
    EXPECT_EQ(leak->GetPosition(), CVector(2.0f, 0.0f, -0.5f));
}

TEST_F(Areas, DetonatorSetsOffItsOwnersBombsOnly) {
    CCivilianPed *rigger = city.Place(new CCivilianPed(PEDTYPE_CIVMALE), 1000, { 50.0f, 0.0f, 0.0f });
    CAutomobile *his = AddCar({ 0.0f, 0.0f, 0.0f }), *other = AddCar({ 5.0f, 0.0f, 0.0f });
    his->m_bombType = other->m_bombType = BOMB_REMOTE;
    his->m_pBombRigger = rigger;
    CWorld::UseDetonator(rigger);
    EXPECT_TRUE(his->m_bombType == BOMB_NONE && his->m_bombTimer == 500 && his->m_pBlowUpEntity == rigger);
    EXPECT_EQ(other->m_bombType, BOMB_REMOTE);
    CWorld::Remove(rigger);
    delete rigger;
    EXPECT_EQ(his->m_pBlowUpEntity, nullptr);
}
