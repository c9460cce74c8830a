#include "../tests/TestDemoCity.h"
#include "../tests/renderer/water/SeaScene.h"

#include <benchmark/benchmark.h>

#include <chrono>

template <class Work>
static double Measure(Work work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

// Once after the map has changed: which squares of water anybody can see.
static void WaterMapOfDemoCity(benchmark::State &state) {
    TestDemoCity city;
    for(auto _ : state) {
        std::filesystem::remove("DATA/waterpro.dat");
        state.SetIterationTime(Measure([] { CWaterLevel::Initialise("DATA\\WATER.DAT"); }));
    }
    CWaterLevel::Shutdown();
}
BENCHMARK(WaterMapOfDemoCity)->UseManualTime()->Unit(benchmark::kMillisecond);

// What the game's thread does for a frame of open sea; the pixels come later.
static void DrawOpenSea(benchmark::State &state) {
    SeaScene sea(1280, 720);
    const CVector eye(0.0f, 0.0f, 9.0f);
    for(auto _ : state)
        sea.Take("sea", eye, eye + CVector(30.0f, 100.0f, -10.0f),
                 [&] { state.SetIterationTime(Measure(SeaScene::DrawWater)); });
}
BENCHMARK(DrawOpenSea)->UseManualTime()->Unit(benchmark::kMicrosecond)->Iterations(300);
