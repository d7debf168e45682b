#pragma once

// The hash of token names and object tags: a CRC-32 without the usual inversions, so that it differs from the
// common one and an empty text gives 0.

#include <array>
#include <cstdint>

class CExoHash {
public:
    // At most `length` bytes, fewer when the text ends before.
    static constexpr uint32_t Hash(char const* text, uint32_t length) {
        uint32_t value = 0;
        for (uint32_t i = 0; i < length && text[i]; i++)
            value = Step(value, static_cast<uint8_t>(text[i]));
        return value;
    }

    // Feeds one more number into the hash.
    static constexpr uint32_t Step(uint32_t hash, uint32_t number) {
        return m_nCRC32[(hash ^ number) & 0xFF] ^ (hash >> 8);
    }

private:
    static constexpr std::array<uint32_t, 256> MakeTable() {
        std::array<uint32_t, 256> table{};
        for (uint32_t i = 0; i < table.size(); i++) {
            uint32_t entry = i;
            for (int bit = 0; bit < 8; bit++)
                entry = entry & 1 ? (entry >> 1) ^ 0xEDB88320 : entry >> 1;
            table[i] = entry;
        }
        return table;
    }

    static const std::array<uint32_t, 256> m_nCRC32;
};

inline constexpr std::array<uint32_t, 256> CExoHash::m_nCRC32 = CExoHash::MakeTable();
