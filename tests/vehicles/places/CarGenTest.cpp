#include "vehicles/places/CarGen.h"
#include "control/traffic/CarCtrl.h"
#include "vehicles/base/ProvingGround.h"

// A row of places for parked cars from west to east, which the player's camera comes along.
class ParkedCars : public ProvingGround {
protected:
    ParkedCars() {
        CCarCtrl::bCarsGeneratedAroundCamera = true;
        CTheCarGenerators::Init();
        LookFrom(0.0f);
    }
    ~ParkedCars() override {
        CCarCtrl::bCarsGeneratedAroundCamera = false;
        CTheCarGenerators::Init();
    }
    static void LookFrom(float x) { TheCamera.SetPosition({ START + x, 0.0f, HEIGHT + 2.0f }); }
    static CCarGenerator &AddPlace(float x, bool isForced = false, int model = FAMILY) {
        const int number = CTheCarGenerators::CreateCarGenerator(START + x, 20.0f, HEIGHT + 0.5f, 0.0f, model, -1, -1,
                                                                 isForced, 0, 0, 0, 10000);
        CCarGenerator &place = CTheCarGenerators::CarGeneratorArray[number];
        place.SwitchOn();
        return place;
    }
    static void Process(float seconds = 1.0f) {
        world->Run(seconds, [] {
            CStreaming::Update();
            CTheCarGenerators::Process();
        });
    }
    static CVehicle *FindCar(const CCarGenerator &place) { return CPools::GetVehicle(place.m_carHandle); }
};

TEST_F(ParkedCars, ComeWhereThePlayerCannotSeeThemCome) {
    CCarGenerator &near = AddPlace(50.0f), &edge = AddPlace(100.0f), &far = AddPlace(200.0f);
    CCarGenerator &forced = AddPlace(20.0f, true);
    Process();
    EXPECT_FALSE(FindCar(near));
    EXPECT_FALSE(FindCar(far));
    ASSERT_TRUE(FindCar(edge));
    ASSERT_TRUE(FindCar(forced));
    EXPECT_NEAR(FindCar(edge)->GetPosition().z, HEIGHT + FindCar(edge)->GetHeightAboveRoad(), 0.2f);
    EXPECT_EQ(FindCar(edge)->m_entityStatus, STATUS_ABANDONED);
}

// The city has room for ten, but the script's own always stand where it wants them, and boats lie at full quays.
TEST_F(ParkedCars, BoatsAndTheScriptsOwnDoNotWaitForRoom) {
    const int MOST = 10, SPEEDBOAT = 182;
    for(int i = 0; i < 15; i++)
        AddPlace(-60.0f + 8.0f * static_cast<float>(i));
    CTheCarGenerators::GenerateEvenIfPlayerIsCloseCounter = 20;
    Process();
    EXPECT_EQ(CCarCtrl::NumParkedCars, MOST);
    CCarGenerator &forced = AddPlace(80.0f, true), &berth = AddPlace(100.0f, false, SPEEDBOAT);
    Process();
    EXPECT_TRUE(FindCar(forced) && FindCar(berth));
}

TEST_F(ParkedCars, OneThatIsTakenComesAgainOnceThePlayerWasAway) {
    CCarGenerator &place = AddPlace(20.0f, true);
    Process();
    CVehicle *car = FindCar(place);
    ASSERT_TRUE(car);
    car->m_entityStatus = STATUS_PLAYER;
    Process();
    car->m_entityStatus = STATUS_ABANDONED;
    car->SetPosition({ START, -50.0f, HEIGHT + 1.0f });
    Process(70.0f);
    EXPECT_FALSE(FindCar(place)) << "he would see it come";
    LookFrom(300.0f);
    Process();
    LookFrom(0.0f);
    Process();
    EXPECT_TRUE(FindCar(place));
}

TEST_F(ParkedCars, FitIntoTheirPlaces) {
    const CTestModel model(FIELD + 1, { 4.0f, 0.2f, 2.0f });
    ASSERT_TRUE(CStreaming::LoadNow(FAMILY));
    CBuilding *wall = CTestCity::Place(new CBuilding, FIELD + 1, { START + 20.0f, 21.5f, HEIGHT + 2.0f });
    CCarGenerator &place = AddPlace(20.0f, true, -FAMILY);
    Process(0.1f);
    EXPECT_FALSE(FindCar(place));
    EXPECT_NE(place.m_modelId, -FAMILY) << "a shorter one may come";
    CWorld::Remove(wall);
    delete wall;
    place.m_modelId = -FAMILY;
    Process(0.1f);
    EXPECT_TRUE(FindCar(place));
    CStreaming::RequestModel(COACH, 0);
    CStreaming::LoadAllRequestedModels(false);
    CCarGenerator &coach = AddPlace(40.0f, true, -COACH);
    Process(0.1f);
    EXPECT_NE(coach.m_modelId, -COACH);
}

TEST_F(ParkedCars, AreSavedWithTheGame) {
    AddPlace(20.0f);
    AddPlace(40.0f, true).SwitchOff();
    std::vector<uint8_t> block(10000);
    uint32_t size = 0;
    CTheCarGenerators::SaveAllCarGenerators(block.data(), &size);
    CTheCarGenerators::Init();
    CTheCarGenerators::LoadAllCarGenerators(block.data(), size);
    EXPECT_EQ(CTheCarGenerators::NumOfCarGenerators, 2u);
    EXPECT_EQ(CTheCarGenerators::CurrentActiveCount, 1u);
    EXPECT_EQ(CTheCarGenerators::CarGeneratorArray[1].m_spawnPos.x, START + 40.0f);
}
