#include "gpu/vulkan/Memory.h"
#include <algorithm>
#include <cassert>
#include <sys/mman.h>
#include <unistd.h>

namespace gpu {

const VkDeviceSize BLOCK_SIZE = 64 << 20; // what is larger than half of it gets a block of its own

const VkMemoryPropertyFlags COHERENT = VK_MEMORY_PROPERTY_HOST_VISIBLE_BIT | VK_MEMORY_PROPERTY_HOST_COHERENT_BIT;
const VkMemoryPropertyFlags SHARED_FLAGS = VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT | COHERENT;

bool Memory::Block::take(const VkMemoryRequirements &needs, Part &outPart) {
    for(size_t i = 0; i < holes.size(); i++) {
        const Hole hole = holes[i];
        const VkDeviceSize begin = (hole.begin + needs.alignment - 1) / needs.alignment * needs.alignment;
        const VkDeviceSize end = begin + needs.size;
        if(end > hole.end)
            continue;
        holes.erase(holes.begin() + i);
        if(end < hole.end)
            holes.insert(holes.begin() + i, { end, hole.end });
        if(hole.begin < begin)
            holes.insert(holes.begin() + i, { hole.begin, begin });
        outPart = { this, memory, begin, needs.size, mapped ? static_cast<char *>(mapped) + begin : nullptr };
        return true;
    }
    return false;
}

void Memory::Block::giveBack(VkDeviceSize begin, VkDeviceSize end) {
    auto next = std::lower_bound(holes.begin(), holes.end(), begin,
                                 [](const Hole &hole, VkDeviceSize value) { return hole.begin < value; });
    const bool touchesNext = next != holes.end() && next->begin == end;
    const bool touchesPrevious = next != holes.begin() && std::prev(next)->end == begin;
    if(touchesPrevious && touchesNext) {
        std::prev(next)->end = next->end;
        holes.erase(next);
    } else if(touchesPrevious) {
        std::prev(next)->end = end;
    } else if(touchesNext) {
        next->begin = begin;
    } else {
        holes.insert(next, { begin, end });
    }
}

void Memory::init(VkPhysicalDevice physical, VkDevice device) {
    m_device = device;
    VkPhysicalDeviceProperties properties;
    vkGetPhysicalDeviceProperties(physical, &properties);
    m_isProcessors = properties.deviceType == VK_PHYSICAL_DEVICE_TYPE_CPU;
    vkGetPhysicalDeviceMemoryProperties(physical, &m_types);
    VkDeviceSize largest = 0, largestShared = 0;
    for(uint32_t i = 0; i < m_types.memoryTypeCount; i++) {
        const VkMemoryType &type = m_types.memoryTypes[i];
        const VkDeviceSize size = m_types.memoryHeaps[type.heapIndex].size;
        if(type.propertyFlags & VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT)
            largest = std::max(largest, size);
        if((type.propertyFlags & SHARED_FLAGS) == SHARED_FLAGS)
            largestShared = std::max(largestShared, size);
    }
    m_hasShared = largestShared > 0 && largestShared == largest;
}

void Memory::term() {
    for(Block &block : m_blocks) {
        assert(block.isEmpty());
        vkFreeMemory(m_device, block.memory, nullptr);
    }
    m_blocks.clear();
}

// Fresh memory comes page by page, at its first touch. In large pages that takes half the time.
static void wantLargePages(void *begin, size_t size) {
    const uintptr_t page = uintptr_t(sysconf(_SC_PAGESIZE)), first = (uintptr_t(begin) + page - 1) / page * page;
    const uintptr_t end = (uintptr_t(begin) + size) / page * page;
    if(first < end)
        madvise(reinterpret_cast<void *>(first), end - first, MADV_HUGEPAGE);
}

VkResult Memory::newBlock(uint32_t type, bool mapped, bool image, VkDeviceSize size, Block *&outBlock) {
    VkMemoryAllocateInfo info = { VK_STRUCTURE_TYPE_MEMORY_ALLOCATE_INFO };
    info.allocationSize = size;
    info.memoryTypeIndex = type;
    Block block;
    VkResult result = vkAllocateMemory(m_device, &info, nullptr, &block.memory);
    if(result == VK_SUCCESS && mapped) {
        result = vkMapMemory(m_device, block.memory, 0, VK_WHOLE_SIZE, 0, &block.mapped);
        if(result != VK_SUCCESS)
            vkFreeMemory(m_device, block.memory, nullptr);
        else if(m_isProcessors)
            wantLargePages(block.mapped, size);
    }
    if(result != VK_SUCCESS)
        return result;
    block.type = type;
    block.image = image;
    block.size = size;
    block.holes.push_back({ 0, size });
    m_blocks.push_back(std::move(block));
    outBlock = &m_blocks.back();
    return VK_SUCCESS;
}

VkResult Memory::allocate(const VkMemoryRequirements &needs, Place place, bool image, Part &outPart) {
    // In order of preference. Cached host memory, because pictures are read back from it.
    const VkMemoryPropertyFlags wishes[3][2] = { { VK_MEMORY_PROPERTY_DEVICE_LOCAL_BIT, 0 },
                                                 { COHERENT | VK_MEMORY_PROPERTY_HOST_CACHED_BIT, COHERENT },
                                                 { SHARED_FLAGS, COHERENT } };
    const bool mapped = place != DEVICE;
    const std::lock_guard lock(m_mutex);
    VkResult result = VK_ERROR_OUT_OF_DEVICE_MEMORY;
    for(VkMemoryPropertyFlags wish : wishes[place]) {
        for(uint32_t type = 0; type < m_types.memoryTypeCount; type++) {
            if(!(needs.memoryTypeBits >> type & 1) || (m_types.memoryTypes[type].propertyFlags & wish) != wish)
                continue;
            const bool large = needs.size > BLOCK_SIZE / 2;
            for(Block &block : m_blocks)
                if(!large && block.shared && block.type == type && block.image == image && !block.mapped == !mapped &&
                   block.take(needs, outPart))
                    return VK_SUCCESS;
            // When memory runs low, there may be none for a whole block but still some for this.
            for(VkDeviceSize size : { large ? needs.size : BLOCK_SIZE, needs.size }) {
                Block *block = nullptr;
                result = newBlock(type, mapped, image, size, block);
                if(result != VK_SUCCESS)
                    continue;
                block->shared = size == BLOCK_SIZE;
                block->take(needs, outPart);
                return VK_SUCCESS;
            }
        }
    }
    return result;
}

void Memory::free(const Part &part) {
    if(!part.block)
        return;
    const std::lock_guard lock(m_mutex);
    part.block->giveBack(part.offset, part.offset + part.size);
    if(!part.block->isEmpty())
        return;
    // One empty block of a kind stays: what comes and goes every frame must not reach the driver.
    const bool anotherIsEmpty = std::any_of(m_blocks.begin(), m_blocks.end(), [&](const Block &block) {
        return &block != part.block && block.shared && block.type == part.block->type &&
               block.image == part.block->image && !block.mapped == !part.block->mapped && block.isEmpty();
    });
    if(part.block->shared && !anotherIsEmpty)
        return;
    vkFreeMemory(m_device, part.block->memory, nullptr);
    m_blocks.remove_if([&](const Block &block) { return &block == part.block; });
}

} // namespace gpu
