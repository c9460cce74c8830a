#pragma once

#include "gpu/Object.h"
#include "gpu/Types.h"

namespace gpu {

// Memory that both sides see, unless it was filled when it was made. The caller must not write what a command buffer
// under way still reads.
class Buffer : public Object {
public:
    void *contents() const { return m_contents; }
    size_t length() const { return m_length; }

protected:
    void *m_contents = nullptr;
    size_t m_length = 0;
};

// Memory that only the device sees; filled and read back through a BlitEncoder, or filled here.
class Texture : public Object {
public:
    PixelFormat format() const { return m_desc.format; }
    uint32_t width() const { return m_desc.width; } // of level 0
    uint32_t height() const { return m_desc.height; }
    uint32_t levels() const { return m_desc.levels; }
    uint32_t samples() const { return m_desc.samples; }
    uint32_t usage() const { return m_desc.usage; }

    // Fills a whole level. The pixels are copied at once and are there for every command buffer committed from now on.
    // For small things made at start; the frame's uploads go through a buffer and a BlitEncoder.
    void write(uint32_t level, const void *pixels, size_t bytesPerRow);
    // The same without commands or memory for them, from any thread: so the processor fills what it will draw with
    // itself. False on other devices, and once a command buffer has used the texture.
    bool writeInPlace(uint32_t level, const void *pixels, size_t bytesPerRow);

protected:
    TextureDesc m_desc;
};

class Sampler : public Object {};
class DepthStencilState : public Object {};

class RenderPipeline : public Object {
public:
    // From any thread. Drivers take milliseconds for it, and whoever draws first waits for what is not made yet.
    void make(Primitive primitive);
};

class ComputePipeline : public Object {};

} // namespace gpu
