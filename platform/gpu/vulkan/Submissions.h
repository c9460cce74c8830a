#pragma once

#include "gpu/Object.h"
#include "gpu/vulkan/CommandMemory.h"
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>
#include <vulkan/vulkan.h>

namespace gpu {

class BufferVk;
class CommandBufferVk;
class DeviceVk;
class TextureVk;

// What one command buffer writes into; used again for another one once it ran.
struct Recording {
    CommandMemory memory; // of the pool, where the processor draws
    VkCommandPool pool = VK_NULL_HANDLE;
    VkCommandBuffer setup = VK_NULL_HANDLE; // runs first: what new textures need
    VkCommandBuffer commands = VK_NULL_HANDLE;
    VkQueryPool times = VK_NULL_HANDLE; // of its begin and its end
    std::vector<Ref<BufferVk>> chunks;  // the blocks that were given by value
};

// The one queue of the device, and the thread on which finished command buffers are told so.
class Submissions {
public:
    Submissions();
    ~Submissions();
    bool init(DeviceVk &device);
    void stop(); // everything submitted has run and all handlers have returned

    std::unique_ptr<Recording> takeRecording(); // null after a message
    void giveBack(std::unique_ptr<Recording> recording);

    // Before the next submission: bring a new texture into its home layout, fill a level.
    void prepare(TextureVk &texture);
    void write(TextureVk &texture, uint32_t level, Ref<BufferVk> pixels);

    void submit(CommandBufferVk &commands);

    std::mutex &queueMutex() { return m_queueMutex; } // Vulkan wants one user of the queue at a time
    VkQueue queue() const { return m_queue; }

private:
    struct Write {
        Ref<TextureVk> texture;
        uint32_t level;
        Ref<BufferVk> pixels;
    };

    const VkAllocationCallbacks *memoryOf(const Recording &recording) const;
    void destroy(Recording &recording);
    bool recordSetup(CommandBufferVk &commands);
    void run();

    DeviceVk *m_device = nullptr;
    VkQueue m_queue = VK_NULL_HANDLE;
    VkSemaphore m_finished = VK_NULL_HANDLE; // its value is the number of submissions that have run
    std::mutex m_queueMutex;
    uint64_t m_numSubmitted = 0;

    std::mutex m_mutex; // guards what follows
    std::condition_variable m_wake;
    std::deque<Ref<CommandBufferVk>> m_running;
    std::vector<std::unique_ptr<Recording>> m_free;
    std::vector<Ref<TextureVk>> m_new;
    std::vector<Write> m_writes;
    bool m_stopping = false;

    std::thread m_thread;
};

} // namespace gpu
