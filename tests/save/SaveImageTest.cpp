#include "save/SaveImage.h"

#include <gtest/gtest.h>

#include <cstring>
#include <numeric>

// As many blocks as a game has, each with its own contents; the last one decides how much is left to fill up.
static CSaveImage MakeImageOfSize(uint32_t sizeOfLast) {
    CSaveImage image;
    const std::vector<uint8_t> bytes(CSaveImage::MAX_CHUNK, 7);
    EXPECT_TRUE(image.AddChunk(bytes.data(), 232));
    for(uint32_t i = 1; i < NUM_SAVE_CHUNKS - 1; i++)
        EXPECT_TRUE(image.AddBlock(bytes.data(), i));
    EXPECT_TRUE(image.AddBlock(bytes.data(), sizeOfLast));
    image.Finish();
    return image;
}

TEST(SaveImage, IsReadAsItWasWrittenWhateverIsLeftToFillUp) {
    const uint32_t used = 232 + 21 * 4 + 264; // of all but the last one's contents
    for(const uint32_t left : { 0u, 4u, 8u, 12u, 1000u }) {
        // Behind three empty chunks of the largest size.
        const uint32_t size = CSaveImage::DATA_SIZE - 3 * CSaveImage::MAX_CHUNK - used - sizeof(uint32_t) - left;
        const CSaveImage written = MakeImageOfSize(size);
        const uint32_t total = std::accumulate(written.GetBytes().begin(), written.GetBytes().end() - 4, 0u);
        EXPECT_EQ(memcmp(&*written.GetBytes().end() - 4, &total, 4), 0);

        CSaveImage read;
        ASSERT_TRUE(read.Take(written.GetBytes())) << left;
        EXPECT_EQ(read.GetChunk(0).size, 232u);
        EXPECT_EQ(read.GetBlock(5).size, 5u);
        EXPECT_EQ(read.GetBlock(NUM_SAVE_CHUNKS - 1).size, size);
    }
}

TEST(SaveImage, RefusesWhatIsDamaged) {
    const std::vector<uint8_t> good = MakeImageOfSize(100).GetBytes();
    CSaveImage image;
    for(size_t place = 0; place < good.size(); place += 997) {
        std::vector<uint8_t> bytes = good;
        bytes[place] ^= 0x10;
        EXPECT_FALSE(image.Take(bytes)) << place;
        EXPECT_FALSE(image.Take({ good.begin(), good.begin() + static_cast<long>(place) })) << place;
    }
    // A block that says it is larger than its chunk, under a sum that is right.
    std::vector<uint8_t> bytes = good;
    const size_t blockSize = 4 + 232 + 4;
    bytes[blockSize] += 8;
    bytes[bytes.size() - 4] += 8;
    EXPECT_FALSE(image.Take(bytes));
}

TEST(SaveImage, HoldsNoMoreThanItsReadersTake) {
    CSaveImage image;
    const std::vector<uint8_t> bytes(CSaveImage::MAX_CHUNK + 1);
    EXPECT_FALSE(image.AddChunk(bytes.data(), CSaveImage::MAX_CHUNK + 1));
    EXPECT_FALSE(image.AddBlock(bytes.data(), CSaveImage::MAX_CHUNK - 3));
    for(int i = 0; i < 3; i++)
        EXPECT_TRUE(image.AddChunk(bytes.data(), CSaveImage::MAX_CHUNK));
    EXPECT_FALSE(image.AddChunk(bytes.data(), CSaveImage::MAX_CHUNK));
}
