/*
 * Takes the finished scene picture to the window. presentFrame leads: it closes the open encoders,
 * has the scene enlarged by the temporal scaler or a plain stretch, may have a picture in between
 * made, then draws the result and the 2D layer into one or two drawables and commits. Scaler and
 * interpolator share one motion pass and its copied depth. The window-sized outputs and the depth
 * copies are pairs that change roles from frame to frame, so each pair must turn once a frame at
 * most, before its new half is written.
 */
#include "metal/mtlglobals.h"
#include "metal/mtlplatform.h"

#include "upscale/FrameInterpolator.h"
#include "upscale/TemporalScaler.h"
#include "window/Window.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <unordered_map>
#include <utility>

// The end of a frame: from the scene to what the screen shows. Where the scene is smaller than the window it is
// stretched, by a scaler that knows the frames before where there is one; a picture in between may come first.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

static std::unordered_map<uint32, gpu::Ref<gpu::RenderPipeline>> copyPipelines, uiPipelines; // by the target's format
static gpu::Ref<gpu::RenderPipeline> motionPipeline, motionViewPipeline;
static gpu::Ref<gpu::Texture> motion, noMotion;
static gpu::Ref<gpu::Texture> depthCopy, depthBefore; // of this frame and the last one

// The last two pictures as large as the window.
static gpu::Ref<gpu::Texture> outputs[2];
// Index of this frame's picture; the one at 1 - currentOutput is then the picture before it.
static int32 currentOutput;
static bool isOutputNew; // nothing is known of the frame before

static upscale::TemporalScaler scaler;
// hasScaler holds while the scaler is open for its sizes; isScalerFresh makes the first encode
// after opening a reset.
static bool hasScaler, isScalerFresh;
static upscale::FrameInterpolator interpolator;
// hasHistory tells that an earlier frame left motion and depth behind; it is dropped when those
// textures are made anew or interpolation stops.
static bool hasInterpolator, hasHistory;
static gpu::Ref<gpu::Texture> interpolated;

// Looks both functions up by name and returns null, after a message, if one is missing or the
// pipeline can't be made. A second format of NONE leaves the pass with one target.
gpu::Ref<gpu::RenderPipeline> makePipe(const char *fragmentName, gpu::PixelFormat format, gpu::PixelFormat second,
                                       bool blends, const char *vertexName) {
    std::string error;
    const gpu::Ref<gpu::Function> vertex = g.library->function(vertexName, 0, &error);
    const gpu::Ref<gpu::Function> fragment = g.library->function(fragmentName, 0, &error);
    if(!vertex || !fragment) {
        // The vertex function is looked at first, so when both are missing only that one is named.
        fprintf(stderr, "Metal: presenter function %s missing\n", vertex ? fragmentName : vertexName);
        return nullptr;
    }
    gpu::RenderPipelineDesc desc;
    desc.vertex = vertex.get();
    desc.fragment = fragment.get();
    desc.colour[0].format = format;
    desc.colour[0].blending = blends;
    // The share of the old picture that stays is one minus the source's alpha: at alpha 0.25,
    // three quarters of it remain.
    desc.colour[0].dstColour = desc.colour[0].dstAlpha = gpu::Blend::INV_SRC_ALPHA;
    desc.colour[1].format = second;
    const gpu::Ref<gpu::RenderPipeline> pipeline = g.device->newRenderPipeline(desc, &error);
    if(!pipeline)
        fprintf(stderr, "Metal: presenter pipeline creation failed: %s\n", error.c_str());
    return pipeline;
}

// ---------------------------------------------------------------- full-screen passes

gpu::Ref<gpu::RenderEncoder> fullscreenPass(gpu::Texture *target, gpu::Load load, const char *label) {
    // The encoder comes back open; the caller has to end it before another pass can begin on the
    // same command buffer.
    gpu::RenderPass pass;
    pass.colour[0].texture = target;
    pass.colour[0].load = load;
    pass.label = label;
    return getCommandBuffer()->renderEncoder(pass);
}

static void drawCopy(gpu::RenderEncoder *encoder, gpu::Texture *target, gpu::Texture *source, bool isStretched) {
    // A reference into the map, so a pipeline made below is stored for the next copy to this
    // format.
    gpu::Ref<gpu::RenderPipeline> &pipeline = copyPipelines[uint32(target->format())];
    if(!pipeline) {
        gpu::RenderPipelineDesc desc;
        desc.vertex = blitShader->vertex.get();
        desc.fragment = blitShader->fragment.get();
        desc.colour[0].format = target->format();
        pipeline = g.device->newRenderPipeline(desc);
    }
    encoder->setPipeline(pipeline.get());
    encoder->setTexture(0, source);
    // Pixel by pixel, where nothing is stretched: cheaper for a processor, and the same picture.
    if(!isStretched)
        encoder->setSampler(0, makeSampler(Texture::NEAREST, Texture::CLAMP, Texture::CLAMP, 1, false));
    encoder->draw(gpu::Primitive::TRIANGLES, 0, 6);
}

static void drawCopy(gpu::RenderEncoder *encoder, gpu::Texture *target, gpu::Texture *source) {
    // Equal sizes in both directions mean one source pixel for each target pixel, which is when
    // nearest sampling loses nothing.
    drawCopy(encoder, target, source, target->width() != source->width() || target->height() != source->height());
}

void copyByDrawing(gpu::Texture *target, gpu::Texture *source, const gpu::Rect &part) {
    const gpu::Ref<gpu::RenderEncoder> encoder = fullscreenPass(target, gpu::Load::KEEP, "copy");
    // The viewport has the source's size, not the target's, so pixels keep their coordinates: with
    // a 640x480 source in a larger target, pixel (10, 20) lands on (10, 20). The scissor then
    // limits the writing to the part, and KEEP preserves the rest of the target.
    encoder->setViewport({ 0.0, 0.0, double(source->width()), double(source->height()), 0.0, 1.0 });
    encoder->setScissor(part);
    drawCopy(encoder.get(), target, source, false);
    encoder->end();
}

void encodeFinal(gpu::Texture *target, gpu::Texture *source, gpu::Texture *ui) {
    // The copy covers the whole target, so its old contents needn't be loaded. The 2D layer must
    // come second, since it blends over what the copy left.
    const gpu::Ref<gpu::RenderEncoder> encoder = fullscreenPass(target, gpu::Load::DONT_CARE, "present");
    drawCopy(encoder.get(), target, source);
    if(ui) {
        gpu::Ref<gpu::RenderPipeline> &pipeline = uiPipelines[uint32(target->format())];
        if(!pipeline)
            pipeline = makePipe("mfx_ui_fs", target->format(), gpu::PixelFormat::NONE, true);
        encoder->setPipeline(pipeline.get());
        encoder->setTexture(0, ui);
        encoder->draw(gpu::Primitive::TRIANGLES, 0, 3);
    }
    encoder->end();
}

// ---------------------------------------------------------------- from the scene's size to the window's

// Takes the other of the two pictures, in the right size.
static gpu::Texture *nextOutput() {
    // Turning first leaves last frame's picture untouched under the other index, where the
    // interpolator reads it.
    currentOutput = 1 - currentOutput;
    gpu::Ref<gpu::Texture> &output = outputs[currentOutput];
    const uint32 width = g.layer->width(), height = g.layer->height();
    // Only the picture taken now is checked. After a resize the other one keeps its old size until
    // its own turn, so two frames running count as new.
    isOutputNew =
        !output || output->width() != width || output->height() != height || output->format() != g.sceneColor->format();
    if(isOutputNew)
        output = newPrivateTexture(g.sceneColor->format(), width, height,
                                   gpu::USAGE_READ | gpu::USAGE_TARGET |
                                       (mfxFrameTracking() ? uint32(gpu::USAGE_WRITE) : 0u),
                                   currentOutput ? "MetalFX output 1" : "MetalFX output 0");
    return output.get();
}

static void stretch(gpu::Texture *output) {
    const gpu::Ref<gpu::RenderEncoder> encoder =
        fullscreenPass(output, gpu::Load::DONT_CARE, "MetalFX bilinear upscale");
    drawCopy(encoder.get(), output, g.sceneColor.get());
    encoder->end();
}

gpu::Texture *stretchScene() {
    // This turns the pair of outputs just as enlarge does. A frame must go through one of the two,
    // not both, or the picture just made would pass for the one before; presentFrame chooses by
    // isStretched.
    gpu::Texture *output = nextOutput();
    if(output)
        stretch(output);
    return output;
}

// ---------------------------------------------------------------- motion

static bool ensureMotionResources(uint32 width, uint32 height) {
    // The motion texture's size stands for all three, because they are made together at the
    // scene's size. New ones hold nothing of an earlier frame, hence the loss of history.
    if(!motion || motion->width() != width || motion->height() != height) {
        const uint32 usage = gpu::USAGE_READ | gpu::USAGE_TARGET;
        motion = newPrivateTexture(gpu::PixelFormat::RG16_FLOAT, width, height, usage, "MetalFX motion");
        for(gpu::Ref<gpu::Texture> *depth : { &depthCopy, &depthBefore })
            *depth = newPrivateTexture(gpu::PixelFormat::R32_FLOAT, width, height, usage, "MetalFX depth");
        hasHistory = false;
    }
    if(!motionPipeline)
        motionPipeline = makePipe("mfx_motion_fs", gpu::PixelFormat::RG16_FLOAT, gpu::PixelFormat::R32_FLOAT, false,
                                  "mfx_motion_vs");
    if(!motionViewPipeline)
        motionViewPipeline = makePipe("mfx_motionvis_fs", g.colorFormat, gpu::PixelFormat::NONE, true);
    // One texel of zeros, bound in place of object motion when there is none, so that the shader's
    // second texture slot is filled either way.
    if(!noMotion) {
        noMotion = newPrivateTexture(gpu::PixelFormat::RGBA16_FLOAT, 1, 1, gpu::USAGE_READ, "no motion");
        const uint16 zero[4] = {};
        if(noMotion)
            noMotion->write(0, zero, sizeof(zero));
    }
    // The pipeline for viewing motion is left out of the test: it serves a display option, and
    // encodeMotion checks for it before use.
    return motion && depthCopy && depthBefore && motionPipeline && noMotion;
}

// What the two shaders of motion read.
struct MfxMotionUniforms {
    float32 reproj[16];
    float32 width, height, perWidth, perHeight;
    int32 isValid, hasObjects, pad[2];
};
// 64 bytes of matrix, 16 of sizes and 16 of integers, the padding included, make 96. The block is
// copied to the shaders as raw bytes, so a change here needs the same change there.
static_assert(sizeof(MfxMotionUniforms) == 96);

static void encodeMotion(const MfxFrameParams &params, gpu::Texture *objectMotion) {
    MfxMotionUniforms block = {};
    memcpy(block.reproj, params.reproj, sizeof(block.reproj));
    block.width = float32(motion->width());
    block.height = float32(motion->height());
    block.perWidth = 1.0f / block.width;
    block.perHeight = 1.0f / block.height;
    block.isValid = params.motionValid;
    block.hasObjects = objectMotion != nullptr;

    // Last frame's depth becomes depthBefore, and the older copy is the one overwritten below.
    // Swapping after the pass would hand the scaler the two depths the wrong way round.
    std::swap(depthCopy, depthBefore);
    gpu::RenderPass pass;
    pass.colour[0].texture = motion.get();
    pass.colour[1].texture = depthCopy.get();
    pass.colour[0].load = pass.colour[1].load = gpu::Load::DONT_CARE;
    pass.label = "MetalFX motion pass";
    gpu::Ref<gpu::RenderEncoder> encoder = getCommandBuffer()->renderEncoder(pass);
    encoder->setPipeline(motionPipeline.get());
    encoder->setBytes(1, &block, sizeof(block));
    encoder->setTexture(0, g.sceneDepth.get());
    encoder->setSampler(0, makeSampler(Texture::NEAREST, Texture::CLAMP, Texture::CLAMP, 1, false)); // depths don't mix
    encoder->setTexture(1, objectMotion ? objectMotion : noMotion.get());
    encoder->draw(gpu::Primitive::TRIANGLES, 0, 3);
    encoder->end();
    if(!mtlMfx.showMotion || !motionViewPipeline)
        return;
    // Drawn over the scene itself and before any enlarging, so the view of the motion is scaled
    // along with the picture.
    encoder = fullscreenPass(g.sceneColor.get(), gpu::Load::KEEP, "MetalFX motion view");
    encoder->setPipeline(motionViewPipeline.get());
    encoder->setTexture(2, motion.get());
    encoder->draw(gpu::Primitive::TRIANGLES, 0, 3);
    encoder->end();
}

// ---------------------------------------------------------------- scaler and interpolator

static void ensureScaler() {
    const gpu::Texture &scene = *g.sceneColor;
    const upscale::TemporalScaler::Sizes sizes = { scene.width(), scene.height(), g.layer->width(), g.layer->height(),
                                                   scene.format() };
    // Nothing to do when scaling is off or the open scaler already fits; a change of either size
    // or of the format opens it anew.
    if(!mtlMfx.upscaleActive || (hasScaler && scaler.sizes() == sizes))
        return;
    hasScaler = scaler.open(*g.device, sizes) && ensureMotionResources(scene.width(), scene.height());
    // A scaler just opened has seen no frames, so its first encode has to be a reset.
    isScalerFresh = true;
    if(hasScaler) {
        fprintf(stderr, "MetalFX: temporal scaler %ux%u -> %ux%u\n", sizes.inputWidth, sizes.inputHeight,
                sizes.outputWidth, sizes.outputHeight);
        return;
    }
    fprintf(stderr, "MetalFX: temporal scaler creation failed, presenting without temporal upscaling\n");
    // With upscaleActive cleared, the test at the top returns at once, so a failed creation isn't
    // tried again every frame. The jitter goes too, as the scaler is what it is passed to.
    mtlMfx.upscaleActive = 0;
    mtlMfx.frame.active = 0;
    mtlMfx.frame.jitterX = mtlMfx.frame.jitterY = 0.0f;
}

static void ensureInterpolator() {
    const uint32 width = g.layer->width(), height = g.layer->height();
    const gpu::Texture &scene = *g.sceneColor;
    // Mode 0 with interpActive still set keeps the interpolator and its texture, so switching back
    // needs no new creation. Without interpActive it counts as closed and is opened again later.
    // The history goes in both cases.
    if(!mtlMfx.interpActive || mtlMfx.interpMode == 0) {
        hasHistory = false;
        hasInterpolator = hasInterpolator && mtlMfx.interpActive;
        return;
    }
    const bool fits = interpolated && interpolated->width() == width && interpolated->height() == height &&
                      interpolated->format() == scene.format();
    if(hasInterpolator && fits)
        return;
    interpolated = newPrivateTexture(scene.format(), width, height,
                                     gpu::USAGE_READ | gpu::USAGE_WRITE | gpu::USAGE_TARGET, "MetalFX interpolated");
    // Each step runs only if the one before succeeded, so a missing texture stops the rest.
    hasInterpolator =
        interpolated && interpolator.open(*g.device) && ensureMotionResources(scene.width(), scene.height());
    hasHistory = false;
    if(hasInterpolator) {
        fprintf(stderr, "MetalFX: frame interpolator %ux%u -> %ux%u\n", scene.width(), scene.height(), width, height);
        return;
    }
    fprintf(stderr, "MetalFX: frame interpolator creation failed, presenting without frame generation\n");
    interpolated = nullptr;
    // As with the scaler, clearing the flag prevents another attempt in the next frame.
    mtlMfx.interpActive = 0;
}

static const char *whyNoInterpolation(const MfxFrameParams &params) {
    const gpu::Texture *now = outputs[currentOutput].get(), *before = outputs[1 - currentOutput].get();
    // This test comes first because the other picture may not exist yet: on the very first frame
    // the current one is new, so the answer is given before the other is looked at.
    if(!hasHistory || isOutputNew)
        return "no history";
    if(!params.motionValid)
        return "no reprojection";
    if(params.reset)
        return "camera cut";
    if(!before || before->width() != now->width() || before->height() != now->height() ||
       before->format() != now->format())
        return "output resized";
    return nullptr;
}

static void interpolate(MtlFrameOutputs &out) {
    if(!hasInterpolator || mtlMfx.interpMode == 0) {
        out.whyNotInterpolated = "frame generation off";
        return;
    }
    out.whyNotInterpolated = whyNoInterpolation(out.params);
    // Set after the question was asked, and even if the answer was no. When interpolation is
    // switched on with both outputs in place, the first frame reports no history and the second
    // can be interpolated.
    hasHistory = true;
    if(out.whyNotInterpolated)
        return;
    // The order of the arguments matters: this frame's picture and depth each stand before last
    // frame's.
    interpolator.encode(*getCommandBuffer(), { outputs[currentOutput].get(), outputs[1 - currentOutput].get(),
                                               depthCopy.get(), depthBefore.get(), motion.get(), interpolated.get() });
    out.interpolated = interpolated;
}

// From the scene to a picture of the window's size.
static void enlarge(MtlFrameOutputs &out) {
    // A missing or multisampled depth buffer rules out the motion pass, and the scene is merely
    // stretched.
    const bool isTracked = mfxFrameTracking() && g.sceneDepth && g.sceneDepth->samples() == 1;
    if(isTracked) {
        // Both may clear their active flags on failure, so they have to run before the decision on
        // the scaler below.
        ensureScaler();
        ensureInterpolator();
    }
    gpu::Texture *output = nextOutput();
    if(!output)
        return;
    const bool usesScaler = isTracked && hasScaler && mtlMfx.upscaleActive;
    if(usesScaler || (isTracked && hasInterpolator)) {
        const gpu::Texture *own = mtlMfx.objMotionValid ? mtlMfx.objMotion.get() : nullptr;
        // Object motion of another size than the scene is ignored; encodeMotion then gets null and
        // binds the zero texel.
        if(own && own->width() == g.sceneColor->width() && own->height() == g.sceneColor->height())
            out.objectMotion = mtlMfx.objMotion;
        // Encoded once for both users, and ahead of them, since the scaler and the interpolator
        // read the motion and depth it writes.
        encodeMotion(out.params, out.objectMotion.get());
        out.motion = motion;
        out.depthCopy = depthCopy;
    }
    if(usesScaler) {
        // Old frames are of no use after a camera cut, without a valid reprojection, or to a
        // scaler just opened; one of these is enough.
        const bool reset = out.params.reset || !out.params.motionValid || isScalerFresh;
        scaler.encode(*getCommandBuffer(), { g.sceneColor.get(), depthCopy.get(), depthBefore.get(), motion.get(),
                                             takeFleeting(), out.params.jitterX, out.params.jitterY, reset, output });
        isScalerFresh = false;
    } else
        stretch(output);
    out.real = gpu::Ref<gpu::Texture>(output);
    // Comes last because it reads the output that the scaler or the stretch has just written.
    interpolate(out);
}

// ---------------------------------------------------------------- drawables

static bool isOn(const char *variable) {
    const char *value = getenv(variable);
    // Unset, empty or beginning with 0 means off: "1" is on, "0" and "01" are off.
    return value && *value && *value != '0';
}

static platform::Window *window() { return static_cast<platform::Window *>(g.window); }

// Seconds that the picture in between is seen at least.
static double pacingDelay(float32 dt) {
    if(mtlMfx.vsyncPacing)
        return 0.0;
    // No window, or a rate below 1, counts as 60 frames per second, so the interval never divides
    // by zero.
    const int32 rate = window() ? window()->maxFramesPerSecond() : 60;
    const double interval = 1.0 / (rate < 1 ? 60 : rate);
    // Two pictures share the frame's time, so each gets half. A time above 0.1 s or below 1/240 s
    // is taken as unusable, and 1/60 s stands in for the half.
    const double half = dt > 0.1f || dt < 1.0f / 240.0f ? 1.0 / 60.0 : dt / 2.0;
    // Whole refreshes that fit in the half; the 0.001 saves a quotient that rounding left just
    // below a whole number.
    const double count = std::floor(half / interval + 0.001);
    // At 120 Hz and a dt of 1/60 s, half and interval are both 8.33 ms, so the count is 1 and the
    // delay 7.33 ms, a millisecond short of the refresh. At 60 Hz the quotient is 0.5, the count
    // 0, and there is no delay.
    return count >= 1.0 ? count * interval - 0.001 : 0.0;
}

static uint64 frameCounter;

static void show(gpu::Drawable *drawable, double delay, const char *tag) {
    static const bool isLogged = isOn("RW_MFX_PRESENT_LOG");
    if(isLogged)
        drawable->addPresentedHandler([tag, frame = frameCounter](double time) {
            fprintf(stderr, "present: %s frame=%llu t=%.6f\n", tag, static_cast<unsigned long long>(frame), time);
        });
    getCommandBuffer()->present(drawable, delay);
}

static bool isVisible() {
    static const bool showsOccluded = isOn("RW_MFX_PRESENT_OCCLUDED"), isLogged = isOn("RW_MFX_PRESENT_LOG");
    // Without a display the window counts as visible, so presenting goes on. The override for
    // occluded windows still asks that the window be shown.
    const bool visible =
        !platform::hasDisplay() || !window() || !window()->isOccluded() || (showsOccluded && window()->isShown());
    // One line in 60 frames: at 1, 61, 121 and so on.
    if(isLogged && frameCounter % 60 == 1)
        fprintf(stderr, "present: window %s (frame %llu)\n", visible ? "visible" : "occluded",
                static_cast<unsigned long long>(frameCounter));
    return visible;
}

static bool wasDrawableSought; // in this frame; a window that has none to give may take a second to say so

// Where the processor draws, a copy into the window in the end would take a tenth of the frame.
gpu::Texture *pictureInWindow() {
    // Asked at most once a frame, and noted before the request, so a failed one isn't repeated
    // with every call. With a scale set the scene goes through other textures first, so drawing
    // straight into the window wouldn't do.
    if(!wasDrawableSought && g.device->isCpu() && mtlMfx.scale == 0 && isVisible()) {
        wasDrawableSought = true;
        g.drawable = g.layer->nextDrawable();
    }
    gpu::Texture *const picture = g.drawable ? g.drawable->texture() : nullptr;
    // A picture that can't be read is refused here, but the drawable stays in g.drawable for
    // showOutputs to use.
    return picture && picture->usage() & gpu::USAGE_READ ? picture : nullptr;
}

static void showOutputs(const MtlFrameOutputs &out) {
    gpu::Texture *const ui = out.ui.get();
    // A drawable already taken by pictureInWindow must be used up before a new one is asked for.
    const gpu::Ref<gpu::Drawable> first = g.drawable ? g.drawable : g.layer->nextDrawable();
    if(!first)
        return;
    if(!out.interpolated) {
        // If the scene was drawn straight into the window's picture, source and target are the
        // same texture and there is nothing to copy.
        if(first->texture() != out.real.get())
            encodeFinal(first->texture(), out.real.get(), ui);
        return show(first.get(), 0.0, "real");
    }
    // The picture in between belongs to a moment before the real one, so it takes the first
    // drawable and is presented first.
    encodeFinal(first->texture(), out.interpolated.get(), ui);
    const double delay = pacingDelay(out.params.dt);
    const gpu::Ref<gpu::Drawable> second = g.layer->nextDrawable();
    // The second drawable may not be had; the frame then shows the picture in between alone.
    if(second)
        encodeFinal(second->texture(), out.real.get(), ui);
    show(first.get(), delay, "interp");
    if(second)
        show(second.get(), delay, "real");
}

// ---------------------------------------------------------------- the frame's end

static FILE *timings; // a line for each frame

static bool gpuTimingEnabled() {
    // Runs once, at the first call: the file is opened and emptied a single time, and a path that
    // can't be opened turns timing off for good.
    static const bool isWanted = [] {
        const char *path = getenv("RW_MTL_GPU_TIMING");
        timings = path && *path ? fopen(path, "w") : nullptr;
        if(timings)
            setvbuf(timings, nullptr, _IOLBF, BUFSIZ);
        return timings != nullptr;
    }();
    return isWanted;
}

static void timeFrame() {
    static uint64 numTimed;
    // The number is raised now and copied into the handler, which runs once the commands have
    // completed. Times come in seconds: 0.0042 is written as 4.200.
    getCommandBuffer()->addCompletedHandler([frame = ++numTimed](gpu::CommandBuffer &commands) {
        fprintf(timings, "%llu %.3f %.3f %.3f %d\n", static_cast<unsigned long long>(frame),
                (commands.gpuEndTime() - commands.gpuStartTime()) * 1000.0, 0.0, 0.0, 0);
    });
}

void presentFrame(uint32 flags) {
    enum ShowFlags : uint32 { SHOW_WITH_SYNC = 1 };
    static const bool waitsAlways = isOn("RW_SYNC_FRAMES");
    wasDrawableSought = false;
    const uint32 dump = takeDumpRequest();
    MtlFrameOutputs out = {};
    memcpy(out.curViewProj, mtlMfx.frame.curViewProj, sizeof(out.curViewProj));
    memcpy(out.prevViewProj, mtlMfx.frame.prevViewProj, sizeof(out.prevViewProj));
    // Fills the parameters that enlarge relies on. Without tracking they stay zero, which also
    // means no valid motion.
    if(mfxFrameTracking())
        mfxFrameEnd(&mtlMfx.frame, &out.params, platformGetTime());
    // The open encoders must be ended before the passes below, because a command buffer takes one
    // encoder at a time.
    uiSplitEnd();
    endEncoder();
    endBlitEncoder();
    // With no scene there is nothing to show, but commands already recorded are still committed.
    if(!g.sceneColor) {
        if(g.commandBuffer)
            commitFrame(waitsAlways);
        return;
    }
    frameCounter++;
    g.layer->setDisplaySync(flags & SHOW_WITH_SYNC);
    if(mtlMfx.uiDrawn)
        out.ui = mtlMfx.uiColour;
    // Three ways to the real picture: already stretched during the frame, enlarged now, or the
    // scene as it is. The last also catches an enlarge that got no output, and encodeFinal then
    // stretches if the sizes differ.
    if(mtlMfx.isStretched)
        out.real = outputs[currentOutput]; // with the 2D layer on it
    else if(mtlMfx.scale != 0)
        enlarge(out);
    if(!out.real)
        out.real = g.sceneColor;
    // These hold for one frame. They can be cleared only here, after enlarge has read the object
    // motion's flag.
    mtlMfx.uiDrawn = mtlMfx.isStretched = mtlMfx.objMotionValid = 0;

    // Capture and dump come before the test for visibility, so they work for a covered window too.
    if(isCaptureWanted())
        captureOutput(out);
    if(dump)
        queueDump(out, dump);
    if(isVisible())
        showOutputs(out);
    // Let go even when nothing was shown, so the next frame doesn't draw into an old drawable.
    g.drawable = nullptr;
    if(gpuTimingEnabled())
        timeFrame();
    // A dump is queued before the commit and finished after it, so it asks for the same waiting as
    // RW_SYNC_FRAMES.
    commitFrame(dump != 0 || waitsAlways);
    if(dump)
        finishDump(out, dump);
}

void presentTerm() {
    copyPipelines.clear();
    uiPipelines.clear();
    motionPipeline = motionViewPipeline = nullptr;
    motion = depthCopy = depthBefore = noMotion = interpolated = outputs[0] = outputs[1] = nullptr;
    scaler = {};
    interpolator = {};
    // The flags must fall with the objects they describe, so that a later frame opens the scaler
    // and interpolator again instead of using empty ones.
    hasScaler = hasInterpolator = hasHistory = false;
    setPassTarget(nullptr, nullptr); // the window's picture goes before the window
    g.sceneColor = nullptr;
    g.drawable = nullptr;
    fleetingTerm();
    closeCapture();
}

} // namespace mtl
} // namespace rw
