/*
 * Creates rasters, leaves their pixel work to the drivers of the platforms, and converts textures
 * that were made for another platform. Raster::create fills the common fields, lets plugins
 * construct their data and then lets the driver finish; locking, level counts and toImage go to
 * the driver that the raster's platform selects. Conversion passes through images, except for a
 * direct path from D3D to Metal. A small stack of current rasters lives in engine plugin data, so
 * registerModule must run before the engine is constructed. The palette helpers at the end work on
 * plain bytes and share no state.
 */
#include "rw.h"

#include "metal/mtl.h"
#include "rwplatforms.h"

#include <algorithm>
#include <cstring>

namespace rw {

PluginList Raster::s_plglist(sizeof(Raster));
int32 Raster::numAllocated;
int32 rasterModuleOffset;
bool buildMipmapsOnConvert;

static const int32 MAX_CONTEXTS = 32;

struct RasterModule {
    int32 top; // -1: nothing pushed
    // Borrowed pointers: push and pop neither keep a raster alive nor free it.
    Raster *contexts[MAX_CONTEXTS];
};
static RasterModule *module() { return pluginData<RasterModule>(engine, rasterModuleOffset); }

static void *openModule(void *object, int32 offset, int32) {
    RasterModule *opened = pluginData<RasterModule>(object, offset);
    *opened = {};
    // Clearing alone would leave top at 0, which means one pushed entry.
    opened->top = -1;
    return object;
}

void Raster::registerModule() {
    rasterModuleOffset =
        Engine::s_plglist.registerPlugin(sizeof(RasterModule), ID_RASTERMODULE, openModule, nullptr, nullptr);
}

// An id of 0 stands for the current platform.
static Driver *driverOf(int32 id) { return engine->driver[id ? id : platform]; }

// ---------------------------------------------------------------- life

Raster *Raster::create(int32 width, int32 height, int32 depth, int32 format, int32 platformId) {
    // The block also holds the data of the plugins, so they must be registered before the first
    // raster is created.
    Raster *raster = static_cast<Raster *>(RW_MUST_ALLOC(s_plglist.size, LIFE_OBJECT));
    numAllocated++;
    memset(static_cast<void *>(raster), 0, s_plglist.defaultSize);
    raster->platform = platformId ? platformId : rw::platform;
    // One argument carries three things: 0x8584 gives type 4, flags 0x80 and format 0x8500.
    raster->type = format & 0x07;
    raster->flags = format & 0xF8;
    raster->format = format & 0xFF00;
    raster->width = width;
    raster->height = height;
    raster->depth = depth;
    // A raster is its own parent until subRaster changes that, so parent can be followed without a
    // null check.
    raster->parent = raster;
    s_plglist.construct(raster);
    // The driver comes last because it may use plugin data, which has to be constructed first.
    Raster *made = driverOf(raster->platform)->rasterCreate(raster);
    if(!made)
        raster->destroy();
    return made;
}

// Makes this raster a window into another one. Offsets add up and the parent's own parent is
// taken, so chains stay one step deep: x 5 inside a window at offset 10 gives offset 15, with the
// outermost raster as parent. Rasters with storage of their own are left unchanged.
void Raster::subRaster(Raster *newParent, const Rect *rect) {
    if(!(flags & NO_STORAGE))
        return;
    width = rect->w;
    height = rect->h;
    offsetX = newParent->offsetX + rect->x;
    offsetY = newParent->offsetY + rect->y;
    parent = newParent->parent;
}

void Raster::destroy() {
    // Plugin destructors are handed the raster, so they run before its memory goes.
    s_plglist.destruct(this);
    RW_FREE(this);
    numAllocated--;
}

// ---------------------------------------------------------------- pixels

uint8 *Raster::lock(int32 level, int32 lockMode) { return driverOf(platform)->rasterLock(this, level, lockMode); }
void Raster::unlock(int32 level) { driverOf(platform)->rasterUnlock(this, level); }
uint8 *Raster::lockPalette(int32 lockMode) { return driverOf(platform)->rasterLockPalette(this, lockMode); }
void Raster::unlockPalette() { driverOf(platform)->rasterUnlockPalette(this); }
int32 Raster::getNumLevels() { return driverOf(platform)->rasterNumLevels(this); }

// Counts the halvings of the longer side: 64 by 16 gives 64, 32, 16, 8, 4, 2, 1, so 7 levels. A
// size of 0 gives 0.
int32 Raster::calculateNumLevels(int32 width, int32 height) {
    int32 levels = 0;
    for(int32 size = std::max(width, height); size > 0; size /= 2)
        levels++;
    return levels;
}

bool Raster::formatHasAlpha(int32 format) {
    const int32 pixelFormat = format & PIXELFORMAT_MASK;
    return pixelFormat == C1555 || pixelFormat == C4444 || pixelFormat == C8888;
}

bool Raster::imageFindRasterFormat(Image *image, int32 type, int32 *width, int32 *height, int32 *depth, int32 *format,
                                   int32 platformId) {
    return driverOf(platformId)->imageFindRasterFormat(image, type, width, height, depth, format) != 0;
}

Raster *Raster::setFromImage(Image *image, int32 platformId) {
    return driverOf(platformId)->rasterFromImage(this, image) ? this : nullptr;
}

Raster *Raster::createFromImage(Image *image, int32 platformId) {
    int32 width, height, depth, format;
    if(!imageFindRasterFormat(image, TEXTURE, &width, &height, &depth, &format, platformId))
        return nullptr;
    Raster *raster = create(width, height, depth, format, platformId);
    if(raster && !raster->setFromImage(image, platformId)) {
        raster->destroy();
        return nullptr;
    }
    return raster;
}

Image *Raster::toImage() { return driverOf(platform)->rasterToImage(this); }

void Raster::show(uint32 showFlags) { engine->device.showRaster(this, showFlags); }
bool Raster::renderFast(int32 x, int32 y) { return engine->device.rasterRenderFast(this, x, y) != 0; }

// ---------------------------------------------------------------- contexts

Raster *Raster::pushContext(Raster *raster) {
    RasterModule *m = module();
    // top is the index of the last entry, so 31 means that all 32 places are taken. A refused push
    // changes nothing and must not be matched by a pop.
    if(m->top >= MAX_CONTEXTS - 1)
        return nullptr;
    return m->contexts[++m->top] = raster;
}

Raster *Raster::popContext() {
    RasterModule *m = module();
    return m->top < 0 ? nullptr : m->contexts[m->top--];
}

Raster *Raster::getCurrentContext() {
    const RasterModule *m = module();
    return m->top < 0 ? nullptr : m->contexts[m->top];
}

// ---------------------------------------------------------------- from one platform to another

static bool isD3D(int32 id) { return id == PLATFORM_D3D8 || id == PLATFORM_D3D9; }

static Image *toTrueColor(Raster *raster) {
    Image *image = raster->toImage();
    if(image)
        image->unpalettize();
    return image;
}

// setFromImage takes no level number, so the lock around it tells the driver which level is meant.
static void setLevel(Raster *raster, int32 level, Image *image) {
    if(raster->lock(level, Raster::LOCK_WRITE | Raster::LOCK_NOFETCH)) {
        raster->setFromImage(image);
        raster->unlock(level);
    }
}

// Leaves the old raster to the caller. The result is null when the old one gives no image, or when
// the new one cannot be created or filled.
Raster *convertThroughImages(Raster *old, bool wantsMipmaps) {
    const int32 mipmapBits = Raster::MIPMAP | Raster::AUTOMIPMAP;
    Image *image = toTrueColor(old);
    if(!image)
        return nullptr;
    int32 width, height, depth, format;
    Raster *made = nullptr;
    if(Raster::imageFindRasterFormat(image, Raster::TEXTURE, &width, &height, &depth, &format)) {
        format |= wantsMipmaps ? mipmapBits : old->format & mipmapBits;
        made = Raster::create(width, height, depth, format);
    }
    if(made && !made->setFromImage(image)) {
        made->destroy();
        made = nullptr;
    }

    const int32 numLevels = made ? made->getNumLevels() : 0;
    // Each level comes from the old raster if it has one, else from the image of the level before.
    // With 3 stored levels and 7 wanted, levels 1 and 2 are read and 3 to 6 are halved, each from
    // its predecessor. A failed raster has 0 levels here and skips the loop.
    for(int32 level = 1; level < numLevels; level++) {
        Image *stored = nullptr;
        if(level < old->getNumLevels() && old->lock(level, Raster::LOCK_READ)) {
            stored = toTrueColor(old);
            old->unlock(level);
        }
        if(stored) {
            image->destroy();
            image = stored;
        } else // files may stop before the smallest one
            image->halve();
        setLevel(made, level, image);
    }
    image->destroy();
    return made;
}

// Takes over the raster: the caller must go on with the result, which is either the same raster or
// a new one after the old was destroyed. It can be null, and the old raster is gone then too.
Raster *Raster::convertTexToCurrentPlatform(Raster *raster) {
    if(raster->platform == rw::platform || (isD3D(raster->platform) && isD3D(rw::platform)))
        return raster;
    // Levels are built only for a raster that has just one. This also rules out the direct path
    // below, because the smaller levels are made in convertThroughImages.
    const bool wantsMipmaps = buildMipmapsOnConvert && raster->getNumLevels() == 1;
    Raster *made = nullptr;
    if(!wantsMipmaps && isD3D(raster->platform) && rw::platform == PLATFORM_MTL)
        made = d3d_to_mtl(raster);
    if(!made)
        made = convertThroughImages(raster, wantsMipmaps);
    raster->destroy();
    return made;
}

// ---------------------------------------------------------------- palette indices

template <bool highFirst>
static void expand(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height) {
    // Width counts pixels, of which each source byte holds two. The byte 0x21 becomes 1, 2 with
    // the low half first, and 2, 1 with highFirst.
    for(int32 y = 0; y < height; y++, dst += dstStride, src += srcStride)
        for(int32 x = 0; x < width / 2; x++) {
            dst[x * 2 + (highFirst ? 1 : 0)] = src[x] & 0xF;
            dst[x * 2 + (highFirst ? 0 : 1)] = src[x] >> 4;
        }
}

// The reverse of expand: 1, 2 becomes 0x21, or 0x12 with highFirst. Indices must be 0 to 15, since
// higher bits are not masked off and would mix into the other half.
template <bool highFirst>
static void compress(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height) {
    for(int32 y = 0; y < height; y++, dst += dstStride, src += srcStride)
        for(int32 x = 0; x < width / 2; x++)
            dst[x] = uint8(src[x * 2 + (highFirst ? 1 : 0)] | src[x * 2 + (highFirst ? 0 : 1)] << 4);
}

void expandPal4(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height) {
    expand<false>(dst, dstStride, src, srcStride, width, height);
}
void compressPal4(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height) {
    compress<false>(dst, dstStride, src, srcStride, width, height);
}
void expandPal4_BE(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height) {
    expand<true>(dst, dstStride, src, srcStride, width, height);
}
void compressPal4_BE(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height) {
    compress<true>(dst, dstStride, src, srcStride, width, height);
}
void copyPal8(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height) {
    for(int32 y = 0; y < height; y++)
        memcpy(dst + size_t(y) * dstStride, src + size_t(y) * srcStride, width);
}

} // namespace rw
