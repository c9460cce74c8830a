#pragma once

// What every engine file needs: number names, memory, errors and lists.

#include <cstddef>
#include <cstdint>

namespace rw {

using int8 = int8_t;
using uint8 = uint8_t;
using int16 = int16_t;
using uint16 = uint16_t;
using int32 = int32_t;
using uint32 = uint32_t;
using uint64 = uint64_t;
using float32 = float;

// ---------------------------------------------------------------- memory

// The hint of an allocation is one of these lifetimes | the chunk id of what is allocated.
const uint32 LIFE_CALL = 0x10000;   // freed before the call returns
const uint32 LIFE_OBJECT = 0x30000; // as long as an engine object
const uint32 LIFE_ENGINE = 0x40000; // from open() to close(), or longer

// The must variants end the program when there is no memory; the others answer null.
struct MemoryFunctions {
    void *(*allocate)(size_t size, uint32 hint);
    void *(*reallocate)(void *block, size_t size, uint32 hint);
    void (*release)(void *block);
    void *(*mustAllocate)(size_t size, uint32 hint);
    void *(*mustReallocate)(void *block, size_t size, uint32 hint);
};

extern MemoryFunctions defaultMemfuncs; // the C library's
extern MemoryFunctions managedMemfuncs; // the same, with a list of what was never freed

// File and line of the newest allocation. Only the managed functions keep it.
extern const char *allocLocation;

#define RW_TEXT_OF(x)                 #x
#define RW_LINE_TEXT(x)               RW_TEXT_OF(x)
#define RW_HERE                       __FILE__ " line " RW_LINE_TEXT(__LINE__)
#define RW_ALLOC(size, hint)          (rw::allocLocation = RW_HERE, rw::Engine::memfuncs.allocate(size, hint))
#define RW_MUST_ALLOC(size, hint)     (rw::allocLocation = RW_HERE, rw::Engine::memfuncs.mustAllocate(size, hint))
#define RW_REALLOC(block, size, hint) (rw::allocLocation = RW_HERE, rw::Engine::memfuncs.reallocate(block, size, hint))
#define RW_MUST_REALLOC(block, size, hint)                                                                             \
    (rw::allocLocation = RW_HERE, rw::Engine::memfuncs.mustReallocate(block, size, hint))
#define RW_FREE(block)        rw::Engine::memfuncs.release(block)
#define RW_STRDUP(text, hint) rw::strdup_LOC(text, hint, RW_HERE)

void *malloc_h(size_t size, uint32 hint);
void *realloc_h(void *block, size_t size, uint32 hint);
void *mustmalloc_h(size_t size, uint32 hint);
void *mustrealloc_h(void *block, size_t size, uint32 hint);
char *strdup_LOC(const char *text, uint32 hint, const char *location);

void *malloc_managed(size_t size, uint32 hint);
void *realloc_managed(void *block, size_t size, uint32 hint);
void free_managed(void *block);
void printleaks();
extern size_t totalMemoryAllocated;

// ---------------------------------------------------------------- errors

enum ErrorCode : uint32 {
    ERR_NONE = 0x80000000,
    ERR_GENERAL,        // "Error: %s"
    ERR_ALLOC,          // "Couldn't allocate 0x%X bytes"
    ERR_FILE,           // "Couldn't open file %s"
    ERR_CHUNK,          // "Couldn't find chunk %s"
    ERR_VERSION,        // "Unsupported version %X"
    ERR_PLATFORM,       // "Unsupported platform %d"
    ERR_ENGINE_INIT,    // no argument
    ERR_ENGINE_OPEN,    // no argument
    ERR_ENGINE_START,   // no argument
    ERR_INVALID_RASTER, // no argument
    ERR_TEXTURE,        // no argument
    ERR_RASTER_FORMAT,  // no argument
};

struct Error {
    uint32 plugin; // module id of the reporter
    uint32 code;
};

extern Error error; // the last one
extern const char *const errstrs[];

void setError(const Error &newError);
void getError(Error *out); // and forgets it
// The message of a code with its arguments, in one static buffer.
const char *dbgsprint(uint32 code, ...);

// Prints where and what on standard error and keeps the record. Every engine failure goes through here, then answers
// null or 0:  return RW_ERROR(ID_CAMERA, ERR_CHUNK, "STRUCT"), nullptr;
void reportError(const char *file, int line, uint32 plugin, uint32 code, ...);
#define RW_ERROR(plugin, code, ...) rw::reportError(__FILE__, __LINE__, plugin, code __VA_OPT__(, ) __VA_ARGS__)

// ---------------------------------------------------------------- lists

// A place in a list, inside the record that hangs there. In no list it points nowhere.
struct Link {
    Link *next, *prev;

    void clear() { next = prev = nullptr; }
    void remove() {
        if(!next)
            return;
        next->prev = prev;
        prev->next = next;
        clear();
    }
};

// A ring of links, closed by this head. Must be emptied by init() before use and never moves.
struct LinkList {
    Link head;

    void init() { head.next = head.prev = &head; }
    bool isEmpty() const { return head.next == &head; }
    void addFront(Link *link) { insertAfter(&head, link); }
    void append(Link *link) { insertAfter(head.prev, link); }
    int32 count() const {
        int32 n = 0;
        for(const Link *link = head.next; link != &head; link = link->next)
            n++;
        return n;
    }

private:
    static void insertAfter(Link *before, Link *link) {
        link->next = before->next;
        link->prev = before;
        before->next->prev = link;
        before->next = link;
    }
};

// The record around a link: recordOf(link, &Atomic::inClump).
template <class T>
T *recordOf(const Link *link, Link T::*place) {
    const uintptr_t base = 0x10000; // any aligned address: only the distance counts
    const uintptr_t offset = reinterpret_cast<uintptr_t>(&(reinterpret_cast<T *>(base)->*place)) - base;
    return reinterpret_cast<T *>(reinterpret_cast<uintptr_t>(link) - offset);
}

// The records of a list in order:  for(Atomic *atomic : each(clump->atomics, &Atomic::inClump))
// The next one is found before the body runs, so the body may take the current record out or free it.
template <class T>
class LinkWalk {
public:
    class Step {
    public:
        Step(Link *link, Link T::*place) : m_link(link), m_next(link->next), m_place(place) {}
        T *operator*() const { return recordOf(m_link, m_place); }
        Step &operator++() {
            m_link = m_next;
            m_next = m_link->next;
            return *this;
        }
        bool operator!=(const Step &other) const { return m_link != other.m_link; }

    private:
        Link *m_link, *m_next;
        Link T::*m_place;
    };
    LinkWalk(LinkList &list, Link T::*place) : m_list(list), m_place(place) {}
    Step begin() const { return Step(m_list.head.next, m_place); }
    Step end() const { return Step(&m_list.head, m_place); }

private:
    LinkList &m_list;
    Link T::*m_place;
};
template <class T>
LinkWalk<T> each(LinkList &list, Link T::*place) {
    return LinkWalk<T>(list, place);
}

// ---------------------------------------------------------------- small helpers

int32 findPointer(const void *pointer, void *const *array, int32 count); // index or -1
int32 strcmp_ci(const char *a, const char *b);
int32 strncmp_ci(const char *a, const char *b, int32 count);
void makePath(char *path); // every separator becomes the system's, in place
void correctPathCase(char *path);

// Binds two modules whose records name each other.
struct Animation;
struct AnimInterpolator;
struct Atomic;
struct Camera;
struct Clump;
struct Frame;
struct Geometry;
struct HAnimHierarchy;
struct Image;
struct Light;
struct Material;
struct Matrix;
struct Mesh;
struct MeshHeader;
struct ObjPipeline;
struct Raster;
struct Skin;
class Stream;
class ChunkReader;
struct TexDictionary;
struct Texture;
struct World;

} // namespace rw
