// The platform whose textures fill the game's dictionaries.

#include "d3d/d3d.h"
#include "metal/mtl.h"
#include "parallel.h"
#include "rw.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace rw {
namespace d3d8 {

using d3d::nativeRaster;

void registerPlatformPlugins() { d3d::registerPlatform(PLATFORM_D3D8); }

// The struct begins with this; then come the palette and, for each level, u32 size and that many bytes.
struct StoredTexture {
    int32 platform;
    uint32 filterAddressing;
    char name[Texture::NAME_SIZE];
    char mask[Texture::NAME_SIZE];
    uint32 format;
    int32 hasAlpha;
    uint16 width, height;
    uint8 depth;
    uint8 numLevels;
    uint8 type;
    uint8 compression; // type of the DXT blocks, 0 for plain pixels
};
// The struct is read and written as raw bytes, so no padding may creep in: 8 bytes, two names of
// 32 and another 16 make 88.
static_assert(sizeof(StoredTexture) == 88, "this is how it lies in files");

static int32 numStoredColors(uint32 format) {
    return format & Raster::PAL4 ? 32 : format & Raster::PAL8 ? 256 : 0; // of 32 only 16 are used
}

// A level that takes `size` bytes in memory. False when the file has fewer of them.
static bool readLevel(ChunkReader &data, uint8 *out, uint32 size) {
    // Each level begins with its size in the file. A larger one than needed is accepted and the
    // surplus skipped, so that the next size is read from the right place.
    const uint32 storedSize = data.readU32();
    if(storedSize < size || !data.read(out, size))
        return false;
    data.skip(storedSize - size);
    return true;
}

// Levels behind the first one may be missing: the texture then ends there.
static bool readLevels(ChunkReader &data, const StoredTexture &stored, d3d::MemoryTexture *texture) {
    // A short level i lowers numLevels to i, which also ends the loop: of 3 levels with the last
    // one cut off, 2 remain. A PAL4 index above 15 fails the whole texture instead.
    for(int32 i = 0; i < texture->numLevels; i++) {
        const d3d::MemoryTexture::Level &level = texture->getLevels()[i];
        if(!readLevel(data, level.data, level.size))
            texture->numLevels = i;
        else if(stored.format & Raster::PAL4 &&
                std::any_of(level.data, level.data + level.size, [](uint8 index) { return index > 15; }))
            return RW_BAD_DATA(data, "%s: a colour behind the 16 of its palette", stored.name);
    }
    return texture->numLevels > 0 || RW_BAD_DATA(data, "%s: its pixels are not all there", stored.name);
}

// Expects a raster without storage and the reader right behind StoredTexture. The palette comes
// first in the file, but has to wait in colors until allocate has made room for it. On failure the
// raster is left for the caller to destroy.
static bool readPixels(ChunkReader &data, const StoredTexture &stored, Raster *raster) {
    const int32 numColors = numStoredColors(stored.format);
    uint8 colors[256 * 4];
    data.read(colors, numColors * 4);
    // The cast matters: 65535 x 65535 is 4294836225, which fits uint32 but not int.
    const uint32 numPixels = uint32(stored.width) * stored.height;
    if(numPixels == 0 || numPixels / 2 > data.bytesLeft()) // before memory is taken; half a byte is the least
        return RW_BAD_DATA(data, "%s: %d x %d pixels in %u bytes", stored.name, stored.width, stored.height,
                           data.bytesLeft());
    // Keeps the type within the five formats that allocateDXT indexes. Palettized textures are
    // read as plain indices, whatever this byte says.
    if(numColors == 0 && stored.compression > 5)
        return RW_BAD_DATA(data, "%s: unknown compression %d", stored.name, stored.compression);
    const int32 numLevels = stored.format & Raster::MIPMAP ? stored.numLevels : std::min<int32>(stored.numLevels, 1);
    const bool ok = numColors == 0 && stored.compression
                        ? d3d::allocateDXT(raster, stored.compression, numLevels, stored.hasAlpha)
                        : d3d::allocate(raster, numLevels);
    if(!ok)
        return false;
    raster->depth = stored.depth; // so that the same bytes are written
    nativeRaster(raster)->hasAlpha = stored.hasAlpha;
    if(numColors > 0)
        d3d::setPalette(raster, colors, numColors);
    return readLevels(data, stored, nativeRaster(raster)->texture);
}

static void makeOpaque(Raster *raster) {
    uint8 *palette = nativeRaster(raster)->palette;
    for(int32 i = 0; i < 256; i++)
        palette[i * 4 + 3] = 255;
}

// Null when nobody unpacked them before, or not into the levels that are wanted.
static Raster *takeUnpacked(ChunkReader &data, const StoredTexture &stored, int32 format) {
    // Unpacked rasters are found by the address of their blocks, behind the size word of the first
    // level. findLevels records the same address, so this has to be asked before any level is
    // read.
    const uint8 *levels = data.stream()->here();
    Raster *unpacked = levels ? mtl::takeUnpacked(levels + sizeof(uint32), stored.width, stored.height, stored.depth,
                                                  format, stored.hasAlpha)
                              : nullptr;
    // With buildMipmapsOnConvert on, a raster of a single level is destroyed and the texture is
    // read the ordinary way.
    if(!unpacked || !buildMipmapsOnConvert || unpacked->getNumLevels() > 1)
        return unpacked;
    unpacked->destroy();
    return nullptr;
}

// Null when the pixels cannot be used.
static Raster *readRaster(ChunkReader &data, const StoredTexture &stored) {
    if(stored.type != Raster::NORMAL && stored.type != Raster::TEXTURE)
        return RW_BAD_DATA(data, "%s: its type is %d", stored.name, stored.type), nullptr;
    // Only bits 8 to 15 of the stored format are used; the low byte comes from type.
    const int32 format = (stored.format & 0xFF00) | stored.type;
    if(Raster *unpacked = takeUnpacked(data, stored, format))
        return unpacked;
    Raster *raster =
        Raster::create(stored.width, stored.height, stored.depth, format | Raster::NO_STORAGE, PLATFORM_D3D8);
    if(!readPixels(data, stored, raster)) {
        raster->destroy();
        return nullptr;
    }
    if(numStoredColors(stored.format) == 0 || d3d::isP8supported)
        return raster;

    // Where the format has no alpha, the alpha stored in the palette must not count. It has to be
    // gone before the colours pass through an image.
    if(!Raster::formatHasAlpha(format))
        makeOpaque(raster);
    Raster *trueColor = convertThroughImages(raster, false);
    raster->destroy();
    return trueColor;
}

// Null for a struct that is cut short, for another platform or when no texture can be created.
// Unusable pixels do not lose the texture: it is returned with its names and a null raster.
Texture *readNativeTexture(Stream *stream) {
    ChunkReader data = ChunkReader::rest(stream, MODULE_NATIVE).open(ID_STRUCT);
    StoredTexture stored;
    data.read(&stored, sizeof(stored));
    if(!data)
        return nullptr;
    if(stored.platform != PLATFORM_D3D8)
        return RW_ERROR(MODULE_NATIVE, ERR_PLATFORM, stored.platform), nullptr;
    // In the file a name may fill all its bytes, so the last one is overwritten to end it.
    stored.name[Texture::NAME_SIZE - 1] = stored.mask[Texture::NAME_SIZE - 1] = '\0';

    Texture *texture = Texture::create(nullptr);
    if(!texture)
        return nullptr;
    texture->filterAddressing = stored.filterAddressing;
    memcpy(texture->name, stored.name, sizeof(stored.name));
    memcpy(texture->mask, stored.mask, sizeof(stored.mask));
    texture->raster = readRaster(data, stored);
    data.leave();
    return texture;
}

// ---------------------------------------------------------------- ahead of the reader

namespace {

struct PackedTexture {
    StoredTexture stored;
    int32 numLevels;
    // These point into the caller's bytes, which must therefore stay in place until the unpacking
    // is done.
    const uint8 *levels[16];
};

// Bytes that nobody has looked at yet. What is wrong with them the reader will say: here they are just left alone.
struct Bytes {
    const uint8 *next;
    size_t left;

    void skip(size_t size) {
        next += size;
        left -= size;
    }
    bool take(void *out, size_t size) {
        if(size > left)
            return false;
        memcpy(out, next, size);
        skip(size);
        return true;
    }
    // The payload of the next chunk, if it is of that type; empty otherwise.
    Bytes takeChunk(uint32 type) {
        uint32 header[3]; // type, length, version
        // A header of the wrong type is used up all the same, but its payload is not.
        if(!take(header, sizeof(header)) || header[0] != type || header[1] > left)
            return {};
        const Bytes payload = { next, header[1] };
        skip(header[1]);
        return payload;
    }
};

bool findLevels(Bytes data, PackedTexture &out) {
    const StoredTexture &stored = out.stored;
    if(!data.take(&out.stored, sizeof(stored)) || stored.platform != PLATFORM_D3D8)
        return false;
    const bool isPacked = stored.compression == 1 || stored.compression == 3 || stored.compression == 5;
    const bool hasSize =
        stored.width > 0 && stored.width <= Image::MAX_SIZE && stored.height > 0 && stored.height <= Image::MAX_SIZE;
    if(!isPacked || numStoredColors(stored.format) > 0 || !hasSize)
        return false;
    const int32 wanted = stored.format & Raster::MIPMAP ? stored.numLevels : std::min<int32>(stored.numLevels, 1);
    const int32 most = std::min<int32>(Raster::calculateNumLevels(stored.width, stored.height), std::size(out.levels));
    // Stops at the first level that is short and keeps those before it, as readLevels does. The
    // limit also keeps the count within the 16 places of levels.
    for(out.numLevels = 0; out.numLevels < std::min(wanted, most); out.numLevels++) {
        const int32 width = std::max(stored.width >> out.numLevels, 1);
        const int32 height = std::max(stored.height >> out.numLevels, 1);
        uint32 size;
        if(!data.take(&size, sizeof(size)) || size > data.left ||
           size < uint32(mtl::dxtLevelSize(stored.compression, width, height)))
            break;
        out.levels[out.numLevels] = data.next;
        data.skip(size);
    }
    return out.numLevels > 0;
}

void findTextures(Bytes dictionary, std::vector<PackedTexture> &out) {
    // The first chunk must be a struct of exactly 4 bytes. Where there is no dictionary the bytes
    // are empty and fail the same test.
    if(dictionary.takeChunk(ID_STRUCT).left != sizeof(uint32))
        return;
    // Each round uses up at least a chunk header, so the loop comes to an end on any input.
    while(dictionary.left >= CHUNK_HEADER_SIZE) { // some end with a few bytes that are no chunk
        Bytes native = dictionary.takeChunk(ID_TEXTURENATIVE);
        PackedTexture texture;
        if(native.left > 0 && findLevels(native.takeChunk(ID_STRUCT), texture))
            out.push_back(texture);
    }
}

} // namespace

void unpackAhead(const uint8 *bytes, size_t size, size_t alignment) {
    // Unpacked rasters are found by address, so those made from earlier contents of this memory
    // have to go, even if nothing new is unpacked below.
    mtl::forgetUnpacked(bytes, bytes + size);
    if(!mtl::mtlCaps.isCpu || !mtl::mtlCaps.bcSupported)
        return;
    std::vector<PackedTexture> textures;
    // A dictionary may start at each multiple of alignment, which must not be 0: 6144 bytes with
    // an alignment of 2048 are tried at 0, 2048 and 4096.
    for(size_t at = 0; at < size; at += alignment)
        findTextures(Bytes{ bytes + at, size - at }.takeChunk(ID_TEXDICTIONARY), textures);

    const size_t MAX_THREADS = 4; // the others draw
    // The function refers to the local list, so all calls must be done before this returns. Each
    // call has a texture of its own and only reads the list.
    inParallel(textures.size(), MAX_THREADS, [&](size_t i) {
        const PackedTexture &texture = textures[i];
        mtl::unpackAhead(texture.stored.compression, texture.stored.width, texture.stored.height, texture.numLevels,
                         texture.levels);
    });
}

// ---------------------------------------------------------------- to files

void writeNativeTexture(Texture *texture, Stream *stream) {
    StoredTexture stored = {};
    stored.platform = PLATFORM_D3D8;
    stored.filterAddressing = texture->filterAddressing;
    memcpy(stored.name, texture->name, sizeof(stored.name));
    memcpy(stored.mask, texture->mask, sizeof(stored.mask));
    // The length goes out before the contents, so getSizeNativeTexture has to count exactly what
    // is written below. Its result includes this chunk's own header, which the length leaves out.
    writeChunkHeader(stream, ID_STRUCT, getSizeNativeTexture(texture) - CHUNK_HEADER_SIZE);
    Raster *raster = texture->raster;
    if(!raster) {
        stream->write8(&stored, sizeof(stored));
        return;
    }
    const d3d::D3dRaster *native = nativeRaster(raster);
    stored.format = raster->format;
    stored.hasAlpha = native->hasAlpha;
    // Taken before the levels are written, since a lock changes the raster's width and height.
    stored.width = uint16(raster->width);
    stored.height = uint16(raster->height);
    stored.depth = uint8(raster->depth);
    stored.numLevels = uint8(raster->getNumLevels());
    stored.type = uint8(raster->type);
    stored.compression = uint8(d3d::getDXTType(raster));

    stream->write8(&stored, sizeof(stored));
    stream->write8(native->palette, numStoredColors(raster->format) * 4);
    for(int32 i = 0; i < stored.numLevels; i++) {
        const uint32 size = d3d::getLevelSize(raster, i);
        stream->writeU32(size);
        stream->write8(raster->lock(i, Raster::LOCK_READ), size);
        raster->unlock(i);
    }
}

// Has to follow each change to writeNativeTexture. A PAL8 texture of 64 x 64 with one level has 12
// + 88 + 1024 + 4 + 4096 = 5224 bytes; without a raster only the first two remain.
uint32 getSizeNativeTexture(Texture *texture) {
    Raster *raster = texture->raster;
    uint32 size = CHUNK_HEADER_SIZE + sizeof(StoredTexture);
    if(!raster)
        return size;
    size += numStoredColors(raster->format) * 4;
    for(int32 i = 0; i < raster->getNumLevels(); i++)
        size += 4 + d3d::getLevelSize(raster, i);
    return size;
}

} // namespace d3d8
} // namespace rw
