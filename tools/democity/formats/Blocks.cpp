#include "formats/Blocks.h"

#include <algorithm>
#include <array>
#include <utility>

namespace democity {

struct Block {
    std::array<Rgba, 16> pixels;
};

static Vec3 ToVector(Rgba c) { return { float(c.r), float(c.g), float(c.b) }; }

static uint16_t Pack565(Vec3 c) {
    const auto level = [](float v, int top) { return uint32_t(Clamp(v, 0, 255) / 255.0f * float(top) + 0.5f); };
    return uint16_t(level(c.x, 31) << 11 | level(c.y, 63) << 5 | level(c.z, 31));
}

static Vec3 Unpack565(uint16_t v) {
    const uint32_t r = v >> 11, g = v >> 5 & 63, b = v & 31;
    return { float(r << 3 | r >> 2), float(g << 2 | g >> 4), float(b << 3 | b >> 2) };
}

// The line through the colours along which they differ most, cut to their extent.
static std::pair<Vec3, Vec3> FindEnds(const std::array<Vec3, 16> &colours, int count) {
    Vec3 mean, low = colours[0], high = colours[0];
    for(int i = 0; i < count; i++) {
        const Vec3 c = colours[size_t(i)];
        mean += c;
        low = Lowest(low, c);
        high = Highest(high, c);
    }
    mean = mean * (1.0f / float(count));
    Vec3 axis = high - low;
    if(axis.Length() < 1)
        return { mean, mean };
    float xx = 0, xy = 0, xz = 0, yy = 0, yz = 0, zz = 0;
    for(int i = 0; i < count; i++) {
        const Vec3 d = colours[size_t(i)] - mean;
        xx += d.x * d.x, xy += d.x * d.y, xz += d.x * d.z, yy += d.y * d.y, yz += d.y * d.z, zz += d.z * d.z;
    }
    for(int step = 0; step < 4; step++) {
        const Vec3 next{ xx * axis.x + xy * axis.y + xz * axis.z, xy * axis.x + yy * axis.y + yz * axis.z,
                         xz * axis.x + yz * axis.y + zz * axis.z };
        if(next.Length() < 1e-3f)
            break;
        axis = next.Unit();
    }
    axis = axis.Unit();
    float from = 1e9f, to = -1e9f;
    for(int i = 0; i < count; i++) {
        const float t = Dot(colours[size_t(i)] - mean, axis);
        from = std::min(from, t), to = std::max(to, t);
    }
    const float inset = (to - from) / 32; // the two middle colours then lie better
    return { mean + axis * (to - inset), mean + axis * (from + inset) };
}

static void WriteColours(ByteWriter &out, const Block &block, bool holes) {
    std::array<Vec3, 16> solid;
    int count = 0;
    for(Rgba p : block.pixels)
        if(!holes || p.a >= 128)
            solid[size_t(count++)] = ToVector(p);
    if(count == 0) { // all holes
        out.U16(0), out.U16(0), out.U32(0xFFFFFFFF);
        return;
    }
    const bool threeColours = count < 16;
    auto [first, second] = FindEnds(solid, count);
    uint16_t a = Pack565(first), b = Pack565(second);
    // The order of the two ends tells how many colours lie between them.
    if(threeColours ? a > b : a < b)
        std::swap(a, b);
    std::array<Vec3, 4> palette{ Unpack565(a), Unpack565(b) };
    if(threeColours) {
        palette[2] = (palette[0] + palette[1]) * 0.5f;
    } else {
        palette[2] = palette[0] * (2 / 3.0f) + palette[1] * (1 / 3.0f);
        palette[3] = palette[0] * (1 / 3.0f) + palette[1] * (2 / 3.0f);
    }
    const int choices = threeColours ? 3 : a == b ? 1 : 4;
    uint32_t indices = 0;
    for(int i = 0; i < 16; i++) {
        const Rgba p = block.pixels[size_t(i)];
        uint32_t best = 3;
        if(!holes || p.a >= 128) {
            float bestDistance = 1e30f;
            for(int k = 0; k < choices; k++) {
                const Vec3 d = ToVector(p) - palette[size_t(k)];
                const float distance = Dot(d, d);
                if(distance < bestDistance)
                    bestDistance = distance, best = uint32_t(k);
            }
        }
        indices |= best << (2 * i);
    }
    out.U16(a), out.U16(b), out.U32(indices);
}

static void WriteAlphas(ByteWriter &out, const Block &block) {
    int low = 255, high = 0;
    for(Rgba p : block.pixels)
        low = std::min<int>(low, p.a), high = std::max<int>(high, p.a);
    std::array<int, 8> palette{ high, low };
    for(int k = 1; k < 7; k++)
        palette[size_t(k) + 1] = high > low ? ((7 - k) * high + k * low) / 7 : high;
    uint64_t indices = 0;
    for(int i = 0; i < 16; i++) {
        uint64_t best = 0;
        for(size_t k = 1; k < (high > low ? 8u : 1u); k++)
            if(std::abs(palette[k] - block.pixels[size_t(i)].a) < std::abs(palette[best] - block.pixels[size_t(i)].a))
                best = k;
        indices |= best << (3 * i);
    }
    out.U8(uint32_t(high)), out.U8(uint32_t(low));
    for(int i = 0; i < 6; i++)
        out.U8(uint32_t(indices >> (8 * i)));
}

Bytes CompressBlocks(const Image &image, bool softAlpha) {
    ByteWriter out;
    for(int y = 0; y < image.height; y += 4)
        for(int x = 0; x < image.width; x += 4) {
            Block block;
            for(int i = 0; i < 16; i++)
                block.pixels[size_t(i)] =
                    image.At(std::min(x + i % 4, image.width - 1), std::min(y + i / 4, image.height - 1));
            if(softAlpha)
                WriteAlphas(out, block);
            WriteColours(out, block, !softAlpha);
        }
    return out.Take();
}

} // namespace democity
