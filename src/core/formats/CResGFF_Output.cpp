// Laying a GFF out as a file, in memory or on disk.

#include "core/base/CExoBase.h"
#include "core/base/CExoFile.h"
#include "core/formats/CResGFF.h"

#include <cstdio>

// Copies the listed blocks into a new buffer in the order given and writes each new offset back
// through its pointer: 8 bytes at 40 and then 12 at 0 end up at 0 and 8. Bytes outside the list
// are dropped, so callers must list each block still in use.
void GffBlocks::Pack(std::span<const Block> blocks) {
    uint64_t size = 0;
    for (const Block& block : blocks)
        size += block.size;
    // Structs of foreign files may share a block of field indices. Packing would then make the section
    // larger.
    if (size > Count())
        return;

    std::vector<std::byte> packed;
    packed.reserve(size);
    for (const Block& block : blocks) {
        // Needs the old offset, which the next statement overwrites. The old bytes stay in place
        // until Replace.
        const auto bytes = Bytes().subspan(*block.offset, block.size);
        *block.offset = static_cast<uint32_t>(packed.size());
        packed.insert(packed.end(), bytes.begin(), bytes.end());
    }
    Replace(std::move(packed));
    unused = 0;
}

// Both limits must be exceeded: with 25 and 1000, 3000 unused bytes of 10000 are packed, 2500 are
// not.
void CResGFF::Pack(uint8_t percent, uint32_t minimum) {
    const uint64_t unused = uint64_t{m_fieldIndices.unused} + m_listIndices.unused;
    if (unused == 0 || unused <= minimum || unused * 100 / GetTotalSize() <= percent)
        return;
    if (m_fieldIndices.unused > 0)
        PackFieldIndices();
    if (m_listIndices.unused > 0)
        PackListIndices();
}

void CResGFF::PackFieldIndices() {
    std::vector<GffBlocks::Block> blocks;
    for (GffStruct& owner : m_structs.Edit()) {
        // With one field, data is that field's index rather than an offset, so there is no block
        // to move.
        if (owner.fieldCount < 2)
            continue;
        // A struct whose block can't be read whole becomes empty but keeps its id, as its old
        // offset would point into other blocks after packing.
        if (FieldsOf(owner).size() == owner.fieldCount)
            blocks.push_back({&owner.data, static_cast<uint32_t>(owner.fieldCount * sizeof(GffWord))});
        else
            owner = {owner.id, NotFound, 0};
    }
    m_fieldIndices.Pack(blocks);
}

void CResGFF::PackListIndices() {
    std::vector<GffBlocks::Block> blocks;
    for (GffField& field : m_fields.Edit()) {
        if (field.type != GffType::List)
            continue;
        const auto count = m_listIndices.Words(field.data, 1);
        // A list block is its count followed by that many struct indices, so 3 elements take 4
        // words.
        if (!count.empty() && ElementsOf(field).size() == count[0])
            blocks.push_back({&field.data, static_cast<uint32_t>((count[0] + 1) * sizeof(GffWord))});
        else
            field.data = NotFound;
    }
    m_listIndices.Pack(blocks);
}

// The views point into header and the sections without copying, so header must outlive them.
// Braced initializers run left to right, which lets place add up the offsets in file order.
std::array<std::span<const std::byte>, 7> CResGFF::LayOut(GffHeader& header) const {
    header = m_header;
    uint32_t offset = sizeof(header);
    const auto place = [&](GffHeader::Section& section, const auto& content) {
        // Count() gives records for structs, fields and labels, but bytes for the other three
        // sections.
        section = {offset, content.Count()};
        offset += static_cast<uint32_t>(content.Bytes().size());
        return content.Bytes();
    };
    return {std::as_bytes(std::span(&header, 1)),    place(header.structs, m_structs),
            place(header.fields, m_fields),          place(header.labels, m_labels),
            place(header.fieldData, m_fieldData),    place(header.fieldIndices, m_fieldIndices),
            place(header.listIndices, m_listIndices)};
}

uint32_t CResGFF::GetTotalSize() const {
    if (!IsLoaded())
        return 0;
    GffHeader header;
    size_t size = 0;
    for (const auto part : LayOut(header))
        size += part.size();
    return static_cast<uint32_t>(size);
}

int CResGFF::WriteGFFData(CExoFile& file, uint32_t& size) const {
    if (!IsLoaded())
        return 0;
    size = GetTotalSize();
    GffHeader header;
    for (const auto part : LayOut(header)) {
        const auto partSize = static_cast<uint32_t>(part.size());
        if (file.Write(part.data(), 1, partSize) != partSize)
            return 0;
    }
    return 1;
}

// Writes a .new file and renames it over the target last, so a failed write leaves the old file
// alone.
int CResGFF::WriteGFFFile(const CExoString& name, RESTYPE type) {
    if (!IsLoaded())
        return 0;
    Pack(0, 0);

    const CExoString target = g_pExoBase->m_aliasList.ResolveFileName(name, type);
    CExoFile file(name + "." + CExoBase::GetResourceExtension(type) + ".new", RESTYPE_NONE,
                  CExoFile::ACCESSMODE_WRITE);
    if (!file.IsOpen())
        return 0;
    uint32_t size;
    const bool written = WriteGFFData(file, size);
    // Closed even after a failed write, and before the rename, since closing can fail too.
    const bool closed = file.Close();
    if (written && closed && std::rename(file.GetFileName().CStr(), target.CStr()) == 0)
        return 1;
    std::remove(file.GetFileName().CStr());
    return 0;
}

int CResGFF::WriteGFFToPointer(void** block, int& size) {
    if (!IsLoaded())
        return 0;
    Pack(0, 0);
    const uint32_t total = GetTotalSize();
    // The caller owns this array and must release it with delete[].
    char* out = new char[total];
    *block = out;
    size = static_cast<int>(total);
    GffHeader header;
    for (const auto part : LayOut(header)) {
        std::memcpy(out, part.data(), part.size());
        out += part.size();
    }
    return 1;
}
