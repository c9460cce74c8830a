#pragma once

// The one device that draws, as the engine and the game see it. No platform type in here.

#include "metal/mtlplatform.h"
#include "rw.h"

namespace rw {
namespace mtl {

extern const Device renderdevice;
extern const Backend backend;

struct MtlCaps {
    int32 bcSupported;   // compressed textures of types 1, 3 and 5
    int32 maxAnisotropy; // at most 127: it passes through a signed byte
    uint8 edrActive;
    int32 maxSamples;
    char deviceName[128];
};
extern MtlCaps mtlCaps;

struct Im2DVertex {
    float32 x, y, z;
    float32 cameraZ;
    uint8 r, g, b, a;
    float32 u, v;
};
static_assert(sizeof(Im2DVertex) == 28, "the device's 2D layout");

struct Im3DVertex {
    V3d position;
    V3d normal;
    uint8 r, g, b, a;
    float32 u, v;
};
static_assert(sizeof(Im3DVertex) == 36, "the device's 3D layout");

void registerPlatformPlugins();
void initSkin();
void initMatFX();
void *destroyNativeData(void *geometry, int32 offset, int32 size);

int32 dxtLevelSize(int32 dxtType, int32 width, int32 height); // bytes
void allocateDXT(Raster *raster, int32 dxtType, int32 numLevels, bool hasAlpha);
Texture *readNativeTexture(Stream *stream); // always fails: nothing stores this platform's textures
void writeNativeTexture(Texture *texture, Stream *stream);
uint32 getSizeNativeTexture(Texture *texture);

// Name what follows in a capture of the frame.
void pushDebugGroup(const char *name);
void popDebugGroup();

} // namespace mtl
} // namespace rw
