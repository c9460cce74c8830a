/*
 * Builds texture dictionary files in memory from plain descriptions, with samples whose pixels are
 * known. The constructor writes the whole file at once: chunks are opened and closed like
 * brackets, and closing one fills in its length. Each sample pairs a description with the colours
 * a reader should find. The last function writes a loaded dictionary, then converts its rasters
 * for the current platform.
 */
#pragma once

#include "rw.h"

#include <cstring>
#include <vector>

// Texture dictionaries as they lie in files, made without the engine's own writer.
namespace sample {

using namespace rw;

// The file of a texture dictionary, byte for byte.
class DictionaryFile {
public:
    // The rows further down rely on the order of these fields. Nothing is checked, so a file can
    // contradict itself: palette and levels go out as they are, whatever format and size say.
    struct Picture {
        const char *name;
        uint32 format = Raster::C8888;
        int32 width = 1, height = 1;
        int32 depth = 32;
        // The number after DXT, such as 1, 3 or 5; 0 means plain pixels.
        int32 compression = 0;
        std::vector<uint8> palette = {};
        std::vector<std::vector<uint8>> levels = {};
        int32 numLevels = -1; // when the file lies
        int32 type = Raster::TEXTURE;
        int32 platform = PLATFORM_D3D8;
    };

    explicit DictionaryFile(const std::vector<Picture> &pictures) {
        begin(ID_TEXDICTIONARY);
        begin(ID_STRUCT);
        put(uint32(pictures.size()), 4);
        end();
        for(const Picture &picture : pictures)
            add(picture);
        begin(ID_EXTENSION);
        end();
        end();
    }
    std::vector<uint8> bytes;

private:
    void add(const Picture &p) {
        begin(ID_TEXTURENATIVE);
        begin(ID_STRUCT);
        put(p.platform, 4);
        put(0x1102, 4);
        const size_t names = bytes.size();
        // The new bytes are zero: 32 for the name and 32 for the mask, which stays empty. A name
        // must be shorter than 32.
        bytes.resize(names + 64);
        strcpy(reinterpret_cast<char *>(&bytes[names]), p.name);
        put(p.format, 4);
        put(Raster::formatHasAlpha(p.format), 4);
        put(p.width, 2);
        put(p.height, 2);
        put(p.depth, 1);
        put(p.numLevels < 0 ? p.levels.size() : p.numLevels, 1);
        put(p.type, 1);
        put(p.compression, 1);
        bytes.insert(bytes.end(), p.palette.begin(), p.palette.end());
        for(const std::vector<uint8> &level : p.levels) {
            put(level.size(), 4);
            bytes.insert(bytes.end(), level.begin(), level.end());
        }
        end();
        begin(ID_EXTENSION);
        end();
        end();
    }
    // Lowest byte first, and bytes beyond the size are dropped: put(0x1102, 4) gives 02 11 00 00.
    void put(uint32 value, int32 size) {
        for(int32 i = 0; i < size; i++)
            bytes.push_back(uint8(value >> i * 8));
    }
    // The length is 0 until end() fills it in. The start of the body is remembered as an index,
    // since the vector may move while it grows.
    void begin(uint32 type) {
        put(type, 4);
        put(0, 4);
        put(0x1803FFFF, 4);
        m_open.push_back(bytes.size());
    }
    void end() {
        const uint32 length = bytes.size() - m_open.back();
        // The length lies 8 bytes before the body, just after the type. The header does not count,
        // so a chunk with nothing in it has length 0. Chunks close from the inside out, the last
        // one opened first.
        memcpy(&bytes[m_open.back() - 8], &length, 4);
        m_open.pop_back();
    }
    std::vector<size_t> m_open;
};
using Picture = DictionaryFile::Picture;

inline std::vector<uint8> palette(int32 numColors) {
    std::vector<uint8> colors;
    // Colour 15 is 150, 151, 152 with alpha 15. From 26 on the products wrap: 260 becomes 4.
    for(int32 i = 0; i < numColors; i++)
        colors.insert(colors.end(), { uint8(i * 10), uint8(i * 10 + 1), uint8(i * 10 + 2), uint8(i) });
    return colors;
}

// One texture of each stored format.
struct PictureSample {
    Picture picture;
    std::vector<int> first, second; // red, green, blue and alpha of the first pixels
};
inline std::vector<PictureSample> pictureSamples() {
    // Rows of two colours whose middles are made: red, blue, and a third of the way in between.
    const std::vector<uint8> dxt1 = { 0x00, 0xF8, 0x1F, 0x00, 0xE4, 0xE4, 0xE4, 0xE4 };
    // Four bits of alpha for a pixel: 8 of 15 becomes 136 of 255.
    const std::vector<uint8> half = { 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88 };
    // The first of two end values is alpha 128, and the zero indices pick it for every pixel.
    const std::vector<uint8> soft = { 0x80, 0x00, 0, 0, 0, 0, 0, 0 };
    const auto joined = [](std::vector<uint8> a, const std::vector<uint8> &b) {
        return a.insert(a.end(), b.begin(), b.end()), a;
    };
    const std::vector<uint8> colors16 = palette(32), colors256 = palette(256);
    // Pixels of 8888 lie blue first, so the bytes 3, 2, 1, 4 are read as 1, 2, 3, 4. The 888 row
    // has the same bytes but must come out opaque.
    return {
        { { "1555", 0x0100, 2, 1, 16, 0, {}, { { 0x1F, 0xFC, 0x1F, 0x00 } } }, { 255, 0, 255, 255 }, { 0, 0, 255, 0 } },
        { { "565", 0x0200, 2, 1, 16, 0, {}, { { 0x1F, 0xF8, 0xE0, 0x07 } } },
          { 255, 0, 255, 255 },
          { 0, 255, 0, 255 } },
        { { "4444", 0x0300, 2, 1, 16, 0, {}, { { 0x0F, 0x8F, 0xF0, 0xF0 } } },
          { 255, 0, 255, 136 },
          { 0, 255, 0, 255 } },
        { { "lum", 0x0400, 2, 1, 8, 0, {}, { { 7, 200 } } }, { 7, 7, 7, 255 }, { 200, 200, 200, 255 } },
        { { "8888", 0x0500, 2, 1, 32, 0, {}, { { 3, 2, 1, 4, 7, 6, 5, 8 } } }, { 1, 2, 3, 4 }, { 5, 6, 7, 8 } },
        { { "888", 0x0600, 2, 1, 32, 0, {}, { { 3, 2, 1, 4, 7, 6, 5, 8 } } }, { 1, 2, 3, 255 }, { 5, 6, 7, 255 } },
        { { "555", 0x0A00, 2, 1, 16, 0, {}, { { 0x1F, 0x7C, 0x1F, 0x00 } } },
          { 255, 0, 255, 255 },
          { 0, 0, 255, 255 } },
        { { "pal4", 0x4500, 2, 1, 8, 0, colors16, { { 15, 1 } } }, { 150, 151, 152, 15 }, { 10, 11, 12, 1 } },
        { { "pal8", 0x2500, 2, 1, 8, 0, colors256, { { 20, 1 } } }, { 200, 201, 202, 20 }, { 10, 11, 12, 1 } },
        { { "dxt1", 0x0200, 4, 4, 16, 1, {}, { dxt1 } }, { 255, 0, 0, 255 }, { 0, 0, 255, 255 } },
        { { "dxt1 tiny", 0x0200, 2, 2, 16, 1, {}, { dxt1 } }, { 255, 0, 0, 255 }, { 0, 0, 255, 255 } },
        { { "dxt3", 0x0300, 4, 4, 16, 3, {}, { joined(half, dxt1) } }, { 255, 0, 0, 136 }, { 0, 0, 255, 136 } },
        { { "dxt5", 0x0300, 4, 4, 16, 5, {}, { joined(soft, dxt1) } }, { 255, 0, 0, 128 }, { 0, 0, 255, 128 } },
    };
}

// Does with a dictionary what its users do. False when it cannot be written as it says.
inline bool useDictionary(TexDictionary *dictionary) {
    const uint32 size = 12 + dictionary->streamGetSize();
    std::vector<uint8> bytes(size);
    StreamMemory stream;
    dictionary->streamWrite(stream.open(bytes.data(), 0, size));
    // Converting comes after writing, which thus sees the rasters as they were read.
    for(Texture *texture : each(dictionary->textures, &Texture::inDict))
        if(texture->raster)
            texture->raster = Raster::convertTexToCurrentPlatform(texture->raster);
    return stream.tell() == size;
}

} // namespace sample
