#include "metal/mtlglobals.h"

#include <atomic>
#include <memory>
#include <unordered_map>
#include <vector>

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

static std::unordered_map<uint32, gpu::Ref<gpu::RenderPipeline>> blitPipelines; // by the target's format

// Stretches the scene over a target, whatever formats and sizes the two have.
static void drawSceneInto(gpu::Texture *target) {
    gpu::Ref<gpu::RenderPipeline> &pipeline = blitPipelines[uint32(target->format())];
    if(!pipeline) {
        gpu::RenderPipelineDesc desc;
        desc.vertex = blitShader->vertex.get();
        desc.fragment = blitShader->fragment.get();
        desc.colour[0].format = target->format();
        pipeline = g.device->newRenderPipeline(desc);
    }
    gpu::RenderPass pass;
    pass.colour[0].texture = target;
    pass.colour[0].load = gpu::Load::DONT_CARE;
    pass.label = "present";
    const gpu::Ref<gpu::RenderEncoder> encoder = getCommandBuffer()->renderEncoder(pass);
    encoder->setPipeline(pipeline.get());
    encoder->setTexture(0, g.sceneColor.get());
    // Pixel by pixel, where nothing is stretched: cheaper for a processor, and the same picture.
    if(target->width() == g.sceneColor->width() && target->height() == g.sceneColor->height())
        encoder->setSampler(0, makeSampler(Texture::NEAREST, Texture::CLAMP, Texture::CLAMP, 1, false));
    encoder->draw(gpu::Primitive::TRIANGLES, 0, 3);
    encoder->end();
}

// ---------------------------------------------------------------- capture

// The frame travels to the processor behind the player's back: nobody waits for it.
struct Capture {
    gpu::Ref<gpu::Buffer> buffer;
    int32 width, height;
    std::atomic<bool> isThere{ false };
};
static bool captureWanted;
static std::shared_ptr<Capture> capture;
static std::vector<uint8> capturedPixels; // 3 bytes each

void mfxRequestOutputCapture() {
    captureWanted = true;
    capture = nullptr;
    capturedPixels.clear();
}

static void captureScene() {
    gpu::TextureDesc desc;
    desc.width = g.layer->width();
    desc.height = g.layer->height();
    desc.usage = gpu::USAGE_READ | gpu::USAGE_TARGET;
    desc.label = "capture";
    const gpu::Ref<gpu::Texture> picture = g.device->newTexture(desc);
    const gpu::Ref<gpu::Buffer> pixels = g.device->newBuffer(size_t(desc.width) * desc.height * 4, "capture");
    if(!picture || !pixels) // the next frame may have the memory
        return;
    captureWanted = false;
    drawSceneInto(picture.get());
    capture = std::make_shared<Capture>();
    capture->width = desc.width;
    capture->height = desc.height;
    capture->buffer = pixels;
    const gpu::Ref<gpu::BlitEncoder> blit = getCommandBuffer()->blitEncoder();
    blit->copy(picture.get(), 0, { 0, 0, desc.width, desc.height }, capture->buffer.get(), 0, size_t(desc.width) * 4);
    blit->end();
    getCommandBuffer()->addCompletedHandler([kept = capture](gpu::CommandBuffer &) { kept->isThere = true; });
}

const uint8 *mfxOutputCapture(int32 *width, int32 *height) {
    if(!capture || !capture->isThere)
        return nullptr;
    *width = capture->width;
    *height = capture->height;
    if(capturedPixels.empty()) {
        const size_t numPixels = size_t(capture->width) * capture->height;
        capturedPixels.resize(numPixels * 3);
        const uint8 *in = static_cast<uint8 *>(capture->buffer->contents());
        for(size_t i = 0; i < numPixels; i++)
            conv_RGB888_from_RGB888(&capturedPixels[i * 3], in + i * 4);
    }
    return capturedPixels.data();
}

// ---------------------------------------------------------------- present

enum ShowFlags : uint32 { SHOW_WITH_SYNC = 1 };

void presentFrame(uint32 flags) {
    endEncoder();
    endBlitEncoder();
    if(!g.sceneColor)
        return;
    if(captureWanted)
        captureScene();
    g.layer->setDisplaySync(flags & SHOW_WITH_SYNC);
    if(const gpu::Ref<gpu::Drawable> drawable = g.layer->nextDrawable()) {
        drawSceneInto(drawable->texture());
        getCommandBuffer()->present(drawable.get());
    }
    getCommandBuffer()->addCompletedHandler([](gpu::CommandBuffer &) { frameSemaphore.release(); });
    g.commandBuffer->commit();
    g.commandBuffer = nullptr;
    g.frameSlotHeld = false;
}

void closePresent() {
    blitPipelines.clear();
    capture = nullptr;
    captureWanted = false;
}

} // namespace mtl
} // namespace rw
