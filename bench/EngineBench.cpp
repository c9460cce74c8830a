#include "recorder.h"
#include "rw.h"

#include <benchmark/benchmark.h>

#include <vector>

using namespace rw;

static void startEngine() {
    if(Engine::state == Engine::STARTED)
        return;
    Engine::backend = &recorder::backend;
    Engine::init();
    registerMeshPlugin();
    registerHAnimPlugin();
    registerSkinPlugin();
    Engine::open(nullptr);
    Engine::start();
}

// A square of hills, as large as a big piece of the map.
static Clump *makeHills(int32 side) {
    Geometry *geometry =
        Geometry::create((side + 1) * (side + 1), side * side * 2,
                         Geometry::POSITIONS | Geometry::NORMALS | Geometry::PRELIT | Geometry::TEXTURED);
    Material *material = Material::create();
    geometry->materialList.appendMaterial(material);
    material->destroy();
    for(int32 i = 0; i < geometry->numVertices; i++)
        geometry->morphTargets[0].vertices[i] = { float32(i % (side + 1)), float32(i / (side + 1)),
                                                  std::sin(i * 0.3f) };
    for(int32 i = 0; i < side * side; i++) {
        const uint16 a = i / side * (side + 1) + i % side, b = a + 1, c = a + side + 1, d = c + 1;
        geometry->triangles[2 * i] = { { a, b, c }, 0 };
        geometry->triangles[2 * i + 1] = { { b, d, c }, 0 };
    }
    geometry->unlock();
    geometry->calculateBoundingSphere();
    Clump *clump = Clump::create();
    clump->setFrame(Frame::create());
    Atomic *atomic = Atomic::create();
    atomic->setFrame(clump->getFrame());
    atomic->setGeometry(geometry, 0);
    clump->addAtomic(atomic);
    geometry->destroy();
    return clump;
}

static void LoadModelOf10000Triangles(benchmark::State &state) {
    startEngine();
    Clump *clump = makeHills(71); // 10,082 triangles
    std::vector<uint8> file(12 + clump->streamGetSize());
    StreamMemory stream;
    clump->streamWrite(stream.open(file.data(), 0, file.size()));
    clump->destroy();
    for(auto _ : state) {
        stream.open(file.data(), file.size());
        findChunk(&stream, ID_CLUMP, nullptr, nullptr);
        Clump *read = Clump::streamRead(&stream);
        benchmark::DoNotOptimize(read);
        read->destroy();
    }
}
BENCHMARK(LoadModelOf10000Triangles)->Unit(benchmark::kMicrosecond);

// Packets of another platform, whose vertices are found again among all the corners of the triangles.
static void VerticesOutOfPackets(benchmark::State &state) {
    startEngine();
    Clump *clump = makeHills(state.range(0));
    Atomic *atomic = recordOf(clump->atomics.head.next, &Atomic::inClump);
    atomic->pipeline = engine->driver[PLATFORM_PS2]->defaultPipeline;
    for(auto _ : state) {
        state.PauseTiming();
        atomic->instance();
        state.ResumeTiming();
        atomic->uninstance();
    }
    state.SetItemsProcessed(int64_t(state.iterations()) * atomic->geometry->meshHeader->totalIndices);
    clump->destroy();
}
BENCHMARK(VerticesOutOfPackets)->ArgName("side")->Arg(70)->Arg(250)->Unit(benchmark::kMicrosecond);

// Poses of a full street: the bones' matrices, and those that move the vertices.
static void SkinMatricesOf140Peds(benchmark::State &state) {
    startEngine();
    const int32 NUM_PEDS = 140, NUM_BONES = 32;
    std::vector<HAnimHierarchy *> peds;
    std::vector<int32> flags(NUM_BONES);
    for(int32 i = 1; i < NUM_BONES; i++)
        flags[i] = i % 4 == 1 ? HAnimHierarchy::PUSH : i % 4 == 0 ? HAnimHierarchy::POP : 0; // limbs of four bones
    for(int32 i = 0; i < NUM_PEDS; i++) {
        HAnimHierarchy *bones = HAnimHierarchy::create(NUM_BONES, flags.data(), nullptr, 0, 36);
        for(int32 k = 0; k < NUM_BONES; k++) {
            HAnimInterpFrame *frame = reinterpret_cast<HAnimInterpFrame *>(bones->interpolator->getInterpFrame(k));
            frame->q = { 0.1f, 0.2f, 0.3f, 0.927f };
            frame->t = { 0.2f, 0, 0 };
        }
        peds.push_back(bones);
    }
    std::vector<Matrix> inverse(NUM_BONES, identMat), skinMatrices(NUM_BONES);
    for(Matrix &matrix : inverse)
        matrix.flags = Matrix::ORTHONORMAL;
    for(auto _ : state)
        for(HAnimHierarchy *bones : peds) {
            bones->updateMatrices();
            for(int32 k = 0; k < NUM_BONES; k++)
                Matrix::mult(&skinMatrices[k], &inverse[k], &bones->matrices[k]);
            benchmark::DoNotOptimize(skinMatrices.data());
        }
    for(HAnimHierarchy *bones : peds)
        bones->destroy();
}
BENCHMARK(SkinMatricesOf140Peds)->Unit(benchmark::kMicrosecond);

// The city's frames, of which some moved.
static void SyncFrames(benchmark::State &state) {
    startEngine();
    std::vector<Frame *> cars;
    for(int32 i = 0; i < 1000; i++) {
        Frame *car = Frame::create();
        for(int32 part = 0; part < 20; part++)
            car->addChild(Frame::create());
        cars.push_back(car);
    }
    Frame::syncDirty();
    for(auto _ : state) {
        for(int32 i = 0; i < state.range(0); i++)
            cars[i]->updateObjects();
        Frame::syncDirty();
    }
    for(Frame *car : cars)
        car->destroyHierarchy();
}
BENCHMARK(SyncFrames)->ArgName("moved")->Arg(0)->Arg(100)->Unit(benchmark::kMicrosecond);
