#include "metal/mtlglobals.h"

#include "upscale/FrameInterpolator.h"
#include "upscale/TemporalScaler.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

// How large the scene is drawn, and where the 2D layer goes meanwhile.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;
MtlMfx mtlMfx;
static PassState beforeSplit;

static bool isSetTo(const char *variable, char first) {
    const char *value = getenv(variable);
    return value && *value == first;
}

// ---------------------------------------------------------------- settings

void mfxConfigure(int32 scalePercent, int32 upscale, int32 interp) {
    mtlMfx.requestedScale = scalePercent;
    mtlMfx.requestUpscale = upscale;
    mtlMfx.requestInterp = interp;
    mtlMfx.configured = 1;
}

void mapMetalFXSize(int32 *width, int32 *height) {
    if(mtlMfx.scale == 0)
        return;
    for(int32 *size : { width, height }) {
        const int32 least = mtlMfx.threeTimes ? (*size + 2) / 3 : (*size + 1) / 2;
        *size = std::max(std::min(mtlMfx.scale * *size / 100, *size), least);
    }
}

void mfxDeviceInit() {
    MtlMfx &m = mtlMfx;
    m.scale = m.configured && m.requestedScale >= 33 && m.requestedScale <= 100 ? m.requestedScale : 0;
    m.threeTimes = m.upscaleActive = m.interpActive = m.vsyncPacing = 0;
    m.objMotionValid = m.uiSplitActive = m.uiDrawn = m.isStretched = 0;
    m.interpMode = 1;
    mfxFrameInit(&m.frame);
    const char *showMotion = getenv("RW_MFX_SHOW_MOTION");
    m.showMotion = showMotion && *showMotion != '0';
    if(m.scale == 0)
        return;
    const bool isSingleSampled = g.numSamples < 2;
    m.upscaleActive = m.requestUpscale && isSingleSampled && upscale::TemporalScaler::isSupported(*g.device);
    m.interpActive = m.requestInterp && isSingleSampled && upscale::FrameInterpolator::isSupported(*g.device);
    m.vsyncPacing = m.interpActive && isSetTo("RW_MFX_INTERP_PACING", 's');
    if(m.requestInterp && !m.interpActive)
        fprintf(stderr, "MetalFX: frame generation unavailable\n");
    if(m.scale <= 49) {
        m.threeTimes = m.upscaleActive && upscale::TemporalScaler::maxInputScale(*g.device) >= 3.0f;
        if(!m.threeTimes)
            m.scale = 50;
    }
    int32 width = g.drawableWidth, height = g.drawableHeight;
    mapMetalFXSize(&width, &height);
    fprintf(stderr, "MetalFX: rendering at %d%% (%dx%d)\n", m.scale, width, height);
    if(m.upscaleActive) {
        mfxFrameStartTemporal(&m.frame, m.threeTimes);
        fprintf(stderr, "MetalFX: temporal upscaling active\n");
    } else if(m.requestUpscale)
        fprintf(stderr, "MetalFX: temporal upscaling unavailable, presenting without upscaling\n");
    if(m.interpActive)
        fprintf(stderr, "MetalFX: frame generation active (%s pacing)\n", m.vsyncPacing ? "vsync" : "half-interval");
    if(m.scale == 100 && !m.upscaleActive && !m.interpActive)
        m.scale = 0; // nothing to do: no pass for it
}

void mfxDeviceTerm() {
    mtlMfx.uiColour = mtlMfx.uiDepth = mtlMfx.uiTarget = nullptr;
    mtlMfx.uiSplitActive = mtlMfx.uiDrawn = mtlMfx.isStretched = 0;
    beforeSplit = {};
    velocityTerm();
    presentTerm();
}

// ---------------------------------------------------------------- questions in each frame

bool mfxFrameTracking() { return mtlMfx.scale != 0 && (mtlMfx.upscaleActive || mtlMfx.interpActive); }

void mfxRestartJitter() {
    if(mtlMfx.upscaleActive)
        mfxFrameRestartJitter(&mtlMfx.frame);
}

void mfxSetFrameInterpMode(int32 mode) {
    static const char *const wanted = getenv("RW_MFX_INTERP_MODE");
    mtlMfx.interpMode = wanted ? atoi(wanted) : mode;
}

void mfxShowMotionDebug(int32 on) { mtlMfx.showMotion = on; }

// ---------------------------------------------------------------- the 2D layer

bool isScene(const gpu::Texture *texture) {
    return texture && (texture == g.sceneColor.get() || texture == g.sceneColorMSAA.get());
}

static bool makeTexture(gpu::Ref<gpu::Texture> &texture, gpu::PixelFormat format, const char *label) {
    const uint32 width = g.layer->width(), height = g.layer->height();
    if(!texture || texture->width() != width || texture->height() != height)
        texture = newPrivateTexture(format, width, height, gpu::USAGE_READ | gpu::USAGE_TARGET, label);
    return texture != nullptr;
}

// With frames between frames, or a scene that is still growing, the layer waits apart from it. Where the scene is only
// stretched that happens now, and the layer is drawn straight onto it.
void uiSplitBegin() {
    MtlMfx &m = mtlMfx;
    if(m.uiSplitActive || m.scale == 0 || isSetTo("RW_MFX_UISPLIT", '0') || !isScene(g.passColor.get()) ||
       g.layer->width() < 1 || g.layer->height() < 1)
        return;
    if(!makeTexture(m.uiDepth, g.depthFormat, "UI layer depth"))
        return;
    beforeSplit = savePass();
    performPendingClear();
    gpu::Texture *layer = nullptr;
    if(mfxFrameTracking()) {
        if(makeTexture(m.uiColour, gpu::PixelFormat::RGBA8, "UI layer"))
            layer = m.uiColour.get();
    } else {
        endEncoder();
        layer = stretchScene();
        m.isStretched = layer != nullptr;
    }
    if(!layer)
        return;
    m.uiTarget = gpu::Ref<gpu::Texture>(layer);
    m.uiSplitActive = 1;
    PassState pass = beforeSplit;
    mfxRedirectToUI(pass);
    setPass(pass);
    g.clearColorFlag = !m.isStretched;
    std::fill(std::begin(g.clearColor), std::end(g.clearColor), 0.0);
    g.clearDepthFlag = g.clearStencilFlag = pass.depth != nullptr;
}

void mfxRedirectToUI(PassState &pass) {
    const MtlMfx &m = mtlMfx;
    if(!m.uiSplitActive || !isScene(pass.colour.get()))
        return;
    pass.colour = m.uiTarget;
    if(pass.depth)
        pass.depth = m.uiDepth;
    const double fx = double(pass.colour->width()) / g.renderWidth, fy = double(pass.colour->height()) / g.renderHeight;
    pass.viewport.x *= fx;
    pass.viewport.y *= fy;
    pass.viewport.width *= fx;
    pass.viewport.height *= fy;
    const auto round = [](double value) { return int64_t(value + 0.5); };
    const gpu::Rect s = pass.scissor;
    const int64_t left = round(s.x * fx), top = round(s.y * fy);
    const int64_t right = std::min<int64_t>(round((s.x + s.width) * fx), pass.colour->width());
    const int64_t bottom = std::min<int64_t>(round((s.y + s.height) * fy), pass.colour->height());
    pass.scissor = { uint32(left), uint32(top), uint32(std::max<int64_t>(right - left, 0)),
                     uint32(std::max<int64_t>(bottom - top, 0)) };
}

void uiSplitEnd() {
    if(!mtlMfx.uiSplitActive)
        return;
    getEncoder(); // a layer with nothing on it is cleared too
    endEncoder();
    mtlMfx.uiSplitActive = 0;
    mtlMfx.uiDrawn = !mtlMfx.isStretched;
    mtlMfx.uiTarget = nullptr;
    setPass(beforeSplit);
    beforeSplit = {};
}

} // namespace mtl
} // namespace rw
