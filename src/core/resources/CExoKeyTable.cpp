#include "core/resources/CExoKeyTable.h"

#include "core/base/CExoDebug.h"
#include "core/base/CExoHash.h"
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
    uint32_t hash = 0;
    const char* text = name.GetResRef();
    for (size_t i = 0; i < CResRef::Length && text[i]; ++i)
        hash = CExoHash::Step(hash, static_cast<uint8_t>(text[i]) + type);
    return hash;
}

CKeyTableEntry* CExoKeyTable::Probe(const CResRef& name, RESTYPE type, uint32_t hash) {
    const auto count = static_cast<uint32_t>(m_slots.size());
    for (uint32_t tried = 0, slot = count ? hash % count : 0; tried < count; ++tried) {
        CKeyTableEntry& entry = m_slots[slot];
        if (!entry.name.IsValid() || (entry.type == type && entry.name == name))
            return &entry;
        if (++slot == count)
            slot = 0;
    }
    return nullptr;
}

CKeyTableEntry* CExoKeyTable::FindKey(const CResRef& name, RESTYPE type, uint32_t hash) {
    CKeyTableEntry* entry = name.IsValid() ? Probe(name, type, hash) : nullptr;
    return entry && entry->name.IsValid() ? entry : nullptr;
}

void CExoKeyTable::AllocateTable(size_t keyCount) {
    const float room = keyCount <= 256 ? 1.5f : 1.1f;
    auto capacity = static_cast<size_t>(static_cast<float>(keyCount) * room);
    if (capacity % 2 == 0 && capacity != 0)
        ++capacity;
    m_slots.assign(capacity, {});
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
