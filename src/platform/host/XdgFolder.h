#pragma once

#include <filesystem>

namespace Host {

// The folder that an XDG variable names, or the standard one below the user's home.
std::filesystem::path XdgFolder(const char* variable, const char* belowHome);

} // namespace Host
