/*
 * Packs a folder into a zip archive and unpacks one, using minizip. ZipFolder walks the tree and
 * adds an entry for each file and folder, with a file's content read into memory first.
 * UnzipArchive takes the entries in the archive's order and checks each one's size against a
 * budget for the whole archive, and its name against the target folder, before it writes that
 * entry. Both stop at the first failure and leave behind what was written by then.
 */
#include "platform/services/ZipArchive.h"

#include "platform/files/Data.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <ctime>
#include <memory>
#include <optional>
#include <string>

#include <minizip/unzip.h>
#include <minizip/zip.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace PLX {

// Names are UTF-8.
constexpr unsigned Utf8Names = 1 << 11;

// Far more than any saved game. A small archive could otherwise fill the memory and the disk.
constexpr uint64_t MostUnpackedBytes = 128 << 20;

static zip_fileinfo DateOf(const fs::path& path) {
    struct stat status {};
    stat(path.c_str(), &status);
    tm t{};
    localtime_r(&status.st_mtime, &t);
    zip_fileinfo info{};
    info.tmz_date.tm_sec = t.tm_sec;
    info.tmz_date.tm_min = t.tm_min;
    info.tmz_date.tm_hour = t.tm_hour;
    info.tmz_date.tm_mday = t.tm_mday;
    // minizip counts months from 0 as tm does, but wants the full year: tm's 124 becomes 2024.
    info.tmz_date.tm_mon = t.tm_mon;
    info.tmz_date.tm_year = t.tm_year + 1900;
    return info;
}

// A folder's name ends in a '/', and it has no data.
static bool AddEntry(zipFile zip, const fs::path& path, const std::string& name, const PLX_Data& data) {
    const zip_fileinfo info = DateOf(path);
    // The length is passed on as a 32-bit number below, where 4 GiB would turn into 0. The
    // negative window size asks for raw deflate data without a zlib header, as the zip format
    // requires.
    if (data.Size() > UINT32_MAX ||
        zipOpenNewFileInZip4(zip, name.c_str(), &info, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                             Z_DEFAULT_COMPRESSION, 0, -MAX_WBITS, DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr,
                             0, 0, Utf8Names) != ZIP_OK)
        return false;
    // The result is kept rather than returned at once, because the entry must be closed after a
    // failed write too.
    const bool written = zipWriteInFileInZip(zip, data.Data(), static_cast<unsigned>(data.Size())) == ZIP_OK;
    return zipCloseFileInZip(zip) == ZIP_OK && written;
}

static bool AddFolder(zipFile zip, const fs::path& folder) {
    std::error_code error;
    // An error ends the loop just as the last entry does; the final return tells the two apart.
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        // Names are relative to the packed folder: "save/a/b.dat" in "save" is stored as
        // "a/b.dat".
        std::string name = entry->path().lexically_relative(folder).string();
        PLX_Data data;
        if (entry->is_directory(error))
            name += "/";
        else if (!data.ReadFile(entry->path().c_str(), false))
            return false;
        if (!AddEntry(zip, entry->path(), name, data))
            return false;
    }
    return !error;
}

bool ZipFolder(const fs::path& folder, const fs::path& archive) {
    const zipFile zip = zipOpen64(archive.c_str(), APPEND_STATUS_CREATE);
    if (!zip)
        return false;
    const bool added = AddFolder(zip, folder);
    // zipClose stands first so that it runs even when adding failed: it writes the archive's
    // directory and frees the handle.
    return zipClose(zip, nullptr) == ZIP_OK && added;
}

// Where an entry goes; nothing for a name that leads out of the folder. Some programs write '\' for '/'.
static std::optional<fs::path> PlaceBelow(const fs::path& folder, std::string name) {
    std::replace(name.begin(), name.end(), '\\', '/');
    // Normalising resolves each ".." that it can, so one that leads outside ends up in front:
    // "a/../b" becomes "b" and passes, "a/../../b" becomes "../b" and is refused. A '/' at the end
    // survives, which marks folders later on.
    const fs::path path = fs::path(name).lexically_normal();
    if (path.empty() || path.is_absolute() || *path.begin() == "..")
        return std::nullopt;
    return folder / path;
}

static bool UnpackCurrentFile(unzFile zip, size_t size, const fs::path& path) {
    if (unzOpenCurrentFile(zip) != UNZ_OK)
        return false;
    std::string data;
    char block[65536];
    int count;
    // Stops as soon as there is more than the announced size, so an entry that understates it
    // can't grow without limit; the comparison below then rejects it. At the end of the data the
    // count is 0, and for damaged data it is negative.
    while ((count = unzReadCurrentFile(zip, block, sizeof block)) > 0 && data.size() <= size)
        data.append(block, static_cast<size_t>(count));
    // Closing a file that was read to its end checks its sum.
    return unzCloseCurrentFile(zip) == UNZ_OK && count == 0 && data.size() == size &&
           PLX_WriteFile(path, data.data(), data.size());
}

static bool UnpackCurrentEntry(unzFile zip, const fs::path& folder, uint64_t& bytesLeft) {
    unz_file_info64 info;
    if (unzGetCurrentFileInfo64(zip, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK)
        return false;
    // Compared before the subtraction, which would wrap around otherwise. After an entry of 100
    // MiB, 28 of the 128 are left, and one of 30 is refused.
    if (info.uncompressed_size > bytesLeft)
        return false;
    bytesLeft -= info.uncompressed_size;
    // The first query told the name's length; the second one fills in the name itself.
    std::string name(info.size_filename, '\0');
    if (unzGetCurrentFileInfo64(zip, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK)
        return false;
    const auto place = PlaceBelow(folder, name);
    if (!place)
        return false;
    // "a/b/" has an empty file name and the parent "a/b", so creating the parent makes the folder
    // itself. For a file it makes the folders above, which may have no entries of their own.
    const bool isFolder = !place->has_filename();
    std::error_code error;
    fs::create_directories(place->parent_path(), error);
    return !error && (isFolder || UnpackCurrentFile(zip, info.uncompressed_size, *place));
}

bool UnzipArchive(const fs::path& archive, const fs::path& folder) {
    const std::unique_ptr<void, int (*)(unzFile)> zip(unzOpen64(archive.c_str()), unzClose);
    if (!zip)
        return false;
    uint64_t bytesLeft = MostUnpackedBytes;
    int found = unzGoToFirstFile(zip.get());
    for (; found == UNZ_OK; found = unzGoToNextFile(zip.get()))
        if (!UnpackCurrentEntry(zip.get(), folder, bytesLeft))
            return false;
    // Another code means that the list of entries broke off before its end.
    return found == UNZ_END_OF_LIST_OF_FILE;
}

} // namespace PLX
