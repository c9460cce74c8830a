#include "rwplugin.h"

#include "rwengine.h"
#include "rwstream.h"

namespace rw {

LinkList allPlugins = { { &allPlugins.head, &allPlugins.head } };

void *defCtor(void *object, int32, int32) { return object; }
void *defDtor(void *object, int32, int32) { return object; }
void *defCopy(void *dst, void *, int32, int32) { return dst; }

void PluginList::open() { allPlugins.init(); }

void PluginList::close() {
    for(Plugin *plugin : each(allPlugins, &Plugin::inAll)) {
        PluginList *list = plugin->list;
        plugin->inList.remove();
        plugin->inAll.remove();
        RW_FREE(plugin);
        if(list->plugins.isEmpty())
            list->size = list->defaultSize;
    }
}

int32 PluginList::registerPlugin(int32 dataSize, uint32 id, PluginConstructor constructor, PluginDestructor destructor,
                                 PluginCopy copyCB) {
    Plugin *plugin = static_cast<Plugin *>(RW_ALLOC(sizeof(Plugin), LIFE_ENGINE));
    if(!plugin)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(sizeof(Plugin))), -1;
    *plugin = {};
    plugin->offset = size;
    plugin->size = dataSize;
    plugin->id = id;
    plugin->constructor = constructor ? constructor : defCtor;
    plugin->destructor = destructor ? destructor : defDtor;
    plugin->copy = copyCB ? copyCB : defCopy;
    plugin->list = this;
    plugins.append(&plugin->inList);
    allPlugins.append(&plugin->inAll);
    size = (size + dataSize + 7) & ~7;
    return plugin->offset;
}

Plugin *PluginList::find(uint32 id) const {
    for(Plugin *plugin : each(const_cast<LinkList &>(plugins), &Plugin::inList))
        if(plugin->id == id)
            return plugin;
    return nullptr;
}

int32 PluginList::registerStream(uint32 id, PluginStreamRead read, PluginStreamWrite write,
                                 PluginStreamGetSize getSize) {
    Plugin *plugin = find(id);
    if(!plugin)
        return -1;
    plugin->read = read;
    plugin->write = write;
    plugin->getSize = getSize;
    return plugin->offset;
}

int32 PluginList::setStreamRightsCallback(uint32 id, PluginRights callback) {
    Plugin *plugin = find(id);
    if(!plugin)
        return -1;
    plugin->rights = callback;
    return plugin->offset;
}

int32 PluginList::setStreamAlwaysCallback(uint32 id, PluginAlways callback) {
    Plugin *plugin = find(id);
    if(!plugin)
        return -1;
    plugin->always = callback;
    return plugin->offset;
}

int32 PluginList::getPluginOffset(uint32 id) const {
    const Plugin *plugin = find(id);
    return plugin ? plugin->offset : -1;
}

void PluginList::construct(void *object) {
    for(Plugin *plugin : each(plugins, &Plugin::inList))
        plugin->constructor(object, plugin->offset, plugin->size);
}

void PluginList::destruct(void *object) {
    for(Plugin *plugin : each(plugins, &Plugin::inList))
        plugin->destructor(object, plugin->offset, plugin->size);
}

void PluginList::copy(void *dst, void *src) {
    for(Plugin *plugin : each(plugins, &Plugin::inList))
        plugin->copy(dst, src, plugin->offset, plugin->size);
}

bool PluginList::streamRead(Stream *stream, void *object) {
    ChunkReader rest = ChunkReader::rest(stream, MODULE_ENGINE);
    return streamRead(rest, object);
}

bool PluginList::streamRead(ChunkReader &parent, void *object) {
    ChunkReader extension = parent.open(ID_EXTENSION);
    if(!extension)
        return false;
    while(extension.bytesLeft() > 0) {
        ChunkReader chunk = extension.openNext();
        if(!chunk)
            return false;
        for(Plugin *plugin : each(plugins, &Plugin::inList)) {
            if(plugin->id != chunk.type() || !plugin->read)
                continue;
            if(!plugin->read(chunk.stream(), chunk.length(), object, plugin->offset, plugin->size))
                return false;
            break;
        }
        chunk.leave();
    }
    for(Plugin *plugin : each(plugins, &Plugin::inList))
        if(plugin->always)
            plugin->always(object, plugin->offset, plugin->size);
    return true;
}

bool PluginList::streamSkip(Stream *stream) {
    ChunkReader rest = ChunkReader::rest(stream, MODULE_ENGINE);
    ChunkReader extension = rest.open(ID_EXTENSION);
    extension.leave();
    return extension.ok();
}

static uint32 chunkSize(Plugin *plugin, void *object) {
    const int32 size = plugin->getSize ? plugin->getSize(object, plugin->offset, plugin->size) : 0;
    return size > 0 ? size : 0;
}

uint32 PluginList::streamGetSize(void *object) {
    uint32 total = 0;
    for(Plugin *plugin : each(plugins, &Plugin::inList))
        if(const uint32 size = chunkSize(plugin, object))
            total += size + CHUNK_HEADER_SIZE;
    return total;
}

void PluginList::streamWrite(Stream *stream, void *object) {
    writeChunkHeader(stream, ID_EXTENSION, streamGetSize(object));
    for(Plugin *plugin : each(plugins, &Plugin::inList)) {
        const uint32 size = chunkSize(plugin, object);
        if(size == 0)
            continue;
        writeChunkHeader(stream, plugin->id, size);
        if(plugin->write)
            plugin->write(stream, size, object, plugin->offset, plugin->size);
    }
}

void PluginList::assertRights(void *object, uint32 id, uint32 data) {
    Plugin *plugin = find(id);
    if(plugin && plugin->rights)
        plugin->rights(object, plugin->offset, plugin->size, data);
}

} // namespace rw
