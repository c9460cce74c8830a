/*
 * Records work for the device and sees it through to its end. A command buffer takes a Recording
 * from the device's submissions and begins it at once; encoders then write into it one after the
 * other. commit() closes what is open, adds the last commands and hands it to the submissions.
 * Their thread later calls finished(), which reads the times, shows the drawables, runs the
 * handlers, returns the recording and wakes those who wait. Presentations and handlers must
 * therefore be added before commit().
 */
#include "gpu/vulkan/CommandBufferVk.h"
#include "gpu/vulkan/DrawableVk.h"
#include "gpu/vulkan/EncodersVk.h"
#include <chrono>
#include <cstdio>
#include <cstdlib>

namespace gpu {

// Holds back all later commands until all earlier ones are done, whatever their stages.
void barrier(VkCommandBuffer commands, const VkImageMemoryBarrier2 *images, uint32_t numImages) {
    VkMemoryBarrier2 memory = { VK_STRUCTURE_TYPE_MEMORY_BARRIER_2 };
    memory.srcStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
    memory.srcAccessMask = VK_ACCESS_2_MEMORY_WRITE_BIT;
    memory.dstStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
    memory.dstAccessMask = VK_ACCESS_2_MEMORY_READ_BIT | VK_ACCESS_2_MEMORY_WRITE_BIT;
    VkDependencyInfo info = { VK_STRUCTURE_TYPE_DEPENDENCY_INFO };
    info.memoryBarrierCount = 1;
    info.pMemoryBarriers = &memory;
    info.imageMemoryBarrierCount = numImages;
    info.pImageMemoryBarriers = images;
    vkCmdPipelineBarrier2(commands, &info);
}

// Only describes the change; barrier() records it. All mip levels of the first layer change
// together, so all must be in the layout given as from, unless that is VK_IMAGE_LAYOUT_UNDEFINED,
// which lets the content be lost.
VkImageMemoryBarrier2 layoutChange(const TextureVk &texture, VkImageLayout from, VkImageLayout to) {
    VkImageMemoryBarrier2 change = { VK_STRUCTURE_TYPE_IMAGE_MEMORY_BARRIER_2 };
    change.srcStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
    change.srcAccessMask = VK_ACCESS_2_MEMORY_WRITE_BIT;
    change.dstStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
    change.dstAccessMask = VK_ACCESS_2_MEMORY_READ_BIT | VK_ACCESS_2_MEMORY_WRITE_BIT;
    change.oldLayout = from;
    change.newLayout = to;
    change.srcQueueFamilyIndex = VK_QUEUE_FAMILY_IGNORED;
    change.dstQueueFamilyIndex = VK_QUEUE_FAMILY_IGNORED;
    change.image = texture.image;
    change.subresourceRange = { aspects(texture.format()), 0, VK_REMAINING_MIP_LEVELS, 0, 1 };
    return change;
}

CommandBufferVk::CommandBufferVk(DeviceVk &device, std::unique_ptr<Recording> recording)
    : m_device(&device), m_recording(std::move(recording)) {
    VkCommandBufferBeginInfo begin = { VK_STRUCTURE_TYPE_COMMAND_BUFFER_BEGIN_INFO };
    begin.flags = VK_COMMAND_BUFFER_USAGE_ONE_TIME_SUBMIT_BIT;
    vkBeginCommandBuffer(commands(), &begin);
    if(m_device->keepsPassesInOrder)
        return;
    // Vulkan wants a query reset before it is written. Query 0 is the start; recordEnd() writes
    // query 1.
    vkCmdResetQueryPool(commands(), m_recording->times, 0, 2);
    vkCmdWriteTimestamp2(commands(), VK_PIPELINE_STAGE_2_TOP_OF_PIPE_BIT, m_recording->times, 0);
}

CommandBufferVk::~CommandBufferVk() {
    if(m_recording && !m_device->isAbandoned()) // never committed
        m_device->submissions.giveBack(std::move(m_recording));
}

void CommandBufferVk::begin(Encoder *encoder, const char *label) {
    // The old encoder ends before the new label opens, or the labels would close in the wrong
    // order.
    if(m_open)
        m_open->end();
    m_open = encoder;
    beginLabel(label);
}

void CommandBufferVk::ended(Encoder *encoder) {
    endLabel();
    // An encoder that was already replaced must not clear the one that is open now.
    if(m_open == encoder)
        m_open = nullptr;
}

void CommandBufferVk::beginLabel(const char *name) {
    if(!m_device->beginLabel)
        return;
    VkDebugUtilsLabelEXT info = { VK_STRUCTURE_TYPE_DEBUG_UTILS_LABEL_EXT };
    info.pLabelName = name ? name : "";
    m_device->beginLabel(commands(), &info);
}

void CommandBufferVk::endLabel() {
    if(m_device->endLabel)
        m_device->endLabel(commands());
}

// Hands out the next bytes of the current chunk. Blocks of 64 and 32 bytes get offsets 0 and 64,
// and the next begins at 96. The offset stays aligned only because each length is a multiple of
// 16, and no length may exceed BLOCKS_LENGTH, the size of a whole chunk. Chunks stay with the
// recording, so those it already has are filled before a new one is made. On failure the buffer in
// the result is null.
CommandBufferVk::Room CommandBufferVk::takeRoom(size_t length) {
    std::vector<Ref<BufferVk>> &chunks = m_recording->chunks;
    if(m_chunk < chunks.size() && m_filled + length > BLOCKS_LENGTH) {
        m_chunk++;
        m_filled = 0;
    }
    if(m_chunk == chunks.size()) {
        VkResult result;
        Ref<BufferVk> chunk = BufferVk::create(*m_device, BLOCKS_LENGTH, "blocks", result);
        if(!succeeded(result, "find room for the blocks of a draw"))
            return {};
        chunks.push_back(std::move(chunk));
    }
    BufferVk *buffer = chunks[m_chunk].get();
    const uint32_t offset = uint32_t(m_filled);
    m_filled += length;
    return { buffer, offset, static_cast<char *>(buffer->contents()) + offset };
}

static double now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void CommandBufferVk::readTimes() {
    if(m_device->keepsPassesInOrder) { // asked for the time, the driver would wait for all pixels first
        m_endTime = now();
        return;
    }
    uint64_t times[2] = {};
    // Asked without waiting: if the results are not there, both times stay as they were.
    if(vkGetQueryPoolResults(m_device->device, m_recording->times, 0, 2, sizeof times, times, sizeof times[0],
                             VK_QUERY_RESULT_64_BIT) != VK_SUCCESS)
        return;
    // The period is in nanoseconds for each tick: with a period of 10, 1,000,000 ticks are 0.01
    // seconds.
    const double seconds = m_device->properties.limits.timestampPeriod * 1e-9;
    m_startTime = double(times[0]) * seconds;
    m_endTime = double(times[1]) * seconds;
}

// When the work did not run, nothing is shown and no times are read, but the handlers are still
// called. The times come first so that handlers can ask for them.
void CommandBufferVk::finished(bool ran) {
    if(ran) {
        readTimes();
        for(Presentation &presentation : m_presentations)
            presentation.drawable->show(presentation.minimumDuration);
    }
    m_presentations.clear();
    for(const std::function<void(CommandBuffer &)> &handler : m_handlers)
        handler(*this);
    m_handlers.clear();
    m_keepAlive.clear();
    if(m_device->isAbandoned())
        (void)m_recording.release(); // a lost device may still read it
    else
        m_device->submissions.giveBack(std::move(m_recording));
    // Last, so that whoever waits finds the times set and the handlers done. The release pairs
    // with the acquire in waitUntilCompleted().
    m_completed.store(true, std::memory_order_release);
    m_completed.notify_all();
}

Ref<RenderEncoder> CommandBuffer::renderEncoder(const RenderPass &pass) {
    return Ref<RenderEncoder>::adopt(new RenderEncoderVk(vk(*this), pass));
}

Ref<BlitEncoder> CommandBuffer::blitEncoder(const char *label) {
    return Ref<BlitEncoder>::adopt(new BlitEncoderVk(vk(*this), label));
}

Ref<ComputeEncoder> CommandBuffer::computeEncoder(const char *label) {
    return Ref<ComputeEncoder>::adopt(new ComputeEncoderVk(vk(*this), label));
}

// Records one draw of three vertices into textures made just for it.
void CommandBuffer::rehearse(const Rehearsal &draw) {
    if(!draw.pipeline)
        return;
    DeviceVk &device = vk(*this).device();
    const RenderPipelineDesc &desc = static_cast<RenderPipelineVk *>(draw.pipeline)->desc();
    Ref<Texture> colour[MAX_COLOUR_TARGETS], depth;
    RenderPass pass;
    pass.label = "rehearsal";
    for(uint32_t i = 0; i < MAX_COLOUR_TARGETS; i++)
        if(desc.colour[i].format != PixelFormat::NONE) {
            // Formats and sample count come from the pipeline, since Vulkan wants the targets of a
            // pass to match it.
            colour[i] =
                device.newTexture({ .format = desc.colour[i].format, .samples = desc.samples, .usage = USAGE_TARGET });
            pass.colour[i].texture = colour[i].get();
        }
    if(desc.depthFormat != PixelFormat::NONE) {
        depth = device.newTexture({ .format = desc.depthFormat, .samples = desc.samples, .usage = USAGE_TARGET });
        pass.depth = depth.get();
    }
    const Ref<RenderEncoder> encoder = renderEncoder(pass);
    encoder->setPipeline(draw.pipeline);
    encoder->setDepthStencilState(draw.depthStencil);
    for(uint32_t i = 0; i < NUM_FRAGMENT_TEXTURES; i++) {
        encoder->setTexture(i, draw.textures[i]);
        encoder->setSampler(i, draw.samplers[i]);
    }
    encoder->draw(draw.primitive, 0, 3);
}

void CommandBuffer::present(Drawable *drawable, double minimumDuration) {
    if(drawable)
        vk(*this).m_presentations.push_back({ Ref(static_cast<DrawableVk *>(drawable)), minimumDuration });
}

void CommandBuffer::addCompletedHandler(std::function<void(CommandBuffer &)> handler) {
    vk(*this).m_handlers.push_back(std::move(handler));
}

// Further calls do nothing. The open encoder must end first, because what follows is recorded
// outside of any pass.
void CommandBuffer::commit() {
    CommandBufferVk &self = vk(*this);
    if(self.m_committed)
        return;
    self.m_committed = true;
    if(self.m_open)
        self.m_open->end();
    for(const CommandBufferVk::Presentation &presentation : self.m_presentations)
        presentation.drawable->recordEnd(self.commands());

    // Here the start is the moment of commit, so the time spent waiting for the device counts too.
    if(self.m_device->keepsPassesInOrder)
        self.m_startTime = now();
    else
        self.recordEnd();
    succeeded(vkEndCommandBuffer(self.commands()), "finish a command buffer");
    self.m_device->submissions.submit(self);
}

void CommandBufferVk::recordEnd() {
    // What was copied into buffers is for the processor to read.
    VkMemoryBarrier2 memory = { VK_STRUCTURE_TYPE_MEMORY_BARRIER_2 };
    memory.srcStageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
    memory.srcAccessMask = VK_ACCESS_2_MEMORY_WRITE_BIT;
    memory.dstStageMask = VK_PIPELINE_STAGE_2_HOST_BIT;
    memory.dstAccessMask = VK_ACCESS_2_HOST_READ_BIT;
    VkDependencyInfo info = { VK_STRUCTURE_TYPE_DEPENDENCY_INFO };
    info.memoryBarrierCount = 1;
    info.pMemoryBarriers = &memory;
    vkCmdPipelineBarrier2(commands(), &info);
    // Written once all commands before it are done.
    vkCmdWriteTimestamp2(commands(), VK_PIPELINE_STAGE_2_BOTTOM_OF_PIPE_BIT, m_recording->times, 1);
}

void CommandBuffer::waitUntilCompleted() {
    // Before commit() nothing would ever wake the caller, so it returns at once. A completed
    // handler must not call this: the flag is set after the handlers, on the same thread.
    if(vk(*this).m_committed)
        vk(*this).m_completed.wait(false, std::memory_order_acquire);
}

// Seconds from a clock that depends on the device, so only differences between such times mean
// something.
double CommandBuffer::gpuStartTime() const { return static_cast<const CommandBufferVk *>(this)->m_startTime; }
double CommandBuffer::gpuEndTime() const { return static_cast<const CommandBufferVk *>(this)->m_endTime; }

class QueueVk final : public Queue {
public:
    explicit QueueVk(DeviceVk &device) : device(&device) {}
    const Ref<DeviceVk> device;
};

Ref<Queue> Device::newQueue() { return Ref<Queue>::adopt(new QueueVk(vk(*this))); }

Ref<CommandBuffer> Queue::commandBuffer() {
    DeviceVk &device = *static_cast<QueueVk *>(this)->device;
    std::unique_ptr<Recording> recording = device.submissions.takeRecording();
    if(!recording) { // nobody could go on without
        fprintf(stderr, "gpu: no more work can be given to the device: the program ends\n");
        // _Exit() does not flush, and the message could be lost.
        fflush(nullptr);
        std::_Exit(1);
    }
    return Ref<CommandBuffer>::adopt(new CommandBufferVk(device, std::move(recording)));
}

} // namespace gpu
