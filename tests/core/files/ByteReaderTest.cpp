#include "core/files/ByteReader.h"
#include "core/files/SaveBuffer.h"

#include "Reports.h"

#include <gtest/gtest.h>

TEST(ByteReader, NeverPassesTheEnd) {
    const uint8_t data[] = { 1, 0, 0, 0, 'a', 'b', 'c', 'd', 9 };
    CByteReader reader(data, sizeof(data), "test data");
    EXPECT_EQ(reader.Get<uint32_t>(), 1u);

    CByteReader chunk = reader.Chunk(4);
    char text[4];
    EXPECT_TRUE(chunk.ReadText(text, 4)); // fills its field without a zero
    EXPECT_STREQ(text, "abc");
    EXPECT_EQ(chunk.GetOffset(), 8u);
    EXPECT_EQ(chunk.Get<uint8_t>(), 0); // the next byte belongs to somebody else
    EXPECT_TRUE(chunk.HasFailed());

    EXPECT_EQ(reader.BytesLeft(), 1u);
    EXPECT_FALSE(reader.Holds(0x40000001, 4)); // the product would wrap to 4 in 32 bits
    EXPECT_EQ(reader.Get<uint16_t>(), 0);
    EXPECT_EQ(reader.Get<uint8_t>(), 0); // after a failure nothing succeeds
    EXPECT_TRUE(reader.HasFailed());
    EXPECT_TRUE(reader.Chunk(1).HasFailed());
}

TEST(SaveBuffer, BlockWithHeaderComesBack) {
    uint8_t buffer[16];
    CSaveWriter writer(buffer, sizeof(buffer));
    writer.WriteHeader("ABC", 14);
    writer.Write<uint16_t>(7);
    writer.Write(1.5f);
    EXPECT_TRUE(writer.Finish(14));
    EXPECT_EQ(_saveBufCount, 14);
    writer.Write<uint32_t>(1); // two bytes too many: nothing is written
    EXPECT_TRUE(writer.HasFailed());

    CSaveReader reader(buffer, 14);
    EXPECT_TRUE(reader.ReadHeader("ABC"));
    EXPECT_EQ(reader.Get<uint16_t>(), 7);
    EXPECT_EQ(reader.Get<float>(), 1.5f);
    EXPECT_TRUE(reader.Finish());
    EXPECT_EQ(reader.Get<uint8_t>(), 0);
    EXPECT_TRUE(reader.HasFailed());
}

TEST(SaveBuffer, ForeignBlockIsReported) {
    uint8_t buffer[12] = { 'A', 'B', 'X', 0, 99 };
    CSaveReader reader(buffer, sizeof(buffer));
    EXPECT_FALSE(reader.ReadHeader("ABC"));
    EXPECT_EQ(TakeReports(), 2); // the third letter and the size
    EXPECT_FALSE(reader.Finish());
    EXPECT_EQ(TakeReports(), 1);
}
