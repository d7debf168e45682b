#pragma once

// The folder of sources that is being baked. Paths count from its top, with '/'.

#include "kit/SourceText.h"

#include <filesystem>
#include <optional>

namespace kit {

struct Source {
    std::string path;
    std::string text;

    // The text as a tree of indented lines, which know their file.
    std::vector<SourceLine> Lines() const { return ReadIndentedSource(text, path); }
};

class Sources {
public:
    // Hidden files and folders, notes (.md) and build files are no sources.
    explicit Sources(std::filesystem::path folder);

    const std::filesystem::path& Folder() const { return m_folder; }
    // Sorted, so that nothing depends on the order in which the machine lists files.
    const std::vector<std::string>& Paths() const { return m_paths; }

    std::optional<Source> Read(const std::string& path) const;
    std::vector<Source> ReadAll(std::string_view ending) const;

private:
    std::filesystem::path m_folder;
    std::vector<std::string> m_paths;
};

} // namespace kit
