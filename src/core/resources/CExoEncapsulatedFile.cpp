/*
 * Reads the resource list of a module file into m_places: the header tells where the list lies and
 * how many entries it has, and the entries are then copied as they are.
 */
#include "core/resources/CExoEncapsulatedFile.h"

#include "core/base/CExoDebug.h"
#include "core/base/CExoFile.h"
#include "core/resources/ModuleRecords.h"

bool CExoEncapsulatedFile::ReadPlaces() {
    const auto start = ReadFilePart(*m_file, 0, sizeof(ModuleHeader));
    const auto header = ReadModuleHeader(ByteReader(start));
    if (!header)
        return false;

    const auto table =
        ReadFilePart(*m_file, header->resourceOffset, uint64_t{header->resourceCount} * sizeof(Place));
    // A file that ends early yields fewer bytes. Checking before the copy keeps memcpy within the
    // table and leaves m_places unchanged on failure.
    if (table.size() / sizeof(Place) < header->resourceCount) {
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CExoEncapsulatedFile::OpenFile: Failed to read in entire resource list.");
        return false;
    }
    m_places.resize(header->resourceCount);
    std::memcpy(m_places.data(), table.data(), m_places.size() * sizeof(Place));
    return true;
}
