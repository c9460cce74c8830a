/*
 * Gives the driver memory through Vulkan's allocation callbacks. Pieces are cut one after the
 * other from the current chunk, and each chunk counts those still in use. When the count falls to
 * zero, the chunk can be filled from its start again. Nothing is locked.
 */
#include "gpu/vulkan/CommandMemory.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace gpu {

const size_t CHUNK_SIZE = 256 << 10; // and alignment: a piece finds its chunk by its address. 1,000 draws
const size_t LARGEST_PIECE = CHUNK_SIZE / 8;

struct alignas(16) CommandMemory::Chunk {
    Chunk *next;
    size_t used;
    uint32_t numPieces; // that were not given back
    bool isOwn;         // of one large piece
};

struct alignas(16) CommandMemory::Piece { // in front of each
    size_t size;
};

static size_t roundUp(size_t size, size_t to) { return (size + to - 1) / to * to; }

CommandMemory::CommandMemory() {
    m_callbacks.pUserData = this;
    m_callbacks.pfnAllocation = [](void *self, size_t size, size_t alignment, VkSystemAllocationScope) {
        return static_cast<CommandMemory *>(self)->allocate(size, alignment);
    };
    m_callbacks.pfnFree = [](void *self, void *memory) { static_cast<CommandMemory *>(self)->free(memory); };
    m_callbacks.pfnReallocation = [](void *self, void *memory, size_t size, size_t alignment,
                                     VkSystemAllocationScope) -> void * {
        CommandMemory &owner = *static_cast<CommandMemory *>(self);
        // As Vulkan wants, size 0 only frees, and a failure leaves the old piece untouched.
        void *moved = size > 0 ? owner.allocate(size, alignment) : nullptr;
        if(memory && moved)
            memcpy(moved, memory, std::min(size, (static_cast<Piece *>(memory) - 1)->size));
        if(moved || size == 0)
            owner.free(memory);
        return moved;
    };
}

CommandMemory::~CommandMemory() {
    // Chunks that still hold pieces are in neither place unless current, so all pieces must be
    // back by now.
    std::free(m_current);
    while(Chunk *chunk = m_empty) {
        m_empty = chunk->next;
        std::free(chunk);
    }
}

CommandMemory::Chunk *CommandMemory::newChunk(size_t size) {
    // The size is rounded up because aligned_alloc() wants a multiple of the alignment.
    Chunk *chunk = static_cast<Chunk *>(std::aligned_alloc(CHUNK_SIZE, roundUp(size, CHUNK_SIZE)));
    if(chunk)
        *chunk = { nullptr, sizeof(Chunk), 0, false };
    return chunk;
}

// The alignment must be less than CHUNK_SIZE, or free() would not find the chunk.
void *CommandMemory::allocate(size_t size, size_t alignment) {
    alignment = std::max(alignment, alignof(Piece));
    const auto placeIn = [&](const Chunk &chunk) { return roundUp(chunk.used + sizeof(Piece), alignment); };
    Chunk *chunk = m_current;
    if(size > LARGEST_PIECE) {
        chunk = newChunk(sizeof(Chunk) + sizeof(Piece) + alignment + size);
        if(!chunk)
            return nullptr;
        chunk->isOwn = true;
    } else if(!chunk || placeIn(*chunk) + size > CHUNK_SIZE) {
        chunk = m_empty;
        if(chunk)
            m_empty = chunk->next;
        else if(!(chunk = newChunk(CHUNK_SIZE)))
            return nullptr;
        m_current = chunk; // the one before comes back with its last piece
    }
    // With a Chunk of 32 bytes and a Piece of 16, the first piece at alignment 16 begins at 48. If
    // it is 100 long, used becomes 148 and the next begins at 176.
    const size_t place = placeIn(*chunk);
    chunk->used = place + size;
    chunk->numPieces++;
    Piece *memory = reinterpret_cast<Piece *>(reinterpret_cast<char *>(chunk) + place);
    memory[-1].size = size;
    return memory;
}

void CommandMemory::free(void *memory) {
    if(!memory)
        return;
    // Rounding down also works for a large piece, as it begins within the first CHUNK_SIZE bytes.
    Chunk *chunk = reinterpret_cast<Chunk *>(reinterpret_cast<uintptr_t>(memory) / CHUNK_SIZE * CHUNK_SIZE);
    if(--chunk->numPieces > 0)
        return;
    chunk->used = sizeof(Chunk);
    if(chunk->isOwn) {
        std::free(chunk);
    } else if(chunk != m_current) {
        // The current chunk stays out of the list, or it would be handed out twice.
        chunk->next = m_empty;
        m_empty = chunk;
    }
}

} // namespace gpu
