#pragma once

// The engine's life cycle, and the two tables through which everything reaches a platform: the device that draws, and
// one driver for each platform that has rasters or native geometry.

#include "rwmath.h"
#include "rwplugin.h"

namespace rw {

enum Platform : int32 {
    PLATFORM_PS2 = 4,
    PLATFORM_XBOX = 5,
    PLATFORM_D3D8 = 8,
    PLATFORM_D3D9 = 9,
    PLATFORM_OLDGL = 11,
    PLATFORM_GL3 = 12,
    PLATFORM_MTL = 13,
    NUM_PLATFORMS
};
extern int32 platform; // whose driver supplies default pipelines and raster functions: PLATFORM_MTL

enum PrimitiveType {
    PRIM_LINELIST = 1,
    PRIM_POLYLINE,
    PRIM_TRILIST,
    PRIM_TRISTRIP,
    PRIM_TRIFAN,
    PRIM_POINTLIST,
};

enum RenderState {
    TEXTURERASTER, // a raster pointer
    TEXTUREADDRESS,
    TEXTUREADDRESSU,
    TEXTUREADDRESSV,
    TEXTUREFILTER,
    VERTEXALPHA,
    SRCBLEND,
    DESTBLEND,
    ZTESTENABLE,
    ZWRITEENABLE,
    FOGENABLE,
    FOGCOLOR, // bytes red (lowest) to alpha
    CULLMODE,
    STENCILENABLE,
    STENCILFAIL,
    STENCILZFAIL,
    STENCILPASS,
    STENCILFUNCTION,
    STENCILFUNCTIONREF,
    STENCILFUNCTIONMASK,
    STENCILFUNCTIONWRITEMASK,
    ALPHATESTFUNC,
    ALPHATESTREF,
    GSALPHATEST,
    GSALPHATESTREF,
    NUM_RENDERSTATES
};

enum CullMode { CULL_NONE = 1, CULL_BACK, CULL_FRONT };

enum BlendFunction {
    BLEND_ZERO = 1,
    BLEND_ONE,
    BLEND_SRCCOLOR,
    BLEND_INVSRCCOLOR,
    BLEND_SRCALPHA,
    BLEND_INVSRCALPHA,
    BLEND_DESTALPHA,
    BLEND_INVDESTALPHA,
    BLEND_DESTCOLOR,
    BLEND_INVDESTCOLOR,
    BLEND_SRCALPHASAT,
};

enum AlphaTestFunction { ALPHATEST_ALWAYS, ALPHATEST_ATLEAST, ALPHATEST_BELOW };

enum ClearMode : uint32 { CLEAR_COLOR = 1, CLEAR_DEPTH = 2, CLEAR_STENCIL = 4 };

// Requests to Device::system.
enum DeviceReq {
    REQ_START,
    REQ_STOP,
    REQ_OPEN, // argument: EngineOpenParams
    REQ_CLOSE,
    REQ_FINALIZE, // all plugins are constructed
    REQ_GETNUMSUBSYSTEMS,
    REQ_GETCURRENTSUBSYSTEM,
    REQ_SETSUBSYSTEM,
    REQ_GETSUBSYSTEMINFO, // argument: SubSystemInfo
    REQ_GETNUMVIDEOMODES,
    REQ_GETCURRENTVIDEOMODE,
    REQ_SETVIDEOMODE,
    REQ_GETVIDEOMODEINFO, // argument: VideoMode
    REQ_GETMAXMULTISAMPLING,
    REQ_GETMULTISAMPLING,
    REQ_SETMULTISAMPLING,
};

struct EngineOpenParams {
    void **window; // the device writes its window here
    int32 width, height;
    const char *windowTitle;
};

struct SubSystemInfo {
    char name[80];
};

enum VideoModeFlags : uint32 { VIDEOMODE_FULLSCREEN = 1 }; // full screen
struct VideoMode {
    int32 width, height, depth;
    uint32 flags;
};

// What draws. Answers of system() are 0 on failure.
struct Device {
    float32 zNear, zFar;
    void (*beginUpdate)(Camera *camera);
    void (*endUpdate)(Camera *camera);
    void (*clearCamera)(Camera *camera, RGBA *color, uint32 mode);
    void (*showRaster)(Raster *raster, uint32 flags);
    int32 (*rasterRenderFast)(Raster *raster, int32 x, int32 y);
    void (*setRenderState)(int32 state, void *value);
    void *(*getRenderState)(int32 state);

    void (*im2DRenderLine)(void *vertices, int32 numVertices, int32 i0, int32 i1);
    void (*im2DRenderTriangle)(void *vertices, int32 numVertices, int32 i0, int32 i1, int32 i2);
    void (*im2DRenderPrimitive)(PrimitiveType type, void *vertices, int32 numVertices);
    void (*im2DRenderIndexedPrimitive)(PrimitiveType type, void *vertices, int32 numVertices, void *indices,
                                       int32 numIndices);

    void (*im3DTransform)(void *vertices, int32 numVertices, Matrix *world, uint32 flags);
    void (*im3DRenderPrimitive)(PrimitiveType type);
    void (*im3DRenderIndexedPrimitive)(PrimitiveType type, void *indices, int32 numIndices);
    void (*im3DEnd)();

    int32 (*system)(DeviceReq request, void *argument, int32 number);
};

// What a platform does with rasters, and how it draws an atomic that has no pipeline of its own.
struct Driver {
    ObjPipeline *defaultPipeline;
    int32 rasterNativeOffset;
    Raster *(*rasterCreate)(Raster *raster);
    uint8 *(*rasterLock)(Raster *raster, int32 level, int32 lockMode);
    void (*rasterUnlock)(Raster *raster, int32 level);
    uint8 *(*rasterLockPalette)(Raster *raster, int32 lockMode);
    void (*rasterUnlockPalette)(Raster *raster);
    int32 (*rasterNumLevels)(Raster *raster);
    int32 (*imageFindRasterFormat)(Image *image, int32 type, int32 *width, int32 *height, int32 *depth, int32 *format);
    int32 (*rasterFromImage)(Raster *raster, Image *image);
    Image *(*rasterToImage)(Raster *raster);

    static PluginList s_plglist[NUM_PLATFORMS];
};

// All that PLATFORM_MTL is made of. The game runs on mtl::backend; tests and tools that need no picture choose
// another before init(): see recorder.h and null::backend.
struct Backend {
    const Device *device;
    void (*registerPlatformPlugins)();
    void (*initSkin)();
    void (*initMatFX)();
};

// The C library's file functions, replaceable: every file access of the engine goes through them.
struct FileFunctions {
    void *(*fopen)(const char *path, const char *mode);
    int (*fclose)(void *file);
    int (*fseek)(void *file, long offset, int whence);
    long (*ftell)(void *file);
    size_t (*fread)(void *data, size_t size, size_t count, void *file);
    size_t (*fwrite)(const void *data, size_t size, size_t count, void *file);
    int (*feof)(void *file);
};

// init, open, start, then stop, close, term: each step is refused out of order and answers 1 or 0.
// Register plugins between init and open. Objects may be made from open on, plugin data exists from start on.
struct Engine {
    Camera *currentCamera;
    World *currentWorld;
    LinkList frameDirtyList; // roots of the hierarchies that wait for Frame::syncDirty
    FileFunctions files;
    Driver *driver[NUM_PLATFORMS];
    Device device;
    ObjPipeline *emptyPipeline; // draws nothing

    enum State { DEAD, INITIALIZED, OPENED, STARTED };
    static State state;
    static MemoryFunctions memfuncs;
    static PluginList s_plglist;
    static const Backend *backend;

    static int32 init(const MemoryFunctions *memfuncs = nullptr);
    static int32 open(EngineOpenParams *params);
    static int32 start();
    static int32 stop();
    static int32 close();
    static int32 term();

    static int32 getNumSubSystems();
    static int32 getCurrentSubSystem();
    static int32 setSubSystem(int32 subsystem);
    static SubSystemInfo *getSubSystemInfo(SubSystemInfo *info, int32 subsystem); // null when there is none
    static int32 getNumVideoModes();
    static int32 getCurrentVideoMode();
    static int32 setVideoMode(int32 mode);
    static VideoMode *getVideoModeInfo(VideoMode *info, int32 mode); // null when there is none
    static int32 getMaxMultiSamplingLevels();
    static int32 getMultiSamplingLevels();
    static int32 setMultiSamplingLevels(int32 levels);
};
extern Engine *engine;

// An array for the time of a call. The program ends when there is no memory for it.
template <class T>
class Scratch {
public:
    Scratch(size_t count, uint32 chunkId)
        : m_items(static_cast<T *>(RW_MUST_ALLOC(count * sizeof(T), LIFE_CALL | chunkId))) {}
    ~Scratch() { RW_FREE(m_items); }
    Scratch(const Scratch &) = delete;
    T *data() const { return m_items; }
    operator T *() const { return m_items; }

private:
    T *const m_items;
};

void SetRenderState(int32 state, uint32 value);
void SetRenderStatePtr(int32 state, void *value);
uint32 GetRenderState(int32 state);
void *GetRenderStatePtr(int32 state);

namespace im2d {
float32 GetNearZ();
float32 GetFarZ();
void RenderLine(void *vertices, int32 numVertices, int32 i0, int32 i1);
void RenderTriangle(void *vertices, int32 numVertices, int32 i0, int32 i1, int32 i2);
void RenderPrimitive(PrimitiveType type, void *vertices, int32 numVertices);
void RenderIndexedPrimitive(PrimitiveType type, void *vertices, int32 numVertices, void *indices, int32 numIndices);
} // namespace im2d

namespace im3d {
enum TransformFlags : uint32 { IM3D_TEXTURED = 1 }; // the vertices carry texture coordinates
void Transform(void *vertices, int32 numVertices, Matrix *world, uint32 flags);
void RenderPrimitive(PrimitiveType type);
void RenderIndexedPrimitive(PrimitiveType type, void *indices, int32 numIndices);
void RenderLine(int32 i0, int32 i1);
void RenderTriangle(int32 i0, int32 i1, int32 i2);
void End();
} // namespace im3d

// A device and raster functions that do nothing.
namespace null {
extern const Device renderdevice;
extern const Backend backend;
void installRasterFunctions(Driver *driver);
} // namespace null

} // namespace rw
