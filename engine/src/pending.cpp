// What the device and stored textures have not brought yet. Delete each piece when the real one lands.

#include "rw.h"

#include "metal/mtl.h"
#include "rwplatforms.h"

namespace rw {

namespace d3d {
bool isP8supported = true;
int32 nativeRasterOffset;
} // namespace d3d
Raster *d3d_to_mtl(Raster *) { return nullptr; }
namespace d3d8 {
void registerPlatformPlugins() {}
Texture *readNativeTexture(Stream *) { return nullptr; }
void writeNativeTexture(Texture *, Stream *) {}
uint32 getSizeNativeTexture(Texture *) { return 0; }
} // namespace d3d8
namespace d3d9 {
void registerPlatformPlugins() {}
} // namespace d3d9

} // namespace rw
