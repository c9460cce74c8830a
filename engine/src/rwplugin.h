#pragma once

#include "rwbase.h"

namespace rw {

using PluginConstructor = void *(*)(void *object, int32 offset, int32 size);
using PluginDestructor = void *(*)(void *object, int32 offset, int32 size);
using PluginCopy = void *(*)(void *dst, void *src, int32 offset, int32 size);
// Read answers null when the chunk cannot be used: the object it belongs to then fails to read.
using PluginStreamRead = Stream *(*)(Stream *stream, int32 length, void *object, int32 offset, int32 size);
using PluginStreamWrite = Stream *(*)(Stream *stream, int32 length, void *object, int32 offset, int32 size);
using PluginStreamGetSize = int32 (*)(void *object, int32 offset, int32 size); // 0 or less: no chunk
using PluginRights = void (*)(void *object, int32 offset, int32 size, uint32 data);
using PluginAlways = void (*)(void *object, int32 offset, int32 size);

struct PluginList;

struct Plugin {
    int32 offset;
    int32 size;
    uint32 id;
    PluginConstructor constructor;
    PluginDestructor destructor;
    PluginCopy copy;
    PluginStreamRead read;
    PluginStreamWrite write;
    PluginStreamGetSize getSize;
    PluginRights rights;
    PluginAlways always;
    PluginList *list;
    Link inList;
    Link inAll;
};

// Lets modules add their own data and chunks to one type of engine object. Register before the first object is made:
// an object has the size that its list had when it was created.
struct PluginList {
    int32 size;        // of an object, plugin data included
    int32 defaultSize; // of the type's own fields
    LinkList plugins;

    constexpr explicit PluginList(int32 recordSize)
        : size(recordSize), defaultSize(recordSize), plugins{ { &plugins.head, &plugins.head } } {}
    PluginList(const PluginList &) = delete;
    PluginList &operator=(const PluginList &) = delete;

    static void open();
    static void close();

    // Answers the offset of the data in every object. Null callbacks do nothing.
    int32 registerPlugin(int32 dataSize, uint32 id, PluginConstructor constructor, PluginDestructor destructor,
                         PluginCopy copy);
    // These answer the plugin's offset, -1 when the id is not registered.
    int32 registerStream(uint32 id, PluginStreamRead read, PluginStreamWrite write, PluginStreamGetSize getSize);
    int32 setStreamRightsCallback(uint32 id, PluginRights callback);
    int32 setStreamAlwaysCallback(uint32 id, PluginAlways callback);
    int32 getPluginOffset(uint32 id) const;

    void construct(void *object);
    void destruct(void *object);
    void copy(void *dst, void *src);

    // The object's EXTENSION chunk.
    bool streamRead(ChunkReader &parent, void *object); // the next one inside this chunk
    bool streamRead(Stream *stream, void *object);      // the next one in the stream
    void streamWrite(Stream *stream, void *object);
    uint32 streamGetSize(void *object); // without the EXTENSION chunk's own header
    bool streamSkip(Stream *stream);
    void assertRights(void *object, uint32 id, uint32 data);

private:
    Plugin *find(uint32 id) const;
};

extern LinkList allPlugins;

void *defCtor(void *object, int32 offset, int32 size);
void *defDtor(void *object, int32 offset, int32 size);
void *defCopy(void *dst, void *src, int32 offset, int32 size);

// The data of a plugin inside its object:  *pluginData<Skin *>(geometry, skinGlobals.geometryOffset)
template <class T>
T *pluginData(void *object, int32 offset) {
    return reinterpret_cast<T *>(static_cast<uint8 *>(object) + offset);
}
template <class T>
const T *pluginData(const void *object, int32 offset) {
    return reinterpret_cast<const T *>(static_cast<const uint8 *>(object) + offset);
}

} // namespace rw
