#pragma once

#include "gpu/vulkan/CommandBufferVk.h"

namespace gpu {

// The blocks, textures and images that functions read. Blocks given by value lie one behind the other in a buffer that
// is bound once; a draw only gets their places in it. Textures are bound when they changed.
class InputsVk {
public:
    InputsVk(CommandBufferVk &commands, bool compute);

    void setBytes(uint32_t slot, const void *bytes, size_t length);
    void setDrawValues(const void *values);
    void setTexture(uint32_t index, Texture *texture);
    void setSampler(uint32_t index, Sampler *sampler);
    void setImage(uint32_t index, Texture *texture);

    void flush() { // before each draw and dispatch
        if(m_pushedChanged)
            push();
        if(m_bufferChanged || m_changedTextures || m_changedImages)
            pushDescriptors();
    }

    static uint32_t pushedSize(bool compute) { return compute ? sizeof(Pushed::offsets) : sizeof(Pushed); }

private:
    void push();
    void pushDescriptors();

    CommandBufferVk &m_commands;
    const bool m_compute;
    const uint32_t m_numTextures;

    struct Pushed {
        uint32_t offsets[NUM_BLOCKS]; // in vectors of 16 bytes
        uint32_t drawValues[NUM_DRAW_VALUES];
    } m_pushed = {};
    struct Block {
        const void *bytes = nullptr; // where a block given by value lies now
        size_t length = 0;
    };
    Block m_blocks[NUM_BLOCKS];
    BufferVk *m_buffer; // in which they lie
    TextureVk *m_textures[NUM_TEXTURES] = {};
    SamplerVk *m_samplers[NUM_TEXTURES] = {};
    TextureVk *m_images[NUM_IMAGES] = {};

    bool m_pushedChanged = true;
    bool m_bufferChanged = true;
    uint32_t m_changedTextures; // bits by index
    uint32_t m_changedImages;
};

} // namespace gpu
