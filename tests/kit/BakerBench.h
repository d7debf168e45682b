#pragma once

// Bakes a few sources, for the tests of the baker and its compilers.

#include "kit/baker/Baker.h"
#include "support/TemporaryFolder.h"

#include <stdexcept>

using SourceTexts = std::map<std::string, std::string>; // by path

inline kit::BakedFiles BakeTexts(const SourceTexts& sources, const kit::BakeOptions& options = {}) {
    const TemporaryFolder folder;
    for (const auto& [path, text] : sources)
        folder.Write(path, text);
    return kit::Bake(folder.Path(), options);
}

// Why the baker refuses the sources, or "accepted".
inline std::string ComplaintAbout(const SourceTexts& sources, const kit::BakeOptions& options = {}) {
    try {
        BakeTexts(sources, options);
        return "accepted";
    } catch (const std::invalid_argument& error) {
        return error.what();
    }
}
