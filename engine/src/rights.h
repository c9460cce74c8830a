#pragma once

#include "rwstream.h"

// Which pipeline a file asks for: atomics and materials store its number behind them. What was read last waits here,
// until the rest of the object has come.
namespace rw {

template <class T>
class PipelineRights {
public:
    static void registerPlugin() {
        T::s_plglist.registerPlugin(0, ID_RIGHTTORENDER, nullptr, nullptr, nullptr);
        T::s_plglist.registerStream(ID_RIGHTTORENDER, read, write, getSize);
    }

    static void forget() { asked = {}; }
    static void grant(T *object) {
        if(asked.pluginID)
            T::s_plglist.assertRights(object, asked.pluginID, asked.pluginData);
    }

private:
    static inline struct { uint32 pluginID, pluginData; } asked;

    static Stream *read(Stream *stream, int32 length, void *, int32, int32) {
        ChunkReader chunk(stream, length, ID_RIGHTTORENDER, MODULE_ENGINE);
        return chunk.read(&asked, sizeof(asked)) ? stream : nullptr;
    }
    static Stream *write(Stream *stream, int32, void *object, int32, int32) {
        stream->writeU32(static_cast<T *>(object)->pipeline->pluginID);
        stream->writeU32(static_cast<T *>(object)->pipeline->pluginData);
        return stream;
    }
    static int32 getSize(void *object, int32, int32) {
        const auto *pipeline = static_cast<T *>(object)->pipeline;
        return pipeline && pipeline->pluginID ? sizeof(asked) : 0;
    }
};

} // namespace rw
