// Feeds the reader of texture dictionaries with damaged files until something breaks. Not part of the default build:
//
//     cmake --preset fuzz && ninja -C build/fuzz texture_fuzz
//     mkdir -p /tmp/textures && PELTO_SEEDS=/tmp/textures build/fuzz/bin/texture_fuzz -runs=0    # writes good files
//     build/fuzz/bin/texture_fuzz -close_fd_mask=2 -rss_limit_mb=1000 -timeout=5 -max_total_time=600 /tmp/textures
//
// An input that found something goes to tests/engine/damaged/, which a test of the default build reads.

#include "engine/SampleTextures.h"
#include "recorder.h"
#include "rwplatforms.h"

#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

using namespace rw;

static void writeSeed(const std::string &path, const std::vector<sample::Picture> &pictures) {
    const sample::DictionaryFile dictionary(pictures);
    FILE *file = fopen(path.c_str(), "wb");
    fwrite(dictionary.bytes.data(), 1, dictionary.bytes.size(), file);
    fclose(file);
}

extern "C" int LLVMFuzzerInitialize(int *, char ***) {
    Engine::backend = &recorder::backend;
    Engine::init();
    registerAnisotropyPlugin();
    Engine::open(nullptr);
    Engine::start();
    if(const char *folder = getenv("PELTO_SEEDS")) {
        std::vector<sample::Picture> all;
        for(const sample::PictureSample &sample : sample::pictureSamples()) {
            writeSeed(std::string(folder) + "/" + sample.picture.name, { sample.picture });
            all.push_back(sample.picture);
        }
        writeSeed(std::string(folder) + "/all", all);
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t *data, size_t size) {
    for(const bool isP8supported : { true, false }) {
        d3d::isP8supported = isP8supported;
        std::vector<uint8> bytes(data, data + size);
        StreamMemory stream;
        stream.open(bytes.data(), bytes.size());
        const bool isFound = findChunk(&stream, ID_TEXDICTIONARY, nullptr, nullptr);
        TexDictionary *dictionary = isFound ? TexDictionary::streamRead(&stream) : nullptr;
        if(!dictionary)
            continue;
        if(!sample::useDictionary(dictionary))
            abort();
        dictionary->destroy();
    }
    return 0;
}
