#pragma once

// What the engine asks of the platforms whose data can stand in files. None of them draws.

#include "rwengine.h"

namespace rw {

// Readers of native geometry and skins begin at the STRUCT header inside the chunk and answer null on failure.
#define RW_PLATFORM_BASICS                                                                                             \
    void registerPlatformPlugins();                                                                                    \
    void initSkin();                                                                                                   \
    void initMatFX();
#define RW_PLATFORM_GEOMETRY                                                                                           \
    void *destroyNativeData(void *geometry, int32 offset, int32 size);                                                 \
    Stream *readNativeData(Stream *stream, int32 length, void *geometry, int32 offset, int32 size);                    \
    Stream *writeNativeData(Stream *stream, int32 length, void *geometry, int32 offset, int32 size);                   \
    int32 getSizeNativeData(void *geometry, int32 offset, int32 size);
#define RW_PLATFORM_SKIN                                                                                               \
    Stream *readNativeSkin(Stream *stream, int32 length, void *geometry, int32 offset);                                \
    Stream *writeNativeSkin(Stream *stream, int32 length, void *geometry, int32 offset);                               \
    int32 getSizeNativeSkin(void *geometry, int32 offset);
#define RW_PLATFORM_TEXTURE                                                                                            \
    Texture *readNativeTexture(Stream *stream);                                                                        \
    void writeNativeTexture(Texture *texture, Stream *stream);                                                         \
    uint32 getSizeNativeTexture(Texture *texture);

namespace ps2 {
RW_PLATFORM_BASICS
RW_PLATFORM_GEOMETRY
RW_PLATFORM_SKIN
RW_PLATFORM_TEXTURE
} // namespace ps2

namespace xbox {
RW_PLATFORM_BASICS
RW_PLATFORM_GEOMETRY
RW_PLATFORM_SKIN
RW_PLATFORM_TEXTURE
void registerVertexFormatPlugin();
extern int32 nativeRasterOffset;
} // namespace xbox

namespace d3d8 {
RW_PLATFORM_BASICS
RW_PLATFORM_GEOMETRY
RW_PLATFORM_TEXTURE
// Unpacks the textures of all dictionaries that begin at a multiple of `alignment` in these bytes, for whoever reads
// them there next. From any thread; it takes more of them to help.
void unpackAhead(const uint8 *bytes, size_t size, size_t alignment);
} // namespace d3d8

namespace d3d9 {
RW_PLATFORM_BASICS
RW_PLATFORM_GEOMETRY
RW_PLATFORM_TEXTURE
} // namespace d3d9

namespace oldgl {
RW_PLATFORM_BASICS
RW_PLATFORM_GEOMETRY
RW_PLATFORM_SKIN
} // namespace oldgl

namespace gl3 {
RW_PLATFORM_BASICS
RW_PLATFORM_TEXTURE
void *destroyNativeData(void *geometry, int32 offset, int32 size);
} // namespace gl3

// Direct3D 8 and 9 share their rasters.
namespace d3d {
extern bool isP8supported;       // the game's start clears it: palettes become true colour when read
extern int32 nativeRasterOffset; // 0 while the raster plugin is not registered
} // namespace d3d

} // namespace rw
