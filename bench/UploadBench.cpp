// What streaming a texture costs: into the frame's ring, from there to the device, with its smaller levels made on the
// way. Must never come near a frame.

#include "gpu/Device.h"
#include <benchmark/benchmark.h>
#include <cstring>
#include <vector>

using namespace gpu;

static void uploadTextures(benchmark::State &state) {
    const uint32_t side = 256, numTextures = 16;
    const Ref<Device> device = Device::systemDefault();
    const Ref<Queue> queue = device->newQueue();
    const Ref<Buffer> ring = device->newBuffer(32 << 20);
    const std::vector<uint8_t> pixels(side * side * 4, 0x80);
    for(auto _ : state) {
        const Ref<CommandBuffer> commands = queue->commandBuffer();
        const Ref<BlitEncoder> encoder = commands->blitEncoder();
        for(size_t i = 0; i < numTextures; i++) {
            const Ref<Texture> texture = device->newTexture({ .width = side, .height = side, .levels = 9 });
            memcpy(static_cast<uint8_t *>(ring->contents()) + i * pixels.size(), pixels.data(), pixels.size());
            encoder->copy(ring.get(), i * pixels.size(), side * 4, texture.get(), 0, { 0, 0, side, side });
            encoder->generateMipmaps(texture.get());
        }
        commands->commit();
        commands->waitUntilCompleted();
    }
    state.SetItemsProcessed(state.iterations() * numTextures);
}
BENCHMARK(uploadTextures)->Unit(benchmark::kMillisecond)->UseRealTime();
