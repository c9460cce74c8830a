#include "../tests/collision/MadeModels.h"
#include "../tests/collision/PlainRule.h"

#include <benchmark/benchmark.h>

// A piece of the map with 500 triangles, and what stands on it at a thousand places. `Plain` tests every triangle in
// full; the game must be at least five times as fast.
namespace {

struct Scene {
    CColModel ground, body;
    CMatrix groundPlace;
    std::vector<CMatrix> places;
    std::vector<CColTrianglePlane> planes;
    CColPoint points[MAX_COL_POINTS], linePoints[MAXNUMLINES];
    float lineDists[MAXNUMLINES];

    Scene(MadeModel made, float height) {
        CCollision::Init();
        mysrand(1);
        MakeGround(60, 16).Fill(ground); // 512 triangles of 3.75 m
        made.Fill(body);
        planes = plain::PlanesOf(ground);
        groundPlace.SetRotateZ(0.3f);
        for(int i = 0; i < 1000; i++) {
            CMatrix &place = places.emplace_back();
            place.SetRotateZ(Chance(0, TWOPI));
            place.pos = CVector(Chance(-25, 25), Chance(-25, 25), height);
        }
    }
    ~Scene() { CCollision::Shutdown(); }

    template <class Test>
    void Run(benchmark::State &state, Test test) {
        size_t i = 0;
        int contacts = 0;
        for(auto _ : state) {
            std::fill_n(lineDists, MAXNUMLINES, 1.0f);
            contacts += test(places[i++ % places.size()]);
        }
        state.counters["contacts"] = static_cast<double>(contacts) / static_cast<double>(state.iterations());
    }
    void RunPlain(benchmark::State &state) {
        Run(state, [&](const CMatrix &place) {
            return plain::ProcessColModels(place, body, groundPlace, ground, planes.data(), points, linePoints,
                                           lineDists);
        });
    }
    void RunGame(benchmark::State &state) {
        Run(state, [&](const CMatrix &place) {
            return CCollision::ProcessColModels(place, body, groundPlace, ground, points, linePoints, lineDists);
        });
    }
};

MadeModel MakePed() {
    MadeModel ped;
    for(float z : { -0.25f, 0.15f, 0.55f })
        ped.AddSphere({ 0, 0, z }, 0.35f);
    return ped;
}

// A car stands on the lines of its suspension, and one that fell on its belly touches with every sphere.
void CarOnWheelsPlain(benchmark::State &state) { Scene(MakeCar(), 0.75f).RunPlain(state); }
void CarOnWheels(benchmark::State &state) { Scene(MakeCar(), 0.75f).RunGame(state); }
void CarOnBellyPlain(benchmark::State &state) { Scene(MakeCar(), 0.5f).RunPlain(state); }
void CarOnBelly(benchmark::State &state) { Scene(MakeCar(), 0.5f).RunGame(state); }
void PedPlain(benchmark::State &state) { Scene(MakePed(), 0.5f).RunPlain(state); }
void Ped(benchmark::State &state) { Scene(MakePed(), 0.5f).RunGame(state); }

// Lines through the piece: `length` metres at a low angle, or straight down for 0.
template <class Test>
void RunLines(benchmark::State &state, Test test) {
    Scene scene(MakePed(), 0.5f);
    const float length = static_cast<float>(state.range(0));
    size_t i = 0;
    int hits = 0;
    for(auto _ : state) {
        const CMatrix &place = scene.places[i++ % scene.places.size()];
        const CVector from = place.pos + CVector(0, 0, 1);
        const CColLine line(from, from + place.forward * length + CVector(0, 0, -2));
        CColPoint point;
        float mindist = 1.0f;
        hits += test(line, scene, point, mindist);
    }
    state.counters["hits"] = static_cast<double>(hits) / static_cast<double>(state.iterations());
}
void LineOfSightPlain(benchmark::State &state) {
    RunLines(state, [](const CColLine &line, Scene &scene, CColPoint &point, float &mindist) {
        return plain::ProcessLineOfSight(line, scene.groundPlace, scene.ground, scene.planes.data(), point, mindist,
                                         false, false);
    });
}
void LineOfSight(benchmark::State &state) {
    RunLines(state, [](const CColLine &line, Scene &scene, CColPoint &point, float &mindist) {
        return CCollision::ProcessLineOfSight(line, scene.groundPlace, scene.ground, point, mindist, false, false);
    });
}

// What it costs when a model has to get its planes again.
void PlanesOf500Triangles(benchmark::State &state) {
    Scene scene(MakePed(), 0.5f);
    for(auto _ : state) {
        scene.ground.CalculateTrianglePlanes();
        scene.ground.RemoveTrianglePlanes();
    }
}

BENCHMARK(CarOnWheelsPlain);
BENCHMARK(CarOnWheels);
BENCHMARK(CarOnBellyPlain);
BENCHMARK(CarOnBelly);
BENCHMARK(PedPlain);
BENCHMARK(Ped);
BENCHMARK(LineOfSightPlain)->Arg(0)->Arg(40);
BENCHMARK(LineOfSight)->Arg(0)->Arg(40);
BENCHMARK(PlanesOf500Triangles);

} // namespace
