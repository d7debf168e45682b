#pragma once

// The engine's access to game data. It asks for a resource by name and extension through callbacks that the
// game installs (CZyphraInterface), and reads the bytes through an open resource: line by line, or block by
// block.
//
// All open resources stand on one list. The one opened last is the current resource, from which the calls
// without a handle and the list readers of Parse.h read. Main thread only.

#include "core/base/List.h"
#include "core/base/ResourceTypes.h"

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <span>
#include <string>
#include <string_view>

// --- The game's side. The first two callbacks are null until the game installs them.

// A size below 0 is the bitwise complement of the size of a resource that lies inside another one.
inline void* (*ZypGetResource)(const char* name, const char* extension, int32_t* size,
                               RESTYPE* type) = nullptr;
inline void (*ZypReleaseResource)(void* data, int32_t consumed, RESTYPE type) = nullptr;

// Until the game installs the callbacks for resource images, there are none.
inline int INT_NOP_CHAR(const char*) {
    return 0;
}
inline int INT_NOP_CHAR_INT(const char*, int) {
    return 0;
}
inline const char* RIM_DIRECTORY_DEFAULT() {
    return "HD0:\\Data\\";
}

inline const char* (*ZypGetRIMDirectory)() = RIM_DIRECTORY_DEFAULT;
inline int (*ZypAddResourceImageFile)(const char* name, int background) = INT_NOP_CHAR_INT;
inline int (*ZypRemoveResourceImageFile)(const char* name) = INT_NOP_CHAR;
// 0 not added, 1 being read in the background, 2 read, 3 loaded.
inline int (*ZypResourceImageFileState)(const char* name) = INT_NOP_CHAR;
inline int (*ZypResourceImageFileExists)(const char* name) = INT_NOP_CHAR;
inline int (*ZypGetResourceImageFileSize)(const char* name) = INT_NOP_CHAR;

// --- The engine's side.

struct OpenResource {
    // The bytes that haven't been read yet, for a ByteReader. They may be unaligned. Empty for a file.
    std::span<const std::byte> Unread() const {
        return {reinterpret_cast<const std::byte*>(m_cursor), m_remaining};
    }

    FILE* m_file = nullptr;   // null for bytes in memory
    int32_t m_lineCount = -1; // counted for files only
    std::string m_lineBuffer;
    const char* m_cursor = nullptr;
    size_t m_remaining = 0;
    RESTYPE m_type = RESTYPE_NONE;
    int32_t m_consumed = 0; // bytes taken as blocks, each block with its padding
    void* m_base = nullptr; // what the game handed out and gets back; null for a borrowed text
};

inline List<OpenResource*> Resources;
inline constexpr int32_t resourcePaddingSize = 4;

// Null when the resource doesn't exist. `size` receives the size as the game reports it.
OpenResource* ZypResGet(const char* name, const char* extension, int32_t* size = nullptr, bool quiet = true);
// Takes the file over.
OpenResource* ZypResGet(FILE* file);
// Opens a text of the caller's, which must outlive the handle.
OpenResource* ZypResOpenText(std::string_view text);

// Takes the resource off the list of open ones. Its bytes stay until ZypResFree.
void ZypResRemove(OpenResource* resource);
void ZypResFree(OpenResource* resource, int32_t consumed = 0);

// The next line with its line end, valid until the next read. Null at the end, and at a line that is too
// long.
char* ZypResGetNextLine();
char* ZypResGetNextLine(OpenResource* resource);

// A copy of the next bytes of the current resource, valid until the next read. At the end of the resource
// there are fewer than asked for, which `copied` tells; null when there are none.
char* ZypResGetData(int32_t length, size_t* copied = nullptr);

// The next bytes, or null when fewer are left. They go back through ZypResFreeDataBytes.
const void* ZypResGetDataBytes(uint32_t length, OpenResource* resource);
void ZypResFreeDataBytes(OpenResource* resource, const void* bytes);

// Frees an open resource at the end of its scope: ScopedResource layout(ZypResGet(name, ".lyt")).
struct ResourceCloser {
    void operator()(OpenResource* resource) const { ZypResFree(resource); }
};
using ScopedResource = std::unique_ptr<OpenResource, ResourceCloser>;
