#pragma once

#include "recorder.h"
#include "rw.h"

#include <gtest/gtest.h>

#include <vector>

// The started engine with all its plugins on the recording device.
class EngineFixture : public ::testing::Test {
protected:
    EngineFixture() {
        rw::Engine::backend = &rw::recorder::backend;
        rw::Engine::init(&rw::managedMemfuncs); // whatever a test leaves behind shows in totalMemoryAllocated
        rw::registerMeshPlugin();
        rw::registerNativeDataPlugin();
        rw::registerAtomicRightsPlugin();
        rw::registerMaterialRightsPlugin();
        rw::registerHAnimPlugin();
        rw::registerSkinPlugin();
        rw::registerMatFXPlugin();
        rw::Engine::open(nullptr);
        rw::Engine::start();
        rw::recorder::takeLog();
    }
    ~EngineFixture() {
        rw::Engine::stop();
        rw::Engine::close();
        rw::Engine::term();
        EXPECT_EQ(rw::totalMemoryAllocated, 0u) << "something was not freed";
    }
};

// Bytes of an engine file, in memory.
using Bytes = std::vector<rw::uint8>;

// What an object's streamWrite() writes.
template <class T>
Bytes written(T *object) {
    Bytes bytes(12 + object->streamGetSize());
    rw::StreamMemory stream;
    stream.open(bytes.data(), 0, bytes.size());
    object->streamWrite(&stream);
    EXPECT_EQ(stream.tell(), bytes.size()) << "streamGetSize() and streamWrite() do not agree";
    return bytes;
}

// Reads an object back: T::streamRead() behind the header of its chunk.
template <class T>
T *readBack(const Bytes &bytes, rw::uint32 type) {
    Bytes copy = bytes; // exactly as long as the file: a reader that goes too far is seen by the sanitizer
    rw::StreamMemory stream;
    stream.open(copy.data(), copy.size());
    return rw::findChunk(&stream, type, nullptr, nullptr) ? T::streamRead(&stream) : nullptr;
}
