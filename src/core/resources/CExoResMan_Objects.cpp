// Which resource object stands for which entry of the key tables.

#include "core/base/CExoDebug.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoResMan.h"

// Counts one more holder for an object that is already bound. On null the caller makes an object
// and binds it with SetResObject.
CRes* CExoResMan::GetResObject(const CResRef& name, RESTYPE type) {
    const CKeyTableEntry* entry = Find(name, type).entry;
    if (!entry || !entry->resource)
        return nullptr;
    ++entry->resource->m_holderCount;
    return entry->resource;
}

void CExoResMan::SetResObject(const CResRef& name, RESTYPE type, CRes* resource) {
    // Without an entry the object stays unbound with a holder count of 0. ReleaseResObject then
    // answers 0 at once, so its maker still deletes it.
    CKeyTableEntry* entry = Find(name, type).entry;
    if (!entry || !resource)
        return;
    if (entry->resource || resource->m_entry)
        return CExoDebug::Warning(__LINE__, __FILE__,
                                  "CRes Object already allocated! CExoResMan::SetResObject called twice "
                                  "without a call to CExoResMan::ReleaseResObject.");
    Rebind(resource, entry);
    resource->m_holderCount = 1;
}

uint32_t CExoResMan::ReleaseResObject(CRes* resource) {
    if (!resource) {
        CExoDebug::Warning(__LINE__, __FILE__, "CExoResMan::ReleaseResObject without a resource");
        return 0;
    }
    // With two holders the first release answers 1 and leaves the object bound. The second unbinds
    // it and answers 0, which tells the caller to delete it.
    if (resource->m_holderCount > 1)
        return --resource->m_holderCount;
    resource->m_holderCount = 0;
    if (resource->m_demandCount > 0)
        CExoDebug::Warning(__LINE__, __FILE__, "CExoResMan::ReleaseResObject Resource not released");
    if (g_pExoResMan)
        g_pExoResMan->Rebind(resource, nullptr);
    return 0;
}

// Keeps the links between object and entry in step in both directions. A new entry must not have
// an object yet, as its link is overwritten. Bytes of the old entry are dumped first, so that a
// later load comes from the new one.
void CExoResMan::Rebind(CRes* resource, CKeyTableEntry* entry) {
    Dump(resource);
    if (resource->m_entry)
        resource->m_entry->resource = nullptr;
    resource->m_entry = entry;
    if (entry)
        entry->resource = resource;
}

void CExoResMan::TakeOverObjects(CExoKeyTable& table) {
    for (CKeyTableEntry& entry : table.GetSlots()) {
        // Skips empty slots, entries that have an object, and names that Find serves from another
        // entry.
        if (!entry.name.IsValid() || entry.resource || Find(entry.name, entry.type).entry != &entry)
            continue;
        const CKeyTableEntry* before = Find(entry.name, entry.type, &table).entry;
        if (before && before->resource)
            Rebind(before->resource, &entry);
    }
}

void CExoResMan::MoveObjects(CExoKeyTable& from, CExoKeyTable* to) {
    for (CKeyTableEntry& entry : from.GetSlots()) {
        if (!entry.resource)
            continue;
        CKeyTableEntry* place = to ? to->FindKey(entry.name, entry.type) : nullptr;
        // The users of a resource image demand their resources again by themselves.
        if (!place && from.GetKind() != ContainerKind::ResourceImage)
            place = Find(entry.name, entry.type).entry;
        // An object never displaces another one. If Find gave back this very entry, its link is
        // still set, so the object is unbound here too.
        Rebind(entry.resource, place && !place->resource ? place : nullptr);
    }
}

void CExoResMan::Forget(CRes* resource) {
    if (resource->m_demandCount > 0) {
        CExoDebug::Warning(__LINE__, __FILE__,
                           "ExoResMan.cpp CRes::~CRes(): CRes destroyed while still in demand. RESID: %ld\n");
        // The count is cut to 1 so that a single Release is the last one, and the pending dump
        // makes it free the bytes instead of caching them.
        resource->m_dumpPending = true;
        resource->m_demandCount = 1;
        Release(resource);
    }
    if (resource->m_requestCount > 0) {
        resource->m_requestCount = 1;
        CancelRequest(resource);
    }
    // Otherwise the entry would keep pointing to a destroyed object.
    Rebind(resource, nullptr);
}
