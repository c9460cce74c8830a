/*
 * Runs the two compute shaders that enlarge pictures over time and that make a picture between two
 * frames. Both classes work alike: open() makes the pipeline and samplers and must have returned
 * true before encode(), which binds the frame's textures and a small block of numbers and
 * dispatches enough groups to cover the output. The temporal scaler also carries two history
 * textures from frame to frame and swaps their roles in each encode(), so its frames must be
 * encoded in the order in which they are shown. The interpolator keeps nothing of the frames.
 */
#include "shaders/upscaleShaders.h"
#include "upscale/FrameInterpolator.h"
#include "upscale/TemporalScaler.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <string>

namespace upscale {

// Must equal the group size declared in the shaders: if it were larger than theirs, part of the
// output would stay unwritten.
static const uint32_t GROUP = 8; // pixels a side; the same in both functions

// Each step runs only if the one before it worked, so the first failure leads to null and one
// message with the text left in error.
static gpu::Ref<gpu::ComputePipeline> makePipeline(gpu::Device &device, const char *name) {
    std::string error;
    const gpu::Ref<gpu::Library> library = device.newLibrary(upscaleShaders, &error);
    const gpu::Ref<gpu::Function> function = library ? library->function(name, 0, &error) : nullptr;
    const gpu::Ref<gpu::ComputePipeline> pipeline =
        function ? device.newComputePipeline(function.get(), &error) : nullptr;
    if(!pipeline)
        std::fprintf(stderr, "upscale: %s: %s\n", name, error.c_str());
    return pipeline;
}

// For depths and motion: a mean of two things lies nowhere.
static gpu::Ref<gpu::Sampler> makeNearest(gpu::Device &device) {
    gpu::SamplerDesc desc;
    desc.minFilter = desc.magFilter = gpu::Filter::NEAREST;
    return device.newSampler(desc);
}

// Rounds up, so that a last, partly filled group covers the edge: 1920 x 1080 needs 240 x 135
// groups, and 1921 across needs 241. It also ends the encoder, so everything must be bound before.
static void dispatch(gpu::ComputeEncoder &encoder, const gpu::Texture &output) {
    encoder.dispatch((output.width() + GROUP - 1) / GROUP, (output.height() + GROUP - 1) / GROUP);
    encoder.end();
}

static bool isWanted(const gpu::Device &device) {
    const char *forced = std::getenv("PELTO_UPSCALE");
    // Only the first character is looked at, and it matters only where the device is a processor.
    // Without the variable, getenv() gives null.
    return !device.isCpu() || (forced && *forced == '1');
}

// ---------------------------------------------------------------- TemporalScaler

bool TemporalScaler::isSupported(const gpu::Device &device) { return isWanted(device); }
// Along one side, so 640 x 360 may become at most 1920 x 1080.
float TemporalScaler::maxInputScale(const gpu::Device &) { return 3.0f; }

// May be called again for other sizes. Pipeline and sampler are kept, but both history textures
// are made anew at the output size, so what had been gathered is gone. Nothing here sets reset for
// the next frame; that is left to the caller.
bool TemporalScaler::open(gpu::Device &device, const Sizes &sizes) {
    m_sizes = sizes;
    if(!m_pipeline)
        m_pipeline = makePipeline(device, "temporal_cs");
    if(!m_nearest)
        m_nearest = makeNearest(device);
    gpu::TextureDesc desc;
    desc.format = gpu::PixelFormat::RGBA16_FLOAT;
    desc.width = sizes.outputWidth;
    desc.height = sizes.outputHeight;
    desc.usage = gpu::USAGE_READ | gpu::USAGE_WRITE;
    desc.label = "upscaling history";
    for(gpu::Ref<gpu::Texture> &history : m_history)
        history = device.newTexture(desc);
    return m_pipeline && m_nearest && m_history[0] && m_history[1];
}

void TemporalScaler::encode(gpu::CommandBuffer &commands, const Frame &frame) {
    // Eight floats without gaps, 32 bytes. Their order is part of the agreement with the shader,
    // as are the slot numbers below. hasFleeting tells it whether slot 5 holds a texture, since
    // that one may be null.
    struct Block {
        float inputSize[2], outputSize[2];
        float jitter[2], reset, hasFleeting;
    } const block = { { float(m_sizes.inputWidth), float(m_sizes.inputHeight) },
                      { float(m_sizes.outputWidth), float(m_sizes.outputHeight) },
                      { frame.jitterX, frame.jitterY },
                      frame.reset ? 1.0f : 0.0f,
                      frame.fleeting ? 1.0f : 0.0f };
    const gpu::Ref<gpu::ComputeEncoder> encoder = commands.computeEncoder("temporal upscaling");
    encoder->setPipeline(m_pipeline.get());
    encoder->setBytes(1, &block, sizeof(block));
    gpu::Texture *const textures[] = { frame.colour,        frame.depth,   frame.motion, m_history[m_current].get(),
                                       frame.previousDepth, frame.fleeting };
    for(uint32_t i = 0; i < std::size(textures); i++) {
        encoder->setTexture(i, textures[i]);
        encoder->setSampler(i, m_nearest.get());
    }
    // The history that was just bound for reading is picked up before this line, and the other one
    // is written. With m_current at 0, this frame reads 0 and writes 1, and the next reads 1 and
    // writes 0. No frame reads the texture it writes.
    m_current = 1 - m_current;
    encoder->setImage(0, frame.output);
    encoder->setImage(1, m_history[m_current].get());
    dispatch(*encoder, *frame.output);
}

// ---------------------------------------------------------------- FrameInterpolator

bool FrameInterpolator::isSupported(const gpu::Device &device) { return isWanted(device); }

bool FrameInterpolator::open(gpu::Device &device) {
    if(!m_pipeline)
        m_pipeline = makePipeline(device, "interpolate_cs");
    if(!m_linear)
        m_linear = device.newSampler({}); // smooth, clamped
    if(!m_nearest)
        m_nearest = makeNearest(device);
    return m_pipeline && m_linear && m_nearest;
}

void FrameInterpolator::encode(gpu::CommandBuffer &commands, const Frame &frame) {
    // Both sizes are passed because motion may be smaller or larger than the output.
    const float block[4] = { float(frame.motion->width()), float(frame.motion->height()), float(frame.output->width()),
                             float(frame.output->height()) };
    const gpu::Ref<gpu::ComputeEncoder> encoder = commands.computeEncoder("frame in between");
    encoder->setPipeline(m_pipeline.get());
    encoder->setBytes(1, block, sizeof(block));
    gpu::Texture *const textures[] = { frame.colour, frame.previousColour, frame.depth, frame.motion,
                                       frame.previousDepth };
    for(uint32_t i = 0; i < std::size(textures); i++) {
        encoder->setTexture(i, textures[i]);
        // Slots 0 and 1 are the colours, which may be blended between pixels; depths and motion
        // may not. Keep the colours first if the list changes.
        encoder->setSampler(i, i < 2 ? m_linear.get() : m_nearest.get());
    }
    encoder->setImage(0, frame.output);
    dispatch(*encoder, *frame.output);
}

} // namespace upscale
