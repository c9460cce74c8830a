/*
 * Tests how stored texture dictionaries are read, converted and written back. Files come from the
 * sample builder, from the test data or from a collection of damaged ones; most tests read one
 * into a dictionary, look at pixels or level counts and may compare the bytes written from it. The
 * fixture supplies the reading and a way to get at one pixel. Tests switch globals such as the
 * platform and the support for palettes, so these have to be set back. One test opens the engine
 * with the Metal backend to follow a texture to the device.
 */
#include "DamagedFiles.h"

#include "d3d/d3d.h"
#include "metal/mtl.h"

#include "SampleTextures.h"
#include "TestData.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>

using namespace rw;
using namespace sample;

namespace {

class StoredTextureTest : public EngineFixture {
protected:
    // Tests change this global. Setting it back here works even when an ASSERT leaves a test
    // early.
    ~StoredTextureTest() { d3d::isP8supported = true; }

    // Red, green, blue, alpha of a pixel as the dictionary's first texture gives it.
    static std::vector<int> pixelOf(Texture *texture, int32 x = 0, int32 y = 0) {
        // Without a raster or an image the answer is an empty list. It equals no colour, so the
        // comparison in the test fails with a message.
        Image *image = texture->raster ? texture->raster->toImage() : nullptr;
        if(!image)
            return {};
        image->convertTo32();
        // Valid since the conversion above, which makes each pixel four bytes. Rows are found by
        // stride, as they may be wider than their pixels.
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
    std::vector<Picture> pictures;
    for(const PictureSample &row : pictureSamples())
        pictures.push_back(row.picture);
    const DictionaryFile file(pictures);
    TexDictionary *dictionary = readBack<TexDictionary>(file.bytes, ID_TEXDICTIONARY);
    ASSERT_TRUE(dictionary);
    // The samples are made a second time and matched by name, not by position, so their names must
    // differ.
    for(const PictureSample &row : pictureSamples()) {
        Texture *texture = dictionary->find(row.picture.name);
        ASSERT_TRUE(texture) << row.picture.name;
        EXPECT_EQ(pixelOf(texture), row.first) << row.picture.name;
        EXPECT_EQ(pixelOf(texture, 1), row.second) << row.picture.name;
    }
    // Comes after the pixels were looked at, so a raster that was changed by looking would show up
    // here as well.
    EXPECT_EQ(written(dictionary), file.bytes);
}

TEST_F(StoredTextureTest, DemoCityIsWrittenBackAsItWasRead) {
    int32 numTextures = 0;
    for(const auto &entry : std::filesystem::recursive_directory_iterator(TestData())) {
        // These two spellings count; a mixed one such as .Txd is passed over.
        if(entry.path().extension() != ".txd" && entry.path().extension() != ".TXD")
            continue;
        std::ifstream stream(entry.path(), std::ios::binary);
        // Iterators over the buffer take the bytes as they are, where a formatted read would skip
        // white space.
        const Bytes file{ std::istreambuf_iterator<char>(stream), {} };
        TexDictionary *dictionary = readBack<TexDictionary>(file, ID_TEXDICTIONARY);
        ASSERT_TRUE(dictionary) << entry.path();
        numTextures += dictionary->count();
        // Compared with == so that a failure prints the path and not two whole files.
        EXPECT_TRUE(written(dictionary) == file) << entry.path();
        dictionary->destroy();
    }
    // With no dictionary found, the loop would pass without having tested anything.
    EXPECT_GT(numTextures, 0);
}

TEST_F(StoredTextureTest, BadTextureCostsOnlyItself) {
    const Bytes pixel = { 1, 2, 3, 4 };
    // Each row breaks one rule. The first needs 2 * 1 * 4 = 8 bytes and has 4; "missing level"
    // announces one level and brings none; "17 colours" uses index 16 where four bits end at 15;
    // "half a palette" has 16 colours where 256 belong.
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
    // Stands last, so it is found only if the reader gets past every bad texture to the start of
    // the next chunk.
    pictures.push_back({ "good", 0x0500, 1, 1, 32, 0, {}, { pixel } });
    // Palettes are handled differently with and without this support, so the bad rows must fail in
    // both ways.
    for(const bool isP8supported : { true, false }) {
        d3d::isP8supported = isP8supported;
        TexDictionary *dictionary = read(pictures);
        ASSERT_TRUE(dictionary);
        EXPECT_EQ(dictionary->count(), int32(pictures.size()) - 1); // nobody knows a name in the foreign one
        for(const Picture &picture : bad) {
            // A bad texture keeps its entry and name but has no raster.
            const Texture *texture = dictionary->find(picture.name);
            ASSERT_TRUE(texture) << picture.name;
            EXPECT_FALSE(texture->raster) << picture.name;
        }
        // Stored blue first, so the bytes 1, 2, 3, 4 give red 3, green 2, blue 1.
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

TEST_F(StoredTextureTest, OldFindsStayHarmless) {
    for(const auto &[name, bytes] : damagedFiles())
        for(const bool isP8supported : { true, false }) {
            d3d::isP8supported = isP8supported;
            // Refusing the whole file is a fair answer, too. What is read, however, must also
            // survive being written and converted.
            if(TexDictionary *dictionary = readBack<TexDictionary>(bytes, ID_TEXDICTIONARY)) {
                EXPECT_TRUE(useDictionary(dictionary)) << name;
                dictionary->destroy();
            }
        }
}

TEST_F(StoredTextureTest, LevelsThatTheFileLacksAreMade) {
    d3d::isP8supported = false;
    platform = PLATFORM_D3D8; // its rasters can be looked into without a device
    // Four squares of the indices 0, 4, 8 and 12. Halved, they would give 0, 4, 8, 12, which
    // differs from the stored second level of 0, 0, 4, 4.
    const Bytes first = { 0, 0, 4, 4, 0, 0, 4, 4, 8, 8, 12, 12, 8, 8, 12, 12 };
    const uint32 withLevels = Raster::PAL8 | Raster::C888 | Raster::MIPMAP;
    TexDictionary *dictionary = read({ { "t", withLevels, 4, 4, 8, 0, palette(256), { first, { 0, 0, 4, 4 } } } });
    Raster *raster = dictionary->find("t")->raster;
    ASSERT_TRUE(raster);
    // 4, 2 and 1 pixels wide: two levels are stored and the third must be made.
    EXPECT_EQ(raster->getNumLevels(), 3);
    const uint8 *pixels = raster->lock(1, Raster::LOCK_READ); // the stored one, not the half of the first
    // The red byte of the third pixel: the stored index 4 has red 40, while a halved first level
    // would give index 8 and red 80.
    EXPECT_EQ(pixels[4 * 2 + 2], 40);
    EXPECT_FALSE(raster->lock(0, Raster::LOCK_READ)); // one at a time
    // While a level is locked, the raster shows the size of that level; unlocking brings back the
    // full one.
    EXPECT_EQ(raster->width, 2);
    raster->unlock(1);
    EXPECT_EQ(raster->width, 4);
    pixels = raster->lock(2, Raster::LOCK_READ);
    // The four reds of the level before are 0, 0, 40 and 40, so their mean is 20.
    EXPECT_EQ(pixels[2], 20); // the middle of the one before
    raster->unlock(2);
    // The platform is a global and outlives the test.
    platform = PLATFORM_MTL;
}

// A GPU takes the blocks as they are; where the processor draws, their pixels.
TEST(StoredTextureOnDevice, KeepsItsLevels) {
    // This test takes the engine through its whole life: the backend is chosen first, then init,
    // open and start, and at the end stop, close and term in reverse.
    Engine::backend = &mtl::backend;
    void *window;
    EngineOpenParams params = { &window, 64, 64, "textures" };
    Engine::init();
    ASSERT_TRUE(Engine::open(&params));
    ASSERT_TRUE(Engine::start());
    // The second value is eight zero bytes, a black block. As the middle level it shows whether
    // levels were mixed up or made by shrinking.
    const Bytes block = { 0x00, 0xF8, 0x1F, 0x00, 0xE4, 0xE4, 0xE4, 0xE4 }, dark(8);
    // The levels are 4x2, 2x1 and 1x1 pixels, yet each takes a whole block of 8 bytes.
    Bytes file = DictionaryFile({ { "t", 0x8200, 4, 2, 16, 1, {}, { block, dark, block } } }).bytes;
    // Must be worked out before the file grows, or the four extra bytes would count twice. The
    // header is left out, as in any chunk length.
    const uint32 length = file.size() - CHUNK_HEADER_SIZE + 4; // some end with bytes that are no chunk
    memcpy(&file[4], &length, 4);
    file.resize(file.size() + 4);
    for(const bool isUnpackedAhead : { false, true }) {
        // The first pass reads the file with nothing prepared, the second after unpacking on
        // another thread. Joining at once makes sure that this work is over before the reading
        // starts.
        if(isUnpackedAhead)
            std::thread([&] { d3d8::unpackAhead(file.data(), file.size(), 2048); }).join();
        StreamMemory stream;
        ASSERT_TRUE(findChunk(stream.open(file.data(), file.size()), ID_TEXDICTIONARY, nullptr, nullptr));
        TexDictionary *dictionary = TexDictionary::streamRead(&stream);
        ASSERT_TRUE(dictionary);
        Texture *texture = dictionary->find("t");
        ASSERT_TRUE(texture && texture->raster);
        // Straight after reading, the raster belongs to Metal only if it was unpacked ahead for
        // drawing on the processor. Otherwise the conversion below brings it there.
        EXPECT_EQ(texture->raster->platform == PLATFORM_MTL, isUnpackedAhead && mtl::mtlCaps.isCpu);
        texture->raster = Raster::convertTexToCurrentPlatform(texture->raster);
        ASSERT_TRUE(texture->raster);
        EXPECT_EQ(texture->raster->platform, PLATFORM_MTL);
        EXPECT_EQ(texture->raster->getNumLevels(), 3);
        for(int32 level = 0; level < 3; level++) {
            const uint8 *stored = texture->raster->lock(level, Raster::LOCK_READ);
            ASSERT_TRUE(stored);
            // A stride of four bytes a pixel means unpacked pixels: red comes first in the outer
            // levels, black in the middle one. Otherwise the stored block must come back
            // unchanged.
            if(texture->raster->stride == texture->raster->width * 4)
                EXPECT_EQ(Bytes(stored, stored + 4), (Bytes{ uint8(level == 1 ? 0 : 255), 0, 0, 255 })) << level;
            else
                EXPECT_EQ(Bytes(stored, stored + 8), level == 1 ? dark : block);
            texture->raster->unlock(level);
        }
        dictionary->destroy();
    }

    // The smaller levels of a texture that has none are made ahead, too.
    if(mtl::mtlCaps.isCpu) {
        // Set before the unpacking, since that is where the missing levels are made.
        buildMipmapsOnConvert = true;
        Bytes single = DictionaryFile({ { "t", 0x200, 4, 2, 16, 1, {}, { block } } }).bytes;
        std::thread([&] { d3d8::unpackAhead(single.data(), single.size(), 2048); }).join();
        StreamMemory stream;
        ASSERT_TRUE(findChunk(stream.open(single.data(), single.size()), ID_TEXDICTIONARY, nullptr, nullptr));
        TexDictionary *dictionary = TexDictionary::streamRead(&stream);
        Raster *raster = dictionary->find("t")->raster;
        EXPECT_EQ(raster->platform, PLATFORM_MTL);
        EXPECT_EQ(raster->getNumLevels(), 3);
        const uint8 *smallest = raster->lock(2, Raster::LOCK_READ);
        // The reds of a row are 255, 0, 170 and 85, with a mean of 127.5, and the blues are the
        // same in another order; both round to 128.
        EXPECT_EQ(Bytes(smallest, smallest + 4), (Bytes{ 128, 0, 128, 255 })) << "between red and blue";
        raster->unlock(2);
        dictionary->destroy();
        buildMipmapsOnConvert = false;
    }
    Engine::stop();
    Engine::close();
    Engine::term();
}

TEST_F(StoredTextureTest, SurplusIsSkipped) {
    const Bytes good = { 1, 2, 3, 4 }, longer = { 1, 2, 3, 4, 5, 6, 7, 8 };
    // The first two formats have no flag for smaller levels, so one level counts, and of its 8
    // bytes the 4 that a single pixel needs. The chain has the flag but ends at 1x1, after two of
    // its four levels.
    TexDictionary *dictionary = read({ { "levels", 0x0500, 1, 1, 32, 0, {}, { good, good, good } },
                                       { "level", 0x0500, 1, 1, 32, 0, {}, { longer } },
                                       { "chain", 0x8500, 2, 1, 32, 0, {}, { longer, good, good, good } } });
    ASSERT_TRUE(dictionary);
    EXPECT_EQ(dictionary->find("levels")->raster->getNumLevels(), 1);
    EXPECT_EQ(pixelOf(dictionary->find("level")), (Color{ 3, 2, 1, 4 }));
    EXPECT_EQ(dictionary->find("chain")->raster->getNumLevels(), 2);
}

TEST_F(StoredTextureTest, ImagesBecomeRasters) {
    // Depth alone does not settle the format: at 32 bits an opaque image becomes 0x600, one with
    // alpha 9 becomes 0x500.
    const struct {
        int32 depth;
        uint8 alpha;
        int32 format;
    } cases[] = { { 4, 255, 0x4500 }, { 8, 255, 0x2500 }, { 16, 255, 0x100 },
                  { 24, 255, 0x600 }, { 32, 255, 0x600 }, { 32, 9, 0x500 } };
    for(const auto &row : cases) {
        Image *image = Image::create(1, 1, row.depth);
        image->allocate();
        // The word is the same colour in 16 bits: the top bit for alpha, then five bits each of
        // red, green and blue, low byte first.
        const uint8 color[4] = { 255, 0, 255, row.alpha }, word[2] = { 0x1F, 0xFC };
        if(row.depth <= 8) {
            // The colour goes into entry 1, not 0, so an index that got lost and reads as zero
            // would be noticed.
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
    // Halving 256 eight times gives 1, which makes nine levels. The first takes 256 * 128 * 4 =
    // 131072 bytes, the last a single pixel of 4, as the height stops at 1.
    EXPECT_EQ(levels->getNumLevels(), 9);
    EXPECT_EQ(d3d::getLevelSize(levels, 0), 131072);
    EXPECT_EQ(d3d::getLevelSize(levels, 8), 4);
    levels->destroy();
}
