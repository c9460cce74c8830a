#pragma once

#include "gpu/vulkan/Vk.h"
#include <cstddef>
#include <cstdint>

namespace gpu {

// Memory for what a driver writes down while a command buffer is recorded. The one that draws on the processor takes a
// piece for each command; from the program's own heap that costs five times as much as soon as other threads use it
// too. Here a piece is the next bytes of a chunk, and a chunk is used again when all of its pieces were given back.
//
// One for each command pool, and like it for one thread at a time.
class CommandMemory {
public:
    CommandMemory();
    ~CommandMemory(); // after the pool
    CommandMemory(const CommandMemory &) = delete;
    CommandMemory &operator=(const CommandMemory &) = delete;

    const VkAllocationCallbacks *callbacks() const { return &m_callbacks; }

private:
    struct Chunk;
    struct Piece;

    void *allocate(size_t size, size_t alignment);
    void free(void *memory);
    Chunk *newChunk(size_t size);

    VkAllocationCallbacks m_callbacks = {};
    Chunk *m_current = nullptr;
    Chunk *m_empty = nullptr; // a list of those that can be used again
};

} // namespace gpu
