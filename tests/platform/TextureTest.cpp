/*
 * Checks textures by reading back what the GPU made of them: decoded blocks, filtered and
 * addressed samples, mipmap levels and copied regions; descriptions that cannot be met must give
 * null. The sampling tests go through drawTexture, which spreads a range of the texture over the
 * canvas and returns the target's bytes. The others record blits or an empty pass and read the
 * textures directly. Work is recorded into the canvas's commands first and its results are looked
 * at after a read.
 */
#include "Canvas.h"
#include <algorithm>

using namespace gpu;

// Covers the target with the texture, left and right being the horizontal texture coordinates at
// its edges. A range wider than 0 to 1 brings the address mode into play or makes the texture
// appear smaller.
static std::vector<uint8_t> drawTexture(Canvas &canvas, Texture *texture, const SamplerDesc &sampler, float left = 0,
                                        float right = 1) {
    const Ref<RenderPipeline> pipeline = canvas.pipeline("texture_fs");
    const Ref<RenderEncoder> encoder = canvas.commands->renderEncoder(canvas.pass());
    encoder->setPipeline(pipeline.get());
    encoder->setTexture(0, texture);
    encoder->setSampler(0, canvas.device->newSampler(sampler).get());
    std::vector<Vertex> vertices = quad(-1, 1, 1, -1);
    for(Vertex &vertex : vertices)
        vertex.value[0] = vertex.value[0] ? right : left;
    canvas.draw(*encoder, vertices);
    // The pass has to end before its target can be read.
    encoder->end();
    return canvas.read<uint8_t>(canvas.target.get());
}

const SamplerDesc NEAREST = { .minFilter = Filter::NEAREST, .magFilter = Filter::NEAREST };

TEST(Texture, BlockCompressedFormatsDecode) {
    Canvas canvas(4, 4);
    ASSERT_TRUE(canvas.device->supportsBlockCompression());
    const uint8_t colours[] = { 0x00, 0xF8, 0x1F, 0x00, 0xE4, 0xE4, 0xE4, 0xE4 }; // red, blue and two between
    const uint8_t bc2Alpha[] = { 0x50, 0xFA, 0x50, 0xFA, 0x50, 0xFA, 0x50, 0xFA };
    const uint8_t bc3Alpha[] = { 255, 0, 0x88, 0x8E, 0xE8, 0x88, 0x8E, 0xE8 }; // steps 0, 1, 2, 7 in each row
    // Expected alphas: BC2 stores four bits, widened by 17, so 5 gives 85 and 10 gives 170. BC3
    // mixes in sevenths between its ends 255 and 0: step 2 is 6/7 of 255, about 219, and step 7 is
    // 1/7, about 36.
    const struct {
        PixelFormat format;
        const uint8_t *alpha;
        int alphas[4];
    } cases[] = { { PixelFormat::BC1, nullptr, { 255, 255, 255, 255 } },
                  { PixelFormat::BC2, bc2Alpha, { 0, 85, 170, 255 } },
                  { PixelFormat::BC3, bc3Alpha, { 255, 0, 219, 36 } } };
    // The colours between are mixed in thirds: 2/3 of 255 is 170 and 1/3 is 85. All four rows of
    // the block are alike, so the column, i % 4, picks the expected value.
    const int expected[4][3] = { { 255, 0, 0 }, { 0, 0, 255 }, { 170, 0, 85 }, { 85, 0, 170 } };
    for(const auto &one : cases) {
        std::vector<uint8_t> block;
        // A BC1 block is the eight colour bytes alone; BC2 and BC3 put eight bytes of alpha before
        // them, which makes 16.
        if(one.alpha)
            block.assign(one.alpha, one.alpha + 8);
        block.insert(block.end(), colours, colours + 8);
        const std::vector<uint8_t> pixels =
            drawTexture(canvas, canvas.texture(4, 4, block.data(), one.format).get(), NEAREST);
        for(int i = 0; i < 16; i++) {
            for(int channel = 0; channel < 3; channel++)
                EXPECT_NEAR(pixels[i * 4 + channel], expected[i % 4][channel], 1) << uint32_t(one.format) << " " << i;
            EXPECT_NEAR(pixels[i * 4 + 3], one.alphas[i % 4], 1) << uint32_t(one.format) << " " << i;
        }
    }
}

TEST(Texture, SamplersFilterAndAddress) {
    Canvas canvas(4, 1);
    const uint8_t texels[] = { 0, 0, 0, 255, 100, 0, 0, 255 };
    const Ref<Texture> texture = canvas.texture(2, 1, texels);
    // Over 0 to 1 the four pixel centres lie at 0.125, 0.375, 0.625 and 0.875, and the two texel
    // centres at 0.25 and 0.75. The second pixel is a quarter of the way from 0 to 100, hence 25.
    // The first lies outside the texel centres: clamped it stays 0, repeated it takes a quarter
    // from the 100 across the edge. Over -1 to 1 the centres are -0.75, -0.25, 0.25 and 0.75.
    const struct {
        const char *name;
        SamplerDesc sampler;
        float left, right; // texture coordinates at the edges of the four pixels
        int expected[4];
    } cases[] = {
        { "nearest", NEAREST, 0, 1, { 0, 0, 100, 100 } },
        { "linear, clamped", {}, 0, 1, { 0, 25, 75, 100 } },
        { "linear, repeated", { .addressU = Address::REPEAT }, 0, 1, { 25, 25, 75, 75 } },
        { "repeated",
          { Filter::NEAREST, Filter::NEAREST, MipFilter::NONE, Address::REPEAT },
          -1,
          1,
          { 0, 100, 0, 100 } },
        { "mirrored",
          { Filter::NEAREST, Filter::NEAREST, MipFilter::NONE, Address::MIRROR },
          -1,
          1,
          { 100, 0, 0, 100 } },
        { "clamped", NEAREST, 0, 2, { 0, 100, 100, 100 } },
        { "border", { Filter::NEAREST, Filter::NEAREST, MipFilter::NONE, Address::BORDER }, 0, 2, { 0, 100, 0, 0 } },
        // The same sampler tells a texture that is enlarged from one that is made smaller.
        { "enlarged", { .minFilter = Filter::NEAREST }, 0, 1, { 0, 25, 75, 100 } },
        { "made smaller", { .minFilter = Filter::NEAREST, .addressU = Address::REPEAT }, 0, 8, { 0, 0, 0, 0 } },
    };
    for(const auto &one : cases) {
        // In "made smaller" the pixel centres fall on 1, 3, 5 and 7, which wrap to the first
        // texel, 0. Linear filtering would mix both texels there and give 50, so a wrong choice of
        // filter shows.
        const std::vector<uint8_t> pixels = drawTexture(canvas, texture.get(), one.sampler, one.left, one.right);
        for(int i = 0; i < 4; i++)
            EXPECT_NEAR(pixels[i * 4], one.expected[i], 1) << one.name << ", pixel " << i;
    }
    // The index must keep pointing at the "border" case if cases are added or moved. Byte 15 is
    // the alpha of the fourth pixel, at 1.75 and so outside the texture.
    EXPECT_EQ(drawTexture(canvas, texture.get(), cases[6].sampler, 0, 2)[15], 0); // the border has no alpha either
}

TEST(Texture, LevelsAreMadeFromTheOneAbove) {
    Canvas canvas(2, 2);
    const uint8_t texels[] = { 0, 40, 80, 120, 0, 40, 80, 120 }; // red of two rows of four
    std::vector<uint8_t> pixels;
    for(uint8_t texel : texels)
        pixels.insert(pixels.end(), { texel, 0, 0, 255 });
    // The levels are 4 by 2, 2 by 1 and 1 by 1. The rows are equal, so each texel is the mean of
    // two neighbours: 0 and 40 give 20, 80 and 120 give 100, and those two give 60.
    const Ref<Texture> texture = canvas.device->newTexture({ .width = 4, .height = 2, .levels = 3 });
    texture->write(0, pixels.data(), 16);
    canvas.commands->blitEncoder()->generateMipmaps(texture.get());
    const std::vector<uint8_t> half = canvas.read<uint8_t>(texture.get(), 1);
    EXPECT_EQ(half, (std::vector<uint8_t>{ 20, 0, 0, 255, 100, 0, 0, 255 }));
    EXPECT_EQ(canvas.read<uint8_t>(texture.get(), 2), (std::vector<uint8_t>{ 60, 0, 0, 255 }));

    // Drawn at half its size the second level is seen, at a quarter the last one; without levels the first.
    const SamplerDesc levels = { .mipFilter = MipFilter::NEAREST };
    EXPECT_NEAR(drawTexture(canvas, texture.get(), levels)[0], 20, 1);
    // Here one pixel spans 8 texels, which asks for level 3; the last one there is, level 2, is
    // taken.
    EXPECT_NEAR(drawTexture(canvas, texture.get(), levels, 0, 4)[0], 60, 1);
    // The first pixel's centre is at 0.25, which times 4 texels is 1: the second texel, 40.
    EXPECT_EQ(drawTexture(canvas, texture.get(), NEAREST)[0], 40);
}

// Brings the same pixels into two textures by different ways, one from a buffer and the other from
// the first texture, and lets each make its own levels.
TEST(Texture, LevelsAreTheSameWhoeverMakesThem) {
    Canvas canvas(1, 1);
    // The sizes are not square, so one side reaches 1 and stays there while the other is still
    // halved: 16 by 4 has five levels and 1 by 8 has four.
    for(const auto &[width, height] : { std::pair(16u, 4u), std::pair(1u, 8u) }) {
        std::vector<uint8_t> pixels(64 * 64 * 4);
        for(size_t i = 0; i < pixels.size(); i++)
            pixels[i] = uint8_t(i * i * 7 >> 4);
        const TextureDesc desc = { .width = width, .height = height, .levels = height == 4 ? 5u : 4u };
        const Ref<Texture> one = canvas.device->newTexture(desc), other = canvas.device->newTexture(desc);
        const Ref<Buffer> buffer = canvas.buffer(pixels.data(), pixels.size());
        Ref<BlitEncoder> encoder = canvas.commands->blitEncoder();
        // The data starts 8 bytes into the buffer and its rows are 80 bytes apart, though a row of
        // 16 pixels fills only 64, so offset and padding must both be respected. The last row read
        // ends at 8 + 7 * 80 + 4 = 572 at most, well within the buffer.
        encoder->copy(buffer.get(), 8, 80, one.get(), 0, { 0, 0, width, height });
        encoder->generateMipmaps(one.get());
        encoder = canvas.commands->blitEncoder();
        encoder->copy(one.get(), 0, { 0, 0, width, height }, other.get(), 0, 0, 0);
        encoder->generateMipmaps(other.get());
        encoder = nullptr;
        for(uint32_t level = 1; level < desc.levels; level++) {
            const std::vector<uint8_t> a = canvas.read<uint8_t>(one.get(), level);
            const std::vector<uint8_t> b = canvas.read<uint8_t>(other.get(), level);
            for(size_t i = 0; i < a.size(); i++)
                ASSERT_NEAR(a[i], b[i], level) << "level " << level << ", byte " << i; // roundings add up
        }
    }
}

TEST(Texture, CopiesKeepToTheirRegions) {
    Canvas canvas(4, 4);
    std::vector<uint32_t> numbers(64);
    for(size_t i = 0; i < numbers.size(); i++)
        numbers[i] = uint32_t(i);
    const Ref<Buffer> buffer = canvas.buffer(numbers.data(), numbers.size() * 4);
    const Ref<Texture> first = canvas.device->newTexture({ .width = 4, .height = 4 });
    const Ref<Texture> second = canvas.device->newTexture({ .width = 4, .height = 4 });
    // A new texture's contents are undefined, so both are zeroed for the check that nothing
    // outside a region is touched.
    const std::vector<uint32_t> zeros(16);
    first->write(0, zeros.data(), 16);
    second->write(0, zeros.data(), 16);

    const Ref<BlitEncoder> encoder = canvas.commands->blitEncoder("copies");
    encoder->copy(buffer.get(), 4, 8 * 4, first.get(), 0, { 1, 1, 2, 2 }); // 1 2 and, eight further, 9 10
    encoder->copy(first.get(), 0, { 1, 1, 2, 2 }, second.get(), 0, 2, 0);
    // Rows are 8 bytes apart in the buffer but only one pixel wide, so numbers 0 and 2 are
    // overwritten while 1 and 3 stay.
    encoder->copy(second.get(), 0, { 3, 0, 1, 2 }, buffer.get(), 0, 8); // 2 and 10
    // Byte 128 is number 32. The four numbers 2, 1, 10, 3 land in 32 to 35 and 36 is left alone;
    // this holds only if the copy before it has been completed, as each copy here reads what an
    // earlier one wrote.
    encoder->copy(buffer.get(), 0, buffer.get(), 128, 16);
    encoder->end();
    EXPECT_EQ(canvas.read<uint32_t>(first.get()),
              (std::vector<uint32_t>{ 0, 0, 0, 0, 0, 1, 2, 0, 0, 9, 10, 0, 0, 0, 0, 0 }));
    EXPECT_EQ(canvas.read<uint32_t>(second.get()),
              (std::vector<uint32_t>{ 0, 0, 1, 2, 0, 0, 9, 10, 0, 0, 0, 0, 0, 0, 0, 0 }));
    // This looks straight into the buffer's memory, so it must follow the reads above, by which
    // time the copies have run.
    const uint32_t *after = static_cast<const uint32_t *>(buffer->contents());
    EXPECT_TRUE(after[0] == 2 && after[1] == 1 && after[2] == 10 && after[3] == 3);
    EXPECT_TRUE(after[32] == 2 && after[34] == 10 && after[36] == 36);
}

TEST(Texture, DepthIsCopiedWithItsStencil) {
    Canvas canvas(1, 1);
    const TextureDesc desc = { .format = PixelFormat::DEPTH32_FLOAT_STENCIL8, .usage = USAGE_READ | USAGE_TARGET };
    const Ref<Texture> first = canvas.device->newTexture(desc), second = canvas.device->newTexture(desc);
    RenderPass pass;
    pass.depth = first.get();
    pass.depthLoad = pass.stencilLoad = Load::CLEAR;
    // 0.625 is 5/8 and exact in a float, so the test can ask for equality. The pass draws nothing;
    // its clear alone sets the value.
    pass.clearDepth = 0.625f;
    canvas.commands->renderEncoder(pass)->end();
    canvas.commands->blitEncoder()->copy(first.get(), 0, { 0, 0, 1, 1 }, second.get(), 0, 0, 0);
    EXPECT_EQ(canvas.read<float>(second.get())[0], 0.625f);
}

TEST(Texture, WhatTheDeviceCannotMakeIsNull) {
    Canvas canvas(1, 1);
    EXPECT_FALSE(canvas.device->newTexture({ .width = 0 }));
    EXPECT_FALSE(canvas.device->newTexture({ .width = 1 << 20 }));
    // A 4 by 4 texture has at most three levels: 4, 2 and 1.
    EXPECT_FALSE(canvas.device->newTexture({ .width = 4, .height = 4, .levels = 200 }));
    EXPECT_FALSE(canvas.device->newTexture({ .format = PixelFormat(7) }));
    // Vulkan's sample counts are powers of two, so 3 does not exist.
    EXPECT_FALSE(canvas.device->newTexture({ .samples = 3, .usage = USAGE_TARGET }));
    // 2 to the power of 46 bytes are 64 TiB.
    EXPECT_FALSE(canvas.device->newBuffer(size_t(1) << 46));
}
