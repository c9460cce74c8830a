#pragma once

#include "gpu/Object.h"
#include "gpu/vulkan/CommandMemory.h"
#include <atomic>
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
//
// Whatever the driver does, each command buffer is told in the end, and in order. A device that fails or stops working
// is lost: nothing reaches it from then on, and what is submitted counts as done without having run.
class Submissions {
public:
    Submissions();
    ~Submissions();
    bool init(DeviceVk &device);
    void stop(); // everything submitted has run and all handlers have returned
    bool isLost() const { return m_lost; }
    void setPatience(uint32_t seconds) { m_patience = seconds; } // for one command buffer

    std::unique_ptr<Recording> takeRecording(); // null after a message
    void giveBack(std::unique_ptr<Recording> recording);

    // Before the next submission: bring a new texture into its home layout, fill a level, fill a buffer.
    void prepare(TextureVk &texture);
    void write(TextureVk &texture, uint32_t level, Ref<BufferVk> pixels);
    void write(BufferVk &buffer, Ref<BufferVk> bytes);

    void submit(CommandBufferVk &commands);
    bool waitUntilIdle(); // false: it is lost

    std::mutex &queueMutex() { return m_queueMutex; } // Vulkan wants one user of the queue at a time
    VkQueue queue() const { return m_queue; }

private:
    struct Write {
        Ref<TextureVk> texture;
        uint32_t level;
        Ref<BufferVk> pixels;
    };
    struct Fill {
        Ref<BufferVk> buffer, bytes;
    };
    struct Setup {
        std::vector<Ref<TextureVk>> created;
        std::vector<Write> writes;
        std::vector<Fill> fills;

        bool isEmpty() const { return created.empty() && writes.empty() && fills.empty(); }
    };
    struct Submission {
        Ref<CommandBufferVk> commands;
        uint64_t number; // 0: it never reached the device
    };

    const VkAllocationCallbacks *memoryOf(const Recording &recording) const;
    void destroy(Recording &recording);
    Setup takeSetup();
    void giveBack(Setup setup);
    void recordSetup(CommandBufferVk &commands, const Setup &setup);
    VkResult submit(CommandBufferVk &commands, const Setup &setup);
    bool waitFor(uint64_t number);
    void lose(const char *why);
    void run();

    DeviceVk *m_device = nullptr;
    VkQueue m_queue = VK_NULL_HANDLE;
    VkSemaphore m_finished = VK_NULL_HANDLE; // its value is the number of submissions that have run
    std::mutex m_queueMutex;
    uint64_t m_numSubmitted = 0;
    std::atomic<bool> m_lost{ false };
    std::atomic<uint32_t> m_patience{ 300 }; // s; where a busy processor draws, the first draws can take two minutes

    std::mutex m_mutex; // guards what follows
    std::condition_variable m_wake;
    std::deque<Submission> m_running;
    std::vector<std::unique_ptr<Recording>> m_free;
    Setup m_setup; // for the next submission
    bool m_stopping = false;

    std::thread m_thread;
};

} // namespace gpu
