/*
 * Fills a growing block of bytes and turns text into bytes and back. What is appended goes through
 * Raw or Zeros, which return the writer so that calls can be chained, while SetU32 changes bytes
 * already there.
 */
#include "kit/Bytes.h"

#include <cstring>
#include <stdexcept>

namespace kit {

Bytes ToBytes(std::string_view text) {
    return ByteWriter().Text(text).Take();
}

std::string ToText(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string LowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    return lower;
}

ByteWriter& ByteWriter::Raw(const void* data, size_t size) {
    const auto* first = static_cast<const std::byte*>(data);
    m_bytes.insert(m_bytes.end(), first, first + size);
    return *this;
}

ByteWriter& ByteWriter::Zeros(size_t count) {
    m_bytes.resize(m_bytes.size() + count);
    return *this;
}

ByteWriter& ByteWriter::Padded(std::string_view text, size_t width) {
    // Also keeps the subtraction below from wrapping: a text of 5 in a width of 8 gets 3 zeros.
    if (text.size() > width)
        throw std::invalid_argument("\"" + std::string(text) + "\" is longer than " + std::to_string(width));
    return Text(text).Zeros(width - text.size());
}

void ByteWriter::SetU32(size_t position, uint64_t value) {
    const auto number = static_cast<uint32_t>(value);
    // All four bytes must exist already: in a block of 10, position 6 is the last that passes.
    if (position + sizeof(number) > m_bytes.size())
        throw std::out_of_range("no number was written there");
    std::memcpy(m_bytes.data() + position, &number, sizeof(number));
}

} // namespace kit
