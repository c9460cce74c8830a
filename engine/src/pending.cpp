// What rasters, images, textures and the device have not brought yet. Delete each piece when the real one lands.

#include "rw.h"

#include "metal/mtl.h"
#include "rwplatforms.h"

namespace rw {

int32 Raster::numAllocated;
void Raster::registerModule() {}
void Raster::show(uint32 flags) { engine->device.showRaster(this, flags); }

int32 Image::numAllocated;
void Image::registerModule() {}
bool Image::registerFileFormat(const char *, FileRead, FileWrite) { return false; }
Image *readTGA(const char *) { return nullptr; }
Image *readBMP(const char *) { return nullptr; }
Image *readPNG(const char *) { return nullptr; }
void writeTGA(Image *, const char *) {}
void writeBMP(Image *, const char *) {}
void writePNG(Image *, const char *) {}

int32 Texture::numAllocated;
int32 TexDictionary::numAllocated;
void Texture::registerModule() {}
void Texture::destroy() {}
Texture *Texture::streamRead(Stream *) { return nullptr; }
bool Texture::streamWrite(Stream *) { return false; }
uint32 Texture::streamGetSize() { return 0; }

namespace d3d {
bool isP8supported = true;
int32 nativeRasterOffset;
} // namespace d3d
namespace d3d8 {
void registerPlatformPlugins() {}
} // namespace d3d8
namespace d3d9 {
void registerPlatformPlugins() {}
} // namespace d3d9

namespace mtl {
const Backend backend = null::backend;
void *destroyNativeData(void *geometry, int32, int32) { return geometry; }
void pushDebugGroup(const char *) {}
void popDebugGroup() {}
} // namespace mtl

} // namespace rw
