/*
 * Builds the bytes of a small clump in memory: one frame, one geometry with a textured material,
 * and one atomic that joins them. The constructor writes the whole model, and Bytes() hands out
 * the result. Chunks nest through Begin() and End(), which have to come in pairs, the inner one
 * closed first; the other helpers append to the chunk that is open. Numbers are copied as they lie
 * in memory, so the host must be little-endian.
 */
#pragma once

#include "rwstream.h"

#include <cstring>
#include <initializer_list>
#include <string>
#include <vector>

// A model of one textured triangle, written byte for byte as other tools do it, not with the engine's functions.
class TriangleFile {
public:
    explicit TriangleFile(const std::string &frameName = "", uint32_t stamp = 0x1803FFFF) : m_stamp(stamp) {
        Begin(rw::ID_CLUMP);
        Struct({ 1, 0, 0 });
        Begin(rw::ID_FRAMELIST);
        // Nine floats of a unit matrix, then the position 5, 6, 7. NONE stands where the parent's
        // index belongs, since this is the root. The comma operator keeps the calls in order from
        // left to right.
        Begin(rw::ID_STRUCT), Words({ 1 }), Floats({ 1, 0, 0, 0, 1, 0, 0, 0, 1, 5, 6, 7 }), Words({ NONE, 0 }), End();
        Begin(rw::ID_EXTENSION);
        // Without a name the extension is still written, just empty.
        if(!frameName.empty())
            Begin(0x0253F2FE), Letters(frameName, frameName.size()), End();
        End();
        End();
        Begin(rw::ID_GEOMETRYLIST);
        Struct({ 1 });
        WriteGeometry();
        End();
        Begin(rw::ID_ATOMIC);
        Struct({ 0, 0, 5, 0 });
        Empty(rw::ID_EXTENSION);
        End();
        Empty(rw::ID_EXTENSION);
        End();
    }
    const std::vector<uint8_t> &Bytes() const { return m_bytes; }

private:
    static const uint32_t NONE = 0xFFFFFFFF;

    void WriteGeometry() {
        Begin(rw::ID_GEOMETRY);
        Begin(rw::ID_STRUCT);
        Words({ 0x0001006E, 1, 3, 1 });
        Words({ 0xFF0000FF, 0xFF00FF00, 0xFFFF0000 }); // red, green, blue
        Floats({ 0, 0, 1, 0, 0, 1 });                  // texture coordinates
        // The first word holds corner 0 in its high half and corner 1 in its low half; the second
        // holds corner 2 above the material.
        Words({ 0 << 16 | 1, 2 << 16 | 0 });           // corners 0 1 2, material 0
        // The bounding sphere: its centre lies halfway along the long side, and each corner is the
        // root of 0.5 away. The 1 and 0 say that positions follow and normals do not.
        Floats({ 0.5f, 0.5f, 0, 0.70710678f }), Words({ 1, 0 });
        Floats({ 0, 0, 0, 1, 0, 0, 0, 1, 0 });
        End();
        Begin(rw::ID_MATLIST);
        Struct({ 1, NONE });
        Begin(rw::ID_MATERIAL);
        Begin(rw::ID_STRUCT), Words({ 0, 0x804020FF, 0, 1 }), Floats({ 1, 0.25f, 0.5f }), End();
        Begin(rw::ID_TEXTURE);
        Struct({ 0x11106 }); // trilinear, with the levels that are stored
        Begin(rw::ID_STRING), Letters("wall", 8), End();
        Begin(rw::ID_STRING), Letters("", 4), End();
        Empty(rw::ID_EXTENSION);
        End();
        Empty(rw::ID_EXTENSION);
        End();
        End();
        Begin(rw::ID_EXTENSION);
        // One mesh with 3 indices in total, then its own count 3, material 0 and the corners 0, 1,
        // 2.
        Begin(rw::ID_MESH), Words({ 0, 1, 3, 3, 0, 0, 1, 2 }), End();
        End();
        End();
    }

    void Begin(uint32_t type) {
        Words({ type, 0, m_stamp });
        // An offset is kept rather than a pointer, because the vector may move as it grows.
        m_open.push_back(m_bytes.size());
    }
    void End() {
        const uint32_t length = uint32_t(m_bytes.size() - m_open.back());
        // The length sits 8 bytes before the payload, between type and stamp. For a first chunk
        // with one word, the payload starts at 12, the size is 16, and the length 4 goes to offset
        // 4.
        memcpy(&m_bytes[m_open.back() - 8], &length, 4);
        m_open.pop_back();
    }
    void Empty(uint32_t type) { Begin(type), End(); }
    void Struct(std::initializer_list<uint32_t> words) { Begin(rw::ID_STRUCT), Words(words), End(); }
    void Words(std::initializer_list<uint32_t> words) {
        for(const uint32_t word : words)
            Raw(&word, 4);
    }
    void Floats(std::initializer_list<float> floats) {
        for(const float number : floats)
            Raw(&number, 4);
    }
    void Letters(const std::string &text, size_t size) {
        std::string field = text;
        // Shorter text is filled up with zeros: "wall" in 8 bytes gets four of them.
        field.resize(size);
        Raw(field.data(), size);
    }
    void Raw(const void *data, size_t size) {
        const uint8_t *bytes = static_cast<const uint8_t *>(data);
        m_bytes.insert(m_bytes.end(), bytes, bytes + size);
    }

    uint32_t m_stamp;
    std::vector<uint8_t> m_bytes;
    std::vector<size_t> m_open;
};
