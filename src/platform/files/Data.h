#pragma once

#include <cstddef>
#include <span>
#include <vector>

namespace PLX {

// A growable block of bytes, mostly a whole file.
class PLX_Data {
public:
    // Replaces the contents by the whole file, with a zero byte after it when `terminate` is set. A file that
    // can't be read in full leaves the block empty.
    bool ReadFile(const char* path, bool terminate);

    // Makes every line end in a single LF.
    void ConvertNewlines();

    char* Data() { return m_bytes.data(); }
    const char* Data() const { return m_bytes.data(); }
    size_t Size() const { return m_bytes.size(); }
    bool Empty() const { return m_bytes.empty(); }
    void Resize(size_t size) { m_bytes.resize(size); }
    void Clear() { m_bytes.clear(); }
    std::span<const std::byte> Bytes() const { return std::as_bytes(std::span(m_bytes)); }

private:
    std::vector<char> m_bytes;
};

} // namespace PLX
