#include "../tests/TempFolder.h"
#include "../tests/TestDemoCity.h"
#include "core/streaming/CdStream.h"
#include "core/streaming/Directory.h"
#include "core/streaming/Streaming.h"
#include "rw/TxdStore.h"

#include <benchmark/benchmark.h>

#include <vector>

#include <fcntl.h>
#include <unistd.h>

// What a request costs beside the read itself: an archive of texture dictionaries without a texture, so that nothing
// has to be converted.
namespace {

const int NUM_FILES = 200;
const int FILE_SIZE = 32 * CDSTREAM_SECTOR_SIZE; // the demo city's files have 20 to 60 KB, most of them

struct Archive {
    TempFolder folder;
    TestEngine engine;

    Archive() {
        const uint32_t VERSION = 0x1803FFFF;
        const uint32_t dictionary[] = { 0x16, 28, VERSION, 1, 4, VERSION, 0, 3, 0, VERSION };
        std::string file(reinterpret_cast<const char *>(dictionary), sizeof(dictionary));
        file.resize(FILE_SIZE);
        std::string files, directory;
        for(uint32_t i = 0; i < NUM_FILES; i++) {
            CDirectory::DirectoryInfo entry{ i * FILE_SIZE / CDSTREAM_SECTOR_SIZE, FILE_SIZE / CDSTREAM_SECTOR_SIZE,
                                             "" };
            snprintf(entry.name, sizeof(entry.name), "empty%u.txd", i);
            directory.append(reinterpret_cast<const char *>(&entry), sizeof(entry));
            files += file;
        }
        files.resize(files.size() + 8 * FILE_SIZE); // a buffer is half as long as the longest file: four fit
        const CDirectory::DirectoryInfo longFile{ NUM_FILES * FILE_SIZE / CDSTREAM_SECTOR_SIZE,
                                                  8 * FILE_SIZE / CDSTREAM_SECTOR_SIZE, "long.txt" };
        directory.append(reinterpret_cast<const char *>(&longFile), sizeof(longFile));
        folder.Write("models/qor3.img", files);
        folder.Write("models/qor3.dir", directory);
        CTxdStore::Initialise();
        CdStreamInit(MAX_CDCHANNELS);
        CdStreamAddImage("models/qor3.img");
        CStreaming::Init();
    }
    ~Archive() {
        CStreaming::Shutdown();
        CdStreamRemoveImages();
        CdStreamShutdown();
        CTxdStore::Shutdown();
    }
};

void RemoveAll() {
    for(int i = 0; i < NUM_FILES; i++)
        CStreaming::RemoveModel(STREAM_OFFSET_TXD + i);
}

void StreamingPlainRead(benchmark::State &state) {
    const Archive archive;
    const int file = open("models/qor3.img", O_RDONLY);
    std::vector<uint8_t> buffer(FILE_SIZE);
    for(auto _ : state)
        for(int i = 0; i < NUM_FILES; i++)
            benchmark::DoNotOptimize(pread(file, buffer.data(), FILE_SIZE, static_cast<off_t>(i) * FILE_SIZE));
    close(file);
    state.SetItemsProcessed(state.iterations() * NUM_FILES);
}
BENCHMARK(StreamingPlainRead)->Unit(benchmark::kMicrosecond);

// One at a time: the longest way.
void StreamingRequestAtOnce(benchmark::State &state) {
    const Archive archive;
    for(auto _ : state) {
        for(int i = 0; i < NUM_FILES; i++) {
            CStreaming::RequestModel(STREAM_OFFSET_TXD + i, STREAMFLAGS_DEPENDENCY);
            CStreaming::LoadAllRequestedModels(false);
        }
        RemoveAll();
    }
    state.SetItemsProcessed(state.iterations() * NUM_FILES);
}
BENCHMARK(StreamingRequestAtOnce)->Unit(benchmark::kMicrosecond);

// As in play: the main thread's share of the work, with up to four files in a read.
void StreamingRequestInPlay(benchmark::State &state) {
    const Archive archive;
    for(auto _ : state) {
        for(int i = 0; i < NUM_FILES; i++)
            CStreaming::RequestModel(STREAM_OFFSET_TXD + i, STREAMFLAGS_DEPENDENCY);
        while(CStreaming::ms_memoryUsed < static_cast<size_t>(NUM_FILES) * FILE_SIZE)
            CStreaming::LoadRequestedModels();
        RemoveAll();
    }
    state.SetItemsProcessed(state.iterations() * NUM_FILES);
}
BENCHMARK(StreamingRequestInPlay)->Unit(benchmark::kMicrosecond);

// A frame in the middle of the demo city when everything is there: what is near is looked through again and again.
void StreamingFrame(benchmark::State &state) {
    TestDemoCity city;
    CStreaming::ms_memoryAvailable = 1 << 30;
    const CVector middle(40.0f, -60.0f, 25.0f);
    TheCamera.SetPosition(middle);
    CStreaming::LoadSceneCollision(middle);
    CStreaming::LoadScene(middle);
    for(auto _ : state)
        CStreaming::Update();
}
BENCHMARK(StreamingFrame)->Unit(benchmark::kMicrosecond);

} // namespace
