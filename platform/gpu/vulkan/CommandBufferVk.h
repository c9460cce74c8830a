#pragma once

#include "gpu/CommandBuffer.h"
#include "gpu/vulkan/DeviceVk.h"
#include "gpu/vulkan/KeepAlive.h"
#include "gpu/vulkan/ResourcesVk.h"
#include <atomic>
#include <memory>
#include <vector>

namespace gpu {

class DrawableVk;

class CommandBufferVk final : public CommandBuffer {
public:
    CommandBufferVk(DeviceVk &device, std::unique_ptr<Recording> recording);
    ~CommandBufferVk() override;

    DeviceVk &device() const { return *m_device; }
    VkCommandBuffer commands() const { return m_recording->commands; }
    void keep(const Object *object) { m_keepAlive.add(object); }

    // One encoder at a time: beginning one ends the one before it.
    void begin(Encoder *encoder, const char *label);
    void ended(Encoder *encoder);
    void beginLabel(const char *name);
    void endLabel();

    // Room for a block that the functions read, a multiple of 16 bytes long. A new buffer begins when one is full.
    struct Room {
        BufferVk *buffer;
        uint32_t offset;
        void *bytes;
    };
    Room takeRoom(size_t length);

    void finished(bool ran); // on the submissions' thread

private:
    friend class CommandBuffer;
    friend class Submissions;

    struct Presentation {
        Ref<DrawableVk> drawable;
        double minimumDuration;
    };

    void recordEnd();
    void readTimes();

    Ref<DeviceVk> m_device;
    std::unique_ptr<Recording> m_recording;
    KeepAlive m_keepAlive;
    Encoder *m_open = nullptr;
    bool m_committed = false;
    size_t m_chunk = 0; // of the recording, and how far it is filled
    size_t m_filled = 0;

    std::vector<Presentation> m_presentations;
    std::vector<std::function<void(CommandBuffer &)>> m_handlers;
    std::atomic<bool> m_completed{ false };
    double m_startTime = 0.0;
    double m_endTime = 0.0;
};

inline CommandBufferVk &vk(CommandBuffer &commands) { return static_cast<CommandBufferVk &>(commands); }

// Memory written before is seen by everything after; layouts change on the way.
void barrier(VkCommandBuffer commands, const VkImageMemoryBarrier2 *images = nullptr, uint32_t numImages = 0);
VkImageMemoryBarrier2 layoutChange(const TextureVk &texture, VkImageLayout from, VkImageLayout to);

} // namespace gpu
