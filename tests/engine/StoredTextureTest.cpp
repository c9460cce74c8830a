#include "EngineFixture.h"

#include "d3d/d3draster.h"

#include "TestData.h"

#include <filesystem>
#include <fstream>
#include <iterator>

using namespace rw;

namespace {

// The file of a texture dictionary, byte for byte.
class DictionaryFile {
public:
    struct Picture {
        const char *name;
        uint32 format = Raster::C8888;
        int32 width = 1, height = 1;
        int32 depth = 32;
        int32 compression = 0;
        Bytes palette = {};
        std::vector<Bytes> levels = {};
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
    Bytes bytes;

private:
    void add(const Picture &p) {
        begin(ID_TEXTURENATIVE);
        begin(ID_STRUCT);
        put(p.platform, 4);
        put(0x1102, 4);
        const size_t names = bytes.size();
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
        for(const Bytes &level : p.levels) {
            put(level.size(), 4);
            bytes.insert(bytes.end(), level.begin(), level.end());
        }
        end();
        begin(ID_EXTENSION);
        end();
        end();
    }
    void put(uint32 value, int32 size) {
        for(int32 i = 0; i < size; i++)
            bytes.push_back(uint8(value >> i * 8));
    }
    void begin(uint32 type) {
        put(type, 4);
        put(0, 4);
        put(0x1803FFFF, 4);
        m_open.push_back(bytes.size());
    }
    void end() {
        const uint32 length = bytes.size() - m_open.back();
        memcpy(&bytes[m_open.back() - 8], &length, 4);
        m_open.pop_back();
    }
    std::vector<size_t> m_open;
};
using Picture = DictionaryFile::Picture;

Bytes palette(int32 numColors) {
    Bytes colors;
    for(int32 i = 0; i < numColors; i++)
        colors.insert(colors.end(), { uint8(i * 10), uint8(i * 10 + 1), uint8(i * 10 + 2), uint8(i) });
    return colors;
}

class StoredTextureTest : public EngineFixture {
protected:
    ~StoredTextureTest() { d3d::isP8supported = true; }

    // Red, green, blue, alpha of a pixel as the dictionary's first texture gives it.
    static std::vector<int> pixelOf(Texture *texture, int32 x = 0, int32 y = 0) {
        Image *image = texture->raster ? texture->raster->toImage() : nullptr;
        if(!image)
            return {};
        image->convertTo32();
        const uint8 *pixel = image->pixels + y * image->stride + x * 4;
        const std::vector<int> color(pixel, pixel + 4);
        image->destroy();
        return color;
    }
    static TexDictionary *read(const std::vector<Picture> &pictures) {
        return readBack<TexDictionary>(DictionaryFile(pictures).bytes, ID_TEXDICTIONARY);
    }
    using Color = std::vector<int>;
};

} // namespace

TEST_F(StoredTextureTest, EveryFormatIsUnderstoodAndWrittenBack) {
    // Rows of two colours whose middles are made: red, blue, and a third of the way in between.
    const Bytes dxt1 = { 0x00, 0xF8, 0x1F, 0x00, 0xE4, 0xE4, 0xE4, 0xE4 };
    const Bytes half = { 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88 };
    const Bytes soft = { 0x80, 0x00, 0, 0, 0, 0, 0, 0 };
    const auto joined = [](Bytes a, const Bytes &b) { return a.insert(a.end(), b.begin(), b.end()), a; };
    const Bytes colors16 = palette(32), colors256 = palette(256);
    const struct {
        Picture picture;
        std::vector<int> first, second; // pixels of the top row
    } cases[] = {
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
    std::vector<Picture> pictures;
    for(const auto &row : cases)
        pictures.push_back(row.picture);
    const DictionaryFile file(pictures);
    TexDictionary *dictionary = readBack<TexDictionary>(file.bytes, ID_TEXDICTIONARY);
    ASSERT_TRUE(dictionary);
    for(const auto &row : cases) {
        Texture *texture = dictionary->find(row.picture.name);
        ASSERT_TRUE(texture) << row.picture.name;
        EXPECT_EQ(pixelOf(texture), row.first) << row.picture.name;
        EXPECT_EQ(pixelOf(texture, 1), row.second) << row.picture.name;
    }
    EXPECT_EQ(written(dictionary), file.bytes);
}

TEST_F(StoredTextureTest, DemoCityIsWrittenBackAsItWasRead) {
    int32 numTextures = 0;
    for(const auto &entry : std::filesystem::recursive_directory_iterator(TestData())) {
        if(entry.path().extension() != ".txd" && entry.path().extension() != ".TXD")
            continue;
        std::ifstream stream(entry.path(), std::ios::binary);
        const Bytes file{ std::istreambuf_iterator<char>(stream), {} };
        TexDictionary *dictionary = readBack<TexDictionary>(file, ID_TEXDICTIONARY);
        ASSERT_TRUE(dictionary) << entry.path();
        numTextures += dictionary->count();
        EXPECT_TRUE(written(dictionary) == file) << entry.path();
        dictionary->destroy();
    }
    EXPECT_GT(numTextures, 0);
}

TEST_F(StoredTextureTest, BadTextureCostsOnlyItself) {
    const Bytes pixel = { 1, 2, 3, 4 };
    const std::vector<Picture> bad = {
        { "too few bytes", 0x0500, 2, 1, 32, 0, {}, { pixel } },
        { "huge", 0x0500, 65535, 65535, 32, 0, {}, { pixel } },
        { "no size", 0x0500, 0, 4, 32, 0, {}, { pixel } },
        { "compression", 0x0500, 1, 1, 32, 6, {}, { pixel } },
        { "depth buffer", 0x0500, 1, 1, 32, 0, {}, { pixel }, -1, Raster::ZBUFFER },
        { "format", 0x0F00, 1, 1, 32, 0, {}, { pixel } },
        { "no levels", 0x0500, 1, 1, 32, 0, {}, {} },
        { "missing level", 0x0500, 1, 1, 32, 0, {}, {}, 1 },
        { "17 colours", 0x4500, 1, 1, 8, 0, palette(32), { { 16 } } },
        { "half a palette", 0x2500, 1, 1, 8, 0, palette(16), { { 1 } } },
    };
    std::vector<Picture> pictures = bad;
    pictures.push_back({ "platform", 0x0500, 1, 1, 32, 0, {}, { pixel }, -1, Raster::TEXTURE, 77 });
    pictures.push_back({ "good", 0x0500, 1, 1, 32, 0, {}, { pixel } });
    for(const bool isP8supported : { true, false }) {
        d3d::isP8supported = isP8supported;
        TexDictionary *dictionary = read(pictures);
        ASSERT_TRUE(dictionary);
        EXPECT_EQ(dictionary->count(), int32(pictures.size()) - 1); // nobody knows a name in the foreign one
        for(const Picture &picture : bad) {
            const Texture *texture = dictionary->find(picture.name);
            ASSERT_TRUE(texture) << picture.name;
            EXPECT_FALSE(texture->raster) << picture.name;
        }
        EXPECT_EQ(pixelOf(dictionary->find("good")), (Color{ 3, 2, 1, 4 }));

        // They keep their places when they are written, too.
        TexDictionary *copy = readBack<TexDictionary>(written(dictionary), ID_TEXDICTIONARY);
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->count(), dictionary->count());
        EXPECT_TRUE(copy->find("huge"));
        copy->destroy();
        dictionary->destroy();
    }
}

TEST_F(StoredTextureTest, LevelsThatTheFileLacksAreMade) {
    d3d::isP8supported = false;
    platform = PLATFORM_D3D8; // its rasters can be looked into without a device
    const Bytes first = { 0, 0, 4, 4, 0, 0, 4, 4, 8, 8, 12, 12, 8, 8, 12, 12 };
    const uint32 withLevels = Raster::PAL8 | Raster::C888 | Raster::MIPMAP;
    TexDictionary *dictionary = read({ { "t", withLevels, 4, 4, 8, 0, palette(256), { first, { 0, 0, 4, 4 } } } });
    Raster *raster = dictionary->find("t")->raster;
    ASSERT_TRUE(raster);
    EXPECT_EQ(raster->getNumLevels(), 3);
    const uint8 *pixels = raster->lock(1, Raster::LOCK_READ); // the stored one, not the half of the first
    EXPECT_EQ(pixels[4 * 2 + 2], 40);
    EXPECT_FALSE(raster->lock(0, Raster::LOCK_READ)); // one at a time
    EXPECT_EQ(raster->width, 2);
    raster->unlock(1);
    EXPECT_EQ(raster->width, 4);
    pixels = raster->lock(2, Raster::LOCK_READ);
    EXPECT_EQ(pixels[2], 20); // the middle of the one before
    raster->unlock(2);
    platform = PLATFORM_MTL;
}

TEST(StoredTextureOnDevice, KeepsItsBlocks) {
    void *window;
    EngineOpenParams params = { &window, 64, 64, "textures" };
    Engine::init();
    ASSERT_TRUE(Engine::open(&params));
    ASSERT_TRUE(Engine::start());
    const Bytes block = { 0x00, 0xF8, 0x1F, 0x00, 0xE4, 0xE4, 0xE4, 0xE4 }, dark(8);
    const DictionaryFile file({ { "t", 0x8200, 4, 2, 16, 1, {}, { block, dark, block } } });
    TexDictionary *dictionary = readBack<TexDictionary>(file.bytes, ID_TEXDICTIONARY);
    Texture *texture = dictionary->find("t");
    texture->raster = Raster::convertTexToCurrentPlatform(texture->raster);
    ASSERT_TRUE(texture->raster);
    EXPECT_EQ(texture->raster->platform, PLATFORM_MTL);
    EXPECT_EQ(texture->raster->getNumLevels(), 3);
    for(int32 level = 0; level < 3; level++) {
        const uint8 *stored = texture->raster->lock(level, Raster::LOCK_READ);
        ASSERT_TRUE(stored);
        EXPECT_EQ(Bytes(stored, stored + 8), level == 1 ? dark : block);
        texture->raster->unlock(level);
    }
    Engine::stop();
    Engine::close();
    Engine::term();
}

TEST_F(StoredTextureTest, SurplusIsSkipped) {
    const Bytes good = { 1, 2, 3, 4 }, longer = { 1, 2, 3, 4, 5, 6, 7, 8 };
    TexDictionary *dictionary = read({ { "levels", 0x0500, 1, 1, 32, 0, {}, { good, good, good } },
                                       { "level", 0x0500, 1, 1, 32, 0, {}, { longer } },
                                       { "chain", 0x8500, 2, 1, 32, 0, {}, { longer, good, good, good } } });
    ASSERT_TRUE(dictionary);
    EXPECT_EQ(dictionary->find("levels")->raster->getNumLevels(), 1);
    EXPECT_EQ(pixelOf(dictionary->find("level")), (Color{ 3, 2, 1, 4 }));
    EXPECT_EQ(dictionary->find("chain")->raster->getNumLevels(), 2);
}

TEST_F(StoredTextureTest, ImagesBecomeRasters) {
    const struct {
        int32 depth;
        uint8 alpha;
        int32 format;
    } cases[] = { { 4, 255, 0x4500 }, { 8, 255, 0x2500 }, { 16, 255, 0x100 },
                  { 24, 255, 0x600 }, { 32, 255, 0x600 }, { 32, 9, 0x500 } };
    for(const auto &row : cases) {
        Image *image = Image::create(1, 1, row.depth);
        image->allocate();
        const uint8 color[4] = { 255, 0, 255, row.alpha }, word[2] = { 0x1F, 0xFC };
        if(row.depth <= 8) {
            memcpy(image->palette + 4, color, 4);
            image->pixels[0] = 1;
        } else
            memcpy(image->pixels, row.depth == 16 ? word : color, image->bpp);
        Raster *raster = Raster::createFromImage(image, PLATFORM_D3D8);
        ASSERT_TRUE(raster) << row.depth;
        EXPECT_EQ(raster->format, row.format) << row.depth;
        Texture *texture = Texture::create(raster);
        EXPECT_EQ(pixelOf(texture), (Color{ 255, 0, 255, row.alpha })) << row.depth;
        texture->destroy();
        image->destroy();
    }
    Raster *levels = Raster::create(256, 128, 32, 0x8504, PLATFORM_D3D8);
    EXPECT_EQ(levels->getNumLevels(), 9);
    EXPECT_EQ(d3d::getLevelSize(levels, 0), 131072);
    EXPECT_EQ(d3d::getLevelSize(levels, 8), 4);
    levels->destroy();
}
