#include "platform/files/EndBlock.h"

#include <algorithm>

namespace PLX::ObbVfs::Streams {

struct Trailer {
    uint64_t position;
    uint64_t size;
};
static_assert(sizeof(Trailer) == 16);

std::optional<std::vector<std::byte>> readEndBlock(Stream& base, uint64_t end) {
    // Room for the index of a million files. A few bytes of zlib could otherwise claim all memory.
    constexpr uint64_t LargestBlock = 64 << 20;
    Trailer trailer;
    if (end < sizeof trailer || end > base.size() ||
        base.readAt(end - sizeof trailer, &trailer, sizeof trailer) != sizeof trailer ||
        trailer.position > end - sizeof trailer || trailer.size > LargestBlock)
        return std::nullopt;

    // The stated size may be wrong, so the buffer grows only as bytes arrive.
    constexpr uint64_t FirstPiece = 64 * 1024;
    RawCompressed block(base, trailer.position, end - sizeof trailer - trailer.position, trailer.size);
    std::vector<std::byte> bytes;
    while (bytes.size() < trailer.size) {
        const size_t before = bytes.size();
        bytes.resize(std::min<uint64_t>(trailer.size, before + std::max<uint64_t>(before, FirstPiece)));
        if (!readAll(block, bytes.data() + before, bytes.size() - before))
            return std::nullopt;
    }
    return bytes;
}

bool writeEndBlock(Stream& base, RawCompressor& compressor, std::span<const uint64_t> values) {
    const Trailer trailer{base.offset(), values.size_bytes()};
    return writeAll(values.data(), values.size_bytes(), compressor) && compressor.restartWrite() &&
           writeAll(&trailer, sizeof trailer, base);
}

} // namespace PLX::ObbVfs::Streams
