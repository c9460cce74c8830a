#pragma once

#include "TestDemoCity.h"
#include "TestModels.h"
#include "TestWorld.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/Streaming.h"
#include "entities/Building.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/cars/Automobile.h"

#include <cmath>
#include <memory>

// The demo city's vehicles on a flat field high above it, two kilometres long, driven by the pad. Speeds are km/h.
class ProvingGround : public testing::Test {
protected:
    static constexpr float HEIGHT = 500.0f; // m
    static constexpr float START = -1400.0f;
    static constexpr int SMALL = 140, FAMILY = 135, SPORTS = 141, VAN = 143, COACH = 167, POLICE = 156,
                         HELICOPTER = 199; // model ids
    static constexpr int FIELD = 6400;     // a model id that the city leaves free

    // One city for all tests: it takes seconds to load.
    static void SetUpTestSuite() {
        world = std::make_unique<CTestWorld>();
        city = std::make_unique<TestDemoCity>();
        ASSERT_EQ(CModelInfo::GetModelInfo(FIELD), nullptr);
        MadeModel flat;
        const float HALF = 200.0f;
        const CVector a(-HALF, -HALF, 0.0f), b(HALF, -HALF, 0.0f), c(HALF, HALF, 0.0f), d(-HALF, HALF, 0.0f);
        flat.AddTriangle(a, c, b);
        flat.AddTriangle(a, d, c);
        field = std::make_unique<CTestModel>(FIELD, flat);
        for(int x = 0; x < 7; x++)
            for(int y = -1; y <= 1; y++)
                CTestCity::Place(new CBuilding, FIELD, { START + x * 2.0f * HALF, y * 2.0f * HALF, HEIGHT });
    }
    static void TearDownTestSuite() {
        delete FindPlayerInfo().m_pPed;
        FindPlayerInfo().m_pPed = nullptr;
        city.reset();
        field.reset();
        world.reset();
    }

    ~ProvingGround() override {
        for(CVehicle *vehicle : *CPools::ms_pVehiclePool)
            GetOut(vehicle);
        CObject::DeleteAllTempObjects(); // what came off them
        Pad() = {};
        CTimer::ms_fixedStepMs = CTestWorld::STEP_MS;
    }

    // On its wheels, heading east.
    static CAutomobile *Park(int model, float x = START, float y = 0.0f, float heading = -HALFPI) {
        CStreaming::RequestModel(model, 0);
        CStreaming::LoadAllRequestedModels(false);
        CAutomobile *car = new CAutomobile(model, VEHICLE_CREATED_RANDOM);
        car->m_entityStatus = STATUS_ABANDONED;
        car->SetHeading(heading);
        car->SetPosition({ x, y, HEIGHT + car->GetHeightAboveRoad() });
        CWorld::Add(car);
        return car;
    }
    static CAutomobile *Drive(int model, float x = START, float y = 0.0f, float heading = -HALFPI) {
        CAutomobile *car = Park(model, x, y, heading);
        CVehicleScenes::DriveAtOnce(car);
        Run(1.0f);
        return car;
    }

    // The car goes, whoever sat in it.
    static void GetOut(CVehicle *vehicle) {
        CPlayerPed *player = FindPlayerPed();
        if(player && vehicle == FindPlayerVehicle()) {
            player->m_bInVehicle = false;
            player->m_pMyVehicle = nullptr;
            vehicle->pDriver = nullptr;
        }
        CWorld::Remove(vehicle);
        delete vehicle;
        Pad() = {};
    }

    static void Delete(CEntity *entity) {
        CWorld::Remove(entity);
        delete entity;
    }

    static CControllerState &Pad() { return CPad::GetPad(0)->NewState; }
    static void Frame() {
        CTimer::Update();
        CWorld::Process();
    }
    static void Run(float seconds) {
        const int frames = static_cast<int>(std::lround(seconds * 1000.0 / CTimer::ms_fixedStepMs));
        for(int i = 0; i < frames; i++)
            Frame();
    }
    template <class Until>
    static float RunUntil(Until until, float limit = 60.0f) { // seconds
        float time = 0.0f;
        while(!until() && time < limit) {
            Frame();
            time += static_cast<float>(CTimer::ms_fixedStepMs) / 1000.0f;
        }
        return time;
    }
    static float SpeedOf(const CPhysical *body) { return body->m_vecMoveSpeed.Magnitude() * 180.0f; }
    static void SetSpeed(CAutomobile *car, float speed) { car->m_vecMoveSpeed = car->GetForward() * (speed / 180.0f); }

    static inline std::unique_ptr<CTestWorld> world;
    static inline std::unique_ptr<TestDemoCity> city;
    static inline std::unique_ptr<CTestModel> field;
};
