/*
 * Draws small pictures whose pixels can be worked out by hand, and compares them with what is read
 * back. In general a Canvas supplies the pipeline and the pass, an encoder records states and
 * draws, and a read submits them. A state holds for the draws recorded after it, so the order of
 * calls matters in each test. Whole pixels read as uint32_t have red in the lowest byte, whereas
 * pixel() returns it in the highest: opaque red is 0xFF0000FF in both, but opaque green is
 * 0xFF00FF00 in one and 0x00FF00FF in the other.
 */
#include "Canvas.h"
#include <cmath>

using namespace gpu;

const std::vector<float> RED = { 1, 0, 0, 1 }, GREEN = { 0, 1, 0, 1 }, BLUE = { 0, 0, 1, 1 };

static DepthStencilDesc depth(Compare compare, bool write) { return { .depthCompare = compare, .depthWrite = write }; }

TEST(Draw, TwoTrianglesMeetWithoutGapOrOverlap) {
    // With both sides odd, the diagonal shared by the two triangles passes exactly through the
    // centre of the middle pixel (18, 11), which must go to just one of them.
    Canvas canvas(37, 23);
    const Ref<RenderPipeline> pipeline = canvas.pipeline("value_fs", [](RenderPipelineDesc &desc) {
        desc.colour[0].blending = true;
        // Adding to what is there makes each pixel count how often it was drawn: a gap would read
        // 0, an overlap 2 in each byte.
        desc.colour[0].dstColour = desc.colour[0].dstAlpha = Blend::ONE;
    });
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    const float one = 1 / 255.0f;
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, { one, one, one, one }));
    for(uint32_t value : canvas.read<uint32_t>(canvas.target.get()))
        ASSERT_EQ(value, 0x01010101u);
}

TEST(Draw, TopIsUpFrontFacesRunCounterClockwise) {
    Canvas canvas(4, 4);
    const Ref<RenderPipeline> pipeline = canvas.pipeline("value_fs");
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    encoder->setCull(Cull::BACK);
    canvas.draw(*encoder, colouredQuad(-1, 1, 0, 0, 0, RED));  // its triangles run counter-clockwise
    canvas.draw(*encoder, colouredQuad(1, 1, 0, 0, 0, GREEN)); // mirrored
    // From here only clockwise triangles show. The blue quad has both pairs of edges swapped, so
    // it is counter-clockwise again and vanishes; the last one is swapped only vertically and
    // stays.
    encoder->setCull(Cull::FRONT);
    canvas.draw(*encoder, colouredQuad(1, -1, 0, 0, 0, BLUE)); // mirrored twice
    canvas.draw(*encoder, colouredQuad(-1, -1, 0, 0, 0, GREEN));
    EXPECT_EQ(canvas.pixel(0, 0), 0xFF0000FFu);
    EXPECT_EQ(canvas.pixel(3, 0), 0u);
    EXPECT_EQ(canvas.pixel(3, 3), 0u);
    EXPECT_EQ(canvas.pixel(0, 3), 0x00FF00FFu);
}

TEST(Draw, TexturesFollowThePerspective) {
    Canvas canvas(256, 1, PixelFormat::RGBA16_FLOAT);
    std::vector<float> ramp(1024);
    // Each texel holds the coordinate of its own centre, so the colour drawn tells which
    // coordinate was sampled.
    for(size_t i = 0; i < ramp.size(); i++)
        ramp[i] = (float(i) + 0.5f) / float(ramp.size());
    const Ref<Texture> texture = canvas.texture(1024, 1, ramp.data(), PixelFormat::R32_FLOAT);
    const Ref<RenderPipeline> pipeline = canvas.pipeline("texture_fs");
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    encoder->setTexture(0, texture.get());
    std::vector<Vertex> wall = quad(-1, 1, 1, -1, 0.5f);
    for(Vertex &vertex : wall) { // its left edge lies at depth 1, its right edge at depth 3
        // All four coordinates grow by the same factor, so the division by w puts the corners back
        // where they were. Only the interpolation of the value changes.
        const float w = vertex.value[0] ? 3.0f : 1.0f;
        for(float &coordinate : vertex.position)
            coordinate *= w;
    }
    canvas.draw(*encoder, wall);
    const std::vector<_Float16> pixels = canvas.read<_Float16>(canvas.target.get());
    // Halfway, the coordinate is (0.5 * 1/3) / (0.5 * 1 + 0.5 * 1/3) = 0.25; without perspective
    // it would be 0.5. The middle lies between columns 127 and 128, hence the mean, and a pixel
    // has four channels, hence the factor in the index.
    EXPECT_NEAR(float(pixels[127 * 4] + pixels[128 * 4]) / 2, 0.25f, 0.001f); // half way across the screen
}

TEST(Draw, DepthIsTestedAndWrittenAsTheStateSays) {
    Canvas canvas(4, 1);
    const PixelFormat format = PixelFormat::DEPTH32_FLOAT_STENCIL8;
    const Ref<Texture> depthTexture =
        canvas.device->newTexture({ .format = format, .width = 4, .usage = USAGE_READ | USAGE_TARGET });
    const Ref<RenderPipeline> pipeline =
        canvas.pipeline("value_fs", [&](RenderPipelineDesc &desc) { desc.depthFormat = format; });
    RenderPass pass = canvas.pass();
    pass.depth = depthTexture.get();
    pass.depthLoad = pass.stencilLoad = Load::CLEAR;
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(pass);
    encoder->setPipeline(pipeline.get());
    const auto drawAt = [&](float depthValue, const DepthStencilDesc &desc, const std::vector<float> &colour,
                            float left = -1) {
        // The state object is released at the end of this statement, so the encoder has to hold on
        // to it until the draw has run.
        encoder->setDepthStencilState(canvas.device->newDepthStencilState(desc).get());
        canvas.draw(*encoder, colouredQuad(left, 1, 1, -1, depthValue, colour));
    };
    drawAt(0.5f, depth(Compare::LESS_EQUAL, true), RED);
    drawAt(0.75f, depth(Compare::LESS_EQUAL, true), GREEN);         // hidden
    drawAt(0.25f, depth(Compare::LESS_EQUAL, false), GREEN, -0.5f); // seen, leaves the depth
    drawAt(0.5f, depth(Compare::LESS_EQUAL, false), BLUE, 0.0f);    // equal passes
    drawAt(0.875f, depth(Compare::ALWAYS, true), RED, 0.5f);        // written without a test
    encoder->end();
    // The pixel centres lie at -0.75, -0.25, 0.25 and 0.75, so each later quad starts one column
    // further right and every column shows a different last draw. Blue passes only because the
    // green quad at 0.25 did not write its depth: the stored value is still 0.5.
    EXPECT_EQ(canvas.read<uint32_t>(canvas.target.get()),
              (std::vector<uint32_t>{ 0xFF0000FF, 0xFF00FF00, 0xFFFF0000, 0xFF0000FF }));
    // Of the combined format only the depth comes back here, as one float for each pixel.
    EXPECT_EQ(canvas.read<float>(depthTexture.get()), (std::vector<float>{ 0.5f, 0.5f, 0.5f, 0.875f }));
}

TEST(Draw, StencilMasksWhatIsDrawnLater) {
    Canvas canvas(4, 1);
    const PixelFormat format = PixelFormat::DEPTH32_FLOAT_STENCIL8;
    const Ref<Texture> stencil = canvas.device->newTexture({ .format = format, .width = 4, .usage = USAGE_TARGET });
    const auto withStencil = [&](RenderPipelineDesc &desc) { desc.depthFormat = format; };
    RenderPass pass = canvas.pass();
    pass.depth = stencil.get();
    pass.depthLoad = pass.stencilLoad = Load::CLEAR;
    pass.clearStencil = 0x10;
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(pass);
    encoder->setPipeline(canvas.pipeline("value_fs", withStencil).get());
    // The write mask lets only the low four bits change: 0x10 keeps its upper half and takes 0x0F
    // from the reference, which gives 0x1F.
    DepthStencilDesc mark = { .stencil = true, .pass = StencilOp::REPLACE, .writeMask = 0x0F };
    encoder->setDepthStencilState(canvas.device->newDepthStencilState(mark).get());
    encoder->setStencilReference(0xFF);
    canvas.draw(*encoder, colouredQuad(-1, 1, 0, -1, 0, BLUE)); // 0x1F on the left
    // A fresh description drops the narrow write mask. With it, the carry from 0x1F to 0x20 could
    // not reach the upper bits.
    mark = { .stencil = true, .pass = StencilOp::INCREMENT_WRAP };
    encoder->setDepthStencilState(canvas.device->newDepthStencilState(mark).get());
    canvas.draw(*encoder, colouredQuad(-0.5f, 1, 0.5f, -1, 0, BLUE)); // 0x1F, 0x20, 0x11, 0x10
    const DepthStencilDesc test = { .stencil = true, .stencilCompare = Compare::LESS, .readMask = 0x3F };
    encoder->setDepthStencilState(canvas.device->newDepthStencilState(test).get());
    encoder->setStencilReference(0x11);
    // Under the read mask the columns hold 0x1F, 0x20, 0x11 and 0x10. The reference 0x11 is less
    // than the first two, which turn red. The third is equal and keeps its blue, and the fourth
    // was not drawn at all.
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, RED)); // where 0x11 is less than the stored one
    encoder->end();
    EXPECT_EQ(canvas.read<uint32_t>(canvas.target.get()),
              (std::vector<uint32_t>{ 0xFF0000FF, 0xFF0000FF, 0xFFFF0000, 0 }));
}

TEST(Draw, SamplesAreAveragedAtTheEndOfThePass) {
    Canvas canvas(4, 4);
    ASSERT_TRUE(canvas.device->supportsSamples(4));
    const Ref<Texture> samples =
        canvas.device->newTexture({ .width = 4, .height = 4, .samples = 4, .usage = USAGE_TARGET });
    const Ref<RenderPipeline> pipeline =
        canvas.pipeline("value_fs", [](RenderPipelineDesc &desc) { desc.samples = 4; });
    // The canvas's own pass would draw into the target directly; here the target only receives the
    // averaged samples.
    RenderPass pass;
    pass.colour[0] = { .texture = samples.get(), .resolve = canvas.target.get(), .load = Load::CLEAR };
    Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(pass);
    encoder->setPipeline(pipeline.get());
    // In a picture 4 wide, clip x = 0.25 is pixel 2.5. Two of the four samples in column 2 are
    // red, so the average is 127.5, which may be rounded either way.
    canvas.draw(*encoder, colouredQuad(-1, 1, 0.25f, -1, 0, RED)); // half of the third column
    // Letting go of the encoder ends the pass, and with it the samples are resolved into the
    // target.
    encoder = nullptr;
    EXPECT_EQ(canvas.pixel(1, 1), 0xFF0000FFu);
    EXPECT_NEAR(canvas.pixel(2, 1) >> 24, 128, 1);
    EXPECT_EQ(canvas.pixel(3, 1), 0u);

    pass.colour[0].load = Load::KEEP; // the samples themselves are still there
    // pixel() has submitted the earlier work, so this pass is in a new command buffer. It adds
    // only the right half of column 2: full red needs the two samples kept from the first pass.
    encoder = canvas.commands->renderEncoder(pass);
    encoder->setPipeline(pipeline.get());
    canvas.draw(*encoder, colouredQuad(0.25f, 1, 0.5f, -1, 0, RED));
    encoder = nullptr;
    EXPECT_EQ(canvas.pixel(2, 1), 0xFF0000FFu);
}

TEST(Draw, OnePassFillsTwoTargets) {
    Canvas canvas(2, 2);
    const Ref<Texture> second = canvas.device->newTexture(
        { .format = PixelFormat::RG16_FLOAT, .width = 2, .height = 2, .usage = USAGE_READ | USAGE_TARGET });
    const Ref<RenderPipeline> pipeline =
        canvas.pipeline("value_fs", [](RenderPipelineDesc &desc) { desc.colour[1].format = PixelFormat::RG16_FLOAT; });
    RenderPass pass = canvas.pass();
    // The old content may be lost because the quad covers the whole texture.
    pass.colour[1] = { .texture = second.get(), .load = Load::DONT_CARE };
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(pass);
    encoder->setPipeline(pipeline.get());
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, { 1, 0.75f, 0, 1 }));
    encoder->end();
    // 0.75 * 255 is 191.25, which is stored as 191 or 0xBF.
    EXPECT_EQ(canvas.pixel(1, 1), 0xFFBF00FFu);
    const std::vector<_Float16> values = canvas.read<_Float16>(second.get());
    // The second output is expected to be twice the value. Half floats hold 2 and 1.5 exactly, so
    // an exact comparison is right, and neither may be clamped to 1.
    EXPECT_TRUE(values[0] == 2.0f && values[1] == 1.5f);
}

TEST(Draw, APassOfManyDrawsKeepsAllOfThemAndItsStates) {
    const int COUNT = 400;
    Canvas canvas(COUNT, 2);
    const PixelFormat format = PixelFormat::DEPTH32_FLOAT_STENCIL8;
    const Ref<Texture> depthTexture =
        canvas.device->newTexture({ .format = format, .width = COUNT, .height = 2, .usage = USAGE_TARGET });
    const Ref<RenderPipeline> pipeline =
        canvas.pipeline("value_fs", [&](RenderPipelineDesc &desc) { desc.depthFormat = format; });
    RenderPass pass = canvas.pass();
    pass.depth = depthTexture.get();
    pass.depthLoad = pass.stencilLoad = Load::CLEAR;
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(pass);
    encoder->setPipeline(pipeline.get());
    encoder->setDepthStencilState(canvas.device->newDepthStencilState(depth(Compare::LESS_EQUAL, true)).get());
    // Row 1 has to stay zero through all the draws, which shows that the scissor lasts for the
    // whole pass.
    encoder->setScissor({ 0, 0, COUNT, 1 });
    // Column i reaches from 2i/400 - 1 to 2(i + 1)/400 - 1: for i = 2 that is -0.99 to -0.985.
    // This makes 200 draws, each with a vertex buffer of its own.
    for(int i = 0; i < COUNT; i += 2) // every other column
        canvas.draw(*encoder, colouredQuad(2.0f * i / COUNT - 1, 1, 2.0f * (i + 1) / COUNT - 1, -1, 0.5f, RED));
    // This quad covers the full width but fails the depth test where red was drawn at 0.5, so
    // green appears only in the odd columns. Were the depth state lost on the way, it would cover
    // the red ones too.
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0.75f, GREEN)); // behind them
    encoder->end();
    const std::vector<uint32_t> pixels = canvas.read<uint32_t>(canvas.target.get());
    for(int i = 0; i < COUNT; i++)
        EXPECT_TRUE(pixels[i] == (i % 2 ? 0xFF00FF00 : 0xFF0000FF) && pixels[COUNT + i] == 0) << i;
}

TEST(Draw, WhileItIsSwitchedOffTargetsAreOnlyCleared) {
    Canvas canvas(2, 1);
    const Ref<RenderPipeline> pipeline = canvas.pipeline("value_fs");
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    // The switch acts when a draw is recorded, not when it is submitted: the red quad stays out
    // although drawing is on again before the commands run.
    canvas.device->setDrawing(false);
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, RED));
    canvas.device->setDrawing(true);
    canvas.draw(*encoder, colouredQuad(-1, 1, 0, -1, 0, GREEN));
    EXPECT_EQ(canvas.pixel(0, 0), 0x00FF00FFu);
    EXPECT_EQ(canvas.pixel(1, 0), 0u);
}

TEST(Draw, ViewportAndScissorArePixelsFromTheTopLeft) {
    Canvas canvas(4, 4);
    const Ref<RenderPipeline> pipeline = canvas.pipeline("value_fs");
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    // Clip space is mapped onto columns 1 and 2 of rows 0 and 1, which are the indices 1, 2, 5 and
    // 6 below.
    encoder->setViewport({ 1, 0, 2, 2 });
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, RED));
    encoder->setViewport({ 0, 0, 4, 4 });
    // The width reaches far beyond the target and must be cut at its edge, which leaves column 3
    // of row 2, index 11.
    encoder->setScissor({ 3, 2, 100, 1 });
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, GREEN));
    // An empty scissor lets nothing through; it must not be taken for none at all.
    encoder->setScissor({ 0, 0, 0, 4 });
    canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, BLUE));
    encoder->end();
    const std::vector<uint32_t> pixels = canvas.read<uint32_t>(canvas.target.get());
    for(int i = 0; i < 16; i++)
        EXPECT_EQ(pixels[i], i == 1 || i == 2 || i == 5 || i == 6 ? 0xFF0000FF : i == 11 ? 0xFF00FF00 : 0u) << i;
}

TEST(Draw, PrimitivesAndIndices) {
    Canvas canvas(4, 4);
    const Ref<RenderPipeline> pipeline = canvas.pipeline("value_fs");
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    const auto at = [](float x, float y, float red) { return Vertex{ { x, y, 0, 1 }, { red, 0, 0, 1 } }; };
    canvas.draw(*encoder, { at(-0.75f, 0.75f, 1) }, Primitive::POINTS);             // pixel (0, 0)
    canvas.draw(*encoder, { at(-1, 0.25f, 1), at(1, 0.25f, 1) }, Primitive::LINES); // row 1
    canvas.draw(*encoder, { at(-1, -0.25f, 1), at(0, -0.25f, 1), at(1, -0.25f, 1) }, Primitive::LINE_STRIP); // row 2
    // The first corner lies far outside and is black. It is used only if the offset into the
    // indices is ignored.
    const Vertex corners[] = { at(9, 9, 0), at(-1, -0.5f, 1), at(-1, -1, 1), at(1, -0.5f, 1), at(1, -1, 1) };
    const uint16_t indices[] = { 0, 0, 1, 2, 3, 4 };
    encoder->setVertexBuffer(canvas.buffer(corners, sizeof corners).get(), 0);
    // The offset is in bytes: 4 skips the two leading zeros and leaves the indices 1, 2, 3, 4 for
    // the strip.
    encoder->drawIndexed(Primitive::TRIANGLE_STRIP, 4, canvas.buffer(indices, sizeof indices).get(), 4); // row 3
    encoder->end();
    const std::vector<uint32_t> pixels = canvas.read<uint32_t>(canvas.target.get());
    for(int i = 0; i < 16; i++)
        EXPECT_EQ(pixels[i], i == 0 || i >= 4 ? 0xFF0000FF : 0u) << i;
}

TEST(Draw, VerticesOfAnyStrideAndConstantAttributes) {
    Canvas canvas(1, 1);
    const Ref<RenderPipeline> pipeline = canvas.pipeline("value_fs", [](RenderPipelineDesc &desc) {
        // The description keeps only a pointer, and the pipeline is made after this function has
        // returned, so the layout has to be static.
        static VertexLayout layout;
        layout.stride = 12;
        layout.attributes[0] = { .used = true, .format = VertexFormat::FLOAT2, .offset = 4 };
        // A constant attribute reads the same four bytes for every vertex, here those behind
        // sixteen bytes of filler.
        layout.attributes[1] = { .used = true, .constant = true, .format = VertexFormat::UNORM8X4, .offset = 16 };
        desc.layout = &layout;
    });
    // After skipping the first float of each group of three, the corners are (-1, 1), (-1, -3) and
    // (3, 1): a single triangle that covers all of clip space.
    const float corners[] = { 9, -1, 1, 9, -1, -3, 9, 3, 1 };
    const uint8_t constants[] = { 9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 9, 1, 2, 3, 4 };
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    encoder->setVertexBuffer(canvas.buffer(corners, sizeof corners).get(), 0);
    encoder->setConstantBuffer(canvas.buffer(constants, sizeof constants).get(), 0);
    encoder->draw(Primitive::TRIANGLES, 0, 3);
    EXPECT_EQ(canvas.pixel(0, 0), 0x01020304u);
}

TEST(Draw, BlocksOfAllSlotsReachTheVertexFunction) {
    Canvas canvas(1, 1);
    const Ref<Function> function = canvas.library->function("slots_vs");
    const Ref<RenderPipeline> pipeline =
        canvas.pipeline("value_fs", [&](RenderPipelineDesc &desc) { desc.vertex = function.get(); });
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    for(uint32_t slot = 0; slot < NUM_BLOCKS; slot++) {
        // The fifth word, at byte 16, holds the number of the slot, so a block that ends up in the
        // wrong slot can be told apart.
        const uint32_t block[] = { 9, 9, 9, 9, slot };
        encoder->setBytes(slot, block, sizeof block);
    }
    // More than one buffer of blocks holds: those that are not set again must follow into the next.
    const std::vector<uint8_t> large(MAX_BLOCK_LENGTH);
    // Slot 0 is overwritten with zeros, which is still right for it, since its fifth word has to
    // be 0. The other slots are not set again.
    for(int i = 0; i < 100; i++)
        encoder->setBytes(0, large.data(), large.size());
    canvas.draw(*encoder, quad(-1, 1, 1, -1));
    EXPECT_EQ(canvas.pixel(0, 0), 0xFFFFFFFFu);
}

TEST(Draw, FunctionsAreFoundByNameAndTakeTheirConstants) {
    Canvas canvas(1, 1);
    std::string error;
    EXPECT_FALSE(canvas.library->function("missing_fs", 0, &error));
    EXPECT_EQ(error, "not found");
    // The order is for the constants 0, 1, 8 and 9. Bit 0 clears green and blue, bit 3 inverts
    // every channel, as in 0x40 to 0xBF. With both, the clearing comes first, so green and blue
    // end as 0xFF.
    const uint32_t expected[] = { 0x4080C0FF, 0x400000FF, 0xBF7F3F00, 0xBFFFFF00 };
    for(uint32_t constants : { 0u, 1u, 8u, 9u }) {
        const Ref<RenderPipeline> pipeline = canvas.pipeline("value_fs", nullptr, constants);
        const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
        encoder->setPipeline(pipeline.get());
        canvas.draw(*encoder, colouredQuad(-1, 1, 1, -1, 0, { 64 / 255.0f, 128 / 255.0f, 192 / 255.0f, 1 }));
        encoder->end();
        // Bit 0 gives the low part of the index and bit 3 the high part: 0, 1, 8 and 9 become 0,
        // 1, 2 and 3.
        EXPECT_EQ(canvas.pixel(0, 0), expected[(constants & 1) + constants / 8 * 2]);
    }
}

TEST(Draw, WhatADrawUsesMayBeDroppedAtOnce) {
    Canvas canvas(8, 8);
    for(int frame = 0; frame < 3; frame++) {
        // Each frame has its own colour, 0xFF000001 for the first, so a picture left over from the
        // frame before would be noticed.
        const uint32_t colour = 0xFF000000u | uint32_t(frame + 1);
        Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
        // The references to the pipeline, texture and sampler end with their statements, while the
        // commands are not even submitted.
        encoder->setPipeline(canvas.pipeline("texture_fs").get());
        encoder->setTexture(0, canvas.texture(1, 1, &colour).get());
        encoder->setSampler(0, canvas.device->newSampler({}).get());
        canvas.draw(*encoder, quad(-1, 1, 1, -1));
        encoder = nullptr;
        const Ref<Texture> other = canvas.device->newTexture({ .width = 64, .height = 64 }); // would take its place
        // Index 9 is the pixel in column 1 of row 1. The read also submits the frame, so the next
        // round starts with a new command buffer.
        EXPECT_EQ(canvas.read<uint32_t>(canvas.target.get())[9], colour);
    }
}
