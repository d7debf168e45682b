/*
 * Reads the streams of a compound document from a copy of the file in memory. Initialize builds
 * the tables in the order in which they depend on one another: the sector links first, since each
 * later chain is followed through them, then the small links, the directory and the root's stream
 * of small sectors. After that ReadDirectory steps through the entries with m_nextEntry, and Read
 * collects the bytes of one of them.
 */
#include "core/formats/COleReader.h"

#include "platform/ByteReader.h"

#include <string>

namespace {

constexpr size_t SectorSize = 512, SmallSectorSize = 64, SmallStreamLimit = 4096, EntrySize = 128;

std::vector<int32_t> ToLinks(std::span<const std::byte> bytes) {
    std::vector<int32_t> links(bytes.size() / sizeof(int32_t));
    if (!links.empty())
        std::memcpy(links.data(), bytes.data(), links.size() * sizeof(int32_t));
    return links;
}

// Follows a sector chain until `size` bytes are read or the chain ends. The number of steps is limited by the
// number of sectors, so a cyclic chain ends too.
std::vector<std::byte> ReadChain(ByteReader sectors, size_t sectorSize, const std::vector<int32_t>& links,
                                 int32_t first, size_t size) {
    // Callers pass UINT32_MAX to get a whole chain; this cuts it to what the sectors can hold.
    size = std::min(size, sectors.Size());
    std::vector<std::byte> out;
    for (int32_t sector = first; out.size() < size; sector = links[sector]) {
        // The marks that end a chain are negative as int32_t, so they stop the loop here, as does
        // a number beyond the table.
        if (sector < 0 || static_cast<size_t>(sector) >= links.size())
            break;
        const auto bytes = sectors.Part(sector * uint64_t(sectorSize), sectorSize).Bytes(sectorSize);
        if (bytes.empty())
            break;
        out.insert(out.end(), bytes.begin(), bytes.end());
    }
    // The last sector is mostly read past the end: 100 bytes in sectors of 64 arrive as 128 and
    // are cut.
    out.resize(std::min(out.size(), size));
    return out;
}

} // namespace

// The reset drops the tables and the position of a file opened before.
int COleReader::OpenFile(char const* path) {
    *this = {};
    if (!m_file.ReadFile(path, false))
        return 0;
    Initialize();
    return 1;
}

void COleReader::Initialize() {
    constexpr uint64_t signature = 0xE11AB1A1E011CFD0;
    // Places in the header. The directory's first sector follows the count of tables.
    constexpr size_t tableCount = 44, smallTable = 60, listOfTables = 76;
    constexpr uint32_t mostTables = 109;
    ByteReader header = ByteReader(m_file.Bytes()).Part(0, SectorSize);
    if (header.Read<uint64_t>() != signature)
        return;
    header.Seek(tableCount);
    const auto tables = header.Read<uint32_t>();
    const auto directory = header.Read<int32_t>();
    header.Seek(smallTable);
    const auto smallLinks = header.Read<int32_t>();

    header.Seek(listOfTables);
    std::vector<std::byte> links;
    for (uint32_t i = 0; i < std::min(tables, mostTables); ++i) {
        // The header takes the place of one sector, so sector 0 starts at byte 512 and sector 3 at
        // 2048. The sum has 64 bits so that the highest number doesn't wrap to the header.
        const uint64_t offset = (header.Read<uint32_t>() + uint64_t(1)) * SectorSize;
        const auto sector = ByteReader(m_file.Bytes()).Part(offset, SectorSize).Bytes(SectorSize);
        links.insert(links.end(), sector.begin(), sector.end());
    }
    m_links = ToLinks(links);
    if (smallLinks > 0)
        m_smallLinks = ToLinks(ReadSectors(smallLinks, UINT32_MAX));
    m_directory = ReadSectors(directory, UINT32_MAX);
    while (const auto entry = ReadDirectory())
        if (entry->type == COleRecord::Root)
            m_smallSectors = ReadSectors(entry->firstSector, entry->size);
    // The search for the root used the same position as the callers do, so it has to go back to
    // the first entry.
    m_nextEntry = 0;
}

std::optional<COleRecord> COleReader::ReadDirectory() {
    constexpr size_t longestName = 32, placeOfStream = 116;
    ByteReader entry = ByteReader(m_directory).Part(m_nextEntry * EntrySize, EntrySize);
    std::string name;
    // All 32 units are read, however short the name, to reach the fields behind it. Each keeps
    // only its low byte, and c_str() below ends the name at its first NUL.
    for (size_t i = 0; i < longestName; ++i)
        name += static_cast<char>(entry.Read<uint16_t>());
    entry.Skip(sizeof(uint16_t)); // the name's length
    COleRecord record{name.c_str(), entry.Read<COleRecord::Type>(), 0, 0};
    entry.Seek(placeOfStream);
    record.firstSector = entry.Read<int32_t>();
    record.size = entry.Read<uint32_t>();
    switch (record.type) {
    case COleRecord::Storage:
    case COleRecord::Stream:
    case COleRecord::LockBytes:
    case COleRecord::Root:
        ++m_nextEntry;
        return record;
    }
    // The position stays at an entry of another type, so further calls give nothing either.
    return std::nullopt;
}

std::vector<std::byte> COleReader::Read(const COleRecord& record) const {
    // The root's stream lies in full sectors whatever its size, because it is what the small
    // sectors are read from. Of other streams, one with 4095 bytes is small and one with 4096
    // isn't.
    if (record.size >= SmallStreamLimit || record.type == COleRecord::Root)
        return ReadSectors(record.firstSector, record.size);
    return ReadChain(ByteReader(m_smallSectors), SmallSectorSize, m_smallLinks, record.firstSector,
                     record.size);
}

std::vector<std::byte> COleReader::ReadSectors(int32_t first, uint32_t size) const {
    // Sector 0 follows the header. The minimum keeps subspan within a file that is shorter than
    // that.
    const auto sectors = m_file.Bytes().subspan(std::min(SectorSize, m_file.Size()));
    return ReadChain(ByteReader(sectors), SectorSize, m_links, first, size);
}
