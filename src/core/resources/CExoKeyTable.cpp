#include "core/resources/CExoKeyTable.h"

#include "core/base/CExoDebug.h"
#include "core/resources/CExoPackedFile.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CExoResourceImageFile.h"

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
    // Any odd number that has no pattern in its bits.
    constexpr uint64_t Mixer = 0x9E3779B97F4A7C15;
    uint64_t halves[2];
    static_assert(sizeof(halves) == CResRef::Length);
    std::memcpy(halves, name.GetResRef(), sizeof(halves));
    const uint64_t first = (halves[0] ^ type) * Mixer;
    return static_cast<uint32_t>((first ^ first >> 32 ^ halves[1]) * Mixer >> 32);
}

CKeyTableEntry* CExoKeyTable::Probe(const CResRef& name, RESTYPE type, uint32_t hash) {
    if (m_slots.empty())
        return nullptr;
    // The search starts as far into the table as the hash lies in all 32-bit numbers. It ends soon, since at
    // least half of the slots are free.
    size_t slot = hash * uint64_t{m_slots.size()} >> 32;
    for (;;) {
        CKeyTableEntry& entry = m_slots[slot];
        if (!entry.name.IsValid() || (entry.type == type && entry.name == name))
            return &entry;
        if (++slot == m_slots.size())
            slot = 0;
    }
}

CKeyTableEntry* CExoKeyTable::FindKey(const CResRef& name, RESTYPE type, uint32_t hash) {
    CKeyTableEntry* entry = name.IsValid() ? Probe(name, type, hash) : nullptr;
    return entry && entry->name.IsValid() ? entry : nullptr;
}

void CExoKeyTable::AllocateTable(size_t keyCount) {
    m_slots.assign(2 * keyCount, {});
}

void CExoKeyTable::AddKey(const CResRef& name, RESTYPE type, uint32_t id) {
    CKeyTableEntry* entry = name.IsValid() ? Probe(name, type, Hash(name, type)) : nullptr;
    if (!entry)
        return;
    if (entry->name.IsValid())
        return CExoDebug::Warning(__LINE__, __FILE__, "CExoKeyTable::AddKey: Duplicate Resource");
    *entry = {name, nullptr, ResourceId::InTable(id, m_index), type};
}

std::shared_ptr<CExoPackedFile> CExoKeyTable::GetFile(uint32_t id) const {
    if (m_kind == ContainerKind::ResourceImage)
        return m_image;
    const uint32_t number = m_kind == ContainerKind::KeyTable ? ResourceId::File(id) : 0;
    return number < m_files.size() ? m_files[number] : nullptr;
}

void CExoKeyTable::SwapContents(CExoKeyTable& other) {
    m_slots.swap(other.m_slots);
    m_files.swap(other.m_files);
    m_image.swap(other.m_image);
}

uint32_t CExoKeyTable::CountUsers() const {
    return m_image->GetRefCount() + m_fakeReferenceCount;
}
