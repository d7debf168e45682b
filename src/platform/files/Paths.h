#pragma once

// Paths as the game writes them, and small services on files and folders.
//
// The game names files as on Windows, under the emulated folder C:\Emu ("C:\Emu\AppData\Saves\A.sav") or
// relative to the current folder. PLX_ToNativePath turns any such path into one of this system; native paths
// come back as they are. The standard file functions convert by themselves (FileSystem.h), so only code that
// goes past them, such as a listing of a folder, has to ask. All of this may be called on any thread.

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace PLX {

// Makes the folders that the game writes to. Until then a conversion only turns '\' into '/'.
void PLX_FileInit();
// Deletes the temporary folder of this process.
void PLX_FileQuit();

std::string PLX_ToNativePath(std::string_view path);
// The native folder of the emulated root that holds a native path. Empty for a path outside all of them.
std::string_view PLX_GetRootOf(std::string_view nativePath);

// '\' becomes '/' and A to Z become a to z.
void PLX_NormalizePath(std::string& path);
std::string PLX_NormalizePath(std::string_view path);

enum PLX_PathType : int32_t {
    PLX_PATH_NONE = 0,
    PLX_PATH_FILE = 1,
    PLX_PATH_DIRECTORY = 2,
};

struct PLX_PathInfo {
    int32_t type;
    uint64_t size; // 0 for a folder
    int64_t changeTime;
    int64_t accessTime;
    int64_t modificationTime;
};

struct PLX_FileSystemInfo {
    uint64_t totalBlocks;
    uint64_t availableBlocks;
    uint64_t blockSize;
};

// Returns a PLX_PathType. Files in mounted archives count, their folders don't.
int32_t PLX_GetPathType(const std::string& path);
// False for what is neither a file nor a folder; `info` then has only its type set.
bool PLX_GetPathInfo(const std::string& path, PLX_PathInfo& info);

// Deleting what isn't there succeeds; deleting a folder as a file, or a file as a folder, fails.
bool PLX_DeleteFile(const std::string& path);
// With `recursive` the path must be a native one.
bool PLX_DeleteDir(const std::string& path, bool recursive);
// Makes missing parents too. True when the folder exists afterwards.
bool PLX_CreateDir(const std::string& path);

// False when not every byte reached the file.
bool PLX_WriteFile(const std::string& path, const void* data, size_t size);
// The same, but a failure leaves the old file whole.
bool PLX_ReplaceFile(const std::string& path, const void* data, size_t size);
// Reads up to `size` bytes and returns their number.
size_t PLX_ReadFile(const std::string& path, void* buffer, size_t size);

std::string PLX_GetCurrentDir();
bool PLX_SetCurrentDir(const std::string& path);

bool PLX_GetFileSystemInfo(const std::string& path, PLX_FileSystemInfo& info);

} // namespace PLX

// The same conversion for callers with plain buffers. The first form truncates and returns the buffer.
char* PLX_EmuToNativePath(char* buffer, size_t size, const char* path);
// For buffers of 1,024 bytes. A longer path would name another file when cut: the buffer is then empty and
// the result false.
bool DOS2POSIXPath(const char* path, char* out);
bool DOS2MacPath(const char* path, char* out);
