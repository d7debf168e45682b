#pragma once

// Mounted archives: the standard file functions find their files under the paths that they would have on
// disk.

#include <cstddef>
#include <string>

namespace PLX::FsApi::Obb {

// Mounts archives in the order given; of two that hold the same path, the later one serves it. An archive
// that can't be read is named in the log and left out. They stay mounted until the process ends.
void initVfsWithFiles(const std::string* paths, size_t count);

bool anyArchiveMounted();
// The path of the last archive that was left out; empty when there is none.
const std::string& unreadableArchive();

} // namespace PLX::FsApi::Obb
