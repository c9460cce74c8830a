#include "TestEngine.h"
#include "engine/TriangleFile.h"

#include <gtest/gtest.h>

#include <cstring>

static std::string afterFile(const std::string &chunkText) {
    RwFrame *frame = RwFrameCreate();
    std::vector<uint8_t> bytes(1000);
    rw::StreamMemory stream;
    stream.open(bytes.data(), 0, bytes.size());
    rw::writeChunkHeader(&stream, rw::ID_EXTENSION, chunkText.empty() ? 0 : 12 + chunkText.size());
    if(!chunkText.empty()) {
        rw::writeChunkHeader(&stream, 0x0253F2FE, chunkText.size());
        stream.write8(chunkText.data(), chunkText.size());
    }
    const uint32_t length = stream.tell();
    stream.seek(0, 0);
    EXPECT_TRUE(rw::Frame::s_plglist.streamRead(&stream, frame));
    EXPECT_EQ(stream.tell(), length);
    const std::string name = GetFrameNodeName(frame);

    // What is written is what was read, if it was not too long.
    std::vector<uint8_t> again(1000);
    stream.open(again.data(), 0, again.size());
    rw::Frame::s_plglist.streamWrite(&stream, frame);
    if(chunkText.size() < 24) {
        EXPECT_EQ(again, bytes);
    }
    RwFrameDestroy(frame);
    return name;
}

TEST(NodeName, NamesOfUpTo23LettersSurviveAFile) {
    TestEngine engine;
    const std::string letters = "abcdefghijklmnopqrstuvwxyz1234";
    EXPECT_EQ(afterFile(""), "");
    EXPECT_EQ(afterFile("chassis"), "chassis");
    EXPECT_EQ(afterFile(letters.substr(0, 23)), letters.substr(0, 23));
    EXPECT_EQ(afterFile(letters), letters.substr(0, 23));
}

// The smallest model with everything the game asks of one: 615 bytes.
TEST(NodeName, HandMadeModelIsWrittenBackEqual) {
    TestEngine engine;
    rw::Texture::setCreateDummies(true);
    std::vector<uint8_t> file = TriangleFile("testbox").Bytes();
    EXPECT_EQ(file.size(), 615u);
    const RwMemoryBlock memory = { file.data(), uint32_t(file.size()) };
    RwStream *stream = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &memory);
    ASSERT_TRUE(RwStreamFindChunk(stream, rw::ID_CLUMP, nullptr, nullptr));
    RpClump *clump = RpClumpStreamRead(stream);
    RwStreamClose(stream, nullptr);
    ASSERT_TRUE(clump);
    EXPECT_STREQ(GetFrameNodeName(RpClumpGetFrame(clump)), "testbox");
    std::vector<uint8_t> again(file.size());
    rw::StreamMemory out;
    clump->streamWrite(out.open(again.data(), 0, again.size()));
    EXPECT_EQ(again, file);
    RpClumpDestroy(clump);
}

TEST(MemoryMgr, AlignedBlocksRememberTheirBeginning) {
    for(const size_t align : { 8, 16, 128, 2048 }) {
        void *block = RwMallocAlign(100, align);
        EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % align, 0u);
        EXPECT_GE(pMemoryTop, reinterpret_cast<uintptr_t>(block) + 100);
        memset(block, 0xFF, 100);
        RwFreeAlign(block);
    }
}
