#include "../tests/engine/SampleTextures.h"
#include "metal/mtl.h"
#include "rw/MemoryMgr.h"
#include "rw/TexRead.h"

#include "fakerw/Rw.h"

#include <benchmark/benchmark.h>

#include <algorithm>

using namespace rw;

namespace {

const int32 SIZE = 512; // of a texture's sides
const int32 NUM_TEXTURES = 10;

// The engine as the game starts it, on the real device.
struct Device {
    void *window = nullptr;

    Device() {
        if(Engine::state == Engine::STARTED) // by another benchmark
            stop();
        Engine::backend = &mtl::backend;
        RwEngineInit(&memFuncs, 0, 0);
        RwEngineOpenParams params = { &window, 64, 64, "textures" };
        RwEngineOpen(&params);
        RwEngineStart();
        RwTextureSetMipmapping(true);
        RwTextureSetAutoMipmapping(true);
    }
    ~Device() {
        RwTextureSetMipmapping(false);
        stop();
    }
    static void stop() {
        RwEngineStop();
        RwEngineClose();
        RwEngineTerm();
    }

    // Reading a texture back waits until the uploads before it are done, and their memory is free again.
    static void finishUploads(RwTexDictionary *dictionary) {
        Raster *raster = recordOf(dictionary->textures.head.next, &Texture::inDict)->raster;
        const int32 last = raster->getNumLevels() - 1;
        raster->lock(last, Raster::LOCK_READ);
        raster->unlock(last);
    }
};

sample::Picture makePicture(uint32 format, int32 compression, int32 bitsPerPixel) {
    sample::Picture picture = { "t", format, SIZE, SIZE, 32, compression };
    const int32 numLevels = format & Raster::MIPMAP ? Raster::calculateNumLevels(SIZE, SIZE) : 1;
    for(int32 level = 0; level < numLevels; level++) {
        const int32 side = compression ? std::max(SIZE >> level, 4) : SIZE >> level;
        picture.levels.emplace_back(side * side * bitsPerPixel / 8, uint8(level));
    }
    if(format & Raster::PAL8)
        picture.palette = sample::palette(256);
    return picture;
}

void loadDictionary(benchmark::State &state, const sample::Picture &picture) {
    const Device device;
    sample::DictionaryFile file(std::vector<sample::Picture>(NUM_TEXTURES, picture));
    for(auto _ : state) {
        StreamMemory stream;
        stream.open(file.bytes.data(), file.bytes.size());
        findChunk(&stream, ID_TEXDICTIONARY, nullptr, nullptr);
        RwTexDictionary *dictionary = RwTexDictionaryQorStreamRead(&stream);
        state.PauseTiming();
        Device::finishUploads(dictionary);
        RwTexDictionaryDestroy(dictionary);
        state.ResumeTiming();
    }
    state.SetBytesProcessed(int64_t(state.iterations()) * file.bytes.size());
}

} // namespace

// Ten textures of 512 x 512. Blocks are only copied; the others are converted, and the last ones get their levels.
BENCHMARK_CAPTURE(loadDictionary, DXT1, makePicture(Raster::C565 | Raster::MIPMAP, 1, 4))
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(loadDictionary, DXT5, makePicture(Raster::C4444 | Raster::MIPMAP, 5, 8))
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(loadDictionary, 8888, makePicture(Raster::C8888 | Raster::MIPMAP, 0, 32))
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(loadDictionary, palettes, makePicture(Raster::C888 | Raster::PAL8, 0, 8))
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(loadDictionary, DXT1_without_levels, makePicture(Raster::C565, 1, 4))->Unit(benchmark::kMicrosecond);
