#include "../tests/TestDemoCity.h"
#include "../tests/Tool.h"
#include "modelinfo/ModelInfo.h"

#include <benchmark/benchmark.h>

#include <chrono>

// Everything that the level lists name, with the files in the page cache: definitions, collision, archive directory,
// placements.
static void Load(benchmark::State &state, const std::string &folder) {
    TestDemoCity city(folder);
    for(auto _ : state) {
        CGame::UnloadCity();
        CWorld::Initialise();
        const auto begin = std::chrono::steady_clock::now();
        CGame::LoadCity("DATA\\QOR_QX.DAT");
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count());
    }
    int numModels = 0;
    for(const auto *model : CModelInfo::ms_modelInfoPtrs)
        numModels += model != nullptr;
    state.counters["models"] = numModels;
    state.counters["placed"] =
        CPools::ms_pBuildingPool->GetNoOfUsedSpaces() + CPools::ms_pDummyPool->GetNoOfUsedSpaces();
}

static void LevelDemoCity(benchmark::State &state) { Load(state, TestData()); }
BENCHMARK(LevelDemoCity)->UseManualTime()->Unit(benchmark::kMillisecond);

static void LevelFullMap(benchmark::State &state) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "pelto-full-map";
    std::filesystem::create_directories(folder);
    RunTool("democity " + folder.string() + " --full");
    Load(state, folder);
    std::filesystem::remove_all(folder);
}
BENCHMARK(LevelFullMap)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
