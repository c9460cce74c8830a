#pragma once

// Rasters (pixels that a platform owns), images (pixels in main memory), textures and their dictionaries.

#include "rwengine.h"
#include "rwobject.h"

#include <cstring>

namespace rw {

// ---------------------------------------------------------------- rasters

struct Raster {
    enum Type { NORMAL = 0, ZBUFFER = 1, CAMERA = 2, TEXTURE = 4, CAMERATEXTURE = 5 };
    enum Flags { NO_STORAGE = 0x80 };
    // With the type and the flags, the format word of create().
    enum Format {
        DEFAULT = 0x000,
        C1555 = 0x100,
        C565 = 0x200,
        C4444 = 0x300,
        LUM8 = 0x400,
        C8888 = 0x500,
        C888 = 0x600,
        D16 = 0x700,
        D24 = 0x800,
        D32 = 0x900,
        C555 = 0xA00,
        PIXELFORMAT_MASK = 0xF00,
        AUTOMIPMAP = 0x1000, // the driver makes the smaller levels
        PAL8 = 0x2000,
        PAL4 = 0x4000,
        MIPMAP = 0x8000,
    };
    enum LockMode { LOCK_WRITE = 1, LOCK_READ = 2, LOCK_NOFETCH = 4 };
    enum PrivateFlags { LOCKED_READ = 0x02, LOCKED_WRITE = 0x04 };

    int32 platform;
    int32 type;          // bits 0-2 of the format word
    int32 flags;         // bits 3-7
    int32 privateFlags;  // how the drivers have it locked
    int32 format;        // bits 8-15
    int32 width, height; // of level 0, or of the locked level
    int32 depth;
    int32 stride;       // bytes of a row of the locked level, else 0
    uint8 *pixels;      // of the locked level, else null
    uint8 *palette;     // while locked
    uint8 *savedPixels; // put back by unlock
    int32 savedWidth, savedHeight, savedStride;
    Raster *parent; // itself, or the owner of a sub-raster's pixels
    int32 offsetX, offsetY;

    static PluginList s_plglist;
    static int32 numAllocated;
    static void registerModule();

    static Raster *create(int32 width, int32 height, int32 depth, int32 format, int32 platform = 0);
    void subRaster(Raster *newParent, const Rect *rect);
    void destroy();

    uint8 *lock(int32 level, int32 lockMode);
    void unlock(int32 level);
    uint8 *lockPalette(int32 lockMode);
    void unlockPalette();
    int32 getNumLevels();
    static int32 calculateNumLevels(int32 width, int32 height);
    static bool formatHasAlpha(int32 format);

    static bool imageFindRasterFormat(Image *image, int32 type, int32 *width, int32 *height, int32 *depth,
                                      int32 *format, int32 platform = 0);
    Raster *setFromImage(Image *image, int32 platform = 0);
    static Raster *createFromImage(Image *image, int32 platform = 0);
    Image *toImage();
    static Raster *convertTexToCurrentPlatform(Raster *raster); // the old one is gone when another comes back

    void show(uint32 flags);
    bool renderFast(int32 x, int32 y); // into the current context

    // What is being drawn into besides the camera: up to 32 deep.
    static Raster *pushContext(Raster *raster);
    static Raster *popContext();
    static Raster *getCurrentContext();
};
extern int32 rasterModuleOffset;
extern bool buildMipmapsOnConvert;
// Both leave the old raster alone, and answer null when they cannot.
Raster *d3d_to_mtl(Raster *raster); // takes compressed blocks as they are
Raster *convertThroughImages(Raster *raster, bool wantsMipmaps);

// One pixel of a raster or an image. Words have their low byte first.
inline uint16 load16(const uint8 *in) { return uint16(in[0] | in[1] << 8); }
inline void store16(uint8 *out, uint32 value) {
    out[0] = uint8(value);
    out[1] = uint8(value >> 8);
}

inline void conv_RGBA8888_from_RGBA8888(uint8 *out, const uint8 *in) { memcpy(out, in, 4); }
inline void conv_BGRA8888_from_RGBA8888(uint8 *out, const uint8 *in) {
    uint32 pixel;
    memcpy(&pixel, in, 4);
    pixel = (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
    memcpy(out, &pixel, 4);
}
inline void conv_RGBA8888_from_RGB888(uint8 *out, const uint8 *in) {
    memcpy(out, in, 3);
    out[3] = 255;
}
inline void conv_BGR888_from_RGB888(uint8 *out, const uint8 *in) {
    const uint8 red = in[0];
    out[0] = in[2];
    out[1] = in[1];
    out[2] = red;
}
inline void conv_BGRA8888_from_RGB888(uint8 *out, const uint8 *in) {
    conv_BGR888_from_RGB888(out, in);
    out[3] = 255;
}
inline void conv_RGB888_from_RGB888(uint8 *out, const uint8 *in) { memcpy(out, in, 3); }
inline void conv_ARGB1555_from_ARGB1555(uint8 *out, const uint8 *in) { memcpy(out, in, 2); }
inline void conv_ARGB1555_from_RGB555(uint8 *out, const uint8 *in) { store16(out, load16(in) | 0x8000); }
inline void conv_RGBA5551_from_ARGB1555(uint8 *out, const uint8 *in) {
    const uint16 pixel = load16(in);
    store16(out, pixel << 1 | pixel >> 15);
}
inline void conv_ARGB1555_from_RGBA5551(uint8 *out, const uint8 *in) {
    const uint16 pixel = load16(in);
    store16(out, pixel >> 1 | pixel << 15);
}
inline void conv_RGBA8888_from_ARGB1555(uint8 *out, const uint8 *in) {
    const uint16 pixel = load16(in);
    out[0] = uint8((pixel >> 10 & 31) * 255 / 31);
    out[1] = uint8((pixel >> 5 & 31) * 255 / 31);
    out[2] = uint8((pixel & 31) * 255 / 31);
    out[3] = pixel & 0x8000 ? 255 : 0;
}
inline void conv_ABGR1555_from_ARGB1555(uint8 *out, const uint8 *in) {
    const uint16 pixel = load16(in);
    store16(out, (pixel & 0x83E0) | (pixel >> 10 & 31) | (pixel & 31) << 10);
}

void expandPal4(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height);
void compressPal4(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height);
void expandPal4_BE(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height);
void compressPal4_BE(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height);
void copyPal8(uint8 *dst, uint32 dstStride, const uint8 *src, uint32 srcStride, int32 width, int32 height);

// ---------------------------------------------------------------- images

struct Image {
    enum Flags { OWNSPIXELS = 1, OWNSPALETTE = 2 };
    static const int32 MAX_SIZE = 16384; // of a side in pixels, where a file says it: what a device could still take
    using FileRead = Image *(*)(const char *path);
    using FileWrite = void (*)(Image *image, const char *path);

    int32 flags;
    int32 width, height;
    int32 depth;  // 4, 8, 16, 24 or 32 bits a pixel
    int32 bpp;    // bytes a pixel; a palette index fills one
    int32 stride; // bytes of a row
    uint8 *pixels;
    uint8 *palette; // 4 bytes a colour: r, g, b, a

    static int32 numAllocated;
    static void registerModule();

    static Image *create(int32 width, int32 height, int32 depth);
    void destroy();
    void allocate();
    void free();
    void setPixels(uint8 *newPixels);
    void setPalette(uint8 *newPalette);
    void setPixelsDXT(int32 type, const uint8 *data);

    bool hasAlpha() const;
    void compressPalette();
    void convertTo32();
    void halve(); // each side; a side of one pixel stays. For pixels that are no palette indices
    void unpalettize(bool forceAlpha = false);
    Image *unpalettized() const; // a copy of an image with a palette; null: no memory
    void palettize(int32 newDepth);
    void makeMask();
    void applyMask(Image *mask);
    void removeMask();
    Image *extractMask();

    static void setSearchPath(const char *path);
    static void printSearchPath();
    static char *getFilename(const char *name); // the caller frees it
    static Image *read(const char *name);
    static Image *readMasked(const char *name, const char *mask);
    static bool registerFileFormat(const char *extension, FileRead read, FileWrite write);
};
extern int32 imageModuleOffset;

void decompressDXT1(uint8 *dst, int32 width, int32 height, const uint8 *src);
void decompressDXT3(uint8 *dst, int32 width, int32 height, const uint8 *src);
void decompressDXT5(uint8 *dst, int32 width, int32 height, const uint8 *src);
void decompressDXT(int32 type, uint8 *dst, int32 width, int32 height, const uint8 *src); // of type 1, 3 or 5
void flipDXT(int32 type, uint8 *dst, const uint8 *src, int32 width, int32 height);
void flipDXT1(uint8 *dst, const uint8 *src, int32 width, int32 height);
void flipDXT3(uint8 *dst, const uint8 *src, int32 width, int32 height);
void flipDXT5(uint8 *dst, const uint8 *src, int32 width, int32 height);

Image *readTGA(const char *path);
void writeTGA(Image *image, const char *path);
Image *readBMP(const char *path);
void writeBMP(Image *image, const char *path);
Image *readPNG(const char *path);
void writePNG(Image *image, const char *path);

// ---------------------------------------------------------------- textures

struct Texture {
    enum FilterMode {
        NEAREST = 1,
        LINEAR,
        NEAREST_MIPNEAREST, // from here on with mipmaps
        LINEAR_MIPNEAREST,
        NEAREST_MIPLINEAR,
        LINEAR_MIPLINEAR
    };
    enum Addressing { WRAP = 1, MIRROR, CLAMP, BORDER };
    static const int32 NAME_SIZE = 32; // with the end mark
    using Find = Texture *(*)(const char *name, const char *mask);
    using Read = Texture *(*)(const char *name, const char *mask);

    Raster *raster; // owned; null when its pixels could not be used: then drawn untextured
    TexDictionary *dict;
    Link inDict;
    char name[NAME_SIZE];
    char mask[NAME_SIZE];
    uint32 filterAddressing; // filter in bits 0-7, addressing in u in 8-11, in v in 12-15
    int32 refCount;
    Link inGlobalList;

    static PluginList s_plglist;
    static int32 numAllocated;
    static void registerModule();
    static Find findCB;
    static Read readCB;

    static Texture *create(Raster *raster);
    void addRef() { refCount++; }
    void destroy(); // gives one reference back
    static Texture *read(const char *name, const char *mask);

    FilterMode getFilter() const { return static_cast<FilterMode>(filterAddressing & 0xFF); }
    void setFilter(uint32 filter) { filterAddressing = (filterAddressing & ~0xFFu) | (filter & 0xFF); }
    Addressing getAddressU() const { return static_cast<Addressing>(filterAddressing >> 8 & 0xF); }
    Addressing getAddressV() const { return static_cast<Addressing>(filterAddressing >> 12 & 0xF); }
    void setAddressU(uint32 mode) { filterAddressing = (filterAddressing & ~0xF00u) | (mode & 0xF) << 8; }
    void setAddressV(uint32 mode) { filterAddressing = (filterAddressing & ~0xF000u) | (mode & 0xF) << 12; }
    void setMaxAnisotropy(int32 maxAnisotropy);
    int32 getMaxAnisotropy() const;

    static void setLoadTextures(bool on);
    static void setCreateDummies(bool on);
    static void setMipmapping(bool on);
    static void setAutoMipmapping(bool on);
    static bool getMipmapping();
    static bool getAutoMipmapping();

    static Texture *streamRead(Stream *stream); // behind the TEXTURE header: looks the name up
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
    static Texture *streamReadNative(Stream *stream); // behind the TEXTURENATIVE header
    void streamWriteNative(Stream *stream);
    uint32 streamGetSizeNative();
};
extern int32 textureModuleOffset;
Texture *defaultFindCB(const char *name, const char *mask);
Texture *defaultReadCB(const char *name, const char *mask);
void registerAnisotropyPlugin();
int32 getMaxSupportedMaxAnisotropy();

struct TexDictionary : Object {
    LinkList textures;
    Link inGlobalList;

    static PluginList s_plglist;
    static int32 numAllocated;

    static TexDictionary *create();
    void destroy(); // textures that somebody else still holds live on
    int32 count() const { return textures.count(); }
    void add(Texture *texture);
    void addFront(Texture *texture);
    void remove(Texture *texture);
    Texture *find(const char *name); // without regard to case

    static TexDictionary *streamRead(Stream *stream);
    void streamWrite(Stream *stream);
    uint32 streamGetSize();

    static void setCurrent(TexDictionary *dictionary);
    static TexDictionary *getCurrent();
};

// ---------------------------------------------------------------- debug font

struct Charset {
    struct Desc {
        int32 count;
        int32 glyphsPerRow, rows;
        int32 width, height;
        int32 tileWidth, tileHeight;
    };

    Desc desc;
    Raster *raster;

    static bool open();
    static void close();
    static Charset *create(const RGBA *foreground, const RGBA *background);
    void destroy();
    Charset *setColors(const RGBA *foreground, const RGBA *background);
    void print(const char *text, int32 x, int32 y, bool hideSpaces);
    void printBuffered(const char *text, int32 x, int32 y, bool hideSpaces);
    void printChar(int32 c, int32 x, int32 y);
    static void flushBuffer();
};

} // namespace rw
