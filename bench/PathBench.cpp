#include "../tests/control/paths/TestPaths.h"

#include <benchmark/benchmark.h>

#include <cstdio>

// A network of the largest size.
static void BuildFullNetwork(benchmark::State &state) {
    for(auto _ : state) {
        state.PauseTiming();
        mysrand(1);
        TestPaths paths;
        paths.AddFullCity();
        state.ResumeTiming();
        paths.Build();
    }
    state.counters["nodes"] = ThePaths.m_numPathNodes;
}
BENCHMARK(BuildFullNetwork)->Unit(benchmark::kMillisecond);

static void PrepareCity() {
    mysrand(1);
    TestPaths paths;
    paths.AddFullCity();
    paths.Build();
}

static void FindRoute(benchmark::State &state) {
    PrepareCity();
    const uint8_t type = state.range(0);
    const int first = ThePaths.GetFirstNode(type), last = ThePaths.GetNodesEnd(type) - 1;
    CPathNode *route[50];
    int16_t numNodes;
    for(auto _ : state) // from one corner of the map to the other
        ThePaths.DoPathSearch(type, {}, first, {}, route, &numNodes, 50, nullptr, nullptr, 0.0f, last);
}
BENCHMARK(FindRoute)->Arg(PATH_CAR)->Arg(PATH_PED)->Unit(benchmark::kMicrosecond);

static void FindNearestNode(benchmark::State &state) {
    PrepareCity();
    float x = 0.0f;
    for(auto _ : state)
        benchmark::DoNotOptimize(ThePaths.FindNodeClosestToCoors({ x += 1.0f, 100.0f, 0.0f }, PATH_PED, WHOLE_MAP));
}
BENCHMARK(FindNearestNode)->Unit(benchmark::kMicrosecond);
