#pragma once

// What all writers of the kit share: a block of bytes, and a writer that fills one.
//
// Numbers are little-endian. A writer that is given something its format can't hold throws
// std::invalid_argument: that is a mistake in a test or in a source of the sample game.

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace kit {

using Bytes = std::vector<std::byte>;

Bytes ToBytes(std::string_view text);
std::string ToText(std::span<const std::byte> bytes);

// Only A to Z change.
std::string LowerCase(std::string_view text);

class ByteWriter {
public:
    size_t Size() const { return m_bytes.size(); }

    template <class T>
    ByteWriter& Number(T value) {
        static_assert(std::is_arithmetic_v<T>);
        return Raw(&value, sizeof(value));
    }
    template <class T>
    ByteWriter& BigEndian(T value) {
        static_assert(std::is_integral_v<T>);
        for (size_t shift = sizeof(T) * 8; shift > 0; shift -= 8)
            Number(static_cast<uint8_t>(static_cast<std::make_unsigned_t<T>>(value) >> (shift - 8)));
        return *this;
    }

    ByteWriter& U8(uint64_t value) { return Number(static_cast<uint8_t>(value)); }
    ByteWriter& U16(uint64_t value) { return Number(static_cast<uint16_t>(value)); }
    ByteWriter& U32(uint64_t value) { return Number(static_cast<uint32_t>(value)); }
    ByteWriter& U64(uint64_t value) { return Number(value); }
    ByteWriter& F32(float value) { return Number(value); }

    ByteWriter& Text(std::string_view text) { return Raw(text.data(), text.size()); }
    ByteWriter& Append(std::span<const std::byte> bytes) { return Raw(bytes.data(), bytes.size()); }
    ByteWriter& Zeros(size_t count);

    // A text in a field of fixed width, filled up with zeros. Throws for a text that is too long.
    ByteWriter& Padded(std::string_view text, size_t width);

    // Overwrites a number written before, such as an offset that wasn't known yet.
    void SetU32(size_t position, uint64_t value);

    Bytes Take() { return std::move(m_bytes); }

private:
    ByteWriter& Raw(const void* data, size_t size);

    Bytes m_bytes;
};

} // namespace kit
