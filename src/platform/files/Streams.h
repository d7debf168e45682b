#pragma once

// Byte streams and sub-ranges of them. Sizes and positions count bytes.

#include <cstddef>
#include <cstdint>
#include <memory>

namespace PLX::ObbVfs::Streams {

class Stream {
public:
    virtual ~Stream() = default;

    // Both return how many bytes were moved. A stream that can't be read or written returns 0 with EACCES.
    virtual size_t read(void* buffer, size_t count);
    virtual size_t write(const void* data, size_t count);

    virtual uint64_t size() = 0;
    virtual uint64_t offset() = 0;
    virtual void offset(uint64_t position) = 0;
    virtual void flush() {}
    // Cuts the stream at its position.
    virtual void truncate() {}

    // Reads at the given position, and may leave the stream's own position anywhere. An archive lets several
    // threads do this at once.
    virtual size_t readAt(uint64_t position, void* buffer, size_t count);
};

// Go on until everything has moved. False when the stream stops before.
bool readAll(Stream& stream, void* buffer, size_t count);
bool writeAll(const void* data, size_t count, Stream& stream);

// A part of a shared stream. Its position stays inside.
class Sub : public Stream {
public:
    Sub(std::shared_ptr<Stream> base, uint64_t begin, uint64_t size);

    size_t read(void* buffer, size_t count) override;
    size_t write(const void* data, size_t count) override;
    uint64_t size() override { return m_size; }
    uint64_t offset() override { return m_position; }
    void offset(uint64_t position) override;
    void flush() override { m_base->flush(); }
    void truncate() override;

private:
    std::shared_ptr<Stream> m_base;
    uint64_t m_begin;
    uint64_t m_size;
    uint64_t m_position = 0;
};

} // namespace PLX::ObbVfs::Streams
