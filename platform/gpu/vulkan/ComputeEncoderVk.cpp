/*
 * Records compute work into a command buffer. A pipeline is bound at once, while bytes, textures,
 * samplers and images gather in m_inputs and are recorded only at the next dispatch. A dispatch
 * needs an open encoder and a pipeline set before it; otherwise it is reported and left out.
 */
#include "gpu/vulkan/EncodersVk.h"

namespace gpu {

static ComputeEncoderVk &vk(ComputeEncoder &encoder) { return static_cast<ComputeEncoderVk &>(encoder); }

void ComputeEncoderVk::end() {
    // The destructor calls end() again, so the closing barrier and the notice to the command
    // buffer must happen on the first call alone.
    if(!leave())
        return;
    barrier(vkCommands());
    m_commands->ended(this);
}

void ComputeEncoder::setPipeline(ComputePipeline *pipeline) {
    if(!expect(pipeline, "no compute pipeline"))
        return;
    vk(*this).m_commands->keep(pipeline);
    vk(*this).m_hasPipeline = true;
    vkCmdBindPipeline(vk(*this).vkCommands(), VK_PIPELINE_BIND_POINT_COMPUTE,
                      static_cast<ComputePipelineVk *>(pipeline)->pipeline);
}

void ComputeEncoder::setBytes(uint32_t slot, const void *bytes, size_t length) {
    vk(*this).m_inputs.setBytes(slot, bytes, length);
}
void ComputeEncoder::setTexture(uint32_t index, Texture *texture) { vk(*this).m_inputs.setTexture(index, texture); }
void ComputeEncoder::setSampler(uint32_t index, Sampler *sampler) { vk(*this).m_inputs.setSampler(index, sampler); }
void ComputeEncoder::setImage(uint32_t index, Texture *texture) { vk(*this).m_inputs.setImage(index, texture); }

void ComputeEncoder::dispatch(uint32_t groupsX, uint32_t groupsY, uint32_t groupsZ) {
    if(!expect(vk(*this).m_open && vk(*this).m_hasPipeline, "a dispatch needs an open encoder and a pipeline"))
        return;
    // Each dispatch has a barrier of its own before it, and end() adds one after the last.
    barrier(vk(*this).vkCommands());
    vk(*this).m_inputs.flush();
    vkCmdDispatch(vk(*this).vkCommands(), groupsX, groupsY, groupsZ);
}

} // namespace gpu
