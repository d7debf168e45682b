/*
 * Reads numbers in both byte orders and then more than is left, which has to give zero and turn Ok
 * false.
 */
#include "platform/ByteReader.h"

#include <gtest/gtest.h>

TEST(ByteReader, StaysInsideItsBytes) {
    const unsigned char bytes[] = {1, 2, 3, 4, 5};
    ByteReader in(bytes, sizeof bytes);
    EXPECT_EQ(in.Read<uint16_t>(), 0x0201);
    EXPECT_EQ(in.ReadBigEndian<uint16_t>(), 0x0304);
    EXPECT_TRUE(in.Ok());
    EXPECT_EQ(in.Read<uint32_t>(), 0u);
    EXPECT_FALSE(in.Ok());

    const ByteReader whole(bytes, sizeof bytes);
    EXPECT_EQ(whole.Part(3, 2).Read<uint16_t>(), 0x0504);
    EXPECT_FALSE(whole.Part(3, 3).Ok());
    // Added up, this offset and length would wrap round to 1 and seem to fit.
    EXPECT_FALSE(whole.Part(~uint64_t{0}, 2).Ok());
    EXPECT_FALSE(whole.Part(2, ~uint64_t{0}).Ok());
}
