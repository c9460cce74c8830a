/*
 * Keeps the textures of the Direct3D platforms in plain memory and converts them to images, from
 * images and to Metal rasters. registerPlatform has to come first: it gives rasters their
 * D3dRaster and drivers the functions below. rasterCreate settles format and depth and takes
 * memory at once, unless NO_STORAGE is set; then allocate or allocateDXT does it later. Pixels are
 * reached through rasterLock, which puts the level's size, stride and address into the raster
 * itself until rasterUnlock restores the saved values, so one level is locked at a time.
 */
#include "d3d/d3d.h"

#include "metal/mtl.h"
#include "rw.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace rw {
namespace d3d {

// When false, images of up to 8 bits are expanded to 32 before they become rasters, and the D3D8
// reader turns palettized textures into true colour.
bool isP8supported = true;
// Where D3dRaster lies within a raster. Zero stands for not registered yet, which is how
// registerPlatform does it only once.
int32 nativeRasterOffset;

// As a default argument __builtin_LINE() yields the caller's line. The null result suits functions
// that return a pointer; others put their own value behind a comma.
static std::nullptr_t fail(uint32 code, int line = __builtin_LINE()) {
    return reportError(__FILE__, line, MODULE_METAL, code), nullptr;
}

// ---------------------------------------------------------------- formats

static const FormatInfo formatInfoFull[] = {
    { R8G8B8, 0, 24, 0 },
    { A8R8G8B8, 1, 32, Raster::C8888 },
    { X8R8G8B8, 0, 32, Raster::C888 },
    { R5G6B5, 0, 16, Raster::C565 },
    { X1R5G5B5, 0, 16, Raster::C555 },
    { A1R5G5B5, 1, 16, Raster::C1555 },
    { A4R4G4B4, 1, 16, Raster::C4444 },
    { 27, 0, 8, 0 },
    { 28, 1, 8, 0 },
    { 29, 1, 16, 0 },
    { 30, 0, 16, 0 },
    { 31, 1, 32, 0 },
    { 32, 1, 32, 0 },
    { 33, 0, 32, 0 },
    { 34, 0, 32, 0 },
    { 35, 1, 32, 0 },
    { 36, 1, 64, 0 },
    { 40, 1, 16, 0 },
    { 51, 1, 16, 0 },
    { 52, 1, 8, 0 },
    { 60, 0, 16, 0 },
    { 61, 0, 16, 0 },
    { 62, 0, 32, 0 },
    { 63, 0, 32, 0 },
    { 64, 0, 32, 0 },
    { 67, 1, 32, 0 },
    { 70, 0, 16, Raster::D16 },
    { D32, 0, 32, Raster::D32 },
    { 73, 0, 16, Raster::D16 },
    { 75, 0, 32, Raster::D32 },
    { D24X8, 0, 32, Raster::D32 },
    { 79, 0, 32, Raster::D32 },
    { D16, 0, 16, Raster::D16 },
    { 82, 0, 32, Raster::D32 },
    { 83, 0, 32, Raster::D32 },
    { 81, 0, 16, 0 },
    { 110, 0, 64, 0 },
    { 111, 0, 16, 0 },
    { 112, 0, 32, 0 },
    { 113, 1, 64, 0 },
    { 114, 0, 32, 0 },
    { 115, 0, 64, 0 },
    { 116, 1, 128, 0 },
    { 117, 0, 16, 0 },
};

const FormatInfo *findFormatInfoD3D(uint32 format) {
    for(const FormatInfo &info : formatInfoFull)
        if(info.format == format)
            return &info;
    static const FormatInfo unknown = {};
    return &unknown;
}

// What a raster's pixel format becomes: one row for each value of the four bits.
static const struct {
    // The row is the pixel format shifted right by 8: C8888 selects row 5, A8R8G8B8 with 32 bits.
    // Rows 0 and 11 to 15 have format 0, for which createTexture finds a size of 0 and returns
    // null.
    uint32 format;
    int32 depth;
} formatInfoRW[16] = {
    { 0, 0 },         { A1R5G5B5, 16 }, { R5G6B5, 16 }, { A4R4G4B4, 16 }, { L8, 8 },        { A8R8G8B8, 32 },
    { X8R8G8B8, 32 }, { D16, 16 },      { D24X8, 32 },  { D32, 32 },      { X1R5G5B5, 16 },
};

// ---------------------------------------------------------------- textures in memory

static uint32 bytesPerPixel(uint32 format) {
    switch(format) {
    case P8:
    case L8: return 1;
    case fourCC("YUY2"):
    case fourCC("UYVY"): return 2;
    case 65: return 4;
    case 35: // these exist, but not as textures
    case 36:
    case 81:
    case 82:
    case 83: return 0;
    // The table counts bits: R5G6B5 has 16, so 2 bytes. From 110 on the answer is 0, as for any
    // FourCC not named here, and a size of 0 makes createTexture refuse the format.
    default: return format < 110 ? findFormatInfoD3D(format)->depth / 8 : 0;
    }
}

uint32 calculateTextureSize(uint32 width, uint32 height, uint32 format) {
    // A block covers 4 x 4 pixels and a started one counts whole: 5 x 5 pixels need 2 x 2 blocks,
    // 32 bytes as DXT1 and 64 as DXT5. Even a level of one pixel takes a block.
    const uint32 numBlocks = (width + 3) / 4 * ((height + 3) / 4);
    switch(format) {
    case DXT1: return numBlocks * 8;
    case DXT2:
    case DXT3:
    case DXT4:
    case DXT5: return numBlocks * 16;
    default: return width * height * bytesPerPixel(format);
    }
}

MemoryTexture *createTexture(int32 width, int32 height, int32 numLevels, uint32 format) {
    if(width < 1 || height < 1 || width > Image::MAX_SIZE || height > Image::MAX_SIZE ||
       calculateTextureSize(width, height, format) == 0)
        return nullptr;

    numLevels = std::min(numLevels, Raster::calculateNumLevels(width, height));
    // Halving stops at one pixel: 8 x 2 pixels of 32 bits go on with 4 x 1, 2 x 1 and 1 x 1, which
    // makes 64 + 16 + 8 + 4 = 92 bytes.
    const auto levelSize = [&](int32 level) {
        return calculateTextureSize(std::max(width >> level, 1), std::max(height >> level, 1), format);
    };
    const size_t headerSize = sizeof(MemoryTexture) + numLevels * sizeof(MemoryTexture::Level);
    size_t size = headerSize;
    for(int32 i = 0; i < numLevels; i++)
        size += levelSize(i);
    // The data pointers lead into this same block, so it must not be moved, and freeing it frees
    // all levels.
    MemoryTexture *texture = static_cast<MemoryTexture *>(RW_MUST_ALLOC(size, LIFE_OBJECT | MODULE_METAL));
    texture->numLevels = numLevels;
    texture->format = format;
    uint8 *data = reinterpret_cast<uint8 *>(texture) + headerSize;
    for(int32 i = 0; i < numLevels; i++) {
        texture->getLevels()[i] = { std::max(width >> i, 1), std::max(height >> i, 1), int32(levelSize(i)), data };
        data += levelSize(i);
    }
    return texture;
}

void destroyTexture(MemoryTexture *texture) { RW_FREE(texture); }

// ---------------------------------------------------------------- rasters

static const int32 LOCKED = Raster::LOCKED_READ | Raster::LOCKED_WRITE;
static const int32 PALETTE_SIZE = 256 * 4;

static bool isPalettized(const Raster *raster) { return raster->format & (Raster::PAL4 | Raster::PAL8); }

// These are the values that rasterUnlock puts back. They must be taken from an unlocked raster
// whose size and stride are final.
static void keepAsOriginal(Raster *raster) {
    raster->savedWidth = raster->width;
    raster->savedHeight = raster->height;
    raster->savedStride = raster->stride;
    raster->savedPixels = raster->pixels;
}

// Works from native->format, which rasterCreate or allocateDXT has set. The raster must not have a
// texture yet, because the pointer is overwritten. On failure NO_STORAGE stays as it was, and the
// palette remains with the raster until that is destroyed.
bool allocate(Raster *raster, int32 numLevels) {
    D3dRaster *native = nativeRaster(raster);
    if(native->format == P8 && !native->palette) {
        native->palette = static_cast<uint8 *>(RW_MUST_ALLOC(PALETTE_SIZE, LIFE_OBJECT | MODULE_METAL));
        memset(native->palette, 0, PALETTE_SIZE);
    }
    native->texture = createTexture(raster->width, raster->height, numLevels, native->format);
    if(!native->texture)
        return fail(ERR_TEXTURE), false;
    raster->flags &= ~Raster::NO_STORAGE;
    return true;
}

static Raster *rasterCreate(Raster *raster) {
    D3dRaster *native = nativeRaster(raster);
    const bool isTexture = raster->type == Raster::NORMAL || raster->type == Raster::TEXTURE;
    // Row 0 of the table has no format, so this has to happen before the lookup.
    if(isTexture && raster->format == Raster::DEFAULT)
        raster->format = Raster::C8888;
    const auto &stored = formatInfoRW[(raster->format & Raster::PIXELFORMAT_MASK) >> 8];
    // PAL4 and PAL8 are both kept as P8, with one byte for each index: 64 pixels make a stride of
    // 64, against 256 for C8888.
    native->format = isPalettized(raster) ? uint32(P8) : stored.format;
    raster->depth = isPalettized(raster) ? 8 : stored.depth;
    native->bytesPerPixel = raster->depth / 8;
    native->hasAlpha = Raster::formatHasAlpha(raster->format);
    native->autoMipmap = raster->format & Raster::MIPMAP && raster->format & Raster::AUTOMIPMAP;
    raster->stride = raster->width * native->bytesPerPixel;

    if(raster->width == 0 || raster->height == 0) {
        raster->flags |= Raster::NO_STORAGE;
        raster->stride = 0;
    }
    keepAsOriginal(raster);
    if(raster->flags & Raster::NO_STORAGE)
        return raster;
    if(!isTexture)
        return fail(ERR_INVALID_RASTER);
    // Levels that somebody else makes from the first one are not kept.
    const bool hasLevels = raster->format & Raster::MIPMAP && !native->autoMipmap;
    const int32 numLevels = hasLevels ? Raster::calculateNumLevels(raster->width, raster->height) : 1;
    return allocate(raster, numLevels) ? raster : nullptr;
}

// Null if the raster is locked already, has no texture or lacks the level. Until the unlock the
// raster looks like the level: level 1 of 64 x 32 pixels shows up as 32 x 16. decompress,
// convertToImage and d3d_to_mtl rely on that.
static uint8 *rasterLock(Raster *raster, int32 level, int32 lockMode) {
    MemoryTexture *texture = nativeRaster(raster)->texture;
    if(raster->privateFlags & LOCKED || !texture || level < 0 || level >= texture->numLevels)
        return nullptr;
    const MemoryTexture::Level &locked = texture->getLevels()[level];
    raster->width = locked.width;
    raster->height = locked.height;
    raster->stride = locked.width * nativeRaster(raster)->bytesPerPixel;
    raster->pixels = locked.data;
    if(lockMode & Raster::LOCK_WRITE)
        raster->privateFlags |= Raster::LOCKED_WRITE;
    if(lockMode & Raster::LOCK_READ)
        raster->privateFlags |= Raster::LOCKED_READ;
    return raster->pixels;
}

static void rasterUnlock(Raster *raster, int32) {
    raster->width = raster->savedWidth;
    raster->height = raster->savedHeight;
    raster->stride = raster->savedStride;
    raster->pixels = raster->savedPixels;
    raster->privateFlags &= ~LOCKED;
}

static int32 rasterNumLevels(Raster *raster) {
    const MemoryTexture *texture = nativeRaster(raster)->texture;
    return texture ? texture->numLevels : 0;
}

int32 getLevelSize(Raster *raster, int32 level) { return nativeRaster(raster)->texture->getLevels()[level].size; }

int32 getDXTType(Raster *raster) {
    const D3dRaster *native = nativeRaster(raster);
    // The last letter lies in the top byte: for DXT3 it is '3', 0x33, and taking away '0', 0x30,
    // leaves 3.
    return native->isCompressed ? int32(native->format >> 24) - '0' : 0; // the last letter says it
}

// dxtType must be 1 to 5, as it indexes the list. The native fields are set before allocate, which
// sizes the levels by native->format. Without MIPMAP the count is ignored and one level is made.
bool allocateDXT(Raster *raster, int32 dxtType, int32 numLevels, bool hasAlpha) {
    static const uint32 formats[] = { DXT1, DXT2, DXT3, DXT4, DXT5 };
    D3dRaster *native = nativeRaster(raster);
    native->format = formats[dxtType - 1];
    native->hasAlpha = hasAlpha;
    native->isCompressed = true;
    return allocate(raster, raster->format & Raster::MIPMAP ? numLevels : 1);
}

// Needs the palette that allocate makes for P8. Colours beyond 256 are cut off; with fewer the
// rest stays as it was, so 32 colours replace 128 of the 1024 bytes.
void setPalette(Raster *raster, const void *colors, int32 count) {
    memcpy(nativeRaster(raster)->palette, colors, std::min(count * 4, PALETTE_SIZE));
}

void setTexels(Raster *raster, const void *texels, int32 level) {
    if(uint8 *pixels = rasterLock(raster, level, Raster::LOCK_WRITE | Raster::LOCK_NOFETCH)) {
        memcpy(pixels, texels, getLevelSize(raster, level));
        rasterUnlock(raster, level);
    }
}

// ---------------------------------------------------------------- images

using ConvertRow = void (*)(uint8 *out, const uint8 *in, int32 width);

// Sizes are bytes of a pixel. Each pair has a loop of its own, so that the compiler can take many pixels at once.
template <void (*convert)(uint8 *out, const uint8 *in), int32 outSize, int32 inSize>
static void convertRow(uint8 *out, const uint8 *in, int32 width) {
    for(int32 x = 0; x < width; x++, out += outSize, in += inSize)
        convert(out, in);
}

static void copyIndices(uint8 *out, const uint8 *in, int32 width) { memcpy(out, in, width); }

// Takes the two bytes as a little-endian number and stretches each part to 0..255, rounding down:
// red 31 gives 31 * 255 / 31 = 255, green 32 gives 32 * 255 / 63 = 129.
static void RGB888_from_RGB565(uint8 *out, const uint8 *in) {
    const uint32 pixel = in[0] | in[1] << 8;
    out[0] = uint8((pixel >> 11) * 255 / 31);
    out[1] = uint8((pixel >> 5 & 63) * 255 / 63);
    out[2] = uint8((pixel & 31) * 255 / 31);
}

// Times 17 spreads 0..15 exactly over 0..255. The pixel 0x8F42 lies in memory as 0x42, 0x8F and
// comes out as red 255, green 68, blue 34, alpha 136.
static void RGBA8888_from_ARGB4444(uint8 *out, const uint8 *in) {
    out[0] = uint8((in[1] & 15) * 17);
    out[1] = uint8((in[0] >> 4) * 17);
    out[2] = uint8((in[0] & 15) * 17);
    out[3] = uint8((in[1] >> 4) * 17);
}

static void RGB888_from_L8(uint8 *out, const uint8 *in) { out[0] = out[1] = out[2] = *in; }

static void convertRows(uint8 *out, int32 outStride, const uint8 *in, int32 inStride, int32 width, int32 height,
                        ConvertRow convert) {
    for(int32 y = 0; y < height; y++)
        convert(out + size_t(y) * outStride, in + size_t(y) * inStride, width);
}

// Tells which raster suits an image, without making one. Returns 1, or 0 after reporting a depth
// it does not know; the outputs are then untouched.
static int32 imageFindRasterFormat(Image *image, int32 type, int32 *width, int32 *height, int32 *depth, int32 *format) {
    const int32 stored = image->depth <= 8 && !isP8supported ? 32 : image->depth;
    int32 found;
    switch(stored) {
    case 4: found = Raster::PAL4 | Raster::C8888; break;
    case 8: found = Raster::PAL8 | Raster::C8888; break;
    case 16: found = Raster::C1555; break;
    case 24: found = Raster::C888; break;
    // Without alpha the image becomes C888 and the depth given back is 24, although rasterCreate
    // stores such pixels in 32 bits.
    case 32: found = image->hasAlpha() ? Raster::C8888 : Raster::C888; break;
    default: return fail(ERR_INVALID_RASTER), 0;
    }
    *width = image->width;
    *height = image->height;
    *depth = found == Raster::C888 ? 24 : stored;
    *format = found | type;
    return 1;
}

// Null means that the pair is not supported. A 4-bit image also fits a PAL8 raster, since its
// indices are below 16, but an 8-bit one does not fit PAL4.
static ConvertRow findConversion(int32 imageDepth, int32 format) {
    const int32 pal4 = Raster::PAL4 | Raster::C8888, pal8 = Raster::PAL8 | Raster::C8888;
    switch(imageDepth) {
    case 4: return format == pal4 || format == pal8 ? copyIndices : nullptr;
    case 8: return format == pal8 ? copyIndices : nullptr;
    case 16: return format == Raster::C1555 ? convertRow<conv_ARGB1555_from_ARGB1555, 2, 2> : nullptr;
    case 24:
        return format == Raster::C8888  ? convertRow<conv_BGRA8888_from_RGB888, 4, 3>
               : format == Raster::C888 ? convertRow<conv_BGR888_from_RGB888, 4, 3>
                                        : nullptr;
    case 32:
        return format == Raster::C8888  ? convertRow<conv_BGRA8888_from_RGBA8888, 4, 4>
               : format == Raster::C888 ? convertRow<conv_BGR888_from_RGB888, 4, 4>
                                        : nullptr;
    default: return nullptr;
    }
}

// Writes to the level that the caller has locked, which stays locked, or else to level 0. If the
// sizes differ, only the part that both have is copied, without scaling. The image passed in
// remains the caller's.
static int32 rasterFromImage(Raster *raster, Image *image) {
    if(raster->type != Raster::TEXTURE)
        return 0;
    Image *trueColor = nullptr;
    if(image->depth <= 8 && !isP8supported) {
        trueColor = image->unpalettized();
        if(!trueColor)
            return 0;
        image = trueColor;
    }

    const int32 format = raster->format & (Raster::PAL4 | Raster::PAL8 | Raster::PIXELFORMAT_MASK);
    const ConvertRow convert = findConversion(image->depth, format);
    const bool wasLocked = raster->privateFlags & LOCKED;
    if(!convert) {
        fprintf(stderr, "%d %x\n", image->depth, format);
        fflush(stdout);
        fail(ERR_INVALID_RASTER);
    } else if(wasLocked || rasterLock(raster, 0, Raster::LOCK_WRITE | Raster::LOCK_NOFETCH)) {
        if(isPalettized(raster))
            setPalette(raster, image->palette, 1 << image->depth);
        convertRows(raster->pixels, raster->stride, image->pixels, image->stride, std::min(image->width, raster->width),
                    std::min(image->height, raster->height), convert);
        if(!wasLocked)
            rasterUnlock(raster, 0);
    }
    if(trueColor)
        trueColor->destroy();
    return convert != nullptr;
}

// Types 2 and 4 have their alpha multiplied into the colours, which nothing here undoes.
static bool isUsable(int32 dxtType) { return dxtType == 1 || dxtType == 3 || dxtType == 5; }

// Expects a locked raster and unpacks that level to 32 bits. Null for plain pixels and for types 2
// and 4.
static Image *decompress(Raster *raster) {
    const int32 type = getDXTType(raster);
    if(!isUsable(type))
        return nullptr;
    // Blocks are written whole, also where the level is smaller than one.
    Image *image = Image::create(std::max(raster->width, 4), std::max(raster->height, 4), 32);
    if(!image)
        return nullptr;
    image->allocate();
    image->setPixelsDXT(type, raster->pixels);
    // C565 has no alpha, so what the DXT1 blocks made transparent must not show in the image.
    if(type == 1 && (raster->format & Raster::PIXELFORMAT_MASK) == Raster::C565)
        image->removeMask();
    // The image was made at least 4 x 4. A level of 2 x 2 is cut back to its own size here, while
    // the stride stays that of the longer rows.
    image->width = raster->width;
    image->height = raster->height;
    return image;
}

// Expects a locked raster as well. The depth chosen for the image has to match what the row
// function writes: 4 bytes need 32, 3 need 24, 2 need 16.
static Image *convertToImage(Raster *raster) {
    int32 depth;
    ConvertRow convert;
    if(isPalettized(raster)) {
        depth = raster->format & Raster::PAL4 ? 4 : 8;
        convert = copyIndices;
    } else
        switch(raster->format & Raster::PIXELFORMAT_MASK) {
        case Raster::C1555: depth = 16, convert = convertRow<conv_ARGB1555_from_ARGB1555, 2, 2>; break;
        case Raster::C555: depth = 16, convert = convertRow<conv_ARGB1555_from_RGB555, 2, 2>; break;
        case Raster::C565: depth = 24, convert = convertRow<RGB888_from_RGB565, 3, 2>; break;
        case Raster::C4444: depth = 32, convert = convertRow<RGBA8888_from_ARGB4444, 4, 2>; break;
        case Raster::LUM8: depth = 24, convert = convertRow<RGB888_from_L8, 3, 1>; break;
        case Raster::C8888: depth = 32, convert = convertRow<conv_BGRA8888_from_RGBA8888, 4, 4>; break; // either way
        case Raster::C888: depth = 24, convert = convertRow<conv_BGR888_from_RGB888, 3, 4>; break;
        default: return fail(ERR_INVALID_RASTER);
        }
    Image *image = Image::create(raster->width, raster->height, depth);
    if(!image)
        return nullptr;
    image->allocate();
    if(depth <= 8)
        memcpy(image->palette, nativeRaster(raster)->palette, size_t(4) << depth);
    convertRows(image->pixels, image->stride, raster->pixels, raster->stride, image->width, image->height, convert);
    image->compressPalette();
    return image;
}

// Like rasterFromImage, takes the level that the caller has locked, or else locks level 0 for as
// long as it needs.
static Image *rasterToImage(Raster *raster) {
    const bool wasLocked = raster->privateFlags & LOCKED;
    if(!wasLocked && !rasterLock(raster, 0, Raster::LOCK_READ))
        return nullptr;
    Image *image = nativeRaster(raster)->isCompressed ? decompress(raster) : convertToImage(raster);
    if(!wasLocked)
        rasterUnlock(raster, 0);
    return image;
}

// ---------------------------------------------------------------- the platforms

static void registerNativeRaster() {
    const uint32 NATIVE_RASTER = 0xA09;
    const auto clear = [](void *raster, int32 offset, int32) -> void * {
        *pluginData<D3dRaster>(raster, offset) = {};
        return raster;
    };
    const auto destroy = [](void *raster, int32 offset, int32) -> void * {
        const D3dRaster *native = pluginData<D3dRaster>(raster, offset);
        destroyTexture(native->texture);
        RW_FREE(native->palette);
        return raster;
    };
    // With copied pointers both rasters would free the same texture and palette, so the copy
    // starts without storage.
    const auto copy = [](void *dst, void *, int32 offset, int32) -> void * { // nothing is shared
        *pluginData<D3dRaster>(dst, offset) = {};
        return dst;
    };
    nativeRasterOffset = Raster::s_plglist.registerPlugin(sizeof(D3dRaster), NATIVE_RASTER, clear, destroy, copy);
}

static void *installRasterFunctions(void *object, int32, int32) {
    Driver *driver = static_cast<Driver *>(object);
    driver->rasterNativeOffset = nativeRasterOffset;
    driver->rasterCreate = rasterCreate;
    driver->rasterLock = rasterLock;
    driver->rasterUnlock = rasterUnlock;
    driver->rasterNumLevels = rasterNumLevels;
    driver->imageFindRasterFormat = imageFindRasterFormat;
    driver->rasterFromImage = rasterFromImage;
    driver->rasterToImage = rasterToImage;
    return object;
}

// Can be called for several platforms: each gets its driver functions, while the data within
// rasters is registered once for all.
void registerPlatform(int32 id) {
    Driver::s_plglist[id].registerPlugin(0, id, installRasterFunctions, nullptr, nullptr);
    if(!nativeRasterOffset)
        registerNativeRaster();
}

} // namespace d3d

// ---------------------------------------------------------------- to the device

Raster *d3d_to_mtl(Raster *raster) {
    // Null means that nothing was converted and the caller still has only the old raster. On
    // success the old one is not destroyed either.
    const int32 type = d3d::getDXTType(raster);
    if(!mtl::mtlCaps.bcSupported || !d3d::isUsable(type))
        return nullptr;
    Raster *made = Raster::create(raster->width, raster->height, raster->depth,
                                  raster->format | Raster::TEXTURE | Raster::NO_STORAGE, PLATFORM_MTL);
    if(!made)
        return nullptr;
    const int32 numLevels = raster->getNumLevels();
    // Decides what happens to each level: blocks are copied as they are if the new raster holds
    // blocks, and unpacked if not.
    const bool takesBlocks = mtl::allocateDXT(made, type, numLevels, d3d::nativeRaster(raster)->hasAlpha);
    for(int32 level = 0; level < numLevels; level++) {
        // The lock sets raster->width and height to this level, so the sizes used below fit each
        // one. The caller must not hold a lock on the raster.
        const uint8 *from = raster->lock(level, Raster::LOCK_READ);
        if(uint8 *to = made->lock(level, Raster::LOCK_WRITE | Raster::LOCK_NOFETCH)) {
            if(takesBlocks)
                memcpy(to, from, mtl::dxtLevelSize(type, raster->width, raster->height));
            else
                decompressDXT(type, to, raster->width, raster->height, from);
            made->unlock(level);
        }
        raster->unlock(level);
    }
    return made;
}

} // namespace rw
