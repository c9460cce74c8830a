#pragma once

#include "base/Vector.h"

#include <bit>
#include <cstdint>
#include <string_view>
#include <vector>

namespace democity {

using Bytes = std::vector<uint8_t>;

// Little-endian output, with nested chunks {type, length, version stamp, payload}.
class ByteWriter {
public:
    void U8(uint32_t v) { m_bytes.push_back(uint8_t(v)); }
    void U16(uint32_t v) { U8(v), U8(v >> 8); }
    void U32(uint32_t v) { U16(v), U16(v >> 16); }
    void I32(int32_t v) { U32(uint32_t(v)); }
    void F32(float v) { U32(std::bit_cast<uint32_t>(v)); }
    void Point(Vec3 v) { F32(v.x), F32(v.y), F32(v.z); }
    void Colour(Rgba c) { U8(c.r), U8(c.g), U8(c.b), U8(c.a); }
    void Raw(const Bytes &data) { m_bytes.insert(m_bytes.end(), data.begin(), data.end()); }
    void Letters(std::string_view text) { m_bytes.insert(m_bytes.end(), text.begin(), text.end()); }
    // A field of fixed size, cut so that a zero always ends it.
    void Field(std::string_view text, size_t size) {
        text = text.substr(0, size - 1);
        Letters(text);
        m_bytes.insert(m_bytes.end(), size - text.size(), 0);
    }

    void Begin(uint32_t type) {
        U32(type), U32(0), U32(VERSION_STAMP);
        m_open.push_back(m_bytes.size());
    }
    void End() {
        const size_t start = m_open.back();
        m_open.pop_back();
        const uint32_t length = uint32_t(m_bytes.size() - start);
        for(size_t i = 0; i < 4; i++)
            m_bytes[start - 8 + i] = uint8_t(length >> (8 * i));
    }

    const Bytes &Data() const { return m_bytes; }
    Bytes Take() { return std::move(m_bytes); }

    static constexpr uint32_t VERSION_STAMP = 0x1803FFFF; // library 3.6.0.3

private:
    Bytes m_bytes;
    std::vector<size_t> m_open;
};

enum ChunkType : uint32_t {
    CHUNK_STRUCT = 1,
    CHUNK_STRING = 2,
    CHUNK_EXTENSION = 3,
    CHUNK_TEXTURE = 6,
    CHUNK_MATERIAL = 7,
    CHUNK_MATERIAL_LIST = 8,
    CHUNK_FRAME_LIST = 14,
    CHUNK_GEOMETRY = 15,
    CHUNK_CLUMP = 16,
    CHUNK_ATOMIC = 20,
    CHUNK_NATIVE_TEXTURE = 21,
    CHUNK_TEXTURE_DICTIONARY = 22,
    CHUNK_GEOMETRY_LIST = 26,
    CHUNK_SKIN = 0x116,
    CHUNK_BONES = 0x11E,
    CHUNK_MATERIAL_EFFECTS = 0x120,
    CHUNK_MESHES = 0x50E,
    CHUNK_NODE_NAME = 0x0253F2FE
};

} // namespace democity
