#pragma once

#include <optional>
#include <string>

namespace PLX::FsApi {

// Case-insensitive path look-up, for files that players copy from systems that ignore case.
//
// Call this for a native path that doesn't exist. Each component that exists in another case is replaced by
// its name on disk; the result is empty when nothing changed. Only the current folder and the game's own
// folders are searched.
std::optional<std::string> findAnyCase(const std::string& nativePath);

} // namespace PLX::FsApi
