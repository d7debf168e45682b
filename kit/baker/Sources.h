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
    // Those of the foundations are only there to be read (BakeOptions).
    explicit Sources(std::filesystem::path folder,
                     const std::vector<std::filesystem::path>& foundations = {});

    // The folder's own. Sorted, so that nothing depends on the order in which the machine lists files.
    const std::vector<std::string>& Paths() const { return m_paths; }

    std::optional<Source> Read(const std::string& path) const;
    std::vector<Source> ReadAll(std::string_view ending) const;

private:
    std::vector<std::filesystem::path> m_folders; // its own, then the foundations
    std::vector<std::string> m_paths;
    std::vector<std::string> m_readablePaths;
};

} // namespace kit
