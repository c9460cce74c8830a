#include "metal/mtlglobals.h"
#include "metal/mtlplatform.h"
#include "shaders/engineShaders.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace rw {
namespace mtl {

MtlGlobals mtlGlobals;
MtlCaps mtlCaps;
DrawStatistics drawStatistics;

static MtlGlobals &g = mtlGlobals;

static const uint32 DEFAULT_ATTRIBUTES_SIZE = 224;

struct VideoModeEntry {
    PlatformVideoMode mode;
    int32 depth;
    uint32 flags;
};

static struct {
    int32 numMonitors;
    int32 currentMonitor;
    uint32 requestedSamples;
    bool wantsEdr = true;
    VideoModeEntry *modes; // the first is the desktop's, in a window
    int32 numModes;
    int32 currentMode;
    char windowTitle[256];
    void **engineWindow;
    bool keepWindow;
    void *keptWindow;
} system;

static int32 fail(const char *message, int line = __builtin_LINE()) {
    return reportError(__FILE__, line, MODULE_METAL, ERR_GENERAL, message), 0;
}

// ---------------------------------------------------------------- settings

static void setLayerFormat(bool edr) {
    if(edr) {
        const char *choice = getenv("RW_MTL_EDR_COLORSPACE");
        switch(choice ? *choice : '\0') {
        case 'l': g.layer->setFormat(gpu::PixelFormat::RGBA16_FLOAT, gpu::ColourSpace::EXTENDED_LINEAR_SRGB); break;
        case 's': g.layer->setFormat(gpu::PixelFormat::RGBA16_FLOAT, gpu::ColourSpace::EXTENDED_SRGB); break;
        case 'n': g.layer->setFormat(gpu::PixelFormat::RGBA16_FLOAT, gpu::ColourSpace::SRGB); break;
        default: g.layer->setFormat(gpu::PixelFormat::RGBA16_FLOAT, gpu::ColourSpace::EXTENDED_DISPLAY_P3); break;
        }
        fprintf(stderr, "EDR: FP16 backbuffer active\n");
    } else
        g.layer->setFormat(gpu::PixelFormat::BGRA8);
    mtlCaps.edrActive = edr;
    // A processor has quick ways for the order that windows have, and none for the other.
    g.byteFormat = g.device->isCpu() ? gpu::PixelFormat::BGRA8 : gpu::PixelFormat::RGBA8;
    g.colorFormat = edr ? gpu::PixelFormat::RGBA16_FLOAT : g.byteFormat;
}

static uint32 chooseSamples(uint32 requested) {
    uint32 samples = requested >= 8 ? 8 : requested >= 4 ? 4 : requested >= 2 ? 2 : 1;
    while(samples > 1 && !g.device->supportsSamples(samples))
        samples /= 2;
    if(samples > 1)
        fprintf(stderr, "Metal: %ux MSAA\n", samples);
    return samples;
}

void chooseEdr(int32 on) { system.wantsEdr = on; }

int32 reconfigure(int32 edr, uint32 samples) {
    chooseEdr(edr);
    if(!g.device || !g.layer)
        return 0;
    submitAndWait();
    mfxDeviceTerm();
    if(bool(edr) != bool(mtlCaps.edrActive)) {
        setLayerFormat(edr);
        reformatCameraTextures();
    }
    system.requestedSamples = samples;
    g.numSamples = chooseSamples(samples);
    mfxDeviceInit();
    return 1;
}

const char *passedOverDevices() { return gpu::Device::whatWasPassedOver(); }
bool isDeviceLost() { return g.device && g.device->isLost(); }

void platformKeepWindowForRestart(bool keep) { system.keepWindow = keep; }

// ---------------------------------------------------------------- life cycle

static VideoModeEntry makeEntry(const PlatformVideoMode &mode, uint32 flags) {
    int32 depth = 1;
    while(depth < mode.redBits + mode.greenBits + mode.blueBits)
        depth *= 2;
    return { mode, depth, flags };
}

static void listVideoModes() {
    PlatformVideoMode *modes = nullptr;
    const int32 numModes = platformVideoModes(0, &modes);
    system.modes = static_cast<VideoModeEntry *>(
        RW_MUST_REALLOC(system.modes, (numModes + 1) * sizeof(VideoModeEntry), LIFE_ENGINE));
    PlatformVideoMode desktop = {};
    platformCurrentVideoMode(0, &desktop);
    system.modes[0] = makeEntry(desktop, 0);
    system.numModes = 1;
    for(int32 i = 0; i < numModes; i++) {
        // One entry for modes that differ in their refresh rate only, with the best of them.
        const PlatformVideoMode &mode = modes[i];
        VideoModeEntry *const end = system.modes + system.numModes;
        VideoModeEntry *const same = std::find_if(system.modes + 1, end, [&mode](const VideoModeEntry &entry) {
            return entry.mode.width == mode.width && entry.mode.height == mode.height &&
                   entry.mode.redBits == mode.redBits && entry.mode.greenBits == mode.greenBits &&
                   entry.mode.blueBits == mode.blueBits;
        });
        if(same != end)
            same->mode.refreshRate = std::max(same->mode.refreshRate, mode.refreshRate);
        else
            system.modes[system.numModes++] = makeEntry(mode, VIDEOMODE_FULLSCREEN);
    }
    ::free(modes);
}

static int32 maxSamples(gpu::Device *device) {
    for(const int32 samples : { 8, 4, 2 })
        if(device->supportsSamples(samples))
            return samples;
    return 1;
}

static int32 openDevice(const EngineOpenParams *params) {
    mtlCaps = {};
    platformOpen();
    system.numMonitors = platformNumMonitors();
    if(system.numMonitors < 1)
        return fail("no monitor");
    system.currentMonitor = 0;
    system.currentMode = 0;
    system.engineWindow = params->window;
    g.initialWidth = params->width;
    g.initialHeight = params->height;
    snprintf(system.windowTitle, sizeof(system.windowTitle), "%s", params->windowTitle ? params->windowTitle : "");
    listVideoModes();
    if(const gpu::Ref<gpu::Device> device = gpu::Device::systemDefault()) {
        mtlCaps.maxSamples = maxSamples(device.get());
        mtlCaps.isCpu = device->isCpu();
    }
    return 1;
}

static void *makeWindow() {
    const VideoModeEntry &mode = system.modes[system.currentMode];
    void *kept = system.keptWindow;
    system.keptWindow = nullptr;
    if(mode.flags & VIDEOMODE_FULLSCREEN) {
        platformDestroyWindow(kept);
        return platformCreateWindow(mode.mode.width, mode.mode.height, system.windowTitle, system.currentMonitor,
                                    &mode.mode);
    }
    return kept ? kept : platformCreateWindow(g.initialWidth, g.initialHeight, system.windowTitle, -1, nullptr);
}

// What stands in for a texture or an attribute that is not there; false when the device has no memory for it.
static bool makeDefaults() {
    gpu::TextureDesc white;
    white.label = "white";
    g.defaultTexture = g.device->newTexture(white);
    g.defaultAttributes = g.device->newBuffer(DEFAULT_ATTRIBUTES_SIZE, "default attributes");
    if(!g.defaultTexture || !g.defaultAttributes)
        return false;
    const uint8 pixel[4] = { 255, 255, 255, 255 };
    g.defaultTexture->write(0, pixel, sizeof(pixel));

    // Four floats for each attribute, 0 0 0 1, then the bytes of the bone indices.
    float32 *values = static_cast<float32 *>(g.defaultAttributes->contents());
    memset(values, 0, DEFAULT_ATTRIBUTES_SIZE);
    for(int32 i = 0; i < NUM_ATTRIBS; i++)
        values[i * 4 + 3] = 1.0f;
    return true;
}

static int32 stopDevice();

static int32 startDevice() {
    g.window = makeWindow();
    system.keepWindow = false;
    if(!g.window)
        return fail("can't create the window");
    if(system.engineWindow)
        *system.engineWindow = g.window;
    g.device = gpu::Device::systemDefault();
    if(!g.device) {
        stopDevice();
        return fail("no Metal device");
    }
    g.queue = g.device->newQueue();
    g.layer = g.device->newLayer(static_cast<platform::Window *>(g.window));
    snprintf(mtlCaps.deviceName, sizeof(mtlCaps.deviceName), "%s", g.device->name());
    fprintf(stderr, "Metal backend: %s\n", mtlCaps.deviceName);
    mtlCaps.isCpu = g.device->isCpu();
    mtlCaps.bcSupported = g.device->supportsBlockCompression();
    mtlCaps.maxAnisotropy = g.device->isCpu() ? 1 : 16; // costs three times the whole rest of a frame there
    mtlCaps.maxSamples = maxSamples(g.device.get());
    mtlCaps.maxPictureSize = g.device->largestTexture();
    // Where the processor draws, twice the bytes a pixel would cost a good part of the frame rate.
    setLayerFormat(system.wantsEdr && !getenv("DISABLE_EDR") && !g.device->isCpu());
    g.depthFormat = g.device->isCpu() ? gpu::PixelFormat::DEPTH24_STENCIL8 : gpu::PixelFormat::DEPTH32_FLOAT_STENCIL8;
    g.numSamples = g.device->isCpu() ? 1 : chooseSamples(system.requestedSamples); // the same holds for samples
    g.drawableWidth = g.drawableHeight = 0;
    updateDrawableSize();

    std::string error;
    g.library = g.device->newLibrary(engineShaders, &error);
    if(!g.library) {
        fprintf(stderr, "Metal: can't load the shader library: %s\n", error.c_str());
        stopDevice();
        return 0;
    }
    if(!openFrames() || !makeDefaults() || !openDrawState()) {
        stopDevice();
        return 0;
    }
    mfxDeviceInit();
    openAhead(g.device.get());
    return 1;
}

static int32 stopDevice() {
    closeAhead();
    closeFrames();
    closeCameras();
    mfxDeviceTerm();
    closePipelines();
    closeDrawState();
    closeSamplers();
    void *window = g.window;
    const int32 width = g.initialWidth, height = g.initialHeight;
    g = {};
    g.initialWidth = width;
    g.initialHeight = height;
    if(system.engineWindow)
        *system.engineWindow = nullptr;
    if(system.keepWindow && !(system.modes[system.currentMode].flags & VIDEOMODE_FULLSCREEN))
        system.keptWindow = window;
    else
        platformDestroyWindow(window);
    return 1;
}

static int32 deviceSystem(DeviceReq request, void *argument, int32 number) {
    switch(request) {
    case REQ_START: return startDevice();
    case REQ_STOP: return stopDevice();
    case REQ_OPEN: return openDevice(static_cast<EngineOpenParams *>(argument));
    case REQ_CLOSE:
        RW_FREE(system.modes);
        system.modes = nullptr;
        system.numModes = 0;
        mtlCaps = {}; // textures for another back end are not made by what this device could do
        return 1;
    case REQ_FINALIZE: return 1;
    case REQ_GETNUMSUBSYSTEMS: return system.numMonitors;
    case REQ_GETCURRENTSUBSYSTEM: return system.currentMonitor;
    case REQ_SETSUBSYSTEM:
        system.numMonitors = platformNumMonitors();
        if(number < 0 || number >= system.numMonitors)
            return 0;
        system.currentMonitor = number;
        return 1;
    case REQ_GETSUBSYSTEMINFO: {
        system.numMonitors = platformNumMonitors();
        if(number < 0 || number >= system.numMonitors)
            return 0;
        SubSystemInfo *info = static_cast<SubSystemInfo *>(argument);
        snprintf(info->name, sizeof(info->name), "%s", platformMonitorName(number));
        return 1;
    }
    case REQ_GETNUMVIDEOMODES: return system.numModes;
    case REQ_GETCURRENTVIDEOMODE: return system.currentMode;
    case REQ_SETVIDEOMODE:
        if(number < 0 || number >= system.numModes)
            return 0;
        system.currentMode = number;
        return 1;
    case REQ_GETVIDEOMODEINFO: {
        if(number < 0 || number >= system.numModes)
            return 0;
        const VideoModeEntry &entry = system.modes[number];
        *static_cast<VideoMode *>(argument) = { entry.mode.width, entry.mode.height, entry.depth, entry.flags };
        return 1;
    }
    case REQ_GETMAXMULTISAMPLING: return std::max(mtlCaps.maxSamples, 1);
    case REQ_GETMULTISAMPLING: return std::max(int32(system.requestedSamples), 1);
    case REQ_SETMULTISAMPLING: system.requestedSamples = number; return 1;
    }
    return 0;
}

const Device renderdevice = {
    0.0f,
    1.0f,
    beginUpdate,
    endUpdate,
    clearCamera,
    showRaster,
    rasterRenderFast,
    setRenderState,
    getRenderState,
    im2DRenderLine,
    im2DRenderTriangle,
    im2DRenderPrimitive,
    im2DRenderIndexedPrimitive,
    im3DTransform,
    im3DRenderPrimitive,
    im3DRenderIndexedPrimitive,
    im3DEnd,
    deviceSystem,
};

// ---------------------------------------------------------------- the platform's driver

static void *driverOpen(void *object, int32, int32) {
    Driver *driver = static_cast<Driver *>(object);
    driver->defaultPipeline = makeDefaultPipeline();
    driver->rasterNativeOffset = nativeRasterOffset;
    installRasterFunctions(driver);
    return object;
}

static void *driverClose(void *object, int32, int32) {
    Driver *driver = static_cast<Driver *>(object);
    driver->defaultPipeline->destroy();
    driver->defaultPipeline = engine->emptyPipeline;
    return object;
}

void registerPlatformPlugins() {
    Driver::s_plglist[PLATFORM_MTL].registerPlugin(0, PLATFORM_MTL, driverOpen, driverClose, nullptr);
    registerNativeRaster();
}

const Backend backend = { &renderdevice, registerPlatformPlugins, initSkin, initMatFX };

} // namespace mtl
} // namespace rw
