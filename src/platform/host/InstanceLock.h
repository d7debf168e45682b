#pragma once

#include <string>

namespace Host {

// Claims the folder for this process until it ends. False when another process holds it; a folder that can't
// be written to is nobody's to claim, and gives true.
bool TakeInstanceLock(const std::string& folder);

} // namespace Host
