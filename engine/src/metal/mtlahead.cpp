#include "metal/mtlglobals.h"

#include <map>
#include <mutex>
#include <vector>

// Textures that other threads unpacked before the game's own comes to read them. A graphics card takes the blocks as
// they are, so this is for processors that draw.

namespace rw {
namespace mtl {

namespace {

struct Unpacked {
    gpu::Ref<gpu::Texture> texture;
    int32 dxtType;
};

// On the heap, so that a program that ends early takes nothing away from threads that are still at it.
std::mutex &mutex = *new std::mutex;
gpu::Ref<gpu::Device> &device = *new gpu::Ref<gpu::Device>; // null where nothing is to be unpacked
std::map<const uint8 *, Unpacked> &textures = *new std::map<const uint8 *, Unpacked>;

} // namespace

void openAhead(gpu::Device *opened) {
    const std::lock_guard lock(mutex);
    device = gpu::Ref<gpu::Device>(opened->isCpu() ? opened : nullptr);
}

void closeAhead() {
    const std::lock_guard lock(mutex);
    device = nullptr;
    textures.clear();
}

void unpackAhead(int32 dxtType, int32 width, int32 height, int32 numLevels, const uint8 *const *levels) {
    gpu::Ref<gpu::Device> used;
    {
        const std::lock_guard lock(mutex);
        used = device;
    }
    gpu::TextureDesc desc;
    desc.width = width;
    desc.height = height;
    desc.levels = buildMipmapsOnConvert && numLevels == 1 ? Raster::calculateNumLevels(width, height) : numLevels;
    const gpu::Ref<gpu::Texture> texture = used ? used->newTexture(desc) : nullptr;
    if(!texture)
        return;
    static thread_local std::vector<uint8> pixels;
    pixels.resize(size_t(width) * height * 4);
    for(int32 level = 0; level < numLevels; level++) {
        const int32 levelWidth = std::max(width >> level, 1), levelHeight = std::max(height >> level, 1);
        decompressDXT(dxtType, pixels.data(), levelWidth, levelHeight, levels[level]);
        texture->write(level, pixels.data(), size_t(levelWidth) * 4);
    }
    Image smaller = { 0, width, height, 32, 4, width * 4, pixels.data(), nullptr };
    for(int32 level = numLevels; level < int32(desc.levels); level++) {
        smaller.halve();
        texture->write(level, smaller.pixels, size_t(smaller.stride));
    }
    const std::lock_guard lock(mutex);
    if(device)
        textures[levels[0]] = { texture, dxtType };
}

void forgetUnpacked(const uint8 *begin, const uint8 *end) {
    const std::lock_guard lock(mutex);
    textures.erase(textures.lower_bound(begin), textures.lower_bound(end));
}

Raster *takeUnpacked(const uint8 *level, int32 width, int32 height, int32 depth, int32 format, bool hasAlpha) {
    const std::lock_guard lock(mutex);
    const auto found = textures.find(level);
    if(found == textures.end())
        return nullptr;
    const Unpacked unpacked = found->second;
    textures.erase(found);
    Raster *raster = Raster::create(width, height, depth, format | Raster::TEXTURE | Raster::NO_STORAGE, PLATFORM_MTL);
    if(raster)
        adoptUnpacked(raster, unpacked.dxtType, unpacked.texture, hasAlpha);
    return raster;
}

} // namespace mtl
} // namespace rw
