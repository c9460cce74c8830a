/*
 * Covers textures and what surrounds them: dictionaries, stored sampling settings, the stack of
 * raster contexts, buffered debug text and pixel conversions. Texture::read looks into the current
 * dictionary and can make a dummy when it finds nothing, so the tests set the dictionary and the
 * dummy switch before they read. Reference counts decide what outlives a destroyed dictionary.
 */
#include "EngineFixture.h"

#include "TempFolder.h"

using namespace rw;

class TextureTest : public EngineFixture {
protected:
    static Texture *named(const char *name) {
        Texture *texture = Texture::create(nullptr);
        snprintf(texture->name, sizeof(texture->name), "%s", name);
        return texture;
    }
};

TEST_F(TextureTest, IsSharedByName) {
    TexDictionary *dictionary = TexDictionary::create();
    TexDictionary::setCurrent(dictionary);
    Texture *road = named("ROAD");
    dictionary->add(road);
    EXPECT_EQ(Texture::read("Road", ""), road);
    // The dictionary took over the reference from create(), and read() added the second.
    // Destroying the dictionary gives one back, and the test releases the last.
    EXPECT_EQ(road->refCount, 2);
    EXPECT_FALSE(Texture::read("street", "")); // neither there nor a file

    Texture::setCreateDummies(true);
    Texture *dummy = Texture::read("street", "");
    ASSERT_TRUE(dummy);
    EXPECT_EQ(dictionary->find("STREET"), dummy);

    dictionary->destroy(); // what somebody holds lives on
    EXPECT_EQ(road->refCount, 1);
    EXPECT_FALSE(road->dict);
    EXPECT_FALSE(TexDictionary::getCurrent());
    road->destroy();
}

TEST_F(TextureTest, LongNamesAreCutButFound) {
    TexDictionary *dictionary = TexDictionary::create();
    TexDictionary::setCurrent(dictionary);
    Texture::setCreateDummies(true);
    const char *const name = "a_name_that_is_longer_than_its_field_allows";
    Texture *texture = Texture::read(name, name);
    EXPECT_EQ(strlen(texture->name), 31u);
    EXPECT_EQ(strlen(texture->mask), 31u);
    // The 43 letters were cut to 31, so the lookup has to compare the cut form; otherwise a second
    // dummy would appear here.
    EXPECT_EQ(Texture::read(name, name), texture);
    texture->destroy();
}

TEST_F(TextureTest, SamplingIsStored) {
    TexDictionary::setCurrent(TexDictionary::create());
    // The stored form holds names and settings but no pixels, so reading it back needs a dummy
    // where no image of that name exists.
    Texture::setCreateDummies(true);
    Texture *texture = named("wall");
    texture->filterAddressing = 0x0106; // v takes the addressing of u
    const Bytes bytes = written(texture);
    texture->destroy();
    // These 76 bytes agree with the texture chunk in TriangleFile: its header 12, the struct 16,
    // the name 20 with its padding, the empty mask 16 and the extension 12.
    EXPECT_EQ(bytes.size(), 12u + 60 + 4);
    Texture *copy = readBack<Texture>(bytes, ID_TEXTURE);
    ASSERT_TRUE(copy);
    EXPECT_STREQ(copy->name, "wall");
    // The 1 in bits 8 to 11 is copied to bits 12 to 15, which were 0.
    EXPECT_EQ(copy->filterAddressing, 0x1106u);
    EXPECT_FALSE(Texture::getMipmapping()); // only while it was looked up
}

TEST_F(TextureTest, EmptyDictionaryIsWrittenAndRead) {
    TexDictionary *dictionary = TexDictionary::create();
    const Bytes bytes = written(dictionary);
    EXPECT_EQ(bytes.size(), 12u + 16 + 12);
    TexDictionary *copy = readBack<TexDictionary>(bytes, ID_TEXDICTIONARY);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->count(), 0);
}

TEST_F(TextureTest, ContextsAreThirtyTwoDeep) {
    Raster rasters[33] = {};
    for(int32 i = 0; i < 32; i++)
        EXPECT_EQ(Raster::pushContext(&rasters[i]), &rasters[i]);
    // A full stack refuses the raster and keeps its top, so the pops below still return 31 down to
    // 0.
    EXPECT_FALSE(Raster::pushContext(&rasters[32]));
    EXPECT_EQ(Raster::getCurrentContext(), &rasters[31]);
    for(int32 i = 31; i >= 0; i--)
        EXPECT_EQ(Raster::popContext(), &rasters[i]);
    EXPECT_FALSE(Raster::popContext());
}

TEST_F(TextureTest, DebugTextIsDrawnInBatches) {
    const RGBA white = { 255, 255, 255, 255 }, none = {};
    ASSERT_TRUE(Charset::open());
    EXPECT_FALSE(Charset::open());
    Charset *a = Charset::create(&white, &none), *b = Charset::create(&white, &none);
    ASSERT_TRUE(a && b);
    // Whatever was logged so far is thrown away, so that the next search concerns the text alone.
    recorder::takeLog();
    a->printBuffered(std::string(150, 'x').c_str(), 0, 0, false);
    // A letter takes 4 vertices and 6 indices, so this batch holds 100 letters. The other 50 wait
    // in the buffer until the other font pushes them out as 200 vertices.
    EXPECT_NE(recorder::takeLog().find("400 vertices, 600 indices"), std::string::npos);
    b->printBuffered("a b", 0, 0, true); // another font: the rest goes out
    EXPECT_NE(recorder::takeLog().find("200 vertices"), std::string::npos);
    Charset::flushBuffer();
    // Two letters make 8 vertices; the space between them draws nothing.
    EXPECT_NE(recorder::takeLog().find("8 vertices, 12 indices"), std::string::npos);
    a->destroy();
    b->destroy();
    Charset::close();
}

TEST(Pixels, Convert) {
    uint8 out[4];
    // The low byte comes first: 0x7C00 has the five red bits set and the alpha bit clear, and a
    // full 31 widens to 255.
    const uint8 red[2] = { 0x00, 0x7C }, white[2] = { 0xFF, 0xFF };
    conv_RGBA8888_from_ARGB1555(out, red);
    EXPECT_TRUE(out[0] == 255 && out[1] == 0 && out[2] == 0 && out[3] == 0);
    conv_RGBA8888_from_ARGB1555(out, white);
    EXPECT_TRUE(out[0] == 255 && out[3] == 255);
    uint8 turned[2];
    conv_RGBA5551_from_ARGB1555(turned, red);
    conv_ARGB1555_from_RGBA5551(out, turned);
    EXPECT_TRUE(out[0] == red[0] && out[1] == red[1]);

    const uint8 indices[4] = { 1, 2, 3, 4 };
    uint8 packed[2], unpacked[4];
    compressPal4(packed, 2, indices, 4, 4, 1);
    // The first index lands in the low half of the byte, while the _BE form below puts it in the
    // high half.
    EXPECT_EQ(packed[0], 0x21);
    expandPal4(unpacked, 4, packed, 2, 4, 1);
    EXPECT_EQ(memcmp(unpacked, indices, 4), 0);
    compressPal4_BE(packed, 2, indices, 4, 4, 1);
    EXPECT_EQ(packed[0], 0x12);

    EXPECT_EQ(Raster::calculateNumLevels(0, 0), 0);
    // Halving 300 gives 300, 150, 75, 37, 18, 9, 4, 2, 1: nine levels, counted along the longer
    // side.
    EXPECT_EQ(Raster::calculateNumLevels(300, 17), 9);
    EXPECT_FALSE(Raster::formatHasAlpha(Raster::C888));
    EXPECT_TRUE(Raster::formatHasAlpha(Raster::C8888 | Raster::MIPMAP));
}
