#pragma once

// What was baked before, found by a digest of what it was made from.
//
// The entries are files in one folder, which any number of bakers may share at the same time. The cache only
// saves time: an entry that can't be read or written counts as missing.

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace kit {

// A short text that differs for different contents, and can be a file's name.
std::string Digest(std::string_view contents);

class Cache {
public:
    // With an empty path the cache keeps nothing.
    explicit Cache(std::filesystem::path folder)
        : m_folder(std::move(folder)) {}

    std::optional<std::string> Find(const std::string& digest) const;
    void Keep(const std::string& digest, std::string_view contents) const;

    // Removes the entries that were used longest ago until the rest fits into this many bytes.
    void Trim(uintmax_t size) const;

private:
    std::filesystem::path m_folder;
};

} // namespace kit
