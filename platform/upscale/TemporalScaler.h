// platform/upscale: larger pictures, and more of them, than were drawn.
#pragma once

#include "gpu/Device.h"

namespace upscale {

// Makes a large picture from small ones: each frame the camera trembles by parts of a pixel, so that over some frames
// every point is seen. What was seen before moves along, and is dropped where it was hidden or has changed.
class TemporalScaler {
public:
    // For graphics cards: a processor takes longer for it than for the larger picture. PELTO_UPSCALE=1 uses it anyway.
    static bool isSupported(const gpu::Device &device);
    static float maxInputScale(const gpu::Device &device); // how many times larger the result may be, along one side

    struct Sizes {
        uint32_t inputWidth, inputHeight, outputWidth, outputHeight;
        gpu::PixelFormat format;
        bool operator==(const Sizes &) const = default;
    };
    bool open(gpu::Device &device, const Sizes &sizes); // false: there is no memory
    const Sizes &sizes() const { return m_sizes; }

    struct Frame {
        gpu::Texture *colour;                // all of the input size
        gpu::Texture *depth, *previousDepth; // R32_FLOAT, 0 near to 1 far
        gpu::Texture *motion;                // RG16_FLOAT: from a pixel to its place in the last frame, in pixels
        gpu::Texture *fleeting; // red: 1 where something is seen that will be gone in the next frame; or null
        float jitterX, jitterY; // input pixels by which the picture was moved right and down
        bool reset;             // the last frames tell nothing
        gpu::Texture *output;   // USAGE_WRITE
    };
    void encode(gpu::CommandBuffer &commands, const Frame &frame);

private:
    Sizes m_sizes = {};
    gpu::Ref<gpu::ComputePipeline> m_pipeline;
    gpu::Ref<gpu::Sampler> m_nearest;
    gpu::Ref<gpu::Texture> m_history[2]; // the colours so far, and how many frames they are worth
    int m_current = 0;
};

} // namespace upscale
