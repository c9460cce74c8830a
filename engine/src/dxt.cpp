// Textures in blocks of 4 x 4 pixels, for drivers that cannot take them as they are.

#include "rw.h"

#include <algorithm>
#include <cstring>

namespace rw {

namespace {

struct Block {
    uint8 pixels[16][4];
};

uint32 load32(const uint8 *in) { return load16(in) | uint32(load16(in + 2)) << 16; }

void widen565(uint16 color, uint8 *out) {
    out[0] = uint8((color >> 11 & 31) * 255 / 31);
    out[1] = uint8((color >> 5 & 63) * 255 / 63);
    out[2] = uint8((color & 31) * 255 / 31);
    out[3] = 255;
}

enum ColorMode { BY_ORDER, ALWAYS_FOUR_COLORS }; // with alpha of its own a block needs no transparent colour

// Alphas are 255, but 0 for the last colour when there are only three.
void decodeColors(const uint8 *in, ColorMode mode, Block &out) {
    const uint16 c0 = load16(in), c1 = load16(in + 2);
    uint8 colors[4][4] = {};
    widen565(c0, colors[0]);
    widen565(c1, colors[1]);
    colors[2][3] = 255;
    if(mode == ALWAYS_FOUR_COLORS || c0 > c1) {
        colors[3][3] = 255;
        for(int32 i = 0; i < 3; i++) {
            colors[2][i] = uint8((2 * colors[0][i] + colors[1][i]) / 3);
            colors[3][i] = uint8((colors[0][i] + 2 * colors[1][i]) / 3);
        }
    } else
        for(int32 i = 0; i < 3; i++)
            colors[2][i] = uint8((colors[0][i] + colors[1][i]) / 2);

    uint32 indices = load32(in + 4);
    for(uint8 *pixel : out.pixels) {
        memcpy(pixel, colors[indices & 3], 4);
        indices >>= 2;
    }
}

void decodeDXT1(const uint8 *in, Block &out) { decodeColors(in, BY_ORDER, out); }

void decodeDXT3(const uint8 *in, Block &out) {
    decodeColors(in + 8, ALWAYS_FOUR_COLORS, out);
    for(int32 i = 0; i < 16; i++)
        out.pixels[i][3] = uint8((in[i / 2] >> i % 2 * 4 & 15) * 17);
}

void decodeDXT5(const uint8 *in, Block &out) {
    decodeColors(in + 8, ALWAYS_FOUR_COLORS, out);
    const int32 a0 = in[0], a1 = in[1];
    uint8 alphas[8] = { in[0], in[1], 0, 0, 0, 0, 0, 255 };
    if(a0 > a1)
        for(int32 i = 2; i < 8; i++)
            alphas[i] = uint8(((8 - i) * a0 + (i - 1) * a1) / 7);
    else
        for(int32 i = 2; i < 6; i++)
            alphas[i] = uint8(((6 - i) * a0 + (i - 1) * a1) / 5);
    uint64 indices = load32(in + 2) | uint64(load16(in + 6)) << 32;
    for(uint8 *pixel : out.pixels) {
        pixel[3] = alphas[indices & 7];
        indices >>= 3;
    }
}

template <int32 blockSize, void (*decode)(const uint8 *in, Block &out)>
void decompress(uint8 *dst, int32 width, int32 height, const uint8 *src) {
    Block block;
    for(int32 y = 0; y < height; y += 4)
        for(int32 x = 0; x < width; x += 4, src += blockSize) {
            decode(src, block);
            if(x + 4 <= width && y + 4 <= height) { // nearly all of them, so the quick way counts
                for(int32 row = 0; row < 4; row++)
                    memcpy(dst + (size_t(y + row) * width + x) * 4, block.pixels[row * 4], 16);
                continue;
            }
            const int32 columns = std::min(4, width - x), rows = std::min(4, height - y);
            for(int32 row = 0; row < rows; row++)
                memcpy(dst + (size_t(y + row) * width + x) * 4, block.pixels[row * 4], columns * 4);
        }
}

// Reverses the first `rows` of four rows of `bits` each.
void flipRows(uint8 *data, int32 bits, int32 rows) {
    uint64 in = 0, out = 0;
    const int32 numBytes = bits / 2;
    for(int32 i = 0; i < numBytes; i++)
        in |= uint64(data[i]) << i * 8;
    const uint64 mask = (uint64(1) << bits) - 1;
    for(int32 row = 0; row < 4; row++) {
        const int32 target = row < rows ? rows - 1 - row : row;
        out |= (in >> row * bits & mask) << target * bits;
    }
    for(int32 i = 0; i < numBytes; i++)
        data[i] = uint8(out >> i * 8);
}

void flipBlocks(uint8 *dst, const uint8 *src, int32 width, int32 height, int32 blockSize, int32 alphaOffset,
                int32 alphaBits) {
    const int32 columns = (width + 3) / 4, blockRows = (height + 3) / 4;
    const int32 pixelRows = height == 2 ? 2 : 4;
    const size_t rowSize = size_t(columns) * blockSize;
    if(height == 1 || height == 3) { // the missing rows of the block would come first
        memcpy(dst, src, rowSize);
        return;
    }
    for(int32 row = 0; row < blockRows; row++) {
        uint8 *out = dst + rowSize * (blockRows - 1 - row);
        memcpy(out, src + rowSize * row, rowSize);
        for(int32 i = 0; i < columns; i++, out += blockSize) {
            if(alphaBits)
                flipRows(out + alphaOffset, alphaBits, pixelRows);
            flipRows(out + blockSize - 4, 8, pixelRows);
        }
    }
}

} // namespace

void decompressDXT1(uint8 *dst, int32 width, int32 height, const uint8 *src) {
    if(int64_t(width) * height > 1)
        decompress<8, decodeDXT1>(dst, width, height, src);
}
void decompressDXT3(uint8 *dst, int32 width, int32 height, const uint8 *src) {
    decompress<16, decodeDXT3>(dst, width, height, src);
}
void decompressDXT5(uint8 *dst, int32 width, int32 height, const uint8 *src) {
    decompress<16, decodeDXT5>(dst, width, height, src);
}

// Also a level of a single pixel, which type 1 alone would leave out.
void decompressDXT(int32 type, uint8 *dst, int32 width, int32 height, const uint8 *src) {
    uint8 pair[8];
    if(width == 1 && height == 1) {
        decompressDXT(type, pair, 2, 1, src);
        memcpy(dst, pair, 4);
        return;
    }
    switch(type) {
    case 1: decompressDXT1(dst, width, height, src); break;
    case 3: decompressDXT3(dst, width, height, src); break;
    case 5: decompressDXT5(dst, width, height, src); break;
    }
}

void flipDXT1(uint8 *dst, const uint8 *src, int32 width, int32 height) { flipBlocks(dst, src, width, height, 8, 0, 0); }
void flipDXT3(uint8 *dst, const uint8 *src, int32 width, int32 height) {
    flipBlocks(dst, src, width, height, 16, 0, 16);
}
void flipDXT5(uint8 *dst, const uint8 *src, int32 width, int32 height) {
    flipBlocks(dst, src, width, height, 16, 2, 12);
}
void flipDXT(int32 type, uint8 *dst, const uint8 *src, int32 width, int32 height) {
    switch(type) {
    case 1: flipDXT1(dst, src, width, height); break;
    case 3: flipDXT3(dst, src, width, height); break;
    case 5: flipDXT5(dst, src, width, height); break;
    }
}

void Image::setPixelsDXT(int32 type, const uint8 *data) { decompressDXT(type, pixels, width, height, data); }

} // namespace rw
