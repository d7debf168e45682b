/*
 * Adds, counts and removes the resource images of the manager. An image goes when its open count
 * has run down, but one with deferred removal stays while it has users. QueueUnusedImage notes the
 * name of such an image once nothing holds it, and RemoveRimsToBeRemoved later works through those
 * names.
 */
#include "core/base/CExoBase.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CExoResourceImageFile.h"

#include "platform/win32/files/Files.h"

#include <algorithm>

// An image only makes loading quicker: the game asks for many that were never made.
static bool IsThere(const CExoString& image) {
    return GetFileAttributesA(g_pExoBase->m_aliasList.ResolveFileName(image, RESTYPE_RIM).CStr()) !=
           INVALID_FILE_ATTRIBUTES;
}

CExoKeyTable* CExoResMan::FindImage(const CExoString& name) const {
    for (const auto& table : Tables(ContainerKind::ResourceImage))
        if (table->GetName().CompareNoCase(name))
            return table.get();
    return nullptr;
}

int CExoResMan::AddResourceImageFile(const CExoString& name, int background, int deferred, int) {
    CExoKeyTable* table = FindImage(name);
    if (!table && !IsThere(name))
        return 0;
    // A table marked as a background one goes through AddKeyTable again, under the name it already
    // has. One that is fully loaded is just counted below.
    if (!table || table->m_background)
        return AddKeyTable(table ? table->GetName() : name, ContainerKind::ResourceImage, background, 0,
                           deferred);
    // A background call for an image that is already loaded changes nothing and answers 1.
    if (!background)
        ++table->m_openCount;
    return 1;
}

// With an open count of 2, the first call answers 1. The second brings the count to 0 and destroys
// the table, unless deferred removal holds it back; then the answer is the number of users.
uint32_t CExoResMan::RemoveResourceImageFile(const CExoString& name) {
    CExoKeyTable* table = FindImage(name);
    if (!table)
        return RemovalFailed;
    if (table->m_openCount > 0)
        --table->m_openCount;
    if (table->m_openCount > 0)
        return table->m_openCount;
    if (table->m_deferredRemoval && table->CountUsers() > 0)
        return table->CountUsers();
    DestroyTable(table);
    return 0;
}

uint32_t CExoResMan::GetResourceImageFileState(const CExoString& name) {
    const CExoKeyTable* table = FindImage(name);
    if (!table)
        return NoImage;
    if (!table->m_background)
        return ImageLoaded;
    return table->IsBackgroundLoadComplete() ? ImageRead : ImageLoading;
}

int CExoResMan::ResourceImageFileExists(const CExoString& name) {
    return GetResourceImageFileState(name) == ImageLoaded;
}

uint32_t CExoResMan::GetResourceImageFileSize(const CExoString& name) {
    // This compares the states by order, so ImageRead and whatever ranks above it must be states
    // in which the image can tell its size.
    return GetResourceImageFileState(name) >= ImageRead ? FindImage(name)->GetImage()->GetSize() : 0;
}

int CExoResMan::AddFakeResourceReference(const CExoString& name) {
    CExoKeyTable* table = FindImage(name);
    if (!table)
        return 0;
    ++table->m_fakeReferenceCount;
    return 1;
}

int CExoResMan::RemoveFakeResourceReference(const CExoString& name) {
    CExoKeyTable* table = FindImage(name);
    if (!table)
        return 0;
    if (table->m_fakeReferenceCount > 0)
        --table->m_fakeReferenceCount;
    // QueueUnusedImage checks for itself whether the image is still in use, so it can be called
    // after each removal.
    QueueUnusedImage(table->GetImage().get());
    return 1;
}

uint32_t CExoResMan::GetImagesWithFakeReferences() const {
    return std::ranges::count_if(Tables(ContainerKind::ResourceImage),
                                 [](auto& table) { return table->m_fakeReferenceCount > 0; });
}

void CExoResMan::QueueUnusedImage(const CExoPackedFile* image) {
    for (const auto& table : Tables(ContainerKind::ResourceImage)) {
        if (table->GetImage().get() != image)
            continue;
        // The search keeps a name from being queued twice.
        if (table->m_deferredRemoval && table->m_openCount == 0 && table->CountUsers() == 0 &&
            std::ranges::find(m_imagesToRemove, table->GetName()) == m_imagesToRemove.end())
            m_imagesToRemove.push_back(table->GetName());
        return;
    }
}

// The list is swapped for an empty one before the loop, so a name queued while images are removed
// lands on the new list and doesn't disturb the iteration.
void CExoResMan::RemoveRimsToBeRemoved() {
    // An image that is in use again is put back on the list when its last user releases it.
    for (const CExoString& name : std::exchange(m_imagesToRemove, {})) {
        // The list holds names, so a table that went in the meantime is just not found. One that
        // was opened again is skipped, or this would take away that opening.
        const CExoKeyTable* table = FindImage(name);
        if (table && table->m_openCount == 0)
            RemoveResourceImageFile(name);
    }
}
