// How each kind of container fills its key table.

#include "core/base/CExoArrayList.h"
#include "core/base/CExoBase.h"
#include "core/base/CExoFile.h"
#include "core/resources/CExoEncapsulatedFile.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoResFile.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CExoResourceImageFile.h"
#include "core/resources/ModuleRecords.h"
#include "platform/ByteReader.h"

#include <algorithm>
#include <limits>

namespace {

// The struct is read straight from the bytes of the file, so its layout must stay as it is. Both
// offsets count from the start of the file.
struct KeyFileHeader {
    char signature[8];
    uint32_t bifCount;
    uint32_t keyCount;
    uint32_t bifOffset;
    uint32_t keyOffset;
};
static_assert(sizeof(KeyFileHeader) == 24);

struct BifRecord {
    uint32_t fileSize;
    uint32_t nameOffset;
    uint16_t nameLength;
    uint16_t location;
};
static_assert(sizeof(BifRecord) == 12);

#pragma pack(push, 1)
// Without the packing, id would move from byte 18 to byte 20 and the record would grow from 22 to
// 24 bytes, so each record after the first would be read from the wrong place.
struct KeyRecord {
    unsigned char name[16];
    uint16_t type;
    uint32_t id;
};
#pragma pack(pop)
static_assert(sizeof(KeyRecord) == 22);

// The names of the BIF files without extension, in the order of their numbers. Nothing when one of them is
// bad.
std::optional<std::vector<CExoString>> ReadBifNames(ByteReader file, const KeyFileHeader& header) {
    // The product is formed in 64 bits, because a large bifCount times 12 doesn't fit in 32.
    ByteReader table = file.Part(header.bifOffset, uint64_t{header.bifCount} * sizeof(BifRecord));
    std::vector<CExoString> names;
    while (table.Left() >= sizeof(BifRecord)) {
        const auto record = table.Read<BifRecord>();
        // A name must lie between the start of the BIF table and the key table. This also keeps
        // the subtraction below from wrapping and its result above zero.
        if (record.nameOffset < header.bifOffset || record.nameOffset >= header.keyOffset)
            return std::nullopt;
        const auto text = file.Part(record.nameOffset, header.keyOffset - record.nameOffset)
                              .Text(header.keyOffset - record.nameOffset);
        // The name ends at its zero byte, so a dot in the name behind it doesn't count.
        // "rooms.bif" gives 5 and is kept as "rooms"; with several dots the first one decides.
        const size_t dot = text.substr(0, text.find('\0')).find('.');
        if (dot == text.npos) {
            CExoDebug::Warning(__LINE__, __FILE__,
                               "CExoKeyTable::AddKeyTableContents() No filename extension.");
            return std::nullopt;
        }
        names.emplace_back(text.data(), static_cast<int>(dot));
    }
    return table.Ok() ? std::optional(names) : std::nullopt;
}

} // namespace

// Checks the header and all BIF names before it adds anything, then makes one file object per BIF
// and one entry per key. A bad name therefore fails the whole table, while missing key records
// only shorten it.
int CExoKeyTable::AddKeyTableContents() {
    CExoFile file(m_name, RESTYPE_KEY, CExoFile::ACCESSMODE_READ, 1);
    const auto bytes = ReadFilePart(file, 0, std::numeric_limits<uint64_t>::max());
    ByteReader in(bytes);
    const auto header = in.Read<KeyFileHeader>();
    // The BIF files are looked up under the alias of the key table itself: "HD0:main" and the BIF
    // name "data\rooms" give "HD0:data\rooms". A name without an alias is refused.
    const int colon = m_name.Find(':');
    if (!in.Ok() || std::memcmp(header.signature, "KEY V1  ", 8) != 0 || header.keyCount == 0 ||
        header.keyOffset < header.bifOffset || !in.Seek(header.keyOffset) || colon < 0)
        return 0;
    // The reader is passed by value, so `in` stays at the first key record, where the Seek above
    // has put it.
    const auto names = ReadBifNames(in, header);
    if (!names)
        return 0;

    // The order must be kept, because a BIF file is known by its number, which is its position in
    // m_files.
    for (const CExoString& name : *names) {
        m_files.push_back(std::make_shared<CExoResFile>(m_name.Left(colon + 1) + name));
        // A BIF file that can't be read leaves the others usable.
        m_files.back()->LoadHeader();
    }

    // Only whole records that are really there are read: if the header claims 100 keys and 2000
    // bytes are left, 2000 / 22 gives 90.
    const auto keyCount = std::min<size_t>(header.keyCount, in.Left() / sizeof(KeyRecord));
    if (keyCount < header.keyCount)
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CExoKeyTable::AddKeyTableContents : nKeysRead != header.nKeys\n");
    AllocateTable(keyCount);
    for (size_t i = 0; i < keyCount; ++i) {
        const auto key = in.Read<KeyRecord>();
        CResRef name;
        name = key.name;
        // The two top bits of the file's id are cleared before InKeyTable is added, so 0xC0000005
        // and 0x00000005 give the same entry id.
        AddKey(name, key.type, ResourceId::InKeyTable | (key.id & 0x3FFFFFFF));
    }
    return keyCount > 0;
}

// Gives 0 for an empty folder, which RebuildTable accepts for folders alone. The result counts the
// files listed, even those skipped for having no resource type.
int CExoKeyTable::AddDirectoryContents() {
    CExoArrayList<CExoString> files;
    g_pExoBase->GetDirectoryList(&files, m_name, RESTYPE_NONE, 0, 0);
    AllocateTable(files.GetCount());
    for (const CExoString& file : files) {
        CResRef name;
        CExoResMan::GetResRefFromFile(name, file);
        const RESTYPE type = CExoResMan::GetResTypeFromFile(file);
        // The number in the id is 0 for each file, because a loose file is later opened by name
        // and type and not by its number.
        if (type != RESTYPE_NONE)
            AddKey(name, type, ResourceId::Make(ResourceId::InDirectory, m_index, 0));
    }
    return files.GetCount() > 0;
}

// Reads the module's header and its key list, but no resource data. If the list is cut short, the
// whole records that are left are used.
int CExoKeyTable::AddEncapsulatedContents() {
    CExoFile file(m_name, RESTYPE_MOD, CExoFile::ACCESSMODE_READ, 1);
    const auto start = ReadFilePart(file, 0, sizeof(ModuleHeader));
    const auto header = ReadModuleHeader(ByteReader(start));
    if (!header)
        return 0;
    const auto bytes =
        ReadFilePart(file, header->keyOffset, uint64_t{header->resourceCount} * sizeof(ModuleKey));
    const size_t keyCount = bytes.size() / sizeof(ModuleKey);
    AllocateTable(keyCount);
    ByteReader in(bytes);
    for (size_t i = 0; i < keyCount; ++i) {
        const auto key = in.Read<ModuleKey>();
        CResRef name;
        name = key.name;
        AddKey(name, key.type, ResourceId::Make(ResourceId::InModule, m_index, key.id));
    }

    m_files.push_back(std::make_shared<CExoEncapsulatedFile>(m_name));
    m_files.back()->LoadHeader();
    return keyCount > 0;
}

// With `background` set this only starts the load. The table has no keys until
// FinishResourceImageContents is called, and m_background marks that state for RebuildTable.
int CExoKeyTable::AddResourceImageContents(int background) {
    m_image = std::make_shared<CExoResourceImageFile>(m_name);
    m_background = background != 0;
    return m_background ? m_image->OpenFileBackgroundLoad() : FinishResourceImageContents();
}

// Ends a background load or, without one, reads the image at once. m_background is cleared on
// failure too, so the load is never completed twice. An image without keys is still a success,
// unlike an empty key table or module.
int CExoKeyTable::FinishResourceImageContents() {
    const bool loaded = m_background ? m_image->CompleteBackgroundLoad() : m_image->LoadHeader();
    m_background = false;
    if (!loaded)
        return 0;
    const auto& keys = m_image->GetKeys();
    AllocateTable(keys.size());
    for (uint32_t i = 0; i < keys.size(); ++i) {
        CResRef name;
        name = keys[i].name;
        // The resource number is the position in the image's key list, so it fits GetKeys only as
        // long as that order stays the same.
        AddKey(name, keys[i].type, ResourceId::Make(ResourceId::InResourceImage, m_index, i));
    }
    return 1;
}

// Gives 0 when no background load is pending, thus also after it was finished. m_background is
// tested first, so m_image is touched only while a load is under way.
int CExoKeyTable::IsBackgroundLoadComplete() const {
    return m_background && m_image->IsBackgroundLoadComplete();
}
