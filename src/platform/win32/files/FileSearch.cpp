/*
 * Implements the runtime's and the Windows directory searches over one shared snapshot. _findfirst
 * has Search collect every match from the archives and the disk into a FileEntryList, whose
 * address becomes the search handle. _findnext then hands out one entry per call, and _findclose
 * frees the list. The Windows functions call these three and convert the record with Fill.
 */
#include <algorithm>
#include <cstring>
#include <dirent.h>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/AnyCase.h"
#include "platform/files/FileSystem.h"
#include "platform/files/Paths.h"
#include "platform/text/Ascii.h"
#include "platform/text/Encodings.h"
#include "platform/win32/files/Files.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr intptr_t InvalidSearch = -1;

// The defaults describe "." and "..", which are listed by name alone, without being examined.
struct FileEntry {
    std::string name;
    DWORD attributes = FILE_ATTRIBUTE_DIRECTORY;
    int64_t created = 0;
    int64_t modified = 0;
    uint64_t size = 0;
};

// What a search handle points to: the matches and the index of the next one to hand out.
struct FileEntryList {
    std::vector<FileEntry> entries;
    size_t next = 0;

    // Entries that can't be examined are left out.
    void Add(std::string_view name, const std::string& path) {
        PLX::PLX_PathInfo info;
        if (PLX::PLX_GetPathInfo(path, info))
            entries.push_back({std::string(name), PLX::PLX_PathInfoToWinFileAttr(info), info.changeTime,
                               info.modificationTime, info.size});
    }
};

// Escapes the characters that the archives' search would take for wildcards.
std::string Literally(std::string_view text, const char* wildcards) {
    std::string result;
    for (const char character : text) {
        if (strchr(wildcards, character))
            result.append({'[', character, ']'});
        else
            result += character;
    }
    return result;
}

void AddFromArchives(FileEntryList& list, const std::string& folder, const std::string& pattern) {
    const std::string place = PLX::FsApi::normalizePath(folder);
    // In the folder every wildcard is literal. In the pattern '*' and '?' must keep working, so
    // only '[' is escaped: "save[1]*" becomes "save[[]1]*".
    const std::string everything = Literally(place, "[*?") + Literally(pattern, "[");
    for (const std::string& path : PLX::FsApi::context().pathMap().glob(everything))
        list.Add(PLX::FsApi::filename(path), path);
}

std::vector<std::string> NamesIn(const std::string& folder) {
    std::vector<std::string> names;
    DIR* directory = opendir(folder.c_str());
    // The folder's exact spelling is tried first, and a search that ignores case only if that
    // fails. A folder that can't be opened at all gives no names.
    if (!directory)
        directory = opendir(PLX::FsApi::findAnyCase(folder).value_or(folder).c_str());
    if (directory) {
        while (const dirent* entry = readdir(directory)) {
            const std::string_view name = entry->d_name;
            if (name != "." && name != "..")
                names.emplace_back(name);
        }
        closedir(directory);
    }
    // readdir promises no order, so the names are sorted by their bytes.
    std::sort(names.begin(), names.end());
    return names;
}

FileEntryList Search(const std::string& path) {
    FileEntryList list;
    const size_t nameStart = path.rfind('/') + 1; // 0 when there is none
    // A path without wildcards names one file, so it is looked up directly, and the list stays
    // empty if it can't be examined.
    if (path.find_first_of("*?") == std::string::npos) {
        list.Add(std::string_view(path).substr(nameStart), path);
        return list;
    }
    const std::string folder = nameStart ? path.substr(0, nameStart) : "./";
    std::string pattern = path.substr(nameStart);
    // MatchName lowers only the name, so the pattern has to be lower-case already.
    _strlwr(pattern.data());
    if (pattern == "*" || pattern == "?")
        list.entries = {{"."}, {".."}};
    AddFromArchives(list, folder, pattern);
    for (const std::string& name : NamesIn(folder)) {
        if (MatchName(name.c_str(), pattern.c_str()))
            list.Add(name, folder + name);
    }
    return list;
}

void Fill(WIN32_FIND_DATAA& data, const _finddata_t& record) {
    data = {};
    data.dwFileAttributes = record.attrib;
    TimetToFileTime(record.time_create, &data.ftCreationTime);
    TimetToFileTime(record.time_access, &data.ftLastAccessTime);
    TimetToFileTime(record.time_write, &data.ftLastWriteTime);
    data.nFileSizeLow = static_cast<DWORD>(record.size);
    PLX::StrCopy(data.cFileName, sizeof data.cFileName, record.name);
}

} // namespace

// Compares character by character and, at a '*', calls itself for each remaining tail of the name.
// With "save*.dat" and "save01.dat" the tails "01.dat" and "1.dat" fail against ".dat", and the
// tail ".dat" fits.
bool MatchName(const char* name, const char* pattern) {
    if (strcmp(pattern, "*.*") == 0)
        return true;
    for (; *name; ++name, ++pattern) {
        if (*pattern == '*') {
            // A '*' at the end of the pattern takes whatever is left of the name.
            if (!pattern[1])
                return true;
            for (; *name; ++name) {
                if (MatchName(name, pattern + 1))
                    return true;
            }
            return false;
        }
        if (!*pattern || (*pattern != '?' && *pattern != AsciiLower(*name)))
            return false;
    }
    return !*pattern || strpbrk(pattern, "*?");
}

intptr_t _findfirst(const char* pattern, _finddata_t* record) {
    const std::string path = pattern ? PLX::PLX_ToNativePath(pattern) : std::string();
    // A path that ends in a slash has no last part to search for.
    if (!pattern || !record || path.ends_with('/')) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return InvalidSearch;
    }
    auto list = std::make_unique<FileEntryList>(Search(path));
    if (list->entries.empty()) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return InvalidSearch;
    }
    // The caller now owns the list and has to pass the handle to _findclose or FindClose, or the
    // list leaks.
    const auto search = reinterpret_cast<intptr_t>(list.release());
    // This can't fail, since the list has at least one entry.
    _findnext(search, record);
    return search;
}

int _findnext(intptr_t search, _finddata_t* record) {
    if (!search || search == InvalidSearch) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return -1;
    }
    auto& list = *reinterpret_cast<FileEntryList*>(search);
    // The index stays at the end, so further calls report the same error again.
    if (list.next == list.entries.size()) {
        SetLastError(ERROR_NO_MORE_FILES);
        return -1;
    }
    const FileEntry& entry = list.entries[list.next++];
    *record = {};
    record->attrib = entry.attributes;
    record->time_create = entry.created;
    // No access time is recorded, so the modification time stands in for it.
    record->time_access = record->time_write = entry.modified;
    record->size = static_cast<int64_t>(entry.size);
    PLX::StrCopy(record->name, sizeof record->name, entry.name);
    SetLastError(ERROR_SUCCESS);
    return 0;
}

int _findclose(intptr_t search) {
    if (!search || search == InvalidSearch)
        return -1;
    delete reinterpret_cast<FileEntryList*>(search);
    return 0;
}

HANDLE FindFirstFileA(const char* pattern, WIN32_FIND_DATAA* data) {
    _finddata_t record;
    const intptr_t search = _findfirst(pattern, &record);
    if (search != InvalidSearch)
        Fill(*data, record);
    // This handle is the address of the list and not a HANDLE_Mac object, so it belongs to
    // FindClose and not to CloseHandle. A failed search gives -1, the value of
    // INVALID_HANDLE_VALUE.
    return reinterpret_cast<HANDLE>(search);
}

BOOL FindNextFileA(HANDLE search, WIN32_FIND_DATAA* data) {
    if (search == INVALID_HANDLE_VALUE) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    _finddata_t record;
    if (_findnext(reinterpret_cast<intptr_t>(search), &record) != 0)
        return FALSE;
    Fill(*data, record);
    return TRUE;
}

BOOL FindClose(HANDLE search) {
    if (_findclose(reinterpret_cast<intptr_t>(search)) != 0) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    return TRUE;
}
