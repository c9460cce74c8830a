#include "rwplatforms.h"

#include "d3d/d3d.h"
#include "rw.h"

// Platforms whose data nothing here can read. Their drivers exist, so that everything that asks all platforms finds
// them; readers say which platform it was and leave the object without its data.

namespace rw {

static Stream *refuse(int32 id) { return RW_ERROR(MODULE_ENGINE, ERR_PLATFORM, id), nullptr; }
static Texture *refuseTexture(int32 id) { return RW_ERROR(MODULE_ENGINE, ERR_PLATFORM, id), nullptr; }

// The null raster functions and the empty pipeline that open() gave the driver stay: there is nothing to fill in.
static void registerDriver(int32 id) { Driver::s_plglist[id].registerPlugin(0, id, nullptr, nullptr, nullptr); }

#define BASICS(id)                                                                                                     \
    void registerPlatformPlugins() { registerDriver(id); }                                                             \
    void initSkin() {}                                                                                                 \
    void initMatFX() {}
#define GEOMETRY(id)                                                                                                   \
    void *destroyNativeData(void *geometry, int32, int32) { return geometry; }                                         \
    Stream *readNativeData(Stream *, int32, void *, int32, int32) { return refuse(id); }                               \
    Stream *writeNativeData(Stream *stream, int32, void *, int32, int32) { return stream; }                            \
    int32 getSizeNativeData(void *, int32, int32) { return 0; }
#define SKIN(id)                                                                                                       \
    Stream *readNativeSkin(Stream *, int32, void *, int32) { return refuse(id); }                                      \
    Stream *writeNativeSkin(Stream *stream, int32, void *, int32) { return stream; }                                   \
    int32 getSizeNativeSkin(void *, int32) { return -1; }
#define TEXTURE(id)                                                                                                    \
    Texture *readNativeTexture(Stream *) { return refuseTexture(id); }                                                 \
    void writeNativeTexture(Texture *, Stream *) {}                                                                    \
    uint32 getSizeNativeTexture(Texture *) { return 0; }

namespace ps2 { // its geometry is read in ps2/
TEXTURE(PLATFORM_PS2)
} // namespace ps2

namespace xbox {
int32 nativeRasterOffset;
BASICS(PLATFORM_XBOX)
GEOMETRY(PLATFORM_XBOX)
SKIN(PLATFORM_XBOX)
TEXTURE(PLATFORM_XBOX)
void registerVertexFormatPlugin() {}
} // namespace xbox

namespace d3d8 {
GEOMETRY(PLATFORM_D3D8)
void initSkin() {}
void initMatFX() {}
} // namespace d3d8

namespace d3d9 {
GEOMETRY(PLATFORM_D3D9)
TEXTURE(PLATFORM_D3D9)
void registerPlatformPlugins() { d3d::registerPlatform(PLATFORM_D3D9); }
void initSkin() {}
void initMatFX() {}
} // namespace d3d9

namespace oldgl {
BASICS(PLATFORM_OLDGL)
GEOMETRY(PLATFORM_OLDGL)
SKIN(PLATFORM_OLDGL)
} // namespace oldgl

namespace gl3 {
BASICS(PLATFORM_GL3)
TEXTURE(PLATFORM_GL3)
void *destroyNativeData(void *geometry, int32, int32) { return geometry; }
} // namespace gl3

} // namespace rw
