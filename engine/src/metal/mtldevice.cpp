#include "metal/mtlglobals.h"
#include "metal/mtlplatform.h"
#include "shaders/engineShaders.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <unordered_map>

namespace rw {
namespace mtl {

MtlGlobals mtlGlobals;
MtlCaps mtlCaps;
DrawStatistics drawStatistics;
std::counting_semaphore<FRAMES_IN_FLIGHT> frameSemaphore(FRAMES_IN_FLIGHT);

static MtlGlobals &g = mtlGlobals;

static const uint32 RING_SIZE = 0x2000000; // bytes a frame
static const uint32 RING_ALIGNMENT = 256;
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
    VideoModeEntry *modes; // the first is the desktop's, in a window
    int32 numModes;
    int32 currentMode;
    char windowTitle[256];
    void **engineWindow;
    bool keepWindow;
    void *keptWindow;
} system;

static int32 fail(int line, const char *message) {
    return reportError(__FILE__, line, MODULE_METAL, ERR_GENERAL, message), 0;
}

// ---------------------------------------------------------------- frames and encoders

static void takeFrameSlot() {
    if(g.frameSlotHeld)
        return;
    submitUploads();
    frameSemaphore.acquire();
    g.frameSlotHeld = true;
    g.frameIndex = (g.frameIndex + 1) % FRAMES_IN_FLIGHT;
    g.ringOffset = 0;
}

gpu::CommandBuffer *getCommandBuffer() {
    if(!g.commandBuffer) {
        takeFrameSlot();
        g.commandBuffer = g.queue->commandBuffer();
    }
    return g.commandBuffer.get();
}

void endEncoder() {
    while(g.openDebugGroups > 0)
        popDebugGroup();
    if(g.renderEncoder)
        g.renderEncoder->end();
    g.renderEncoder = nullptr;
}

void endBlitEncoder() {
    if(g.blitEncoder)
        g.blitEncoder->end();
    g.blitEncoder = nullptr;
}

gpu::BlitEncoder *getBlitEncoder() {
    endEncoder();
    if(!g.blitEncoder)
        g.blitEncoder = getCommandBuffer()->blitEncoder();
    return g.blitEncoder.get();
}

static void resetClearFlags() { g.clearColorFlag = g.clearDepthFlag = g.clearStencilFlag = false; }

// A clear rides on the next pass. Where no pass would follow, this one does nothing else.
void performPendingClear() {
    if(!g.renderEncoder && (g.clearColorFlag || g.clearDepthFlag || g.clearStencilFlag))
        getEncoder();
}

gpu::RenderEncoder *getEncoder() {
    if(g.renderEncoder)
        return g.renderEncoder.get();
    endBlitEncoder();
    if(!g.passColor)
        return nullptr;

    gpu::RenderPass pass;
    pass.colour[0].texture = g.passColor.get();
    pass.colour[0].load = g.clearColorFlag ? gpu::Load::CLEAR : gpu::Load::KEEP;
    std::copy(std::begin(g.clearColor), std::end(g.clearColor), pass.colour[0].clear);
    if(g.passColor == g.sceneColorMSAA)
        pass.colour[0].resolve = g.sceneColor.get();
    if(g.passDepth) {
        pass.depth = g.passDepth.get();
        pass.depthLoad = g.clearDepthFlag ? gpu::Load::CLEAR : gpu::Load::KEEP;
        pass.stencilLoad = g.clearStencilFlag ? gpu::Load::CLEAR : gpu::Load::KEEP;
    }
    resetClearFlags();

    g.renderEncoder = getCommandBuffer()->renderEncoder(pass);
    g.renderEncoder->setViewport(g.viewport);
    g.renderEncoder->setScissor(g.scissor);
    g.renderEncoder->setConstantBuffer(g.defaultAttributes.get(), 0);
    resetBound();
    return g.renderEncoder.get();
}

void setPassTarget(gpu::Texture *color, gpu::Texture *depth) {
    if(g.passColor.get() == color && g.passDepth.get() == depth)
        return;
    performPendingClear();
    endEncoder();
    resetClearFlags();
    g.passColor = gpu::Ref<gpu::Texture>(color);
    g.passDepth = gpu::Ref<gpu::Texture>(depth);
}

void submitAndWait() {
    performPendingClear();
    endEncoder();
    endBlitEncoder();
    if(!g.commandBuffer)
        return;
    g.commandBuffer->commit();
    g.commandBuffer->waitUntilCompleted();
    g.commandBuffer = nullptr;
}

static RingSlice ownBuffer(uint32 length) {
    const gpu::Ref<gpu::Buffer> own = g.device->newBuffer(length, "one-off");
    return { own, 0, own ? own->contents() : nullptr };
}

RingSlice ringAlloc(uint32 length) {
    getCommandBuffer();
    const uint32 aligned = (g.ringOffset + RING_ALIGNMENT - 1) & ~(RING_ALIGNMENT - 1);
    if(RING_SIZE < uint64(aligned) + length)
        return ownBuffer(length);
    g.ringOffset = aligned + length;
    const gpu::Ref<gpu::Buffer> &ring = g.rings[g.frameIndex];
    return { ring, aligned, static_cast<uint8 *>(ring->contents()) + aligned };
}

gpu::BlitEncoder *getUploadEncoder() {
    if(g.frameSlotHeld)
        return getBlitEncoder();
    if(!g.uploadEncoder) {
        g.uploads = g.queue->commandBuffer();
        g.uploadEncoder = g.uploads->blitEncoder("uploads");
    }
    return g.uploadEncoder.get();
}

RingSlice uploadAlloc(uint32 length) { return g.frameSlotHeld ? ringAlloc(length) : ownBuffer(length); }

void submitUploads() {
    if(!g.uploads)
        return;
    g.uploadEncoder->end();
    g.uploadEncoder = nullptr;
    g.uploads->commit();
    g.uploads = nullptr;
}

// ---------------------------------------------------------------- cameras

static void updateDrawableSize() {
    int32 width, height;
    platformGetFramebufferSize(g.window, &width, &height);
    if(width <= 0 || height <= 0 || (width == g.drawableWidth && height == g.drawableHeight))
        return;
    g.drawableWidth = width;
    g.drawableHeight = height;
    g.layer->setSize(width, height);
}

static void setTargetFromCamera(Raster *frameBuffer, Raster *zBuffer) {
    const bool isScreen = frameBuffer->parent->type == Raster::CAMERA;
    if(isScreen) {
        updateDrawableSize();
        int32 width = g.drawableWidth, height = g.drawableHeight;
        mapMetalFXSize(&width, &height);
        ensureSceneTargets(width, height);
    }
    gpu::Texture *color = rasterTexture(frameBuffer);
    if(color && color == g.sceneColor.get() && g.sceneColorMSAA)
        color = g.sceneColorMSAA.get();
    gpu::Texture *depth = !zBuffer ? nullptr : isScreen ? g.sceneDepth.get() : rasterTexture(zBuffer);
    if(depth && color && (depth->width() < color->width() || depth->height() < color->height()))
        depth = nullptr;
    if(!color)
        return setPassTarget(nullptr, nullptr);

    const int32 left = std::max(frameBuffer->offsetX, 0), top = std::max(frameBuffer->offsetY, 0);
    const int32 right = std::min(frameBuffer->offsetX + frameBuffer->width, int32(color->width()));
    const int32 bottom = std::min(frameBuffer->offsetY + frameBuffer->height, int32(color->height()));
    PassState pass = { gpu::Ref<gpu::Texture>(color), gpu::Ref<gpu::Texture>(depth), {}, {} };
    pass.viewport = { double(frameBuffer->offsetX),
                      double(frameBuffer->offsetY),
                      double(frameBuffer->width),
                      double(frameBuffer->height),
                      0.0,
                      1.0 };
    pass.scissor = { uint32(left), uint32(top), uint32(std::max(right - left, 0)), uint32(std::max(bottom - top, 0)) };
    if(isScreen)
        mfxRedirectToUI(pass);
    setPass(pass);
}

PassState savePass() { return { g.passColor, g.passDepth, g.viewport, g.scissor }; }

void setPass(const PassState &pass) {
    setPassTarget(pass.colour.get(), pass.depth.get());
    g.viewport = pass.viewport;
    g.scissor = pass.scissor;
    if(g.renderEncoder) {
        g.renderEncoder->setViewport(g.viewport);
        g.renderEncoder->setScissor(g.scissor);
    }
}

// The camera looks along its frame's third row. Its first row points to the left edge of the picture, so x is mirrored.
static void makeViewMatrix(Camera *camera, RawMatrix *out) {
    Matrix inverse;
    Matrix::invert(&inverse, camera->getFrame()->getLTM());
    *out = { inverse.right, 0.0f, inverse.up, 0.0f, inverse.at, 0.0f, inverse.pos, 1.0f };
    out->right.x = -out->right.x;
    out->up.x = -out->up.x;
    out->at.x = -out->at.x;
    out->pos.x = -out->pos.x;
}

static void makeProjectionMatrix(const Camera *camera, RawMatrix *out) {
    const float32 invX = 1.0f / camera->viewWindow.x, invY = 1.0f / camera->viewWindow.y;
    const float32 offsetX = camera->viewOffset.x * invX, offsetY = camera->viewOffset.y * invY;
    const float32 invDepth = 1.0f / (camera->farPlane - camera->nearPlane);
    const bool isPerspective = camera->projection == Camera::PERSPECTIVE;
    const float32 scale = isPerspective ? camera->farPlane * invDepth : invDepth;
    out->right = { invX, 0.0f, 0.0f };
    out->rightw = 0.0f;
    out->up = { 0.0f, invY, 0.0f };
    out->upw = 0.0f;
    out->at = { offsetX, offsetY, scale };
    out->atw = isPerspective ? 1.0f : 0.0f;
    out->pos = { -offsetX, -offsetY, -camera->nearPlane * scale };
    out->posw = isPerspective ? 0.0f : 1.0f;
}

static void beginUpdate(Camera *camera) {
    makeViewMatrix(camera, &camera->deviceView);
    makeProjectionMatrix(camera, &camera->deviceProjection);
    setTargetFromCamera(camera->frameBuffer, camera->zBuffer);
    const bool isScreen = camera->frameBuffer->parent->type == Raster::CAMERA;
    if(isScreen && mfxFrameTracking() && camera->projection == Camera::PERSPECTIVE) {
        float32 *projection = &camera->deviceProjection.right.x;
        mfxFrameCapture(&mtlMfx.frame, camera, &camera->deviceView.right.x, projection, 0);
        mfxFrameJitterProj(&mtlMfx.frame, projection, g.renderWidth, g.renderHeight);
    }
    setViewMatrix(&camera->deviceView.right.x);
    setProjectionMatrix(&camera->deviceProjection.right.x);
    setFogPlanes(camera->fogPlane, camera->farPlane);
}

static void endUpdate(Camera *) {}

static std::unordered_map<uint32, gpu::Ref<gpu::RenderPipeline>> clearPipelines;
static gpu::Ref<gpu::DepthStencilState> clearDepthStates[8]; // by ClearMode

static gpu::RenderPipeline *findClearPipeline(uint32 mode) {
    const gpu::PixelFormat depthFormat = g.passDepth ? g.passDepth->format() : gpu::PixelFormat::NONE;
    const uint32 key = uint32(g.passColor->format()) | uint32(depthFormat) << 10 | (mode & CLEAR_COLOR) << 20 |
                       g.passColor->samples() << 21;
    const auto [found, isNew] = clearPipelines.try_emplace(key);
    if(isNew) {
        gpu::RenderPipelineDesc desc;
        desc.vertex = clearShader->vertex.get();
        desc.fragment = clearShader->fragment.get();
        desc.colour[0].format = g.passColor->format();
        desc.colour[0].write = mode & CLEAR_COLOR;
        desc.depthFormat = depthFormat;
        desc.samples = g.passColor->samples();
        found->second = g.device->newRenderPipeline(desc);
    }
    return found->second.get();
}

static gpu::DepthStencilState *findClearDepthState(uint32 mode) {
    gpu::Ref<gpu::DepthStencilState> &state = clearDepthStates[mode & 7];
    if(!state) {
        gpu::DepthStencilDesc desc;
        desc.depthWrite = mode & CLEAR_DEPTH;
        desc.stencil = mode & CLEAR_STENCIL;
        desc.pass = gpu::StencilOp::ZERO;
        state = g.device->newDepthStencilState(desc);
    }
    return state.get();
}

// Part of a target is cleared by drawing over it.
static void clearByDrawing(const RGBA &color, uint32 mode) {
    gpu::RenderEncoder *encoder = getEncoder();
    gpu::RenderPipeline *pipeline = encoder ? findClearPipeline(mode) : nullptr;
    if(!pipeline)
        return;

    const float32 block[8] = { 1.0f,
                               0.0f,
                               0.0f,
                               0.0f, // the depth
                               color.red / 255.0f,
                               color.green / 255.0f,
                               color.blue / 255.0f,
                               color.alpha / 255.0f };
    encoder->setPipeline(pipeline);
    encoder->setDepthStencilState(findClearDepthState(mode));
    encoder->setStencilReference(0);
    encoder->setCull(gpu::Cull::NONE);
    encoder->setBytes(5, block, sizeof(block));
    encoder->draw(gpu::Primitive::TRIANGLES, 0, 3);
    resetBound();
}

static void clearCamera(Camera *camera, RGBA *color, uint32 mode) {
    setTargetFromCamera(camera->frameBuffer, camera->zBuffer);
    if(!g.passColor)
        return;
    const Raster *target = camera->frameBuffer;
    const bool isWhole = target->offsetX == 0 && target->offsetY == 0 &&
                         uint32(target->width) >= g.passColor->width() &&
                         uint32(target->height) >= g.passColor->height();
    if(!isWhole)
        return clearByDrawing(*color, mode);
    if(g.renderEncoder) {
        endEncoder();
        resetClearFlags();
    }
    if(mode & CLEAR_COLOR) {
        g.clearColorFlag = true;
        const uint8 channels[4] = { color->red, color->green, color->blue, color->alpha };
        std::transform(channels, channels + 4, g.clearColor, [](uint8 channel) { return channel / 255.0; });
    }
    g.clearDepthFlag |= mode & CLEAR_DEPTH && g.passDepth;
    g.clearStencilFlag |= mode & CLEAR_STENCIL && g.passDepth;
}

static int32 rasterRenderFast(Raster *raster, int32 x, int32 y) {
    Raster *target = Raster::getCurrentContext();
    if(!target || target->type != Raster::CAMERATEXTURE || raster->type != Raster::CAMERA)
        return 0;
    gpu::Texture *from = rasterTexture(raster), *to = rasterTexture(target);
    if(!from || !to || x < 0 || y < 0)
        return 0;
    performPendingClear();
    const int32 top = std::max(int32(from->height()) - raster->height, 0);
    const int32 width = std::min({ raster->width, int32(from->width()), int32(to->width()) - x });
    const int32 height = std::min({ raster->height, int32(from->height()) - top, int32(to->height()) - y });
    if(width < 1 || height < 1 || from->samples() != 1 || from->format() != to->format())
        return 0;
    const bool isWhole = x == 0 && y == 0 && uint32(width) == from->width() && uint32(height) == from->height();
    if(isWhole && g.device->isCpu()) { // a copy would wait until everything before it is drawn
        endEncoder();
        endBlitEncoder();
        copyByDrawing(to, from);
        return 1;
    }
    getBlitEncoder()->copy(from, 0, { 0, uint32(top), uint32(width), uint32(height) }, to, 0, x, y);
    endBlitEncoder();
    return 1;
}

static void showRaster(Raster *, uint32 flags) {
    performPendingClear();
    presentFrame(flags);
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
    g.colorFormat = edr ? gpu::PixelFormat::RGBA16_FLOAT : gpu::PixelFormat::RGBA8;
}

static uint32 chooseSamples(uint32 requested) {
    uint32 samples = requested >= 8 ? 8 : requested >= 4 ? 4 : requested >= 2 ? 2 : 1;
    while(samples > 1 && !g.device->supportsSamples(samples))
        samples /= 2;
    if(samples > 1)
        fprintf(stderr, "Metal: %ux MSAA\n", samples);
    return samples;
}

int32 reconfigure(int32 edr, uint32 samples) {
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
        return fail(__LINE__, "no monitor");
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

// What every frame needs; false when the device has no memory for it.
static bool makeFrameData() {
    for(gpu::Ref<gpu::Buffer> &ring : g.rings) {
        ring = g.device->newBuffer(RING_SIZE, "frame data");
        if(!ring)
            return false;
    }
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
        return fail(__LINE__, "can't create the window");
    if(system.engineWindow)
        *system.engineWindow = g.window;
    g.device = gpu::Device::systemDefault();
    if(!g.device) {
        stopDevice();
        return fail(__LINE__, "no Metal device");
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
    setLayerFormat(!getenv("DISABLE_EDR") && !g.device->isCpu());
    g.depthFormat = gpu::PixelFormat::DEPTH32_FLOAT_STENCIL8;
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
    if(!makeFrameData() || !openDrawState()) {
        stopDevice();
        return 0;
    }
    mfxDeviceInit();
    return 1;
}

static int32 stopDevice() {
    submitUploads();
    submitAndWait();
    resetClearFlags();
    if(g.frameSlotHeld) {
        frameSemaphore.release();
        g.frameSlotHeld = false;
    }
    for(int32 i = 0; i < FRAMES_IN_FLIGHT; i++) // all frames under way have been drawn
        frameSemaphore.acquire();
    frameSemaphore.release(FRAMES_IN_FLIGHT);

    clearPipelines.clear();
    std::fill(std::begin(clearDepthStates), std::end(clearDepthStates), nullptr);
    mfxDeviceTerm();
    closePipelines();
    closeDrawState();
    closeRasters();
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

// A group may begin before there is an encoder, and last longer than one.
void pushDebugGroup(const char *name) {
    if(!g.renderEncoder)
        return;
    g.renderEncoder->pushDebugGroup(name);
    g.openDebugGroups++;
}
void popDebugGroup() {
    if(!g.renderEncoder || g.openDebugGroups == 0)
        return;
    g.renderEncoder->popDebugGroup();
    g.openDebugGroups--;
}

} // namespace mtl
} // namespace rw
