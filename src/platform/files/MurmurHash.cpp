#include "platform/files/MurmurHash.h"

#include <bit>
#include <cstring>

namespace PLX::FsApi::MurmurHash {

static uint32_t MixBlock(uint32_t block) {
    return std::rotl(block * 0xCC9E2D51u, 15) * 0x1B873593u;
}

void MurmurHash3_x86_32(const void* data, size_t length, uint32_t seed, void* out) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    uint32_t hash = seed;
    uint32_t block = 0;
    size_t position = 0;
    for (; length - position >= sizeof block; position += sizeof block) {
        std::memcpy(&block, bytes + position, sizeof block);
        hash = std::rotl(hash ^ MixBlock(block), 13) * 5 + 0xE6546B64u;
    }
    block = 0;
    std::memcpy(&block, bytes + position, length - position);
    hash ^= MixBlock(block);

    hash ^= static_cast<uint32_t>(length);
    hash = (hash ^ (hash >> 16)) * 0x85EBCA6Bu;
    hash = (hash ^ (hash >> 13)) * 0xC2B2AE35u;
    hash ^= hash >> 16;
    std::memcpy(out, &hash, sizeof hash);
}

} // namespace PLX::FsApi::MurmurHash
