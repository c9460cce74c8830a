#include "TestDemoCity.h"
#include "TestVehicles.h"
#include "TestWorld.h"
#include "animation/AnimManager.h"
#include "core/streaming/Streaming.h"
#include "modelinfo/ModelIndices.h"
#include "peds/kinds/CopPed.h"
#include "peds/kinds/Gangs.h"
#include "peds/population/CityStreets.h"

TEST(Occupants, SuitTheirVehicle) {
    CTestWorld world;
    TestDemoCity city;
    const struct {
        const char *what;
        int vehicle;
        bool isDriver;
        ePedType type;
        int model;
    } seats[] = {
        { "patrol car", MODEL_POLICE_CAR, true, PEDTYPE_COP, MODEL_COP },
        { "squad van whose men are not loaded", MODEL_SWAT_VAN, true, PEDTYPE_COP, MODEL_COP },
        { "taxi", MODEL_TAXI, true, PEDTYPE_CIVMALE, MODEL_TAXI_DRIVER },
        { "fire engine whose men are not loaded", MODEL_FIRE_TRUCK, true, PEDTYPE_CIVMALE, MODEL_STAND_IN_PED },
    };
    for(const auto &seat : seats) {
        CTestCar *car = new CTestCar(VEHICLE_CREATED_RANDOM);
        car->SetModelIndexNoCreate(static_cast<unsigned int>(seat.vehicle));
        car->m_maxPassengers = 3;
        const CPed *ped = seat.isDriver ? car->SetUpDriver() : car->SetupPassenger(1);
        ASSERT_TRUE(ped) << seat.what;
        EXPECT_EQ(ped->m_nPedType, seat.type) << seat.what;
        EXPECT_EQ(ped->m_modelIndex, seat.model) << seat.what;
        EXPECT_TRUE(ped->m_bInVehicle && ped->m_pMyVehicle == car && !ped->bRespondsToCollision) << seat.what;
        EXPECT_EQ(car->SetUpDriver(), car->pDriver) << seat.what;
        CPopulation::RemovePed(car->pDriver);
        delete car;
    }

    CTestCar *taxi = new CTestCar(VEHICLE_CREATED_RANDOM);
    taxi->SetModelIndexNoCreate(MODEL_TAXI);
    EXPECT_EQ(taxi->SetupPassenger(0), nullptr); // nobody sits beside the driver
    EXPECT_EQ(taxi->m_numPassengers, 1);
    taxi->UpdatePassengerList();
    EXPECT_EQ(taxi->m_numPassengers, 0);
    taxi->m_createdBy = VEHICLE_CREATED_PARKED;
    EXPECT_EQ(taxi->SetUpDriver(), nullptr);

    // With a full pool the seat stays empty.
    taxi->m_createdBy = VEHICLE_CREATED_RANDOM;
    CPed *crowd[NUM_PEDS];
    for(CPed *&ped : crowd)
        ped = new CCopPed;
    EXPECT_EQ(taxi->SetUpDriver(), nullptr);
    for(CPed *ped : crowd)
        delete ped;
    delete taxi;
}

TEST_F(Streets, WhoWasRunOverLiesThereFromTheFirstPicture) {
    CTestCar *car = new CTestCar(VEHICLE_CREATED_RANDOM);
    car->SetPosition(MARKET - CVector(0.0f, 14.0f, 0.0f)); // behind the camera
    CPed *victim = CPopulation::AddDeadPedInFrontOfCar(MARKET - CVector(0.0f, 8.0f, 0.0f), car);
    ASSERT_TRUE(victim);
    const float ground = victim->GetPosition().z - SOLES;
    world.Run(0.05f, CWorld::Process);
    CVector head;
    victim->m_pedIK.GetComponentPosition(head, PED_NODE_HEAD);
    EXPECT_LT(head.z, ground + 0.5f);
    delete car;
}
