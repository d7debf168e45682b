#pragma once

// "save.sac": the files of a running game, in one. Numbers are little-endian.
//
//     "SAC ", u32 version 1, u32 number of files (at most 1,024)
//     for each file: u16 length of the name, the name in lower case, u32 size, u32 CRC-32 of name and contents
//     the contents, in the same order, up to the very end (at most 512 MiB in all)
//
// The game refuses names that hold a separator, a colon, a control character or "..". The writer takes them,
// so that tests can try.

#include "kit/Bytes.h"

#include <map>

namespace kit {

Bytes WriteSaveArchive(const std::map<std::string, std::string>& contentsByName);

} // namespace kit
