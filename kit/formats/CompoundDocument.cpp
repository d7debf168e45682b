#include "kit/formats/Workbook.h"

#include <algorithm>
#include <stdexcept>

namespace kit {

namespace {

constexpr size_t SECTOR_SIZE = 512, SMALL_SECTOR_SIZE = 64, SMALL_STREAM_LIMIT = 4096;
constexpr size_t LINKS_PER_SECTOR = SECTOR_SIZE / 4, LISTED_TABLE_SECTORS = 109;
constexpr uint32_t UNUSED = 0xFFFFFFFF, END_OF_CHAIN = 0xFFFFFFFE, TABLE_SECTOR = 0xFFFFFFFD;

enum EntryType : uint8_t { Unused = 0, Stream = 2, Root = 5 };

size_t Sectors(size_t bytes, size_t sectorSize = SECTOR_SIZE) {
    return (bytes + sectorSize - 1) / sectorSize;
}

// Adds the allocation table's entries that link each sector of a chain to the next.
void AddLinks(std::vector<uint32_t>& links, size_t count) {
    for (size_t i = 0; i < count; ++i) {
        const auto next = static_cast<uint32_t>(links.size() + 1);
        links.push_back(i + 1 == count ? END_OF_CHAIN : next);
    }
}

class Document {
public:
    // The number of the chain's first sector.
    uint32_t AddChain(const Bytes& bytes) {
        if (bytes.empty())
            return END_OF_CHAIN;
        const auto first = static_cast<uint32_t>(m_links.size());
        AddLinks(m_links, Sectors(bytes.size()));
        m_sectors.Append(bytes).Zeros(Sectors(bytes.size()) * SECTOR_SIZE - bytes.size());
        return first;
    }

    // The allocation table comes last, and has to cover its own sectors too.
    Bytes Finish(uint32_t directory, uint32_t smallLinks, size_t smallLinkSectors) {
        const size_t firstTable = m_links.size();
        size_t tables = 1;
        while (tables * LINKS_PER_SECTOR < firstTable + tables)
            ++tables;
        if (tables > LISTED_TABLE_SECTORS)
            throw std::invalid_argument("the document is too large");
        m_links.resize(firstTable + tables, TABLE_SECTOR);
        m_links.resize(tables * LINKS_PER_SECTOR, UNUSED);

        ByteWriter out;
        out.Number(uint64_t(0xE11AB1A1E011CFD0)).Zeros(16);
        out.U16(0x3E).U16(3).U16(0xFFFE).U16(9).U16(6).Zeros(
            10); // versions, byte order, sector sizes as powers of 2
        out.U32(tables).U32(directory).U32(0).U32(SMALL_STREAM_LIMIT);
        out.U32(smallLinks).U32(smallLinkSectors).U32(END_OF_CHAIN).U32(0);
        for (size_t i = 0; i < LISTED_TABLE_SECTORS; ++i)
            out.U32(i < tables ? firstTable + i : UNUSED);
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
    out.U16(type == Unused ? 0 : name.size() * 2 + 2).U8(type).U8(1);
    out.U32(UNUSED).U32(UNUSED).U32(child).Zeros(36).U32(sector).U64(size);
}

} // namespace

Bytes WriteCompoundDocument(std::string_view streamName, const Bytes& stream) {
    Document document;
    const bool isSmall = stream.size() < SMALL_STREAM_LIMIT;
    // The directory comes first, in sector 0, so where the stream will stand is known already.
    const uint32_t directory = 0, data = 1;
    const auto dataSectors = static_cast<uint32_t>(Sectors(stream.size()));
    const size_t smallSize = Sectors(stream.size(), SMALL_SECTOR_SIZE) * SMALL_SECTOR_SIZE;

    ByteWriter entries;
    WriteEntry(entries, "Root Entry", Root, 1, isSmall ? data : END_OF_CHAIN, isSmall ? smallSize : 0);
    WriteEntry(entries, streamName, Stream, UNUSED, isSmall ? 0 : data, stream.size());
    WriteEntry(entries, "", Unused, UNUSED, 0, 0);
    WriteEntry(entries, "", Unused, UNUSED, 0, 0);
    document.AddChain(entries.Take());
    document.AddChain(stream);
    if (!isSmall)
        return document.Finish(directory, END_OF_CHAIN, 0);

    std::vector<uint32_t> links;
    AddLinks(links, Sectors(stream.size(), SMALL_SECTOR_SIZE));
    links.resize(LINKS_PER_SECTOR, UNUSED);
    ByteWriter smallLinks;
    for (const auto link : links)
        smallLinks.U32(link);
    document.AddChain(smallLinks.Take());
    return document.Finish(directory, data + dataSectors, 1);
}

} // namespace kit
