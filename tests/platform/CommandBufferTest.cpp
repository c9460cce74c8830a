/*
 * Tests command buffers beyond plain drawing: completion handlers, the order of dependent passes,
 * compute, rehearsal, rejected calls and lifetime, and then the drawables of a layer without a
 * window. Most tests encode into the open buffer of a Canvas and submit it with run or a read; the
 * first takes its buffers from the queue itself.
 */
#include "Canvas.h"
#include "window/Window.h"
#include <chrono>
#include <thread>

using namespace gpu;

TEST(CommandBuffer, HandlersRunInOrderOnAnotherThread) {
    Canvas canvas(64, 64);
    std::vector<int> order;
    std::thread::id thread;
    std::vector<Ref<CommandBuffer>> all;
    for(int i = 0; i < 3; i++) {
        all.push_back(canvas.queue->commandBuffer());
        all[i]->renderEncoder(canvas.pass())->end();
        // The handlers write order and thread from another thread without a lock. The test relies
        // on waitUntilCompleted returning only when the handlers of that buffer, and of those
        // committed before it, are done.
        all[i]->addCompletedHandler([&, i](CommandBuffer &commands) {
            order.push_back(i);
            thread = std::this_thread::get_id();
            EXPECT_GT(commands.gpuStartTime(), 0.0);
            EXPECT_GE(commands.gpuEndTime(), commands.gpuStartTime());
        });
        all[i]->commit();
    }
    all[2]->waitUntilCompleted();
    EXPECT_EQ(order, (std::vector<int>{ 0, 1, 2 }));
    EXPECT_NE(thread, std::this_thread::get_id());
}

// Each pass draws the picture of the one before, a pixel further to the right, and a new colour beside it.
TEST(CommandBuffer, PassesSeeWhatTheOnesBeforeDrew) {
    setenv("PELTO_VALIDATE", "0", 1); // that layer makes the driver wait between passes
    const int SIZE = 256, NUM_PASSES = 60;
    Canvas canvas(SIZE, SIZE);
    const Ref<Texture> other = canvas.device->newTexture(
        { .width = uint32_t(SIZE), .height = uint32_t(SIZE), .usage = USAGE_READ | USAGE_TARGET });
    const Ref<RenderPipeline> copy = canvas.pipeline("texture_fs"), fill = canvas.pipeline("value_fs");
    // Nearest filtering hands each value on unchanged, where blending with neighbours would blur
    // the columns over 60 copies.
    const Ref<Sampler> sampler =
        canvas.device->newSampler({ .minFilter = Filter::NEAREST, .magFilter = Filter::NEAREST });
    // Clip space is 2 wide, so this is the width of one column.
    const float PIXEL = 2.0f / SIZE;
    for(int i = 1; i <= NUM_PASSES; i++) {
        RenderPass pass = canvas.pass();
        // Odd passes read the target and draw into the other texture, even passes the reverse, so
        // a pass does not sample what it draws to. The 60th, being even, leaves the final picture
        // in the target.
        pass.colour[0].texture = i % 2 ? other.get() : canvas.target.get();
        const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(pass);
        encoder->setPipeline(copy.get());
        encoder->setTexture(0, i % 2 ? canvas.target.get() : other.get());
        encoder->setSampler(0, sampler.get());
        // The shifted copy leaves column 0 bare, and the fill below puts the number of the pass
        // there as its red value.
        canvas.draw(*encoder, quad(-1 + PIXEL, 1, 1 + PIXEL, -1));
        encoder->setPipeline(fill.get());
        canvas.draw(*encoder, colouredQuad(-1, 1, -1 + PIXEL, -1, 0, { float(i) / 255, 0, 0, 1 }));
        encoder->end();
    }
    const std::vector<uint8_t> pixels = canvas.read<uint8_t>(canvas.target.get());
    // Column x was filled by pass 60 - x and then moved x times, so the bottom row starts with 60,
    // 59, 58 and has 1 in column 59. A pass that read its source too early would break this row.
    for(int x = 0; x < NUM_PASSES; x++)
        EXPECT_EQ(pixels[size_t((SIZE - 1) * SIZE + x) * 4], NUM_PASSES - x) << x;
}

TEST(CommandBuffer, ComputeFunctionsWriteImages) {
    Canvas canvas(4, 4);
    const std::vector<uint32_t> pixels(64, 0x20100804);
    const Ref<Texture> from = canvas.texture(8, 8, pixels.data());
    const Ref<Texture> to = canvas.device->newTexture({ .width = 8, .height = 8, .usage = USAGE_READ | USAGE_WRITE });
    const Ref<ComputePipeline> pipeline =
        canvas.device->newComputePipeline(canvas.library->function("double_cs").get());
    ASSERT_TRUE(pipeline);
    const float added[] = { 1 / 255.0f, 0, 0, 0 };
    const Ref<ComputeEncoder> encoder = canvas.commands->computeEncoder("double");
    encoder->setPipeline(pipeline.get());
    encoder->setBytes(1, added, sizeof added);
    encoder->setTexture(0, from.get());
    encoder->setImage(0, to.get());
    // Four groups have to cover 8 by 8 pixels, which makes 4 by 4 for each.
    encoder->dispatch(2, 2);
    encoder->end();
    // Doubling the bytes of 0x20100804 gives 0x40201008. The 1/255 is added to red, the lowest
    // byte, after the doubling; added before, it would give 0x0A there.
    EXPECT_EQ(canvas.read<uint32_t>(to.get()), std::vector<uint32_t>(64, 0x40201009));
}

TEST(CommandBuffer, RehearsesAPipelineOfAnyKind) {
    Canvas canvas(1, 1);
    // This pipeline fits no pass of the canvas: it has a second colour format that is not written,
    // a depth format and four samples. Rehearsing it must work without an encoder or textures.
    const Ref<RenderPipeline> pipeline = canvas.pipeline("texture_fs", [](RenderPipelineDesc &desc) {
        desc.colour[1].format = PixelFormat::RG16_FLOAT;
        desc.colour[1].write = false;
        desc.depthFormat = PixelFormat::DEPTH32_FLOAT_STENCIL8;
        desc.samples = 4;
    });
    const Ref<DepthStencilState> depth = canvas.device->newDepthStencilState({ .depthWrite = true });
    for(Primitive primitive : { Primitive::POINTS, Primitive::LINE_STRIP, Primitive::TRIANGLE_STRIP })
        canvas.commands->rehearse(
            { .pipeline = pipeline.get(), .depthStencil = depth.get(), .primitive = primitive, .textures = {} });
    canvas.run();
}

TEST(CommandBuffer, WrongCallsAreReportedAndLeftOut) {
    Canvas canvas(4, 4);
    const Ref<Texture> small = canvas.device->newTexture({ .width = 2, .height = 2, .usage = USAGE_READ });
    const Ref<Buffer> buffer = canvas.device->newBuffer(60);
    const Ref<BlitEncoder> blit = canvas.commands->blitEncoder();
    // The rectangle spans columns 1 and 2 of a texture that is 2 wide.
    blit->copy(small.get(), 0, { 1, 1, 2, 1 }, canvas.target.get(), 0, 0, 0);
    // Four rows of 16 bytes need 64, and the buffer has 60.
    blit->copy(canvas.target.get(), 0, { 0, 0, 4, 4 }, buffer.get(), 0, 16);
    // The data would fit, but a stride of 18 bytes is no whole number of four-byte pixels.
    blit->copy(buffer.get(), 0, 18, small.get(), 0, { 0, 0, 2, 2 });
    blit->end();
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setBytes(8, buffer->contents(), 4);
    // The assignment also tells the destructor to expect 4, so a further report from the calls
    // below would fail the test.
    EXPECT_EQ(canvas.countReports(), canvas.expectedReports = 4);

    // These are no mistakes: a pipeline that could not be made, a view without area.
    encoder->setPipeline(nullptr);
    encoder->draw(Primitive::TRIANGLES, 0, 3);
    encoder->setPipeline(canvas.pipeline("value_fs").get());
    encoder->setViewport({ 0, 0, 0, 4 });
    canvas.draw(*encoder, quad(-1, 1, 1, -1));
    encoder->end();
    EXPECT_EQ(canvas.pixel(0, 0), 0u);
}

// These are destroyed after main has returned, in reverse order: first the commands, which were
// never committed, then the texture.
static Ref<Texture> keptTexture;
static Ref<CommandBuffer> keptCommands;

TEST(CommandBuffer, MayBeHeldBeyondTheExitOfTheProgram) { // which would crash
    Canvas canvas(1, 1);
    keptTexture = canvas.target;
    keptCommands = canvas.commands;
    keptCommands->renderEncoder(canvas.pass())->end();
}

TEST(CommandBuffer, DebugGroupsMayBeNested) {
    Canvas canvas(1, 1);
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->pushDebugGroup("outer");
    encoder->pushDebugGroup("inner");
    encoder->popDebugGroup();
    encoder->popDebugGroup();
    encoder->end();
    canvas.run();
}

TEST(Layer, InMemoryHasThreeDrawables) {
    Canvas canvas(1, 1);
    const Ref<Layer> layer = canvas.device->newLayer(nullptr);
    layer->setFormat(PixelFormat::RGBA16_FLOAT, ColourSpace::EXTENDED_LINEAR_SRGB);
    layer->setSize(8, 4);
    // Holding all three leaves the layer none to hand out.
    Ref<Drawable> drawables[3];
    for(Ref<Drawable> &drawable : drawables)
        drawable = layer->nextDrawable();
    EXPECT_EQ(drawables[2]->texture()->width(), 8u);
    EXPECT_EQ(drawables[2]->texture()->format(), PixelFormat::RGBA16_FLOAT);

    const double before = platform::time();
    // Starting at -1 tells a handler that was not called from one called with 0, the time expected
    // for a drawable that is dropped without being presented.
    double shownAt = -1.0, droppedAt = -1.0;
    drawables[0]->addPresentedHandler([&](double time) { shownAt = time; });
    drawables[1]->addPresentedHandler([&](double time) { droppedAt = time; });
    canvas.commands->present(drawables[0].get());
    // The first is still to be shown by the command buffer, which has to keep it by itself; the
    // second goes back unused.
    drawables[0] = drawables[1] = nullptr;
    canvas.run();
    drawables[0] = layer->nextDrawable();
    drawables[1] = layer->nextDrawable();
    // All three are taken again, so the next request has to block until this thread releases one.
    // As before was read earlier than the sleep began, at least 20 ms must have passed by then.
    std::thread later([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        drawables[2] = nullptr;
    });
    EXPECT_TRUE(layer->nextDrawable()); // waits until one comes back
    EXPECT_GE(platform::time(), before + 0.02);
    later.join();
    EXPECT_GE(shownAt, before);
    EXPECT_EQ(droppedAt, 0.0);
}
