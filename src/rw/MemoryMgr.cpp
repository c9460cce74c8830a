#include "rw/MemoryMgr.h"

#include "core/debug/Debug.h"

#include <algorithm>
#include <cstdlib>

RwMemoryFunctions memFuncs = { MemoryMgrMalloc, MemoryMgrFree, MemoryMgrRealloc, MemoryMgrCalloc };
uintptr_t pMemoryTop;

static const std::nullptr_t nil = nullptr;

static void *noteTop(void *block, size_t size) {
    if(block)
        pMemoryTop = std::max(pMemoryTop, reinterpret_cast<uintptr_t>(block) + size);
    return block;
}

void InitMemoryMgr() {}
void *MemoryMgrMalloc(size_t size) { return noteTop(malloc(size), size); }
void *MemoryMgrRealloc(void *block, size_t size) { return noteTop(realloc(block, size), size); }
void *MemoryMgrCalloc(size_t count, size_t size) { return noteTop(calloc(count, size), size); }
void MemoryMgrFree(void *block) { free(block); }

// The address of the whole block lies right below the aligned one.
static void *&blockOf(void *mem) { return static_cast<void **>(mem)[-1]; }

void *RwMallocAlign(size_t size, size_t align) {
    void *mem = MemoryMgrMalloc(size + align - 1 + sizeof(void *));
    if(!KX7_CHECK(mem != nil))
        return nullptr;
    const uintptr_t first = reinterpret_cast<uintptr_t>(mem) + sizeof(void *);
    void *aligned = reinterpret_cast<void *>((first + align - 1) & ~(align - 1));
    blockOf(aligned) = mem;
    return aligned;
}

void RwFreeAlign(void *mem) {
    if(!KX7_CHECK(mem != nil))
        return;
    void *addr = blockOf(mem);
    if(KX7_CHECK(addr != nil))
        MemoryMgrFree(addr);
}
