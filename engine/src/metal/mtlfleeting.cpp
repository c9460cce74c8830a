#include "metal/mtlglobals.h"

// What is seen for one frame or hardly more, as rain, sparks and flashes. The temporal scaler believes only what it saw
// for some frames, so it is told where they are: the scene is kept as it was before they were drawn, and compared.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

static gpu::Ref<gpu::RenderPipeline> pipeline;
static gpu::Ref<gpu::Texture> sceneBefore, places;
static bool isDrawing, hasPlaces; // in this frame

static bool ensureTextures() {
    const gpu::Texture &scene = *g.sceneColor;
    const auto fits = [&scene](const gpu::Ref<gpu::Texture> &texture) {
        return texture && texture->width() == scene.width() && texture->height() == scene.height();
    };
    if(!fits(sceneBefore) || sceneBefore->format() != scene.format())
        sceneBefore = newPrivateTexture(scene.format(), scene.width(), scene.height(), gpu::USAGE_READ, "scene before");
    if(!fits(places))
        places = newPrivateTexture(gpu::PixelFormat::RGBA8, scene.width(), scene.height(),
                                   gpu::USAGE_READ | gpu::USAGE_TARGET, "fleeting things");
    return sceneBefore && places;
}

void fleetingBegin() {
    isDrawing =
        mtlMfx.scale != 0 && mtlMfx.upscaleActive && g.sceneColor && g.passColor == g.sceneColor && ensureTextures();
    if(!isDrawing)
        return;
    performPendingClear();
    getBlitEncoder()->copy(g.sceneColor.get(), 0, { 0, 0, g.sceneColor->width(), g.sceneColor->height() },
                           sceneBefore.get(), 0, 0, 0);
    endBlitEncoder();
}

void fleetingEnd() {
    if(!isDrawing)
        return;
    isDrawing = false;
    endEncoder();
    if(!pipeline)
        pipeline = makePipe("mfx_fleeting_fs", places->format(), gpu::PixelFormat::NONE, true);
    const gpu::Ref<gpu::RenderEncoder> encoder =
        fullscreenPass(places.get(), hasPlaces ? gpu::Load::KEEP : gpu::Load::CLEAR, "fleeting things");
    encoder->setPipeline(pipeline.get());
    encoder->setTexture(0, g.sceneColor.get());
    encoder->setTexture(1, sceneBefore.get());
    encoder->draw(gpu::Primitive::TRIANGLES, 0, 3);
    encoder->end();
    hasPlaces = true;
}

gpu::Texture *takeFleeting() {
    const bool isKnown =
        hasPlaces && places->width() == g.sceneColor->width() && places->height() == g.sceneColor->height();
    hasPlaces = false;
    return isKnown ? places.get() : nullptr;
}

void fleetingTerm() {
    pipeline = nullptr;
    sceneBefore = places = nullptr;
    isDrawing = hasPlaces = false;
}

} // namespace mtl
} // namespace rw
