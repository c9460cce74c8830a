#pragma once

// Rasters of the Direct3D platforms: plain memory, laid out as that interface lays out its textures. The game's texture
// dictionaries are stored in them.

#include "rwpixels.h"
#include "rwplatforms.h"

namespace rw {
namespace d3d {

constexpr uint32 fourCC(const char (&text)[5]) {
    return uint32(text[0]) | uint32(text[1]) << 8 | uint32(text[2]) << 16 | uint32(text[3]) << 24;
}

// The ones that rasters use. Files hold these numbers.
enum Format : uint32 {
    R8G8B8 = 20,
    A8R8G8B8 = 21,
    X8R8G8B8 = 22,
    R5G6B5 = 23,
    X1R5G5B5 = 24,
    A1R5G5B5 = 25,
    A4R4G4B4 = 26,
    P8 = 41, // an index into a palette
    L8 = 50,
    D32 = 71,
    D24X8 = 77,
    D16 = 80,
    DXT1 = fourCC("DXT1"),
    DXT2 = fourCC("DXT2"),
    DXT3 = fourCC("DXT3"),
    DXT4 = fourCC("DXT4"),
    DXT5 = fourCC("DXT5"),
};

struct FormatInfo {
    uint32 format;
    uint32 hasAlpha;
    int32 depth;
    uint32 rasterFormat; // 0: no raster is made of it
};
const FormatInfo *findFormatInfoD3D(uint32 format); // all zero for an unknown one

// Header, records and pixels of all levels in one block.
struct MemoryTexture {
    struct Level {
        int32 width, height;
        int32 size; // bytes
        uint8 *data;
    };
    int32 numLevels;
    uint32 format;

    Level *getLevels() { return reinterpret_cast<Level *>(this + 1); }
};
MemoryTexture *createTexture(int32 width, int32 height, int32 numLevels, uint32 format); // null: there are none such
void destroyTexture(MemoryTexture *texture);
uint32 calculateTextureSize(uint32 width, uint32 height, uint32 format);

// What each raster of these platforms has of its own.
struct D3dRaster {
    MemoryTexture *texture; // null without storage
    uint8 *palette;         // 256 colours: r, g, b, a
    uint32 format;
    int32 bytesPerPixel;
    bool hasAlpha;
    bool isCompressed;
    bool autoMipmap;
};
inline D3dRaster *nativeRaster(Raster *raster) { return pluginData<D3dRaster>(raster, nativeRasterOffset); }

void registerPlatform(int32 id); // the driver, and what rasters have, which both platforms share

int32 getLevelSize(Raster *raster, int32 level);
int32 getDXTType(Raster *raster); // 1 to 5; 0 for plain pixels
// Storage for a raster that was created without.
bool allocate(Raster *raster, int32 numLevels);
bool allocateDXT(Raster *raster, int32 dxtType, int32 numLevels, bool hasAlpha);
void setPalette(Raster *raster, const void *colors, int32 count);
void setTexels(Raster *raster, const void *texels, int32 level); // as many bytes as the level has

} // namespace d3d
} // namespace rw
