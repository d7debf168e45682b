/*
 * Keeps a container's keys in a hash table with linear probing, next to an array of one-byte tags
 * that lets a search test eight slots at once. AllocateTable has to make room before AddKey fills
 * slots, and both keep slots and tags in step. FindKey reads the tags first and compares a name
 * and type only where a tag matches. The container itself is held either as a list of files or as
 * an image.
 */
#include "core/resources/CExoKeyTable.h"

#include "core/base/CExoDebug.h"
#include "core/base/CExoHash.h"
#include "core/resources/CExoPackedFile.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CExoResourceImageFile.h"

#include <array>
#include <bit>
#include <cstring>

namespace {

// Each character's contribution to the hash of a name, by its distance from the end. The hash is the
// exclusive or of all contributions.
constexpr auto HashContributions = [] {
    // Row 0 holds each character after one step, row 1 after two, so a character d places from the
    // end uses row d.
    std::array<std::array<uint32_t, 256>, CResRef::Length> contributions{};
    for (uint32_t character = 0; character < 256; ++character) {
        uint32_t hash = character;
        for (auto& contribution : contributions)
            contribution[character] = hash = CExoHash::Step(hash, 0);
    }
    return contributions;
}();

// Eight hash tags, which are compared at once.
constexpr uint32_t Group = sizeof(uint64_t);
constexpr uint64_t EachByte = 0x0101010101010101;
// The sentinel after the last slot. It equals neither a key's tag nor the 0 of a free slot.
constexpr uint8_t NoSlot = 2;

uint8_t TagOf(uint32_t hash) {
    // The set lowest bit makes each tag odd, which keeps it apart from 0 and NoSlot. A hash of
    // 0xA4000000 gets the tag 0xA5.
    return static_cast<uint8_t>(hash >> 24 | 1);
}

// The highest bit of each byte that is 0.
uint64_t ZeroBytes(uint64_t bytes) {
    constexpr uint64_t Low = 0x7F * EachByte;
    // Adding 0x7F to the low seven bits sets the top bit unless they are all 0, and can't carry
    // into the next byte. So 0x00 ends as 0x80, while 0x01 and 0x80 both end as 0.
    return ~(((bytes & Low) + Low) | bytes | Low);
}

} // namespace

CExoKeyTable::CExoKeyTable(uint32_t kind, const CExoString& name, uint32_t index)
    : m_kind(kind)
    , m_name(name)
    , m_index(index) {}

CExoKeyTable::~CExoKeyTable() = default;

int CExoKeyTable::BuildNewTable(int background) {
    if (m_name.IsEmpty())
        return 0;
    switch (m_kind) {
    case ContainerKind::KeyTable:
        return AddKeyTableContents();
    case ContainerKind::Directory:
        return AddDirectoryContents();
    case ContainerKind::Module:
        return AddEncapsulatedContents();
    case ContainerKind::ResourceImage:
        return AddResourceImageContents(background);
    default:
        return 0;
    }
}

uint32_t CExoKeyTable::Hash(const CResRef& name, RESTYPE type) {
    constexpr size_t Length = CResRef::Length;
    const char* text = name.GetResRef();
    uint8_t characters[2 * Length] = {};
    for (size_t i = 0; i < Length; ++i)
        characters[Length + i] = text[i] ? static_cast<uint8_t>(text[i] + type) : 0;
    // The name is right-aligned in 16 bytes. The leading zeros add nothing to the hash.
    const uint8_t* aligned = characters + name.GetLength();
    uint32_t hash = 0;
    for (size_t i = 0; i < Length; ++i)
        hash ^= HashContributions[Length - 1 - i][aligned[i]];
    return hash;
}

CKeyTableEntry* CExoKeyTable::FindKey(const CResRef& name, RESTYPE type, uint32_t hash) {
    if (m_slots.empty())
        return nullptr;
    const auto count = static_cast<uint32_t>(m_slots.size());
    const uint64_t wanted = TagOf(hash) * EachByte;
    uint32_t slot = hash % count;
    // The extra group makes up for the one cut short at the end of the table. The limit also ends
    // the search when no slot is free.
    for (uint32_t passed = 0; passed < count + Group; passed += Group) {
        uint64_t tags;
        // A read from the last slot runs seven bytes past it, into the sentinels that
        // AllocateTable appends.
        std::memcpy(&tags, &m_tags[slot], Group);
        // A matching tag becomes a zero byte. Matches are tried before the test for a free slot,
        // because the key may lie ahead of that slot in the same group.
        for (uint64_t found = ZeroBytes(tags ^ wanted); found; found &= found - 1) {
            CKeyTableEntry& entry = m_slots[slot + std::countr_zero(found) / 8];
            if (entry.type == type && entry.name == name)
                return &entry;
        }
        // With linear probing, a key can't lie beyond the first free slot.
        if (ZeroBytes(tags))
            return nullptr;
        slot = slot + Group < count ? slot + Group : 0;
    }
    return nullptr;
}

void CExoKeyTable::AllocateTable(size_t keyCount) {
    const float room = keyCount <= 256 ? 1.5f : 1.1f;
    auto capacity = static_cast<size_t>(static_cast<float>(keyCount) * room);
    // The capacity is made odd: 4 keys give 6 and then 7 slots, 10 keys give 15.
    if (capacity % 2 == 0 && capacity != 0)
        ++capacity;
    m_slots.assign(capacity, {});
    m_tags.assign(capacity, 0);
    m_tags.resize(capacity + Group, NoSlot);
}

void CExoKeyTable::AddKey(const CResRef& name, RESTYPE type, uint32_t id) {
    if (!name.IsValid())
        return;
    const uint32_t hash = Hash(name, type);
    if (FindKey(name, type, hash))
        return CExoDebug::Warning(__LINE__, __FILE__, "CExoKeyTable::AddKey: Duplicate Resource");
    size_t slot = hash % m_slots.size();
    // Ends only at a free slot, so the table must have one left.
    while (m_slots[slot].name.IsValid())
        slot = (slot + 1) % m_slots.size();
    // The table's index replaces bits 14 to 19 of the id: id 5 in table 2 becomes 2 * 16384 + 5 =
    // 32773.
    m_slots[slot] = {name, nullptr, ResourceId::InTable(id, m_index), type};
    m_tags[slot] = TagOf(hash);
}

std::shared_ptr<CExoPackedFile> CExoKeyTable::GetFile(uint32_t id) const {
    if (m_kind == ContainerKind::ResourceImage)
        return m_image;
    // Only a key table spreads its resources over several files; other kinds use the first entry,
    // if there is one.
    const uint32_t number = m_kind == ContainerKind::KeyTable ? ResourceId::File(id) : 0;
    return number < m_files.size() ? m_files[number] : nullptr;
}

void CExoKeyTable::SwapContents(CExoKeyTable& other) {
    // Kind, name and index stay behind, while the ids in the swapped keys still carry the index
    // they were added with. Both tables therefore need the same index.
    m_slots.swap(other.m_slots);
    m_tags.swap(other.m_tags);
    m_files.swap(other.m_files);
    m_image.swap(other.m_image);
}

uint32_t CExoKeyTable::CountUsers() const {
    // Needs a table whose image is set.
    return m_image->GetRefCount() + m_fakeReferenceCount;
}
