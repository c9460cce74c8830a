#include "rw.h"

#include "metal/mtl.h"
#include "ps2/ps2geometry.h"
#include "rwplatforms.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace rw {

int32 platform = PLATFORM_MTL;
Engine *engine;
Engine::State Engine::state = Engine::DEAD;
MemoryFunctions Engine::memfuncs = { malloc_h, realloc_h, [](void *block) { free(block); }, mustmalloc_h,
                                     mustrealloc_h };
PluginList Engine::s_plglist(sizeof(Engine));
const Backend *Engine::backend = &mtl::backend;

PluginList Driver::s_plglist[NUM_PLATFORMS] = {
    PluginList(sizeof(Driver)), PluginList(sizeof(Driver)), PluginList(sizeof(Driver)), PluginList(sizeof(Driver)),
    PluginList(sizeof(Driver)), PluginList(sizeof(Driver)), PluginList(sizeof(Driver)), PluginList(sizeof(Driver)),
    PluginList(sizeof(Driver)), PluginList(sizeof(Driver)), PluginList(sizeof(Driver)), PluginList(sizeof(Driver)),
    PluginList(sizeof(Driver)), PluginList(sizeof(Driver)),
};

void resetAllocations(); // memory.cpp

// ---------------------------------------------------------------- life cycle

static int32 *const liveCounters[] = {
    &Frame::numAllocated,         &Image::numAllocated,    &Raster::numAllocated,   &Texture::numAllocated,
    &TexDictionary::numAllocated, &Geometry::numAllocated, &Material::numAllocated, &Atomic::numAllocated,
    &Light::numAllocated,         &Camera::numAllocated,   &Clump::numAllocated,    &World::numAllocated,
};

int32 Engine::init(const MemoryFunctions *functions) {
    if(engine || state != DEAD)
        return RW_ERROR(MODULE_ENGINE, ERR_ENGINE_INIT), 0;

    memfuncs = functions ? *functions : defaultMemfuncs;
    if(!memfuncs.mustAllocate)
        memfuncs.mustAllocate = mustmalloc_h;
    if(!memfuncs.mustReallocate)
        memfuncs.mustReallocate = mustrealloc_h;
    resetAllocations();
    PluginList::open();

    Frame::registerModule();
    Image::registerModule();
    Raster::registerModule();
    Texture::registerModule();
    for(int32 *counter : liveCounters)
        *counter = 0;

    ps2::registerPlatformPlugins();
    xbox::registerPlatformPlugins();
    d3d8::registerPlatformPlugins();
    d3d9::registerPlatformPlugins();
    oldgl::registerPlatformPlugins();
    gl3::registerPlatformPlugins();
    backend->registerPlatformPlugins();

    state = INITIALIZED;
    return 1;
}

static const FileFunctions cLibrary = {
    [](const char *path, const char *mode) -> void * { return fopen(path, mode); },
    [](void *file) { return fclose(static_cast<FILE *>(file)); },
    [](void *file, long offset, int whence) { return fseek(static_cast<FILE *>(file), offset, whence); },
    [](void *file) { return ftell(static_cast<FILE *>(file)); },
    [](void *data, size_t size, size_t count, void *file) {
        return fread(data, size, count, static_cast<FILE *>(file));
    },
    [](const void *data, size_t size, size_t count, void *file) {
        return fwrite(data, size, count, static_cast<FILE *>(file));
    },
    [](void *file) { return feof(static_cast<FILE *>(file)); },
};

int32 Engine::open(EngineOpenParams *params) {
    if(engine || state != INITIALIZED)
        return RW_ERROR(MODULE_ENGINE, ERR_ENGINE_OPEN), 0;

    engine = static_cast<Engine *>(RW_MUST_ALLOC(s_plglist.size, LIFE_ENGINE));
    memset(static_cast<void *>(engine), 0, s_plglist.size);
    engine->frameDirtyList.init();
    engine->files = cLibrary;
    engine->device = *backend->device;
    if(!engine->device.system(REQ_OPEN, params, 0)) {
        RW_FREE(engine);
        engine = nullptr;
        return RW_ERROR(MODULE_ENGINE, ERR_ENGINE_OPEN), 0;
    }

    engine->emptyPipeline = ObjPipeline::create();
    for(int32 i = 0; i < NUM_PLATFORMS; i++) {
        Driver *driver = static_cast<Driver *>(RW_MUST_ALLOC(Driver::s_plglist[i].size, LIFE_ENGINE));
        memset(static_cast<void *>(driver), 0, Driver::s_plglist[i].size);
        driver->defaultPipeline = engine->emptyPipeline;
        null::installRasterFunctions(driver);
        engine->driver[i] = driver;
    }
    state = OPENED;
    return 1;
}

int32 Engine::start() {
    if(!engine || state != OPENED)
        return RW_ERROR(MODULE_ENGINE, ERR_ENGINE_START), 0;
    if(!engine->device.system(REQ_START, nullptr, 0))
        return RW_ERROR(MODULE_ENGINE, ERR_ENGINE_START), 0;

    s_plglist.construct(engine);
    for(int32 i = 0; i < NUM_PLATFORMS; i++)
        Driver::s_plglist[i].construct(engine->driver[i]);
    engine->device.system(REQ_FINALIZE, nullptr, 0);

    Image::registerFileFormat("tga", readTGA, writeTGA);
    Image::registerFileFormat("bmp", readBMP, writeBMP);
    Image::registerFileFormat("png", readPNG, writePNG);
    state = STARTED;
    return 1;
}

int32 Engine::stop() {
    if(!engine || state != STARTED)
        return RW_ERROR(MODULE_ENGINE, ERR_GENERAL, "the engine is not started"), 0;
    for(int32 i = 0; i < NUM_PLATFORMS; i++)
        Driver::s_plglist[i].destruct(engine->driver[i]);
    s_plglist.destruct(engine);
    engine->device.system(REQ_STOP, nullptr, 0);
    state = OPENED;
    return 1;
}

int32 Engine::close() {
    if(!engine || state != OPENED)
        return RW_ERROR(MODULE_ENGINE, ERR_GENERAL, "the engine is not open, or still started"), 0;
    engine->device.system(REQ_CLOSE, nullptr, 0);
    for(Driver *driver : engine->driver)
        RW_FREE(driver);
    engine->emptyPipeline->destroy();
    RW_FREE(engine);
    engine = nullptr;
    state = INITIALIZED;
    return 1;
}

int32 Engine::term() {
    if(engine || state != INITIALIZED)
        return RW_ERROR(MODULE_ENGINE, ERR_GENERAL, "the engine is not initialized, or still open"), 0;
    PluginList::close();
    // These are 0 while their plugins are not registered, and not everybody registers all of them next time.
    d3d::nativeRasterOffset = ps2::adcOffset = skinGlobals.geometryOffset = 0;
    state = DEAD;
    return 1;
}

// ---------------------------------------------------------------- the device

static int32 ask(DeviceReq request, void *argument = nullptr, int32 number = 0) {
    return engine->device.system(request, argument, number);
}

int32 Engine::getNumSubSystems() { return ask(REQ_GETNUMSUBSYSTEMS); }
int32 Engine::getCurrentSubSystem() { return ask(REQ_GETCURRENTSUBSYSTEM); }
int32 Engine::setSubSystem(int32 subsystem) { return ask(REQ_SETSUBSYSTEM, nullptr, subsystem); }
SubSystemInfo *Engine::getSubSystemInfo(SubSystemInfo *info, int32 subsystem) {
    return ask(REQ_GETSUBSYSTEMINFO, info, subsystem) ? info : nullptr;
}
int32 Engine::getNumVideoModes() { return ask(REQ_GETNUMVIDEOMODES); }
int32 Engine::getCurrentVideoMode() { return ask(REQ_GETCURRENTVIDEOMODE); }
int32 Engine::setVideoMode(int32 mode) { return ask(REQ_SETVIDEOMODE, nullptr, mode); }
VideoMode *Engine::getVideoModeInfo(VideoMode *info, int32 mode) {
    return ask(REQ_GETVIDEOMODEINFO, info, mode) ? info : nullptr;
}
int32 Engine::getMaxMultiSamplingLevels() { return ask(REQ_GETMAXMULTISAMPLING); }
int32 Engine::getMultiSamplingLevels() { return ask(REQ_GETMULTISAMPLING); }
int32 Engine::setMultiSamplingLevels(int32 levels) { return ask(REQ_SETMULTISAMPLING, nullptr, levels); }

void SetRenderState(int32 state, uint32 value) {
    engine->device.setRenderState(state, reinterpret_cast<void *>(uintptr_t(value)));
}
void SetRenderStatePtr(int32 state, void *value) { engine->device.setRenderState(state, value); }
uint32 GetRenderState(int32 state) { return uint32(reinterpret_cast<uintptr_t>(engine->device.getRenderState(state))); }
void *GetRenderStatePtr(int32 state) { return engine->device.getRenderState(state); }

namespace im2d {
float32 GetNearZ() { return engine->device.zNear; }
float32 GetFarZ() { return engine->device.zFar; }
void RenderLine(void *vertices, int32 numVertices, int32 i0, int32 i1) {
    engine->device.im2DRenderLine(vertices, numVertices, i0, i1);
}
void RenderTriangle(void *vertices, int32 numVertices, int32 i0, int32 i1, int32 i2) {
    engine->device.im2DRenderTriangle(vertices, numVertices, i0, i1, i2);
}
void RenderPrimitive(PrimitiveType type, void *vertices, int32 numVertices) {
    engine->device.im2DRenderPrimitive(type, vertices, numVertices);
}
void RenderIndexedPrimitive(PrimitiveType type, void *vertices, int32 numVertices, void *indices, int32 numIndices) {
    engine->device.im2DRenderIndexedPrimitive(type, vertices, numVertices, indices, numIndices);
}
} // namespace im2d

namespace im3d {
void Transform(void *vertices, int32 numVertices, Matrix *world, uint32 flags) {
    engine->device.im3DTransform(vertices, numVertices, world, flags);
}
void RenderPrimitive(PrimitiveType type) { engine->device.im3DRenderPrimitive(type); }
void RenderIndexedPrimitive(PrimitiveType type, void *indices, int32 numIndices) {
    engine->device.im3DRenderIndexedPrimitive(type, indices, numIndices);
}
void RenderLine(int32 i0, int32 i1) {
    uint16 indices[2] = { uint16(i0), uint16(i1) };
    RenderIndexedPrimitive(PRIM_LINELIST, indices, 2);
}
void RenderTriangle(int32 i0, int32 i1, int32 i2) {
    uint16 indices[3] = { uint16(i0), uint16(i1), uint16(i2) };
    RenderIndexedPrimitive(PRIM_TRILIST, indices, 3);
}
void End() { engine->device.im3DEnd(); }
} // namespace im3d

// ---------------------------------------------------------------- nothing

namespace null {

const Device renderdevice = {
    0.0f,
    1.0f,
    [](Camera *) {},
    [](Camera *) {},
    [](Camera *, RGBA *, uint32) {},
    [](Raster *, uint32) {},
    [](Raster *, int32, int32) -> int32 { return 0; },
    [](int32, void *) {},
    [](int32) -> void * { return nullptr; },
    [](void *, int32, int32, int32) {},
    [](void *, int32, int32, int32, int32) {},
    [](PrimitiveType, void *, int32) {},
    [](PrimitiveType, void *, int32, void *, int32) {},
    [](void *, int32, Matrix *, uint32) {},
    [](PrimitiveType) {},
    [](PrimitiveType, void *, int32) {},
    []() {},
    [](DeviceReq request, void *, int32) -> int32 {
        switch(request) {
        case REQ_GETNUMSUBSYSTEMS:
        case REQ_GETCURRENTSUBSYSTEM:
        case REQ_GETSUBSYSTEMINFO: return 0;
        default: return 1;
        }
    },
};

void installRasterFunctions(Driver *driver) {
    driver->rasterCreate = [](Raster *) -> Raster * { return nullptr; };
    driver->rasterLock = [](Raster *, int32, int32) -> uint8 * { return nullptr; };
    driver->rasterUnlock = [](Raster *, int32) {};
    driver->rasterLockPalette = [](Raster *, int32) -> uint8 * { return nullptr; };
    driver->rasterUnlockPalette = [](Raster *) {};
    driver->rasterNumLevels = [](Raster *) -> int32 { return 0; };
    driver->imageFindRasterFormat = [](Image *, int32, int32 *, int32 *, int32 *, int32 *) -> int32 { return 0; };
    driver->rasterFromImage = [](Raster *, Image *) -> int32 { return 0; };
    driver->rasterToImage = [](Raster *) -> Image * { return nullptr; };
}

const Backend backend = { &renderdevice, [] {}, [] {}, [] {} };

} // namespace null
} // namespace rw
