#pragma once

#include <cstddef>
#include <cstdint>

namespace PLX::FsApi::MurmurHash {

// The 32-bit variant for x86 of MurmurHash3; `out` receives a uint32_t.
void MurmurHash3_x86_32(const void* data, size_t length, uint32_t seed, void* out);

} // namespace PLX::FsApi::MurmurHash
