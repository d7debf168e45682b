// The bytes of resources: loaded on demand, cached after their release, freed when memory runs short.

#include "core/base/CExoDebug.h"
#include "core/base/CExoFile.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CExoResourceImageFile.h"

#include <algorithm>
#include <cstring>

namespace {

// The least that FreeChunk tries to win back in one go.
constexpr int64_t ChunkSize = 0x100000;
constexpr size_t RoomBefore = 10;
constexpr size_t RoomBehind = 14;

// Keeps a container's file open.
class FileReference {
public:
    explicit FileReference(CExoPackedFile& file)
        : m_file(file) {
        m_file.AddRefCount();
    }
    ~FileReference() { m_file.DeleteRefCount(); }
    FileReference(const FileReference&) = delete;
    FileReference& operator=(const FileReference&) = delete;

private:
    CExoPackedFile& m_file;
};

CExoFile OpenLooseFile(const CExoKeyTable& table, const CResRef& name, RESTYPE type) {
    return CExoFile(table.GetName() + "\\" + name.GetResRefStr(), type, CExoFile::ACCESSMODE_READ);
}

} // namespace

void CExoResMan::ReportMissing(const char* kind, const char* name) {
    if (!m_sbSupressMissingResources)
        CExoDebug::Warning(__LINE__, __FILE__,
                           (CExoString("The ") + kind + " " + name + " is missing.").CStr());
}

// Loads the bytes if needed and counts the demand. The first demand takes the resource out of the
// cache, so that FreeChunk can't free bytes in use. Each successful call needs one Release.
void* CExoResMan::Demand(CRes* resource) {
    if (!resource)
        return nullptr;
    if (!resource->m_loaded && !Service(resource))
        return nullptr;
    if (resource->m_demandCount++ == 0) {
        TakeFromCache(resource);
        // The image gets one reference for the resource, however many demands follow; the last
        // Release gives it back.
        if (resource->m_image)
            resource->m_image->AddRefCount();
    }
    return resource->m_data;
}

// Gives -1 when nothing is demanded. Otherwise it gives the count before this release while others
// remain: with three demands it returns 3 and leaves 2. The last release returns 0.
int CExoResMan::Release(CRes* resource) {
    if (!resource || resource->m_demandCount == 0)
        return -1;
    if (resource->m_demandCount > 1)
        return static_cast<int>(resource->m_demandCount--);
    resource->m_demandCount = 0;
    if (const auto& image = resource->m_image) {
        image->DeleteRefCount();
        QueueUnusedImage(image.get());
    }
    // A Dump that came while the bytes were in use is carried out now.
    if (resource->m_dumpPending)
        Free(resource);
    else
        PutInCache(resource);
    return 0;
}

int CExoResMan::Service(CRes* resource) {
    const CExoKeyTable* table = GetTable(resource);
    if (!table) {
        if (!m_sbSupressMissingResources)
            CExoDebug::Warning(__LINE__, __FILE__, "CExoResMan::Demand(): No container holds the resource.");
        return 0;
    }
    if (!Read(resource, *table)) {
        // Gives back a buffer that a failed read left behind. OnResourceFreed isn't called, as the
        // object was never told of any data.
        FreeResourceData(resource);
        return 0;
    }
    // Must be set before OnResourceServiced: if the object rejects its data, Free does nothing for
    // a resource that isn't loaded.
    resource->m_loaded = true;
    if (resource->OnResourceServiced())
        return 1;
    Free(resource);
    return 0;
}

int CExoResMan::Read(CRes* resource, const CExoKeyTable& table) {
    const uint32_t id = resource->m_entry->id;
    // Data from an image gets no buffer of its own and isn't charged to the budget. The resource
    // holds on to the image instead, so m_data stays valid even if the table goes.
    if (const auto& image = table.GetImage()) {
        resource->m_data = image->GetResource(id);
        resource->m_size = image->GetResourceSize(id).value_or(0);
        resource->m_image = image;
        return resource->m_data != nullptr;
    }
    if (table.GetKind() == ContainerKind::Directory)
        return ServiceFromDirectory(resource, table);
    const auto file = table.GetFile(id);
    return file && ServiceFromFile(resource, *file);
}

int CExoResMan::ServiceFromFile(CRes* resource, CExoPackedFile& file) {
    // Keeps the file open until the method returns, whichever way it ends.
    const FileReference open(file);
    const auto size = file.GetResourceSize(resource->m_entry->id);
    if (!size)
        return 0;
    Malloc(resource, *size);
    if (file.ReadResource(resource->m_entry->id, resource->m_data, *size) == *size)
        return 1;
    CExoDebug::Warning(__LINE__, __FILE__,
                       "CExoResMan::ServiceFromResFile(): Failed to read in entire resource data.");
    return 0;
}

int CExoResMan::ServiceFromDirectory(CRes* resource, const CExoKeyTable& table) {
    CExoFile file = OpenLooseFile(table, resource->m_entry->name, resource->m_entry->type);
    const int size = file.GetSize();
    // An empty loose file counts as a failure, while ServiceFromFile accepts a resource of size 0.
    if (size <= 0)
        return 0;
    Malloc(resource, size);
    if (file.Read(resource->m_data, 1, size) == static_cast<uint32_t>(size))
        return 1;
    CExoDebug::Warning(__LINE__, __FILE__,
                       "CExoResMan::ServiceFromDirectory(): Failed to read entire resource data.");
    return 0;
}

// Loads nothing itself: the first request only holds the container's file open until the last
// CancelRequest. A resource without such a file is counted all the same.
int CExoResMan::Request(CRes* resource) {
    if (!resource || resource->m_loaded)
        return 0;
    if (resource->m_requestCount == 0) {
        const CExoKeyTable* table = GetTable(resource);
        if (!table)
            return 0;
        // The file is remembered in the resource, so CancelRequest releases the same one even if
        // the table has changed by then.
        resource->m_requestedFile = table->GetFile(resource->m_entry->id);
        if (resource->m_requestedFile)
            resource->m_requestedFile->AddRefCount();
    }
    ++resource->m_requestCount;
    return 1;
}

int CExoResMan::CancelRequest(CRes* resource) {
    if (!resource || resource->m_requestCount == 0)
        return 0;
    if (--resource->m_requestCount == 0) {
        // Moving the pointer out clears the member, and `file` keeps the container alive until
        // both calls below are done.
        if (const auto file = std::move(resource->m_requestedFile)) {
            file->DeleteRefCount();
            QueueUnusedImage(file.get());
        }
    }
    return static_cast<int>(resource->m_requestCount);
}

// Copies the first bytes without loading the resource or touching the cache. It gives 1 only if
// the whole buffer was filled; a loose file must have at least `size` bytes.
int CExoResMan::ReadRaw(CRes* resource, int size, char* buffer) {
    const CExoKeyTable* table = GetTable(resource);
    if (!table || size < 0 || !buffer)
        return 0;
    const auto wanted = static_cast<uint32_t>(size);
    if (table->GetKind() == ContainerKind::Directory)
        return OpenLooseFile(*table, resource->m_entry->name, resource->m_entry->type)
                   .Read(buffer, 1, wanted) == wanted;

    const auto file = table->GetFile(resource->m_entry->id);
    const auto available = file ? file->GetResourceSize(resource->m_entry->id) : std::nullopt;
    // Only resources of a key table may be truncated and still be served.
    if (!available || (*available < wanted && table->GetKind() != ContainerKind::KeyTable))
        return 0;
    const FileReference open(*file);
    const uint32_t count = std::min(*available, wanted);
    if (file->ReadResource(resource->m_entry->id, buffer, count) != count)
        return 0;
    // If a key table's resource has 100 bytes and 160 are wanted, the last 60 become zero.
    std::memset(buffer + count, 0, wanted - count);
    return 1;
}

void CExoResMan::Dump(CRes* resource) {
    if (resource->m_demandCount > 0)
        resource->m_dumpPending = true;
    else
        Free(resource);
}

// Frees cached resources until the size fits or the cache has nothing more to give, then allocates
// anyway. With 300 bytes available, an empty cache and 500 wanted, m_available ends at -200.
void CExoResMan::Malloc(CRes* resource, uint32_t size) {
    while (size > m_available && FreeChunk())
        ;
    m_available -= size;
    // Room before the data excludes room behind it. A resource of 100 bytes takes 110 with its
    // data at byte 10, or 114 with its data at byte 0. The extra bytes aren't charged, and
    // FreeResourceData likewise returns only m_size.
    const size_t before = resource->m_spareBefore ? RoomBefore : 0;
    const size_t behind = resource->m_spareBehind && !before ? RoomBehind : 0;
    resource->m_buffer = std::make_unique_for_overwrite<std::byte[]>(before + size + behind);
    resource->m_data = resource->m_buffer.get() + before;
    resource->m_size = size;
}

// Starts with the resource released last and stops after ChunkSize bytes or when the cache is
// empty. Resources that live in an image leave the cache but win nothing back, so 0 means that
// nothing more can be gained; this ends the loop in Malloc.
int CExoResMan::FreeChunk() {
    const int64_t before = m_available;
    // The loop relies on each cached resource being loaded: Free returns early for others and
    // would leave the head in place.
    while (m_available - before < ChunkSize && m_lastReleased)
        Free(m_lastReleased);
    return m_available > before;
}

void CExoResMan::Free(CRes* resource) {
    if (!resource->m_loaded)
        return;
    TakeFromCache(resource);
    // The object is told while m_data is still there, so it can let go of what it built on the
    // bytes.
    resource->OnResourceFreed();
    FreeResourceData(resource);
}

void CExoResMan::FreeResourceData(CRes* resource) {
    // Only bytes in an own buffer were charged by Malloc. This must come before m_size is reset.
    if (resource->m_buffer)
        m_available += resource->m_size;
    resource->m_buffer.reset();
    resource->m_image.reset();
    resource->m_data = nullptr;
    resource->m_size = 0;
    resource->m_loaded = false;
    resource->m_dumpPending = false;
}

// Puts the resource at the head. After releasing A and then B, the head is B, with A as its
// m_releasedBefore, and B is the m_releasedAfter of A. The resource must not be in the list
// already.
void CExoResMan::PutInCache(CRes* resource) {
    resource->m_cached = true;
    resource->m_releasedBefore = m_lastReleased;
    resource->m_releasedAfter = nullptr;
    if (m_lastReleased)
        m_lastReleased->m_releasedAfter = resource;
    m_lastReleased = resource;
}

void CExoResMan::TakeFromCache(CRes* resource) {
    if (!resource->m_cached)
        return;
    resource->m_cached = false;
    if (resource->m_releasedBefore)
        resource->m_releasedBefore->m_releasedAfter = resource->m_releasedAfter;
    // Without a newer neighbour the resource is the head, so the next older one takes its place,
    // or null if it was the only one.
    if (resource->m_releasedAfter)
        resource->m_releasedAfter->m_releasedBefore = resource->m_releasedBefore;
    else
        m_lastReleased = resource->m_releasedBefore;
}
