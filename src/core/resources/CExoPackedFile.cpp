/*
 * Opens a container file, counts who needs it open, and copies single resources out of it.
 * LoadHeader must come first, since it opens the file and has the derived class fill m_places.
 * Find then turns an id into a range inside the file, and both the size query and the read depend
 * on it.
 */
#include "core/resources/CExoPackedFile.h"

#include "core/base/CExoFile.h"

#include <algorithm>

std::vector<std::byte> ReadFilePart(CExoFile& file, uint64_t offset, uint64_t size) {
    const int64_t length = file.GetSize();
    // An offset past the end is refused before the subtraction below, which would wrap. With a
    // length of 100, offset 90 and size 50 give 10 bytes.
    if (length < 0 || offset > static_cast<uint64_t>(length) || !file.Seek(static_cast<int64_t>(offset), 0))
        return {};
    std::vector<std::byte> bytes(std::min<uint64_t>(size, length - offset));
    bytes.resize(file.Read(bytes.data(), 1, static_cast<uint32_t>(bytes.size())));
    return bytes;
}

CExoPackedFile::CExoPackedFile(const CExoString& name, RESTYPE type)
    : m_name(name)
    , m_type(type) {}

CExoPackedFile::~CExoPackedFile() = default;

void CExoPackedFile::AddRefCount() {
    // The count rises even when the file can't be opened, so each AddRefCount still needs its
    // DeleteRefCount.
    if (m_referenceCount < 1) {
        m_referenceCount = 0;
        OpenFile();
    }
    ++m_referenceCount;
}

void CExoPackedFile::DeleteRefCount() {
    if (m_referenceCount > 1) {
        --m_referenceCount;
        return;
    }
    m_referenceCount = 0;
    CloseFile();
}

int CExoPackedFile::LoadHeader() {
    AddRefCount();
    if (m_file && ReadPlaces())
        return 1;
    DeleteRefCount();
    return 0;
}

bool CExoPackedFile::OpenFile() {
    m_file = std::make_unique<CExoFile>(m_name, m_type, CExoFile::ACCESSMODE_READ);
    if (!m_file->IsOpen())
        m_file.reset();
    m_size = m_file ? m_file->GetSize() : 0;
    return m_file != nullptr;
}

// m_size and m_places stay, so sizes can be asked for while the file is closed.
void CExoPackedFile::CloseFile() {
    m_file.reset();
}

const CExoPackedFile::Place* CExoPackedFile::Find(uint32_t id) const {
    const uint32_t number = id & (MaximumResources - 1);
    if (number >= m_places.size())
        return nullptr;
    const Place& place = m_places[number];
    // Compared by subtraction, because offset + size could wrap: 0xFFFFFFF0 + 0x20 is 0x10 in 32
    // bits and would seem to lie inside the file.
    return place.offset <= m_size && place.size <= m_size - place.offset ? &place : nullptr;
}

std::optional<uint32_t> CExoPackedFile::GetResourceSize(uint32_t id) const {
    const Place* place = Find(id);
    return place ? std::optional(place->size) : std::nullopt;
}

uint32_t CExoPackedFile::ReadResource(uint32_t id, void* buffer, uint32_t length) {
    const Place* place = Find(id);
    if (!place || !buffer || !m_file || !m_file->Seek(place->offset, 0))
        return 0;
    return m_file->Read(buffer, 1, std::min(length, place->size));
}
