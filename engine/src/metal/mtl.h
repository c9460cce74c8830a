#pragma once

// The one device that draws, as the engine and the game see it. No platform type in here.

#include "rw.h"

namespace rw {
namespace mtl {

extern const Device renderdevice;
extern const Backend backend;

struct MtlCaps {
    int32 bcSupported;   // compressed textures of types 1, 3 and 5
    int32 maxAnisotropy; // at most 127: it passes through a signed byte
    uint8 edrActive;     // colours brighter than white reach the screen
    int32 maxSamples;
    int32 maxPictureSize; // pixels a side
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
// True: its levels take the compressed blocks. False: they take plain RGBA, because the processor draws, and to look
// into blocks for each pixel would cost it a third of the frame.
bool allocateDXT(Raster *raster, int32 dxtType, int32 numLevels, bool hasAlpha);
Texture *readNativeTexture(Stream *stream); // always fails: nothing stores this platform's textures
void writeNativeTexture(Texture *texture, Stream *stream);
uint32 getSizeNativeTexture(Texture *texture);

// Takes new settings while the device runs; what camera textures held is lost. 0 when there is no device.
int32 reconfigure(int32 edr, uint32 samples);
void platformKeepWindowForRestart(bool keep); // the next stop leaves the window for the start after it

// Draws, unseen, one of each kind that the game will draw: the first time takes up to a tenth of a second. Call it
// behind a loading screen, after something was drawn; the work goes on while the game loads.
void rehearse();

// Name what follows in a capture of the frame.
void pushDebugGroup(const char *name);
void popDebugGroup();

// The next presented frame is kept, with all that lies over the scene.
void mfxRequestOutputCapture();
// Its pixels, 3 bytes each, top row first, until the next request; null while there are none yet.
const uint8 *mfxOutputCapture(int32 *width, int32 *height);

struct DrawStatistics {
    uint32 draws;
    uint32 triangles;
    uint32 atomics;
};
extern DrawStatistics drawStatistics; // since somebody set it to zero

} // namespace mtl
} // namespace rw
