/*
 * Checks the chunk streams from the bottom up: raw reads, writes and seeks in memory, then
 * headers, searches for chunks, bounded reads, files and plugin extensions. The tests build byte
 * arrays by hand, wrap them with open() and read them back through the engine. m_stream is one
 * object that open() points at another array, so a later open() drops the earlier position, and
 * the array has to outlive the reads.
 */
#include "EngineFixture.h"

using namespace rw;

class StreamTest : public EngineFixture {
protected:
    // The length is what counts as already written, the capacity is the whole array: open(bytes,
    // 0) on 10 bytes gives an empty stream with room for 10.
    StreamMemory *open(Bytes &bytes, uint32 length) { return m_stream.open(bytes.data(), length, bytes.size()); }
    StreamMemory m_stream;
};

TEST_F(StreamTest, MemoryEndsWhereARequestWasTooLarge) {
    Bytes bytes = { 1, 2, 3, 4, 5 };
    Stream *s = open(bytes, 5);
    uint8 out[8] = {};
    s->seek(5, 0);
    EXPECT_FALSE(s->eof()) << "standing at the end is no error";
    s->seek(3, 0);
    // From position 3 two of the four bytes are left, so 4 and 5 arrive, the count says 2 and the
    // stream is at its end.
    EXPECT_EQ(s->read8(out, 4), 2u);
    EXPECT_EQ(out[1], 5);
    EXPECT_TRUE(s->eof());
    EXPECT_EQ(s->read8(out, 1), 0u);
    s->seek(-2, 1);
    EXPECT_EQ(s->readU8(), 4) << "a step back counts from the end";
    s->seek(-100, 1);
    EXPECT_TRUE(s->eof());
}

TEST_F(StreamTest, MemoryGrowsUpToItsCapacity) {
    Bytes bytes(10);
    StreamMemory *s = open(bytes, 0);
    EXPECT_EQ(s->writeU32(7), 4u);
    // Seeking past what was written stretches the length from 4 to 6, which leaves room for 4 of
    // the next 6 letters.
    s->seek(6, 0);
    EXPECT_EQ(s->getLength(), 6u);
    EXPECT_EQ(s->write8("abcdef", 6), 4u);
    EXPECT_TRUE(s->eof());
    EXPECT_EQ(s->getLength(), 10u);
}

TEST_F(StreamTest, StampsKeepVersionAndBuild) {
    // In the long stamps the low half is the build and the upper half packs the version: 0x1803
    // without its low six bits is 0x1800, times four is 0x6000, and adding 0x30000 and the low
    // bits 3 gives 0x36003. The short stamp 0x0310 is the version shifted right by eight bits,
    // without a build.
    struct {
        uint32 stamp, version, build;
    } const cases[] = {
        { 0x0310, 0x31000, 0 },
        { 0x1803FFFF, 0x36003, 0xFFFF },
        { 0x0800FFFF, 0x32000, 0xFFFF },
        { 0x0C02FFFF, 0x33002, 0xFFFF },
    };
    for(const auto &c : cases) {
        Bytes bytes(12);
        const uint32 header[3] = { ID_CLUMP, 0, c.stamp };
        memcpy(bytes.data(), header, 12);
        ChunkHeaderInfo info;
        ASSERT_TRUE(readChunkHeaderInfo(open(bytes, 12), &info));
        EXPECT_EQ(info.version, c.version);
        EXPECT_EQ(info.build, c.build);

        // writeChunkHeader takes the version from this global, so the old value is put back before
        // anything else can use it.
        const uint32 savedVersion = version;
        version = c.version;
        writeChunkHeader(open(bytes, 0), ID_CLUMP, 0);
        version = savedVersion;
        EXPECT_EQ(memcmp(bytes.data(), header, 12), 0);
    }
}

// Chunks {type, length, payload of that many bytes}, unless the last one is cut.
static Bytes makeChunks(std::initializer_list<std::pair<uint32, uint32>> chunks, uint32 payload) {
    Bytes bytes;
    for(const auto &[type, length] : chunks) {
        const uint32 header[3] = { type, length, 0x1803FFFF };
        bytes.insert(bytes.end(), reinterpret_cast<const uint8 *>(header), reinterpret_cast<const uint8 *>(header + 3));
        // The payload does not depend on the stated length, so a header can claim more or less
        // than what follows it.
        bytes.insert(bytes.end(), payload, 0xAB);
    }
    return bytes;
}

TEST_F(StreamTest, FindsChunksAndNeverStepsBack) {
    Bytes good = makeChunks({ { 50, 8 }, { 51, 8 }, { 52, 8 } }, 8);
    uint32 length = 0, chunkVersion = 0;
    EXPECT_TRUE(findChunk(open(good, good.size()), 52, &length, &chunkVersion));
    EXPECT_EQ(length, 8u);
    EXPECT_EQ(chunkVersion, 0x36003u);
    // Two whole chunks of 12 + 8 bytes and the third header are passed, which is position 52, the
    // start of the payload.
    EXPECT_EQ(m_stream.tell(), 2 * 20u + 12);
    EXPECT_FALSE(findChunk(open(good, good.size()), 53, nullptr, nullptr));

    // A chunk of type 0 ends the search, even with a matching chunk behind it.
    Bytes ended = makeChunks({ { 0, 8 }, { 52, 8 } }, 8);
    EXPECT_FALSE(findChunk(open(ended, ended.size()), 52, nullptr, nullptr));

    for(const uint32 badLength : { 0xFFFFFFF4u, 0x80000000u, 1000u }) { // the first is -12: this same header again
        Bytes bad = makeChunks({ { 50, badLength }, { 52, 8 } }, 8);
        EXPECT_FALSE(findChunk(open(bad, bad.size()), 52, nullptr, nullptr));
    }
}

TEST_F(StreamTest, AChunkGivesNoByteBehindItsEnd) {
    Bytes bytes = makeChunks({ { 50, 8 }, { 51, 8 } }, 8);
    Stream *s = open(bytes, bytes.size());
    ASSERT_TRUE(findChunk(s, 50, nullptr, nullptr));
    ChunkReader chunk(s, MODULE_ENGINE);
    EXPECT_EQ(chunk.type(), 50u);
    EXPECT_TRUE(chunk.fits(2, 4, "words"));
    EXPECT_EQ(chunk.readU32(), 0xABABABABu);
    uint32 more[2] = { 1, 1 };
    // Four of the eight bytes are used up, so a request for eight fails as a whole. The output is
    // cleared, which shows because it starts with ones.
    EXPECT_FALSE(chunk.read(more, 8));
    EXPECT_EQ(more[0], 0u);
    EXPECT_FALSE(chunk.ok());
    EXPECT_EQ(chunk.readU32(), 0u) << "nothing is read after a failure";
    // Leaving goes to the end of the chunk even after a failed read, so the next search starts at
    // a header.
    chunk.leave();
    EXPECT_TRUE(findChunk(s, 51, nullptr, nullptr));
}

TEST_F(StreamTest, FilesAreReadLikeMemory) {
    const std::string path = ::testing::TempDir() + "stream_test.bin";
    StreamFile file;
    ASSERT_TRUE(file.open(path.c_str(), "wb"));
    Bytes bytes = makeChunks({ { 50, 8 }, { 51, 8 } }, 8);
    file.write8(bytes.data(), bytes.size());
    file.close();
    ASSERT_TRUE(file.open(path.c_str(), "rb"));
    EXPECT_EQ(file.getLength(), bytes.size());
    EXPECT_TRUE(findChunk(&file, 51, nullptr, nullptr));
    EXPECT_EQ(file.readU32(), 0xABABABABu);
    file.close();
    uint32 length = 0;
    // The buffer belongs to the caller, who gives it back with RW_FREE.
    uint8 *contents = getFileContents(path.c_str(), &length);
    ASSERT_EQ(length, bytes.size());
    EXPECT_EQ(memcmp(contents, bytes.data(), length), 0);
    RW_FREE(contents);
    EXPECT_EQ(file.open("no/such/file", "rb"), nullptr);
    EXPECT_EQ(error.code, ERR_FILE);
}

// ---------------------------------------------------------------- extensions

// A frame with a chunk of 4 bytes: id, then whatever the test says.
static Bytes extensionWith(uint32 id, uint32 length) {
    // The outer chunk states the true 16 bytes whatever the inner one claims: an inner length of 5
    // reaches one byte past the extension.
    Bytes inner = makeChunks({ { id, length } }, 4);
    Bytes bytes = makeChunks({ { ID_EXTENSION, uint32(inner.size()) } }, 0);
    bytes.insert(bytes.end(), inner.begin(), inner.end());
    return bytes;
}

static int numAlways;
TEST_F(StreamTest, ExtensionsReadWhatTheyKnowAndSkipTheRest) {
    static PluginList list(8);
    // The object has 8 bytes of its own and the plugin asks for 8 more, so the plugin's data
    // begins at offset 8, which is object[1] below.
    list.registerPlugin(8, 77, nullptr, nullptr, nullptr);
    list.registerStream(
        77,
        [](Stream *s, int32 length, void *object, int32 offset, int32) -> Stream * {
            *pluginData<uint32>(object, offset) = s->readU8(); // reads less than the chunk holds
            return length == 4 ? s : nullptr;
        },
        nullptr, nullptr);
    list.setStreamAlwaysCallback(77, [](void *, int32, int32) { numAlways++; });
    uint64 object[2] = {};

    Bytes known = extensionWith(77, 4), unknown = extensionWith(78, 4), tooLong = extensionWith(77, 5);
    Bytes empty = makeChunks({ { ID_EXTENSION, 0 } }, 0);
    EXPECT_TRUE(list.streamRead(open(known, known.size()), object));
    EXPECT_EQ(object[1], 0xABu);
    // The callback read one byte of four; the list itself moves on to the end of the chunk.
    EXPECT_EQ(m_stream.tell(), known.size());
    EXPECT_TRUE(list.streamRead(open(unknown, unknown.size()), object));
    EXPECT_TRUE(list.streamRead(open(empty, empty.size()), object));
    // One call for each of the three good reads, also for the two without a chunk 77.
    EXPECT_EQ(numAlways, 3);
    EXPECT_FALSE(list.streamRead(open(tooLong, tooLong.size()), object));
    EXPECT_FALSE(list.streamRead(open(known, 0), object));
}
