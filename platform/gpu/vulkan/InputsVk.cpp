/*
 * Gathers the inputs of shaders and records them only when flush() finds that something changed.
 * The setters store a value and mark it; push() then records the places of the blocks and the draw
 * values, pushDescriptors() the buffer, textures and images. Bytes are copied at once into room
 * from the command buffer, so the caller need not hold on to them.
 */
#include "gpu/vulkan/InputsVk.h"
#include <cstring>

namespace gpu {

InputsVk::InputsVk(CommandBufferVk &commands, bool compute)
    : m_commands(commands), m_compute(compute), m_numTextures(compute ? NUM_TEXTURES : NUM_FRAGMENT_TEXTURES),
      m_changedTextures((1u << m_numTextures) - 1), m_changedImages(0) {
    DeviceVk &device = commands.device();
    m_buffer = &vk(*device.zeroBuffer);
    for(TextureVk *&texture : m_textures)
        texture = &vk(*device.whiteTexture);
    for(SamplerVk *&sampler : m_samplers)
        sampler = &vk(*device.plainSampler);
}

void InputsVk::setBytes(uint32_t slot, const void *bytes, size_t length) {
    if(!expect(slot < NUM_BLOCKS && length <= MAX_BLOCK_LENGTH, "a block has a slot below 8 and at most 8 KiB"))
        return;
    // Rounds up to whole vectors of 16 bytes: 20 becomes 32, and 32 stays 32.
    const CommandBufferVk::Room room = m_commands.takeRoom((length + 15) & ~size_t(15));
    if(!room.buffer)
        return;
    memcpy(room.bytes, bytes, length);
    // Counted in vectors: a block at byte 64 gets 4.
    m_pushed.offsets[slot] = room.offset / 16;
    m_pushedChanged = true;
    m_blocks[slot] = { room.bytes, length };
    if(m_buffer == room.buffer)
        return;
    // A new buffer began: the blocks that still count move along.
    m_buffer = room.buffer;
    m_bufferChanged = true;
    // m_buffer is already the new one, so these inner calls return at the check above. Should yet
    // another buffer begin meanwhile, the inner call moves the others itself.
    for(uint32_t other = 0; other < NUM_BLOCKS; other++)
        if(other != slot && m_blocks[other].bytes)
            setBytes(other, m_blocks[other].bytes, m_blocks[other].length);
}

void InputsVk::setDrawValues(const void *values) {
    memcpy(m_pushed.drawValues, values, sizeof(m_pushed.drawValues));
    m_pushedChanged = true;
}

void InputsVk::setTexture(uint32_t index, Texture *texture) {
    if(index >= m_numTextures)
        return;
    // A texture made without USAGE_READ is treated like none at all.
    if(!texture || !(texture->usage() & USAGE_READ))
        texture = m_commands.device().whiteTexture.get();
    if(m_textures[index] == texture)
        return;
    m_commands.keep(texture);
    m_textures[index] = &vk(*texture);
    m_changedTextures |= 1u << index;
}

void InputsVk::setSampler(uint32_t index, Sampler *sampler) {
    if(index >= m_numTextures)
        return;
    if(!sampler)
        sampler = m_commands.device().plainSampler.get();
    if(m_samplers[index] == sampler)
        return;
    m_commands.keep(sampler);
    m_samplers[index] = &vk(*sampler);
    // Marks the texture's bit, because texture and sampler share one combined descriptor.
    m_changedTextures |= 1u << index;
}

void InputsVk::setImage(uint32_t index, Texture *texture) {
    if(!expect(index < NUM_IMAGES && texture && texture->usage() & USAGE_WRITE, "an image needs USAGE_WRITE") ||
       m_images[index] == texture)
        return;
    m_commands.keep(texture);
    m_images[index] = &vk(*texture);
    m_changedImages |= 1u << index;
}

void InputsVk::push() {
    const DeviceVk &device = m_commands.device();
    vkCmdPushConstants(m_commands.commands(), m_compute ? device.dispatchLayout : device.drawLayout,
                       m_compute ? VK_SHADER_STAGE_COMPUTE_BIT : VK_SHADER_STAGE_VERTEX_BIT, 0, pushedSize(m_compute),
                       &m_pushed);
    m_pushedChanged = false;
}

void InputsVk::pushDescriptors() {
    // Room for the most that can change at once: the buffer, all textures and all images. The
    // writes point into the images array, so it must not move before the call below.
    VkWriteDescriptorSet writes[1 + NUM_TEXTURES + NUM_IMAGES];
    const VkDescriptorBufferInfo blocks = { m_buffer->buffer, 0, BLOCKS_LENGTH };
    VkDescriptorImageInfo images[NUM_TEXTURES + NUM_IMAGES];
    uint32_t numWrites = 0, numImages = 0;
    const auto add = [&](uint32_t binding, VkDescriptorType type) -> VkWriteDescriptorSet & {
        VkWriteDescriptorSet &write = writes[numWrites++];
        write = { VK_STRUCTURE_TYPE_WRITE_DESCRIPTOR_SET };
        write.dstBinding = binding;
        write.descriptorCount = 1;
        write.descriptorType = type;
        return write;
    };
    if(m_bufferChanged)
        add(BLOCKS_BINDING, VK_DESCRIPTOR_TYPE_UNIFORM_BUFFER).pBufferInfo = &blocks;
    for(uint32_t i = 0; i < m_numTextures; i++)
        if(m_changedTextures >> i & 1) {
            // The view depends on the sampler too, so it is looked up anew when either of them
            // changed.
            images[numImages] = { m_samplers[i]->sampler, m_textures[i]->viewFor(*m_samplers[i]), m_textures[i]->home };
            add(TEXTURE_BINDING + i, VK_DESCRIPTOR_TYPE_COMBINED_IMAGE_SAMPLER).pImageInfo = &images[numImages++];
        }
    for(uint32_t i = 0; i < NUM_IMAGES; i++)
        if(m_changedImages >> i & 1) {
            images[numImages] = { VK_NULL_HANDLE, m_images[i]->readView, VK_IMAGE_LAYOUT_GENERAL };
            add(IMAGE_BINDING + i, VK_DESCRIPTOR_TYPE_STORAGE_IMAGE).pImageInfo = &images[numImages++];
        }
    const DeviceVk &device = m_commands.device();
    // Only what changed is written; bindings pushed earlier with the same layout keep their
    // contents.
    device.pushDescriptorSet(m_commands.commands(),
                             m_compute ? VK_PIPELINE_BIND_POINT_COMPUTE : VK_PIPELINE_BIND_POINT_GRAPHICS,
                             m_compute ? device.dispatchLayout : device.drawLayout, 0, numWrites, writes);
    m_bufferChanged = false;
    m_changedTextures = m_changedImages = 0;
}

} // namespace gpu
