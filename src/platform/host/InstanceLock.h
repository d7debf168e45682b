#pragma once

#include <string>

namespace Host {

// Locks the folder for this process until it ends. Returns false when another process holds it, and true for
// a read-only folder, which can't be locked.
bool TakeInstanceLock(const std::string& folder);

} // namespace Host
