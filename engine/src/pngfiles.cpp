// PNG files.

#include "imagefiles.h"

#include <lodepng.h>

#include <cstring>

namespace rw {

namespace {

// Frees what the library allocated for a decoding or an encoding.
struct PNGState {
    LodePNGState state;
    uint8 *data = nullptr;

    PNGState() { lodepng_state_init(&state); }
    ~PNGState() {
        ::free(data);
        lodepng_state_cleanup(&state);
    }
    // A copy would make two destructors free the same `data` and the same memory inside `state`.
    PNGState(const PNGState &) = delete;
};

// lodepng returns 0 for success. Other codes are reported here with the library's own text, so
// callers only have to give up.
bool succeeded(unsigned code) {
    if(code)
        RW_ERROR(MODULE_ENGINE, ERR_GENERAL, lodepng_error_text(code));
    return code == 0;
}

// Copies everything in one go, so `in` must have rows of exactly image->stride bytes, without a
// gap between them.
void copyRows(Image *image, const uint8 *in) { memcpy(image->pixels, in, size_t(image->stride) * image->height); }

// The image has 16 or 256 entries of 4 bytes, whatever the file brings. At a depth of 4, a file
// with 20 colors loses the last 4, and one with 5 leaves the other 11 zero.
void copyPalette(Image *image, const LodePNGColorMode &color) {
    const size_t numColors = size_t(1) << image->depth;
    memset(image->palette, 0, numColors * 4);
    memcpy(image->palette, color.palette, (color.palettesize < numColors ? color.palettesize : numColors) * 4);
}

// Without a look at the header a small file could ask for gigabytes.
bool hasPossibleSize(const FileBytes &file) {
    // Only the header is parsed, with a state of its own, so that readPNG() decodes with a fresh
    // one.
    PNGState png;
    unsigned width, height;
    return succeeded(lodepng_inspect(&width, &height, &png.state, file.data(), file.length())) &&
           width <= Image::MAX_SIZE && height <= Image::MAX_SIZE;
}

} // namespace

Image *readPNG(const char *path) {
    FileBytes file(path);
    if(!file || !hasPossibleSize(file))
        return nullptr;
    PNGState png;
    // Keeps the pixels in the file's own format, which info_raw describes afterwards. With
    // conversion on they would come out as RGBA and the indices would be lost.
    png.state.decoder.color_convert = 0;
    unsigned width, height;
    if(!succeeded(lodepng_decode(&png.data, &width, &height, &png.state, file.data(), file.length())))
        return nullptr;
    const LodePNGColorMode &color = png.state.info_raw;

    if(color.colortype == LCT_PALETTE && color.bitdepth == 4) {
        // Pixels of a 4-bit image still take a byte each, so the loop splits a byte 0xA3 into the
        // indices 0xA and 3.
        Image *image = makeImage(width, height, 4);
        if(!image)
            return nullptr;
        copyPalette(image, color);
        // Rows follow each other without padding, so with an odd width every other one begins inside a byte.
        for(size_t i = 0; i < size_t(width) * height; i++)
            image->pixels[i] = png.data[i / 2] >> (i % 2 ? 0 : 4) & 0xF;
        return image;
    }
    // What remains is copied by whole bytes, so 1, 2 and 16 bits a channel are refused.
    if(color.bitdepth != 8)
        return nullptr;
    switch(color.colortype) {
    case LCT_RGB:
    case LCT_RGBA: {
        Image *image = makeImage(width, height, color.colortype == LCT_RGB ? 24 : 32);
        if(image)
            copyRows(image, png.data);
        return image;
    }
    case LCT_PALETTE: {
        // A short palette makes a 4-bit image even though the file has 8-bit indices; the rows fit
        // because both keep one byte a pixel.
        Image *image = makeImage(width, height, color.palettesize <= 16 ? 4 : 8);
        if(!image)
            return nullptr;
        copyPalette(image, color);
        copyRows(image, png.data);
        return checked(image);
    }
    default: {
        // Grey, with or without alpha, is decoded a second time with the default settings, which
        // deliver 8-bit RGBA.
        PNGState converting;
        if(!succeeded(lodepng_decode(&converting.data, &width, &height, &converting.state, file.data(), file.length())))
            return nullptr;
        Image *image = makeImage(width, height, 32);
        if(image)
            copyRows(image, converting.data);
        return image;
    }
    }
}

void writePNG(Image *image, const char *path) {
    StreamFile file;
    if(!file.open(path, "wb"))
        return;
    // Changes the caller's image, not a copy of it.
    if(image->depth == 16)
        image->convertTo32();

    PNGState png;
    // `raw` describes the pixels handed to the encoder, `stored` those in the file. At 32 bits
    // both keep their defaults and the encoder may choose a smaller format without loss.
    LodePNGColorMode &raw = png.state.info_raw, &stored = png.state.info_png.color;
    if(image->depth != 32) {
        raw.colortype = stored.colortype = image->depth == 24 ? LCT_RGB : LCT_PALETTE;
        raw.bitdepth = stored.bitdepth = image->depth == 4 ? 4 : 8;
        // Otherwise the encoder could pick another format than the one set here, and indices and
        // palette would not stay as they are.
        png.state.encoder.auto_convert = 0;
    }
    // Both modes need the same colors, or the encoder would see two different formats and try to
    // convert. The depth is tested first: for 24 and 32 the loop does not run.
    for(int32 i = 0; image->depth <= 8 && i < 1 << image->depth; i++) {
        const uint8 *color = image->palette + i * 4;
        lodepng_palette_add(&raw, color[0], color[1], color[2], color[3]);
        lodepng_palette_add(&stored, color[0], color[1], color[2], color[3]);
    }

    // The library wants the rows without a gap, and indices of 4 bits in pairs.
    const size_t rowSize = size_t(image->width) * image->bpp;
    const Scratch<uint8> rows(rowSize * image->height, ID_IMAGE);
    for(int32 y = 0; y < image->height; y++)
        memcpy(rows + y * rowSize, image->pixels + size_t(y) * image->stride, rowSize);
    // Packing in place works because byte i / 2 is written only after the pixels i and i + 1 have
    // been read. The indices 1, 2, 3 become 0x12, 0x30: the odd one out is filled up with 0. Pairs
    // run on across the ends of rows, as in readPNG().
    if(image->depth == 4) {
        const size_t numPixels = rowSize * image->height;
        for(size_t i = 0; i < numPixels; i += 2)
            rows[i / 2] = uint8(rows[i] << 4 | (i + 1 < numPixels ? rows[i + 1] & 0xF : 0));
    }
    size_t length = 0;
    if(succeeded(lodepng_encode(&png.data, &length, rows, image->width, image->height, &png.state)))
        file.write8(png.data, uint32(length));
    file.close();
}

} // namespace rw
