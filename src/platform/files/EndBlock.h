#pragma once

// The description at the end of an archive, and of each compressed file in it: one zlib block, followed by
// two numbers of 64 bits that tell its position in the archive and its size when inflated.

#include "platform/files/RawCompressed.h"

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

namespace PLX::ObbVfs::Streams {

// Nothing when there is no valid block before `end`.
std::optional<std::vector<std::byte>> readEndBlock(Stream& base, uint64_t end);

// Writes at the position of `base`, through the compressor that has been writing there.
bool writeEndBlock(Stream& base, RawCompressor& compressor, std::span<const uint64_t> values);

} // namespace PLX::ObbVfs::Streams
