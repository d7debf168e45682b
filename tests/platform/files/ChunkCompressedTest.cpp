/*
 * Compresses text in chunks into a stream in memory and reads it back from several offsets. The
 * compressed file begins behind six other bytes, so its place in the archive has to be respected.
 * The writer is finished before Open, because the length passed there is taken from the size of
 * the stream.
 */
#include "platform/files/ChunkCompressed.h"

#include <cstring>
#include <gtest/gtest.h>

using namespace PLX::ObbVfs::Streams;

namespace {

class MemoryStream : public Stream {
public:
    size_t read(void* buffer, size_t count) override {
        const size_t moved = bytes.copy(static_cast<char*>(buffer), count, position);
        position += moved;
        return moved;
    }
    size_t write(const void* data, size_t count) override {
        // Overwrites up to count bytes and grows the string at its end. As in read, a position
        // past the end would throw.
        bytes.replace(position, count, static_cast<const char*>(data), count);
        position += count;
        return count;
    }
    uint64_t size() override { return bytes.size(); }
    uint64_t offset() override { return position; }
    void offset(uint64_t place) override { position = place; }

    std::string bytes;
    size_t position = 0;
};

} // namespace

TEST(ChunkCompressed, ReadsWhatItWrote) {
    constexpr size_t Chunk = 10;
    for (const size_t size : {0, 7, 10, 30, 95}) {
        SCOPED_TRACE(size);
        std::string text;
        for (size_t i = 0; i < size; ++i)
            text += static_cast<char>('a' + i % 23);

        const auto archive = std::make_shared<MemoryStream>();
        archive->write("before", 6);
        ChunkCompressed::Writer writer(*archive, Chunk);
        EXPECT_TRUE(writeAll(text.data(), text.size(), writer));
        EXPECT_TRUE(writer.finish());

        const auto file = ChunkCompressed::Stream::Open(archive, 6, archive->size() - 6);
        ASSERT_TRUE(file);
        EXPECT_EQ(file->size(), size);
        // The offsets go forwards and back: for 95 bytes they are 0, 47, 95 and 64. Asking for
        // more than is left must give just the rest.
        for (const size_t from : {size_t{0}, size / 2, size, size - size / 3}) {
            std::string read(size + 5, '?');
            file->offset(from);
            EXPECT_EQ(file->offset(), from);
            read.resize(file->read(read.data(), read.size()));
            EXPECT_EQ(read, text.substr(from));
        }
    }
}
