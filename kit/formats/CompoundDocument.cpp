/*
 * Wraps one stream in a compound document: a header, sectors of 512 bytes, and an allocation table
 * that chains them. The directory entries name sectors before these exist, so the chains must be
 * added in the order directory, stream, table of small sectors. Finish comes last, because it
 * numbers its own sectors after all others and takes the collected bytes away.
 */
#include "kit/formats/Workbook.h"

#include <algorithm>
#include <stdexcept>

namespace kit {

namespace {

constexpr size_t SectorSize = 512, SmallSectorSize = 64, SmallStreamLimit = 4096;
constexpr size_t LinksPerSector = SectorSize / 4, ListedTableSectors = 109;
constexpr uint32_t UnusedSector = 0xFFFFFFFF, EndOfChain = 0xFFFFFFFE, TableSector = 0xFFFFFFFD;

enum EntryType : uint8_t { Unused = 0, Stream = 2, Root = 5 };

size_t Sectors(size_t bytes, size_t sectorSize = SectorSize) {
    return (bytes + sectorSize - 1) / sectorSize;
}

// Adds the allocation table's entries that link each sector of a chain to the next.
void AddLinks(std::vector<uint32_t>& links, size_t count) {
    for (size_t i = 0; i < count; ++i) {
        // The entry about to be added has the number links.size(), so the sector after it is one
        // more. Three sectors added to a table of one entry give 2, 3 and the end mark.
        const auto next = static_cast<uint32_t>(links.size() + 1);
        links.push_back(i + 1 == count ? EndOfChain : next);
    }
}

class Document {
public:
    // The number of the chain's first sector.
    uint32_t AddChain(const Bytes& bytes) {
        if (bytes.empty())
            return EndOfChain;
        const auto first = static_cast<uint32_t>(m_links.size());
        AddLinks(m_links, Sectors(bytes.size()));
        // Filling up the last sector keeps entry i of the links in step with sector i of the
        // bytes: 700 bytes take two sectors, 324 bytes of them zeros.
        m_sectors.Append(bytes).Zeros(Sectors(bytes.size()) * SectorSize - bytes.size());
        return first;
    }

    // The allocation table comes last, and has to cover its own sectors too.
    Bytes Finish(uint32_t directory, uint32_t smallLinks, size_t smallLinkSectors) {
        const size_t firstTable = m_links.size();
        size_t tables = 1;
        // A sector of the table needs an entry as well: 127 sectors of content fit one table
        // sector, but 128 need two.
        while (tables * LinksPerSector < firstTable + tables)
            ++tables;
        // The header lists the table's sectors itself and has room for no more than these.
        if (tables > ListedTableSectors)
            throw std::invalid_argument("the document is too large");
        // The first call marks the table's own sectors, the second fills its last sector with
        // unused entries. Swapped, they would mark the wrong ones.
        m_links.resize(firstTable + tables, TableSector);
        m_links.resize(tables * LinksPerSector, UnusedSector);

        ByteWriter out;
        out.Number(uint64_t(0xE11AB1A1E011CFD0)).Zeros(16);
        out.U16(0x3E).U16(3).U16(0xFFFE).U16(9).U16(6).Zeros(
            10); // versions, byte order, sector sizes as powers of 2
        out.U32(tables).U32(directory).U32(0).U32(SmallStreamLimit);
        out.U32(smallLinks).U32(smallLinkSectors).U32(EndOfChain).U32(0);
        // With the 76 bytes before it, this list fills the header to 512 bytes, so that sector 0
        // starts right behind it.
        for (size_t i = 0; i < ListedTableSectors; ++i)
            out.U32(i < tables ? firstTable + i : UnusedSector);
        out.Append(m_sectors.Take());
        for (const auto link : m_links)
            out.U32(link);
        return out.Take();
    }

private:
    ByteWriter m_sectors;
    std::vector<uint32_t> m_links;
};

void WriteEntry(ByteWriter& out, std::string_view name, EntryType type, uint32_t child, uint32_t sector,
                size_t size) {
    constexpr size_t longestName = 31;
    if (name.size() > longestName)
        throw std::invalid_argument("a stream's name has at most 31 characters");
    for (const char c : name)
        out.U16(static_cast<unsigned char>(c));
    out.Zeros((longestName + 1 - name.size()) * 2);
    // The length is in bytes and counts the closing zero: "Root Entry" has 10 characters and gives
    // 22.
    out.U16(type == Unused ? 0 : name.size() * 2 + 2).U8(type).U8(1);
    out.U32(UnusedSector).U32(UnusedSector).U32(child).Zeros(36).U32(sector).U64(size);
}

} // namespace

Bytes WriteCompoundDocument(std::string_view streamName, const Bytes& stream) {
    Document document;
    const bool isSmall = stream.size() < SmallStreamLimit;
    // The directory comes first, in sector 0, so where the stream will stand is known already.
    const uint32_t directory = 0, data = 1;
    const auto dataSectors = static_cast<uint32_t>(Sectors(stream.size()));
    const size_t smallSize = Sectors(stream.size(), SmallSectorSize) * SmallSectorSize;

    ByteWriter entries;
    // A small stream lies in the chain of the root entry, whose size is rounded up to small
    // sectors: 100 bytes give 128. The stream's own entry then counts in small sectors, from 0.
    WriteEntry(entries, "Root Entry", Root, 1, isSmall ? data : EndOfChain, isSmall ? smallSize : 0);
    WriteEntry(entries, streamName, Stream, UnusedSector, isSmall ? 0 : data, stream.size());
    // Entries are 128 bytes long, so four of them fill sector 0 and the stream starts at sector 1.
    WriteEntry(entries, "", Unused, UnusedSector, 0, 0);
    WriteEntry(entries, "", Unused, UnusedSector, 0, 0);
    document.AddChain(entries.Take());
    document.AddChain(stream);
    if (!isSmall)
        return document.Finish(directory, EndOfChain, 0);

    std::vector<uint32_t> links;
    AddLinks(links, Sectors(stream.size(), SmallSectorSize));
    // A small stream has at most 64 small sectors, so one sector of 128 links is enough.
    links.resize(LinksPerSector, UnusedSector);
    ByteWriter smallLinks;
    for (const auto link : links)
        smallLinks.U32(link);
    document.AddChain(smallLinks.Take());
    // The links stand right after the stream: 1,000 bytes take sectors 1 and 2, which puts the
    // links in sector 3.
    return document.Finish(directory, data + dataSectors, 1);
}

} // namespace kit
