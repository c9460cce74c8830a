// Many small draws, each with a block of its own: what this layer adds to Vulkan. "Record" is the time of the thread
// that draws, "Run" everything until the picture is there.

#include "gpu/Device.h"
#include "gpu/vulkan/CommandBufferVk.h"
#include "gpu/vulkan/PipelinesVk.h"
#include "shaders/benchShaders.h"
#include <benchmark/benchmark.h>
#include <cstring>

using namespace gpu;

const int NUM_DRAWS = 10000;

struct ObjectBlock {
    float matrix[16];
    float colour[4];
    float lights[128];
};

struct DrawBench {
    Ref<Device> device = Device::systemDefault();
    Ref<Queue> queue = device->newQueue();
    Ref<Texture> target = device->newTexture({ .width = 64, .height = 64, .usage = USAGE_TARGET });
    Ref<Texture> textures[2] = { device->newTexture({}), device->newTexture({}) };
    Ref<Buffer> vertices;
    Ref<RenderPipeline> pipeline;
    ObjectBlock block = {};

    DrawBench() {
        const float corners[] = { -0.1f, -0.1f, 0, 1, 0.1f, -0.1f, 0, 1, 0, 0.1f, 0, 1 };
        vertices = device->newBuffer(sizeof corners);
        memcpy(vertices->contents(), corners, sizeof corners);
        const Ref<Library> library = device->newLibrary(benchShaders);
        const Ref<Function> vertex = library->function("block_vs"), fragment = library->function("block_fs");
        VertexLayout layout;
        layout.attributes[0].used = true;
        layout.stride = 16;
        RenderPipelineDesc desc;
        desc.vertex = vertex.get();
        desc.fragment = fragment.get();
        desc.layout = &layout;
        desc.colour[0].format = PixelFormat::RGBA8;
        pipeline = device->newRenderPipeline(desc);
        for(int i = 0; i < 16; i += 5)
            block.matrix[i] = 1.0f;
    }

    Ref<RenderEncoder> begin(CommandBuffer &commands) {
        RenderPass pass;
        pass.colour[0] = { .texture = target.get(), .load = Load::CLEAR };
        Ref<RenderEncoder> encoder = commands.renderEncoder(pass);
        encoder->setPipeline(pipeline.get());
        encoder->setVertexBuffer(vertices.get(), 0);
        encoder->setBytes(3, &block, sizeof block);
        encoder->draw(Primitive::TRIANGLES, 0, 3); // binds everything for the direct draws too
        return encoder;
    }

    void drawThroughLayer(CommandBuffer &commands) {
        const Ref<RenderEncoder> encoder = begin(commands);
        for(int i = 0; i < NUM_DRAWS; i++) {
            block.colour[0] = float(i);
            encoder->setBytes(3, &block, sizeof block);
            encoder->draw(Primitive::TRIANGLES, 0, 3);
        }
    }

    // The same with nothing in between. The blocks share one buffer that is bound once; 6 MB of them.
    void drawDirectly(CommandBuffer &commands) {
        const Ref<RenderEncoder> encoder = begin(commands);
        static const Ref<Buffer> ring = device->newBuffer(NUM_DRAWS * 1024);
        DeviceVk &vulkan = vk(*device);
        const VkCommandBuffer buffer = vk(commands).commands();
        const VkDescriptorBufferInfo info = { vk(*ring).buffer, 0, VK_WHOLE_SIZE };
        VkWriteDescriptorSet write = {};
        write.sType = VK_STRUCTURE_TYPE_WRITE_DESCRIPTOR_SET;
        write.descriptorCount = 1;
        write.descriptorType = VK_DESCRIPTOR_TYPE_STORAGE_BUFFER;
        write.pBufferInfo = &info;
        vulkan.pushDescriptorSet(buffer, VK_PIPELINE_BIND_POINT_GRAPHICS, vulkan.drawLayout, 0, 1, &write);
        uint32_t offsets[8] = {};
        size_t used = 0;
        for(int i = 0; i < NUM_DRAWS; i++) {
            block.colour[0] = float(i);
            memcpy(static_cast<char *>(ring->contents()) + used, &block, sizeof block);
            offsets[3] = uint32_t(used / 16);
            used += sizeof block;
            vkCmdPushConstants(buffer, vulkan.drawLayout, VK_SHADER_STAGE_VERTEX_BIT | VK_SHADER_STAGE_FRAGMENT_BIT, 0,
                               sizeof offsets, offsets);
            vkCmdDraw(buffer, 3, 1, 0, 0);
        }
    }
};

static void run(benchmark::State &state, void (DrawBench::*draw)(CommandBuffer &), bool whole) {
    static DrawBench bench;
    for(auto _ : state) {
        if(whole) {
            const Ref<CommandBuffer> commands = bench.queue->commandBuffer();
            (bench.*draw)(*commands);
            commands->commit();
            commands->waitUntilCompleted();
        } else {
            state.PauseTiming();
            Ref<CommandBuffer> commands = bench.queue->commandBuffer();
            state.ResumeTiming();
            (bench.*draw)(*commands);
            state.PauseTiming();
            commands = nullptr; // forgotten, not run
            state.ResumeTiming();
        }
    }
    state.SetItemsProcessed(state.iterations() * NUM_DRAWS);
}

BENCHMARK_CAPTURE(run, Record10000Draws_Vulkan, &DrawBench::drawDirectly, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, Record10000Draws_Layer, &DrawBench::drawThroughLayer, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, Run10000Draws_Vulkan, &DrawBench::drawDirectly, true)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(run, Run10000Draws_Layer, &DrawBench::drawThroughLayer, true)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime();

// A game records the next frame while the one before is drawn.
static void Record2000DrawsWhileDrawing(benchmark::State &state) {
    static DrawBench bench;
    Ref<CommandBuffer> running[2];
    for(auto _ : state) {
        state.PauseTiming();
        if(running[0])
            running[0]->waitUntilCompleted();
        running[0] = running[1];
        running[1] = bench.queue->commandBuffer();
        state.ResumeTiming();
        const Ref<RenderEncoder> encoder = bench.begin(*running[1]);
        for(int i = 0; i < 2000; i++) {
            bench.block.colour[0] = float(i);
            encoder->setVertexBuffer(bench.vertices.get(), 0);
            encoder->setBytes(3, &bench.block, sizeof bench.block);
            encoder->setTexture(0, bench.textures[i % 2].get());
            encoder->draw(Primitive::TRIANGLES, 0, 3);
        }
        state.PauseTiming();
        running[1]->commit();
        state.ResumeTiming();
    }
    for(const Ref<CommandBuffer> &commands : running)
        if(commands)
            commands->waitUntilCompleted();
}
BENCHMARK(Record2000DrawsWhileDrawing)->Unit(benchmark::kMillisecond);
