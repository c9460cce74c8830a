#include "../tests/TestView.h"

#include <benchmark/benchmark.h>

// What is worked out for one frame before anything is drawn, in the streets round the market.
static void BuildRenderLists(benchmark::State &state) {
    TestView view;
    COcclusion::ms_bEnabled = state.range(0);
    view.Look({ 230.0f, -60.0f, 14.0f, 60.0f });
    for(auto _ : state)
        view.Scan();
    const CRenderer::Statistics &seen = CRenderer::ms_statistics;
    state.counters["visible"] = seen.visible;
    state.counters["faded"] = seen.faded;
    state.counters["occluded"] = seen.occluded;
    COcclusion::ms_bEnabled = true;
}
BENCHMARK(BuildRenderLists)->ArgName("occlusion")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
