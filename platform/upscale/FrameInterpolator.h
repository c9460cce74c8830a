#pragma once

#include "gpu/Device.h"

namespace upscale {

// The picture half way between two frames: everything stands in the middle of its way.
class FrameInterpolator {
public:
    static bool isSupported(const gpu::Device &device); // as the temporal scaler
    bool open(gpu::Device &device);

    struct Frame {
        gpu::Texture *colour, *previousColour; // of the output's size
        gpu::Texture *depth, *previousDepth;   // R32_FLOAT; any size, like the motion
        gpu::Texture *motion;                  // RG16_FLOAT: as for the temporal scaler
        gpu::Texture *output;                  // USAGE_WRITE
    };
    void encode(gpu::CommandBuffer &commands, const Frame &frame);

private:
    gpu::Ref<gpu::ComputePipeline> m_pipeline;
    gpu::Ref<gpu::Sampler> m_linear, m_nearest;
};

} // namespace upscale
