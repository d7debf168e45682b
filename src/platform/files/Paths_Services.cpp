/*
 * Answers questions about files and folders, and makes, deletes, reads and replaces them through
 * the C library. Deleting and creating first ask PLX_GetPathType, so that what is already gone or
 * already there counts as done. Names go to the C functions as they came, except where the code
 * cuts them up, searches for them or hands them to a call that wants native ones: there
 * PLX_ToNativePath comes first.
 */
#include "platform/files/Paths.h"

#include "platform/files/AnyCase.h"
#include "platform/files/Native.h"

#include <cerrno>
#include <climits>
#include <filesystem>
#include <ftw.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace PLX {

int32_t PLX_GetPathType(const std::string& path) {
    PLX_PathInfo info;
    PLX_GetPathInfo(path, info);
    return info.type;
}

bool PLX_GetPathInfo(const std::string& path, PLX_PathInfo& info) {
    struct stat status;
    // Set before stat can fail, since PLX_GetPathType returns the type without looking at the
    // result.
    info.type = PLX_PATH_NONE;
    if (stat(path.c_str(), &status) != 0)
        return false;
    if (S_ISREG(status.st_mode))
        info = {.type = PLX_PATH_FILE, .size = static_cast<uint64_t>(status.st_size)};
    else if (S_ISDIR(status.st_mode))
        info = {.type = PLX_PATH_DIRECTORY};
    else
        return false;
    // The times have to follow the assignments above, which zero every member they don't name.
    info.changeTime = status.st_ctime;
    info.accessTime = status.st_atime;
    info.modificationTime = status.st_mtime;
    return true;
}

bool PLX_DeleteFile(const std::string& path) {
    const int32_t type = PLX_GetPathType(path);
    return type == PLX_PATH_NONE || (type == PLX_PATH_FILE && remove(path.c_str()) == 0);
}

// Returns 0 even when an entry can't be removed, as another value would end the walk there.
// PLX_DeleteDir judges the outcome by itself.
static int RemoveEntry(const char* path, const struct stat*, int, FTW*) {
    FsApi::Native::remove(path);
    return 0;
}

bool PLX_DeleteDir(const std::string& path, bool recursive) {
    const int32_t type = PLX_GetPathType(path);
    if (type != PLX_PATH_DIRECTORY)
        return type == PLX_PATH_NONE;
    if (!recursive)
        return remove(path.c_str()) == 0;
    constexpr int OpenFolders = 128;
    // FTW_DEPTH hands over the contents before their folder, which could not be removed otherwise.
    // FTW_PHYS removes a link itself instead of walking into the folder it points to.
    nftw(path.c_str(), RemoveEntry, OpenFolders, FTW_DEPTH | FTW_PHYS);
    return PLX_GetPathType(path) != PLX_PATH_DIRECTORY;
}

static bool CreateNativeDir(const std::string& path) {
    const int32_t type = PLX_GetPathType(path);
    if (type != PLX_PATH_NONE)
        return type == PLX_PATH_DIRECTORY;
    // Slashes at the end don't count as a level: "/a/b/" has its name end at 3 and its parent end
    // at 2, so "/a" is made first. A parent end of 0 is the root, where the recursion stops.
    const size_t nameEnd = path.find_last_not_of('/');
    const size_t parentEnd = path.find_last_of('/', nameEnd);
    if (parentEnd != std::string::npos && parentEnd > 0 && !CreateNativeDir(path.substr(0, parentEnd)))
        return false;
    // Another thread or program may have made it in between.
    return mkdir(path.c_str(), 0775) == 0 || (errno == EEXIST && PLX_GetPathType(path) == PLX_PATH_DIRECTORY);
}

bool PLX_CreateDir(const std::string& path) {
    const std::string native = PLX_ToNativePath(path);
    return !native.empty() && CreateNativeDir(native);
}

bool PLX_WriteFile(const std::string& path, const void* data, size_t size) {
    FILE* file = fopen(path.c_str(), "wb");
    if (!file)
        return false;
    const bool written = fwrite(data, 1, size, file) == size;
    // fclose writes out what is still buffered, so its result counts too. It stands first so that
    // the file is closed after a short write as well.
    return fclose(file) == 0 && written;
}

bool PLX_ReplaceFile(const std::string& path, const void* data, size_t size) {
    std::string native = PLX_ToNativePath(path);
    native = FsApi::findAnyCase(native).value_or(native);
    std::error_code error;
    const auto real = std::filesystem::canonical(native, error); // a link stays a link
    const std::string target = error ? native : real.string();
    // Being in the folder of the target, the new file is on the same file system, where rename
    // swaps it in as one step.
    const std::string unfinished = target + ".new";
    if (PLX_WriteFile(unfinished, data, size) && rename(unfinished.c_str(), target.c_str()) == 0)
        return true;
    remove(unfinished.c_str());
    return false;
}

size_t PLX_ReadFile(const std::string& path, void* buffer, size_t size) {
    FILE* file = fopen(path.c_str(), "rb");
    if (!file)
        return 0;
    const size_t count = fread(buffer, 1, size, file);
    fclose(file);
    return count;
}

std::string PLX_GetCurrentDir() {
    char path[PATH_MAX];
    return getcwd(path, sizeof path) ? path : "";
}

bool PLX_SetCurrentDir(const std::string& path) {
    return chdir(path.c_str()) == 0;
}

bool PLX_GetFileSystemInfo(const std::string& path, PLX_FileSystemInfo& info) {
    struct statvfs status;
    if (statvfs(PLX_ToNativePath(path).c_str(), &status) != 0)
        return false;
    // Both counts are in units of f_frsize: 1,000 available blocks of 4,096 bytes are 4,096,000
    // bytes.
    info = {.totalBlocks = status.f_blocks, .availableBlocks = status.f_bavail, .blockSize = status.f_frsize};
    return true;
}

} // namespace PLX
