#pragma once

// Where the files of packed fonts are found, and the handles that stay open for reading their glyphs.
// Names are those of a meta font's description, such as "d:\fonts\western.inf". Main thread only.

#include "core/base/CExoString.h"
#include "platform/win32/files/Files.h"

#include <memory>

// Glyphs are read in whole sectors.
inline constexpr DWORD g_dwSectorSize = 1024;

// An open handle. It is closed when its last holder lets go.
using FontFile = std::shared_ptr<std::remove_pointer_t<HANDLE>>;

// The path of the file: in the first override folder that has it, or else in the game's own.
CExoString FixFontFileSpecifier(const char* name);

// Both give null for a file that can't be opened. The second is for overlapped reads, and prefers a kept
// handle.
FontFile OpenFontFile(const char* path, DWORD flags);
FontFile GlyphSource(const char* name);

// Keeps both files of every registered font open.
void OptimizeFileAccessByKeepingFileHandle();
void CloseOpenFileHandles();
