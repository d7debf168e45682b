/*
 * Keeps results as files in one folder, each named by the digest of what it was made from. Find
 * renews an entry's time of writing, and Trim goes by these times, so entries in use outlive those
 * that nobody asks for.
 */
#include "kit/baker/Cache.h"

#include "kit/Files.h"

#include <algorithm>
#include <cstdio>
#include <map>

#include <zlib.h>

namespace kit {

namespace fs = std::filesystem;

std::string Digest(std::string_view contents) {
    const auto checksum = crc32_z(0, reinterpret_cast<const Bytef*>(contents.data()), contents.size());
    char digest[64];
    // At most 16 + 8 + 1 + 16 = 41 characters and the closing null, which the 64 bytes hold.
    std::snprintf(digest, sizeof(digest), "%016zx%08lx-%zx", std::hash<std::string_view>()(contents), checksum,
                  contents.size());
    return digest;
}

std::optional<std::string> Cache::Find(const std::string& digest) const {
    if (m_folder.empty())
        return std::nullopt;
    std::error_code ignored;
    // Fails for an entry that isn't there, which ReadFile then finds out by itself.
    fs::last_write_time(m_folder / digest, fs::file_time_type::clock::now(), ignored);
    return ReadFile(m_folder / digest);
}

void Cache::Keep(const std::string& digest, std::string_view contents) const {
    try {
        if (!m_folder.empty())
            WriteFile(m_folder / digest, contents);
    } catch (const std::runtime_error&) {
        // The source is baked again next time.
    }
}

void Cache::Trim(uintmax_t size) const {
    std::error_code error;
    std::multimap<fs::file_time_type, fs::path, std::greater<>> newestFirst;
    for (const auto& entry : fs::directory_iterator(m_folder, error))
        newestFirst.emplace(entry.last_write_time(error), entry.path());

    uintmax_t total = 0;
    for (const auto& [time, path] : newestFirst) {
        const uintmax_t entrySize = fs::file_size(path, error);
        total += error ? 0 : entrySize;
        // For a size of 100 and entries of 60, 30 and 20 bytes, newest first, the total goes 60,
        // 90, 110, and the third is removed.
        if (total > size)
            fs::remove(path, error);
    }
}

} // namespace kit
