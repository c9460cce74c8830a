#include "metal/mtlglobals.h"
#include "metal/mtlplatform.h"

#include <algorithm>
#include <unordered_map>

// What a camera asks of the device: where to draw, from where to look, and to begin with an empty picture.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

void updateDrawableSize() {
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

// The camera looks along its frame's third row. Its first row points to the left edge of the picture, so x is mirrored.
static void makeViewMatrix(Camera *camera, RawMatrix *out) {
    Matrix inverse;
    Matrix::invert(&inverse, camera->getFrame()->getLTM());
    *out = toRaw(inverse);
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

void beginUpdate(Camera *camera) {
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

void endUpdate(Camera *) { isBoxHidden = nullptr; }

// ---------------------------------------------------------------- clears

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

void clearCamera(Camera *camera, RGBA *color, uint32 mode) {
    setTargetFromCamera(camera->frameBuffer, camera->zBuffer);
    if(!g.passColor)
        return;
    const Raster *target = camera->frameBuffer;
    const bool isWhole = target->offsetX == 0 && target->offsetY == 0 &&
                         uint32(target->width) >= g.passColor->width() &&
                         uint32(target->height) >= g.passColor->height();
    if(!isWhole)
        return clearByDrawing(tinted(*color), mode);
    if(g.renderEncoder) {
        endEncoder();
        resetClearFlags();
    }
    if(mode & CLEAR_COLOR) {
        g.clearColorFlag = true;
        const RGBA shown = tinted(*color);
        const uint8 channels[4] = { shown.red, shown.green, shown.blue, shown.alpha };
        std::transform(channels, channels + 4, g.clearColor, [](uint8 channel) { return channel / 255.0; });
    }
    g.clearDepthFlag |= mode & CLEAR_DEPTH && g.passDepth;
    g.clearStencilFlag |= mode & CLEAR_STENCIL && g.passDepth;
}

// ---------------------------------------------------------------- pictures

bool copyPicture(Raster *screen, Raster *target, const Rect &part) {
    gpu::Texture *from = rasterTexture(screen), *to = rasterTexture(target);
    const int32 right = from && to ? std::min({ part.x + part.w, int32(from->width()), int32(to->width()) }) : 0;
    const int32 bottom = from && to ? std::min({ part.y + part.h, int32(from->height()), int32(to->height()) }) : 0;
    const int32 left = std::max(part.x, 0), top = std::max(part.y, 0);
    if(left >= right || top >= bottom || from->samples() != 1 || from->format() != to->format())
        return false;
    const gpu::Rect region = { uint32(left), uint32(top), uint32(right - left), uint32(bottom - top) };
    performPendingClear();
    endEncoder();
    endBlitEncoder();
    if(g.device->isCpu()) { // a copy would wait until everything before it is drawn
        copyByDrawing(to, from, region);
        return true;
    }
    getBlitEncoder()->copy(from, 0, region, to, 0, region.x, region.y);
    endBlitEncoder();
    return true;
}

static PassState beforeSide;

bool sideBegin(Raster *target) {
    gpu::Texture *const texture = rasterTexture(target);
    beforeSide = savePass();
    const gpu::Texture *const screen = beforeSide.colour.get();
    if(!texture || !screen || texture->width() < screen->width() || texture->height() < screen->height()) {
        beforeSide = {};
        return false;
    }
    setPass({ gpu::Ref<gpu::Texture>(texture), {}, beforeSide.viewport, beforeSide.scissor });
    return true;
}

void sideEnd() {
    setPass(beforeSide);
    beforeSide = {};
}

int32 rasterRenderFast(Raster *raster, int32 x, int32 y) {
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
        copyByDrawing(to, from, { 0, 0, uint32(width), uint32(height) });
        return 1;
    }
    getBlitEncoder()->copy(from, 0, { 0, uint32(top), uint32(width), uint32(height) }, to, 0, x, y);
    endBlitEncoder();
    return 1;
}

void showRaster(Raster *, uint32 flags) {
    performPendingClear();
    presentFrame(flags);
}

void closeCameras() {
    clearPipelines.clear();
    std::fill(std::begin(clearDepthStates), std::end(clearDepthStates), nullptr);
}

} // namespace mtl
} // namespace rw
