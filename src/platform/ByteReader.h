#pragma once

// Bytes from outside: files, archives, saves, scripts and shaders are read through this one bounded reader.
//
// The reader borrows its bytes. A read past the end gives zeros and turns Ok() false for good, so a parser
// may read a whole record and check once. Numbers are little-endian unless the name says otherwise, and need
// no alignment.

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

class ByteReader {
public:
    ByteReader() = default;
    explicit ByteReader(std::span<const std::byte> bytes)
        : m_bytes(bytes) {}
    ByteReader(const void* data, size_t size)
        : m_bytes(static_cast<const std::byte*>(data), size) {}

    bool Ok() const { return m_ok; }
    size_t Size() const { return m_bytes.size(); }
    size_t Position() const { return m_position; }
    size_t Left() const { return m_bytes.size() - m_position; }

    // Marks the input as bad, for a parser that finds a value it can't accept.
    void Fail() { m_ok = false; }

    bool Seek(uint64_t position) {
        if (position > m_bytes.size())
            return m_ok = false;
        m_position = static_cast<size_t>(position);
        return m_ok;
    }

    bool Skip(uint64_t count) {
        if (count > Left())
            return m_ok = false;
        m_position += static_cast<size_t>(count);
        return m_ok;
    }

    template <class T>
    T Read() {
        static_assert(std::is_trivially_copyable_v<T>);
        T value{};
        if (sizeof(T) > Left()) {
            m_ok = false;
            return value;
        }
        std::memcpy(&value, m_bytes.data() + m_position, sizeof(T));
        m_position += sizeof(T);
        return value;
    }

    template <class T>
    T ReadBigEndian() {
        static_assert(std::is_arithmetic_v<T>);
        struct Raw {
            std::byte bytes[sizeof(T)];
        };
        auto raw = Read<Raw>();
        std::reverse(std::begin(raw.bytes), std::end(raw.bytes));
        return std::bit_cast<T>(raw);
    }

    // The next `count` bytes, or none of them when fewer are left.
    std::span<const std::byte> Bytes(uint64_t count) {
        if (count > Left()) {
            m_ok = false;
            return {};
        }
        const auto bytes = m_bytes.subspan(m_position, static_cast<size_t>(count));
        m_position += static_cast<size_t>(count);
        return bytes;
    }

    std::string_view Text(uint64_t count) {
        const auto bytes = Bytes(count);
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }

    // A reader over a range, counted from the start. It starts out failed when the range isn't inside.
    ByteReader Part(uint64_t offset, uint64_t size) const {
        if (offset > m_bytes.size() || size > m_bytes.size() - offset) {
            ByteReader bad;
            bad.Fail();
            return bad;
        }
        return ByteReader(m_bytes.subspan(static_cast<size_t>(offset), static_cast<size_t>(size)));
    }

private:
    std::span<const std::byte> m_bytes;
    size_t m_position = 0;
    bool m_ok = true;
};
