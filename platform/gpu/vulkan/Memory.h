#pragma once

#include <list>
#include <mutex>
#include <vector>
#include <vulkan/vulkan.h>

namespace gpu {

// Device memory in large blocks, of which buffers and images get parts: drivers allow few allocations, and slow ones.
// Any thread may use it.
class Memory {
    struct Block;

public:
    struct Part {
        Block *block = nullptr;
        VkDeviceMemory memory = VK_NULL_HANDLE;
        VkDeviceSize offset = 0;
        VkDeviceSize size = 0;
        void *mapped = nullptr; // where the processor sees it
    };
    enum Place : uint8_t {
        DEVICE, // its own memory
        HOST,   // seen by both, quick to read for the processor
        SHARED  // the device's own, and the processor writes it in place
    };

    void init(VkPhysicalDevice physical, VkDevice device);
    void term(); // everything must have been given back

    bool hasShared() const { return m_hasShared; } // more than the small window that some cards have
    // Buffers and images never share a block.
    VkResult allocate(const VkMemoryRequirements &needs, Place place, bool image, Part &outPart);
    void free(const Part &part);

private:
    struct Hole {
        VkDeviceSize begin, end;
    };
    struct Block {
        VkDeviceMemory memory = VK_NULL_HANDLE;
        void *mapped = nullptr;
        uint32_t type = 0;
        bool image = false;
        bool shared = false; // not made for one large thing
        VkDeviceSize size = 0;
        std::vector<Hole> holes; // in order; no two touch

        bool isEmpty() const { return holes.size() == 1 && holes[0].begin == 0 && holes[0].end == size; }
        bool take(const VkMemoryRequirements &needs, Part &outPart);
        void giveBack(VkDeviceSize begin, VkDeviceSize end);
    };

    VkResult newBlock(uint32_t type, bool mapped, bool image, VkDeviceSize size, Block *&outBlock);

    VkDevice m_device = VK_NULL_HANDLE;
    bool m_hasShared = false;
    bool m_isProcessors = false; // there is no other device: all of it is ordinary memory
    VkPhysicalDeviceMemoryProperties m_types = {};
    std::mutex m_mutex;
    std::list<Block> m_blocks;
};

} // namespace gpu
