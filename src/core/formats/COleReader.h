#pragma once

// Compound documents: several streams in one file, as old office programs write them.
//
// Documents with sectors of 512 bytes are read, up to some 7 MB.

#include "core/base/CExoString.h"
#include "platform/files/Data.h"

#include <optional>
#include <vector>

struct COleRecord {
    enum Type : uint8_t { Storage = 1, Stream = 2, LockBytes = 3, Root = 5 };

    CExoString name;
    Type type;
    int32_t firstSector;
    uint32_t size;
};

class COleReader {
public:
    // 1 when there is such a file. One that is no document has no entries.
    int OpenFile(char const* path);

    // The next entry of the directory, or nothing at its end.
    std::optional<COleRecord> ReadDirectory();
    // The bytes of an entry; fewer than its size when the file is damaged.
    std::vector<std::byte> Read(const COleRecord& record) const;

private:
    using Links = std::vector<int32_t>; // from each sector of a chain to the next

    void Initialize();
    std::vector<std::byte> ReadSectors(int32_t first, uint32_t size) const;

    PLX::PLX_Data m_file;
    Links m_links, m_smallLinks;
    std::vector<std::byte> m_directory;
    size_t m_nextEntry = 0;
    // The stream of the root entry, which holds the small sectors.
    std::vector<std::byte> m_smallSectors;
};
