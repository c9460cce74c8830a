// Feeds the model reader with damaged files until something breaks. Not part of the default build:
//
//     cmake --preset fuzz && ninja -C build/fuzz model_fuzz && cd build/fuzz/bin && mkdir -p models
//     PELTO_SEEDS=models ./model_fuzz -runs=0                    # writes good files to start from
//     ./model_fuzz -close_fd_mask=2 -timeout=5 -max_total_time=600 models
//
// An input that found something goes to tests/engine/damaged/, which a test of the default build reads.

#include "engine/SampleModel.h"
#include "recorder.h"

#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

using namespace rw;

static void writeSeed(Clump *clump, const std::string &path) {
    std::vector<uint8> bytes(12 + clump->streamGetSize());
    StreamMemory stream;
    clump->streamWrite(stream.open(bytes.data(), 0, bytes.size()));
    FILE *file = fopen(path.c_str(), "wb");
    fwrite(bytes.data(), 1, bytes.size(), file);
    fclose(file);
}

static void writeSeeds(const std::string &folder) {
    const uint32 current = version;
    for(const uint32 age : { 0x30200u, 0x31000u, 0x33000u, 0x33002u, 0x34003u, 0x35000u, 0x36003u }) {
        version = age;
        Clump *clump = makeSampleClump();
        writeSeed(clump, folder + "/sample" + std::to_string(age));
        makeNative(clump);
        writeSeed(clump, folder + "/native" + std::to_string(age));
        clump->destroy();
    }
    version = current;
}

extern "C" int LLVMFuzzerInitialize(int *, char ***) {
    Engine::backend = &recorder::backend;
    Engine::init();
    registerMeshPlugin();
    registerNativeDataPlugin();
    registerAtomicRightsPlugin();
    registerMaterialRightsPlugin();
    registerSkinPlugin();
    registerHAnimPlugin();
    registerMatFXPlugin();
    Engine::open(nullptr);
    Engine::start();
    Texture::setLoadTextures(false);
    Texture::setCreateDummies(true);
    if(const char *folder = getenv("PELTO_SEEDS"))
        writeSeeds(folder);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size) {
    std::vector<uint8> bytes(data, data + size);
    StreamMemory stream;
    stream.open(bytes.data(), bytes.size());
    Clump *clump = findChunk(&stream, ID_CLUMP, nullptr, nullptr) ? Clump::streamRead(&stream) : nullptr;
    if(!clump)
        return 0;
    if(!useClump(clump))
        abort();
    clump->destroy();
    recorder::takeLog();
    return 0;
}
