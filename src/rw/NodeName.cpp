#include "rw/NodeName.h"

#include "fakerw/Rw.h"

#include <cstring>

static const uint32_t ID_NODENAME = 0x0253F2FE;
static int32_t gPluginOffset;

static char *nameOf(void *object) { return static_cast<char *>(object) + gPluginOffset; }

static void *createName(void *object, int32_t, int32_t) {
    if(gPluginOffset > 0)
        nameOf(object)[0] = '\0';
    return object;
}

static void *copyName(void *dst, void *src, int32_t, int32_t) {
    strncpy(nameOf(dst), nameOf(src), NODE_NAME_SIZE - 1);
    nameOf(dst)[NODE_NAME_SIZE - 1] = '\0';
    return dst;
}

static RwStream *readName(RwStream *stream, int32_t length, void *object, int32_t, int32_t) {
    rw::ChunkReader chunk(stream, length, ID_NODENAME, rw::MODULE_FRAME);
    chunk.readText(nameOf(object), NODE_NAME_SIZE);
    return chunk ? stream : nullptr;
}

static RwStream *writeName(RwStream *stream, int32_t length, void *object, int32_t, int32_t) {
    return RwStreamWrite(stream, nameOf(object), length);
}

static int32_t getNameSize(void *object, int32_t, int32_t) { return object ? int32_t(strlen(nameOf(object))) : 0; }

bool NodeNamePluginAttach() {
    gPluginOffset = RwFrameRegisterPlugin(NODE_NAME_SIZE, ID_NODENAME, createName, nullptr, copyName);
    RwFrameRegisterPluginStream(ID_NODENAME, readName, writeName, getNameSize);
    return gPluginOffset != -1;
}

char *GetFrameNodeName(RwFrame *frame) { return gPluginOffset < 0 ? nullptr : nameOf(frame); }
