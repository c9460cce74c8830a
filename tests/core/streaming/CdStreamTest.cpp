#include "core/streaming/CdStream.h"
#include "Reports.h"
#include "TempFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <thread>
#include <vector>

const uint32_t IMAGE_1 = 1 << 24;
const uint8_t UNTOUCHED = 0xEE; // no sector holds it

// Sector n of an archive holds n and nothing else.
static std::string MakeArchive(int numSectors) {
    std::string archive;
    for(int i = 0; i < numSectors; i++)
        archive.append(CDSTREAM_SECTOR_SIZE, static_cast<char>(i));
    return archive;
}

struct CdStreamTest : testing::Test {
    static const int NUM_SECTORS = 200;
    TempFolder folder;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(NUM_SECTORS * CDSTREAM_SECTOR_SIZE, UNTOUCHED);

    CdStreamTest() {
        folder.Write("models/qor3.img", MakeArchive(NUM_SECTORS));
        EXPECT_TRUE(CdStreamInit(MAX_CDCHANNELS));
        EXPECT_TRUE(CdStreamAddImage("MODELS\\QOR3.IMG"));
    }
    ~CdStreamTest() override {
        CdStreamRemoveImages();
        CdStreamShutdown();
    }
    bool Holds(const uint8_t *data, uint32_t firstSector, uint32_t numSectors) {
        for(uint32_t i = 0; i < numSectors * CDSTREAM_SECTOR_SIZE; i++)
            if(data[i] != static_cast<uint8_t>(firstSector + i / CDSTREAM_SECTOR_SIZE))
                return false;
        return true;
    }
};

TEST_F(CdStreamTest, ReadsWhileTheCallerGoesOn) {
    ASSERT_TRUE(CdStreamRead(2, buffer.data(), 10, 3));
    EXPECT_EQ(CdStreamGetLastPosn(), 13u);
    int32_t status;
    while((status = CdStreamGetStatus(2)) == STREAM_WAITING || status == STREAM_READING)
        std::this_thread::yield();
    EXPECT_EQ(status, STREAM_NONE);
    EXPECT_TRUE(Holds(buffer.data(), 10, 3));
    EXPECT_EQ(buffer[3 * CDSTREAM_SECTOR_SIZE], UNTOUCHED);
}

TEST_F(CdStreamTest, OnlyThePaddingBehindTheLastFileMayBeMissing) {
    std::string cut = MakeArchive(4);
    cut.resize(3 * CDSTREAM_SECTOR_SIZE + 5);
    folder.Write("models/cut.img", cut);
    ASSERT_TRUE(CdStreamAddImage("models/cut.img"));

    CdStreamRead(0, buffer.data(), IMAGE_1 + 2, 2);
    EXPECT_EQ(CdStreamSync(0), STREAM_NONE);
    EXPECT_EQ(buffer[CDSTREAM_SECTOR_SIZE + 4], 3);
    EXPECT_EQ(buffer[CDSTREAM_SECTOR_SIZE + 5], 0);

    for(const uint32_t sector : { 3u, 4u, 0xFFFFFFu }) {
        CdStreamRead(0, buffer.data(), IMAGE_1 + sector, 2);
        EXPECT_EQ(CdStreamSync(0), STREAM_ERROR);
        EXPECT_EQ(CdStreamGetStatus(0), STREAM_ERROR) << "waiting does not take the error away";
        EXPECT_EQ(CdStreamGetStatus(0), STREAM_NONE) << "asking does";
    }
}

TEST_F(CdStreamTest, RefusesWhatItCannotRead) {
    EXPECT_FALSE(CdStreamRead(MAX_CDCHANNELS, buffer.data(), 0, 1));
    EXPECT_FALSE(CdStreamRead(0, nullptr, 0, 1));
    EXPECT_FALSE(CdStreamRead(0, buffer.data(), IMAGE_1, 1)); // no such archive yet
    EXPECT_FALSE(CdStreamRead(0, buffer.data(), MAX_CDIMAGES << 24, 1));
    EXPECT_FALSE(CdStreamAddImage("models/none.img"));
    EXPECT_EQ(CdStreamGetNumImages(), 1);
    for(int i = 1; i < MAX_CDIMAGES; i++)
        EXPECT_TRUE(CdStreamAddImage("models/qor3.img"));
    EXPECT_FALSE(CdStreamAddImage("models/qor3.img"));
    EXPECT_EQ(TakeReports(), 6);
    EXPECT_EQ(CdStreamGetImageName(MAX_CDIMAGES), nullptr);
    EXPECT_STREQ(CdStreamGetImageName(0), "MODELS\\QOR3.IMG");
    EXPECT_EQ(GetQOR3ImgSize(), uint64_t(NUM_SECTORS * CDSTREAM_SECTOR_SIZE));
}

// Whatever is cancelled, replaced or asked for twice: the buffer is the caller's again at once, and every read that is
// waited for brings its own sectors.
TEST_F(CdStreamTest, ReadsMayBeGivenUpAtAnyTime) {
    std::mt19937 random(1);
    struct Read {
        std::vector<uint8_t> buffer = std::vector<uint8_t>(NUM_SECTORS * CDSTREAM_SECTOR_SIZE, UNTOUCHED);
        uint32_t first = 0, size = 0; // size 0: nothing under way
    } reads[MAX_CDCHANNELS];
    for(int i = 0; i < 4000; i++) {
        const int channel = random() % MAX_CDCHANNELS;
        Read &read = reads[channel];
        switch(random() % 4) {
        case 0:
        case 1:
            read.first = random() % NUM_SECTORS;
            read.size = 1 + random() % (NUM_SECTORS - read.first);
            ASSERT_TRUE(CdStreamRead(channel, read.buffer.data(), read.first, read.size));
            break;
        case 2:
            ASSERT_EQ(CdStreamSync(channel), STREAM_NONE);
            if(read.size > 0)
                ASSERT_TRUE(Holds(read.buffer.data(), read.first, read.size));
            else
                ASSERT_EQ(std::count(read.buffer.begin(), read.buffer.end(), UNTOUCHED), std::ssize(read.buffer));
            break;
        case 3:
            flushStream[channel] = true;
            ASSERT_EQ(CdStreamSync(channel), STREAM_NONE);
            ASSERT_EQ(CdStreamGetStatus(channel), STREAM_NONE);
            std::fill(read.buffer.begin(), read.buffer.end(), UNTOUCHED);
            read.size = 0;
            break;
        }
    }
    CdStreamShutdown(); // with reads under way
    EXPECT_EQ(CdStreamGetStatus(0), STREAM_NONE);
}

TEST(CdStream, DoesNotStartWithoutTheMainArchive) {
    TempFolder folder;
    EXPECT_FALSE(CdStreamInit(MAX_CDCHANNELS));
    EXPECT_EQ(TakeReports(), 1);
}
