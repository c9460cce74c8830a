/*
 * Provides two interchangeable sets of memory functions and the engine's last-error record. The
 * must variants and strdup_LOC go through Engine::memfuncs, so they use whichever set is installed
 * there. The managed set puts a BlockInfo below each block and links it into a list, from which
 * printleaks reports what is still allocated. A block must go back to the set it came from, since
 * the managed functions look for that record in front of it.
 */
#include "rwengine.h"

#include <array>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace rw {

// Noted by place for each managed block. The pointer is kept, not the text, so it must point at
// something that lives as long as the block, such as a literal.
const char *allocLocation;
// Counts the sizes asked for, without the extra bytes of each block.
size_t totalMemoryAllocated;

// ---------------------------------------------------------------- the C library's memory

void *malloc_h(size_t size, uint32) { return size ? malloc(size) : nullptr; }
void *realloc_h(void *block, size_t size, uint32) { return realloc(block, size); }
static void free_h(void *block) { free(block); }

static void *orDie(void *block, size_t size) {
    // Null is a proper answer to a request for 0 bytes, so only a failed request of some size ends
    // the program.
    if(!block && size) {
        fputs("Error: out of memory\n", stderr);
        exit(1);
    }
    return block;
}

void *mustmalloc_h(size_t size, uint32 hint) { return orDie(Engine::memfuncs.allocate(size, hint), size); }

void *mustrealloc_h(void *block, size_t size, uint32 hint) {
    return orDie(Engine::memfuncs.reallocate(block, size, hint), size);
}

char *strdup_LOC(const char *text, uint32 hint, const char *location) {
    const size_t size = strlen(text) + 1;
    allocLocation = location;
    char *copy = static_cast<char *>(Engine::memfuncs.allocate(size, hint));
    if(copy)
        memcpy(copy, text, size);
    return copy;
}

MemoryFunctions defaultMemfuncs = { malloc_h, realloc_h, free_h, nullptr, nullptr };

// ---------------------------------------------------------------- managed memory

// Lies right below each managed block.
struct BlockInfo {
    size_t size;
    uint32 hint;
    // The address malloc gave, which realloc and free need; the block itself starts 48 to 63 bytes
    // further on.
    void *raw;
    const char *location;
    Link inList;
};
static_assert(sizeof(BlockInfo) <= 48, "raw blocks are 63 bytes longer than asked for, 15 of them for the alignment");

static const size_t BLOCK_EXTRA = 63;
// The head points at itself, which is an empty list, so blocks can be linked in before
// resetAllocations has run.
static LinkList allocations = { { &allocations.head, &allocations.head } };

static BlockInfo *infoOf(void *block) { return static_cast<BlockInfo *>(block) - 1; }

static void *place(void *raw, uintptr_t offset, size_t size, uint32 hint) {
    void *block = static_cast<uint8 *>(raw) + offset;
    BlockInfo *info = infoOf(block);
    info->size = size;
    info->hint = hint;
    info->raw = raw;
    info->location = allocLocation;
    allocations.addFront(&info->inList);
    totalMemoryAllocated += size;
    return block;
}

static uintptr_t alignedOffset(void *raw) {
    const uintptr_t start = reinterpret_cast<uintptr_t>(raw);
    // Rounds down to a multiple of 16 after adding 63: a start of 0x1000 gives 0x1030, offset 48,
    // and 0x1001 gives 0x1040, offset 63. So there is always room for the record below and for the
    // full size above.
    return ((start + BLOCK_EXTRA) & ~uintptr_t(15)) - start;
}

void *malloc_managed(size_t size, uint32 hint) {
    // The second test keeps the addition below from wrapping round to a tiny allocation.
    if(size == 0 || size > SIZE_MAX - BLOCK_EXTRA)
        return nullptr;
    void *raw = malloc(size + BLOCK_EXTRA);
    return raw ? place(raw, alignedOffset(raw), size, hint) : nullptr;
}

void *realloc_managed(void *block, size_t size, uint32 hint) {
    if(!block)
        return malloc_managed(size, hint);
    if(size > SIZE_MAX - BLOCK_EXTRA)
        return nullptr;
    BlockInfo *info = infoOf(block);
    const size_t oldSize = info->size;
    // realloc moves the contents as a whole, so the data stays at this distance from the new start
    // and the offset must be reused.
    const uintptr_t offset = reinterpret_cast<uintptr_t>(block) - reinterpret_cast<uintptr_t>(info->raw);
    // Unlinked first, because the neighbours in the list point into memory that realloc may free.
    info->inList.remove();
    void *raw = realloc(info->raw, size + BLOCK_EXTRA);
    if(!raw) {
        // After a failure the old block is still valid and belongs to the caller, so it goes back
        // into the list.
        allocations.addFront(&info->inList);
        return nullptr;
    }
    totalMemoryAllocated -= oldSize;
    return place(raw, offset, size, hint);
}

void free_managed(void *block) {
    if(!block)
        return;
    BlockInfo *info = infoOf(block);
    info->inList.remove();
    totalMemoryAllocated -= info->size;
    free(info->raw);
}

void printleaks() {
    for(BlockInfo *info : each(allocations, &BlockInfo::inList))
        printf("sz %zu hint %X\n   %s\n", info->size, info->hint, info->location ? info->location : "");
}

MemoryFunctions managedMemfuncs = { malloc_managed, realloc_managed, free_managed, nullptr, nullptr };

// Called by Engine::init.
void resetAllocations() {
    // Forgets the blocks without freeing them.
    allocations.init();
    totalMemoryAllocated = 0;
}

// ---------------------------------------------------------------- errors

Error error;

// Error codes index this table, so order matters, and the arguments given with a code must fit its
// format.
const char *const errstrs[] = {
    "No error",
    "Error: %s",
    "Couldn't allocate 0x%X bytes",
    "Couldn't open file %s",
    "Couldn't find chunk %s",
    "Unsupported version %X",
    "Unsupported platform %d",
    "Engine could not be initialized",
    "Engine could not be opened",
    "Engine could not be started",
    "Invalid raster format",
    "Could not create texture",
    "Unsupported raster format",
};

void setError(const Error &newError) { error = newError; }

void getError(Error *out) {
    *out = error;
    // Reading clears the record, so an error is reported once.
    error = {};
}

static const char *formatError(uint32 code, va_list args) {
    // One buffer serves all calls: the text is valid until the next one, and threads must not
    // format at the same time.
    static char text[512];
    // Drops the top bit, so 0x80000002 uses entry 2. Codes beyond the table are printed whole.
    const uint32 index = code & 0x7FFFFFFF;
    if(index < std::size(errstrs))
        vsnprintf(text, sizeof(text), errstrs[index], args);
    else
        snprintf(text, sizeof(text), "Error 0x%X", code);
    return text;
}

const char *dbgsprint(uint32 code, ...) {
    va_list args;
    va_start(args, code);
    const char *text = formatError(code, args);
    va_end(args);
    return text;
}

void reportError(const char *file, int line, uint32 plugin, uint32 code, ...) {
    va_list args;
    va_start(args, code);
    fprintf(stderr, "%s:%d: %s\n", file, line, formatError(code, args));
    va_end(args);
    setError({ plugin, code });
}

} // namespace rw
