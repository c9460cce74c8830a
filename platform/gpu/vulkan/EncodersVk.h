/*
 * Declares the encoders that record drawing, copying and compute work into a command buffer. Their
 * common base holds the command buffer, registers the encoder with it on construction and
 * remembers whether it is still open. Each encoder ends at end(), or in its destructor if nobody
 * called that.
 */
#pragma once

#include "gpu/vulkan/CommandBufferVk.h"
#include "gpu/vulkan/InputsVk.h"
#include "gpu/vulkan/PipelinesVk.h"
#include <vector>

namespace gpu {

// What all encoders do alike.
template <class Interface>
class EncoderVk : public Interface {
public:
    void pushDebugGroup(const char *name) override { m_commands->beginLabel(name); }
    void popDebugGroup() override { m_commands->endLabel(); }

protected:
    EncoderVk(CommandBufferVk &commands, const char *label) : m_commands(&commands) { commands.begin(this, label); }

    VkCommandBuffer vkCommands() const { return m_commands->commands(); }
    // Closes the encoder and tells whether this call did it. An end() that stops on false can be
    // called by hand and again by the destructor, yet does its work once.
    bool leave() { // false when it has ended before
        if(!m_open)
            return false;
        m_open = false;
        return true;
    }

    // Owns a reference, so the command buffer lives at least as long as its encoders.
    const Ref<CommandBufferVk> m_commands;
    bool m_open = true;
};

class RenderEncoderVk final : public EncoderVk<RenderEncoder> {
public:
    RenderEncoderVk(CommandBufferVk &commands, const RenderPass &pass);
    // Called here and not in the base's destructor, where this class's members would already be
    // gone and the virtual call would no longer reach it.
    ~RenderEncoderVk() override { end(); }
    void end() override;

private:
    friend class RenderEncoder;
    void setDepthStencil(const DepthStencilDesc &desc);
    bool prepareDraw(Primitive primitive);

    VkRenderingInfo m_info = { VK_STRUCTURE_TYPE_RENDERING_INFO };
    VkRenderingAttachmentInfo m_colours[MAX_COLOUR_TARGETS];
    VkRenderingAttachmentInfo m_depth = { VK_STRUCTURE_TYPE_RENDERING_ATTACHMENT_INFO };
    VkRenderingAttachmentInfo m_stencil;

    std::vector<VkImageMemoryBarrier2> m_homeward; // layout changes of the targets at the end
    // Starts at the largest value, 4294967295, so that any real target lowers it.
    uint32_t m_width = ~0u;                        // of the smallest target
    uint32_t m_height = ~0u;
    InputsVk m_inputs;
    RenderPipelineVk *m_pipeline = nullptr;
    VkPipeline m_boundPipeline = VK_NULL_HANDLE;
    VkPrimitiveTopology m_topology = VK_PRIMITIVE_TOPOLOGY_MAX_ENUM;
    Buffer *m_indices = nullptr;
    bool m_hasView = true; // the viewport is not empty
};

class BlitEncoderVk final : public EncoderVk<BlitEncoder> {
public:
    BlitEncoderVk(CommandBufferVk &commands, const char *label) : EncoderVk(commands, label) {
        barrier(commands.commands());
    }
    ~BlitEncoderVk() override { end(); }
    void end() override;

private:
    friend class BlitEncoder;

    // Textures that left their home layout, until the end.
    struct Away {
        TextureVk *texture;
        VkImageLayout layout;
    };
    void use(Texture &texture, VkImageLayout layout);
    bool fillLevelsFromBuffer(Texture &texture);

    std::vector<Away> m_away;

    // The last copy that filled a whole level 0, if nothing wrote into a texture since.
    struct {
        Texture *texture = nullptr;
        const uint8_t *pixels = nullptr;
        size_t bytesPerRow = 0;
    } m_filled;
};

class ComputeEncoderVk final : public EncoderVk<ComputeEncoder> {
public:
    // The true selects the compute layout and stage in InputsVk, and room for NUM_TEXTURES
    // textures.
    ComputeEncoderVk(CommandBufferVk &commands, const char *label)
        : EncoderVk(commands, label), m_inputs(commands, true) {}
    ~ComputeEncoderVk() override { end(); }
    void end() override;

private:
    friend class ComputeEncoder;
    InputsVk m_inputs;
    // Set by setPipeline() and never taken back; dispatch() refuses to run without it.
    bool m_hasPipeline = false;
};

} // namespace gpu
