#pragma once

// Whole files of the machine that bakes.

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace kit {

// Nothing for a file that can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Makes the folders that are missing. Other processes see the old file or the whole new one, never a part.
// Throws std::runtime_error.
void WriteFile(const std::filesystem::path& path, std::string_view contents);

} // namespace kit
