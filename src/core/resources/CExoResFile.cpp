/*
 * Reads the header and resource table of a BIF file into m_places, which the base class uses to
 * find resources. ReadPlaces is called by LoadHeader once the file is open. It fills m_places only
 * after the signature, the count and the length of the table have passed, so a table cut short
 * fails as a whole.
 */
#include "core/resources/CExoResFile.h"

#include "core/base/CExoDebug.h"
#include "core/base/CExoFile.h"
#include "platform/ByteReader.h"

namespace {

struct Header {
    char signature[8];
    uint32_t resourceCount;
    // Not used, but it keeps tableOffset at byte 16.
    uint32_t fixedResourceCount;
    uint32_t tableOffset;
};
static_assert(sizeof(Header) == 20);

// Resources are found by their place in the table; its ids and types aren't used.
struct Entry {
    uint32_t id;
    uint32_t offset;
    uint32_t size;
    uint32_t type;
};
static_assert(sizeof(Entry) == 16);

} // namespace

bool CExoResFile::ReadPlaces() {
    const auto start = ReadFilePart(*m_file, 0, sizeof(Header));
    ByteReader headerReader(start);
    const auto header = headerReader.Read<Header>();
    if (!headerReader.Ok()) {
        CExoDebug::Warning(__LINE__, __FILE__, "CExoResFile::OpenFile(): Failed to read BIFF header.");
        return false;
    }
    if (std::memcmp(header.signature, "BIFFV1  ", 8) != 0 || header.resourceCount == 0)
        return false;

    const auto table =
        ReadFilePart(*m_file, header.tableOffset, uint64_t{header.resourceCount} * sizeof(Entry));
    // Ten resources need 160 bytes; 150 bytes hold only nine whole entries and fail.
    if (table.size() / sizeof(Entry) < header.resourceCount) {
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CExoResFile::OpenFile: Failed to read in entire variable resource table.");
        return false;
    }
    m_places.reserve(header.resourceCount);
    for (ByteReader in(table); in.Left() >= sizeof(Entry);) {
        const auto entry = in.Read<Entry>();
        // The position in m_places is the resource number, so no entry may be skipped.
        m_places.push_back({entry.offset, entry.size});
    }
    return true;
}
