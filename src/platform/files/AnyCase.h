#pragma once

#include <optional>
#include <string>

namespace PLX::FsApi {

// Finds what a path means where letters may differ in case, as players copy files from systems that don't
// care.
//
// Ask for a native path that the system doesn't know. Every part of it that exists in another case is
// replaced by the name on disk; nothing comes back when that changes nothing. Only the current folder and the
// game's own folders are searched.
std::optional<std::string> findAnyCase(const std::string& nativePath);

} // namespace PLX::FsApi
