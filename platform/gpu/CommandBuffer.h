#pragma once

#include "gpu/Object.h"
#include "gpu/Resources.h"
#include "gpu/Types.h"
#include <functional>

namespace gpu {

class CommandBuffer;
class Drawable;

// Encoders write commands into their command buffer, one encoder at a time and all on one thread. Each sees the results
// of everything encoded before it. end() it before the next one starts; dropping the last reference ends it too.
class Encoder : public Object {
public:
    virtual void end() = 0;
    virtual void pushDebugGroup(const char *name) = 0; // for the tools that look at a recorded frame
    virtual void popDebugGroup() = 0;
};

// Draws into the textures of one RenderPass. A new encoder covers the whole target, draws with no culling and needs a
// pipeline; everything else stays as set until it is set again.
class RenderEncoder : public Encoder {
public:
    void setPipeline(RenderPipeline *pipeline);          // null: draws are left out
    void setDepthStencilState(DepthStencilState *state); // null: always pass, write nothing
    void setStencilReference(uint32_t value);
    void setCull(Cull cull);
    void setViewport(const Viewport &viewport);
    void setScissor(const Rect &rect); // the part outside the target is ignored

    void setVertexBuffer(Buffer *buffer, size_t offset);
    void setConstantBuffer(Buffer *buffer, size_t offset); // for the constant attributes of a VertexLayout

    void setBytes(uint32_t slot, const void *bytes, size_t length); // copied; at most MAX_BLOCK_LENGTH
    // What every corner asks for: NUM_DRAW_VALUES numbers that come with the draw itself. Where the processor draws
    // they cost a vertex function an eighth of what a block costs.
    void setDrawValues(const void *values);
    void setTexture(uint32_t index, Texture *texture); // null reads as opaque white
    void setSampler(uint32_t index, Sampler *sampler); // null: linear, clamped

    void draw(Primitive primitive, uint32_t firstVertex, uint32_t numVertices);
    // 16-bit indices, from a byte offset that is a multiple of 2.
    void drawIndexed(Primitive primitive, uint32_t numIndices, Buffer *indices, size_t offset);
};

// Copies. Regions must lie inside both sides; of block-compressed textures they begin at a block.
class BlitEncoder : public Encoder {
public:
    // Formats, and so the bytes of a pixel, must be the same.
    void copy(Texture *from, uint32_t fromLevel, const Rect &region, Texture *to, uint32_t toLevel, uint32_t toX,
              uint32_t toY);
    // bytesPerRow: from one row of pixels (or blocks) to the next, a whole number of pixels (blocks).
    void copy(Buffer *from, size_t offset, size_t bytesPerRow, Texture *to, uint32_t level, const Rect &region);
    void copy(Texture *from, uint32_t level, const Rect &region, Buffer *to, size_t offset, size_t bytesPerRow);
    void copy(Buffer *from, size_t fromOffset, Buffer *to, size_t toOffset, size_t length);
    // Fills all levels below 0, each from the one above it; uncompressed colours only. Quickest right after the copy
    // that filled level 0 from a buffer, whose bytes must be there by now.
    void generateMipmaps(Texture *texture);
};

// Runs compute functions, each after the one before it has finished.
class ComputeEncoder : public Encoder {
public:
    void setPipeline(ComputePipeline *pipeline);
    void setBytes(uint32_t slot, const void *bytes, size_t length);
    void setTexture(uint32_t index, Texture *texture);
    void setSampler(uint32_t index, Sampler *sampler);
    void setImage(uint32_t index, Texture *texture); // to be written; usage USAGE_WRITE, level 0
    void dispatch(uint32_t groupsX, uint32_t groupsY, uint32_t groupsZ = 1);
};

// A draw as it will come later, for CommandBuffer::rehearse().
struct Rehearsal {
    RenderPipeline *pipeline = nullptr;
    DepthStencilState *depthStencil = nullptr;
    Primitive primitive = Primitive::TRIANGLES;
    Texture *textures[NUM_FRAGMENT_TEXTURES] = {}; // any of the same format, with the same levels
    Sampler *samplers[NUM_FRAGMENT_TEXTURES] = {};
};

// A list of work, run as a whole and in the order of commit().
class CommandBuffer : public Object {
public:
    Ref<RenderEncoder> renderEncoder(const RenderPass &pass);
    Ref<BlitEncoder> blitEncoder(const char *label = nullptr);
    Ref<ComputeEncoder> computeEncoder(const char *label = nullptr);

    // Draws where nobody sees it. Drivers build the code for a combination of functions, states and textures when it is
    // first drawn; that can take longer than a frame, and so belongs where something else is waited for.
    void rehearse(const Rehearsal &draw);

    // Shows the drawable once this command buffer ran and the picture before it was on the screen for that many
    // seconds.
    void present(Drawable *drawable, double minimumDuration = 0.0);

    // Called on another thread once the work is done, in the order in which they were added.
    void addCompletedHandler(std::function<void(CommandBuffer &)> handler);

    void commit();             // ends an open encoder; nothing can be encoded afterwards
    void waitUntilCompleted(); // its handlers have returned, too

    // Seconds of the device's clock, once completed.
    double gpuStartTime() const;
    double gpuEndTime() const;
};

class Queue : public Object {
public:
    Ref<CommandBuffer> commandBuffer();
};

} // namespace gpu
