#include "TestDemoCity.h"
#include "control/replay/Replay.h"
#include "core/game/Timer.h"
#include "core/math/Random.h"
#include "core/streaming/Streaming.h"
#include "modelinfo/ModelIndices.h"
#include "peds/kinds/CivilianPed.h"
#include "vehicles/cars/Automobile.h"
#include "weapons/Weapon.h"

#include <benchmark/benchmark.h>

// What the recorder writes down in a frame when both pools are full. It should cost less than 0.3 ms.
static void RecordFullStreets(benchmark::State &state) {
    mysrand(1);
    CTimer::Initialise();
    TestDemoCity city;
    CPed::Initialise();
    CWeapon::InitialiseWeapons();
    for(const int model : { int(MODEL_STAND_IN_PED), int(MODEL_POLICE_CAR) })
        CStreaming::RequestModel(model, STREAMFLAGS_DEPENDENCY);
    CStreaming::LoadAllRequestedModels(false);
    CReplay::Init();
    const auto put = [](CPhysical *entity, int i) {
        entity->SetPosition(CVector(static_cast<float>(i % 12) * 6.0f, static_cast<float>(i) / 2.0f, 20.0f));
        CWorld::Add(entity);
    };
    for(int i = 0; i < NUM_PEDS; i++)
        put(new CCivilianPed(PEDTYPE_CIVMALE, MODEL_STAND_IN_PED), i);
    for(int i = 0; i < NUM_VEHICLES; i++)
        put(new CAutomobile(MODEL_POLICE_CAR, VEHICLE_CREATED_RANDOM), i);
    for(auto _ : state)
        CReplay::RecordThisFrame();
    CReplay::EmptyPedsAndVehiclePools();
    CWeapon::ShutdownWeapons();
    CPedType::Shutdown();
}
BENCHMARK(RecordFullStreets)->Unit(benchmark::kMicrosecond);
