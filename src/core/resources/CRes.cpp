/*
 * Passes the work of a resource object on to the global manager, and answers null or 0 when there
 * is none.
 */
#include "core/resources/CRes.h"

#include "core/base/CExoDebug.h"
#include "core/resources/CExoKeyTable.h"
#include "core/resources/CExoResMan.h"
#include "core/resources/CExoResourceImageFile.h"

// The subclass part is already gone here, so a virtual call made from Forget reaches the version
// in CRes, not the override.
CRes::~CRes() {
    if (g_pExoResMan)
        g_pExoResMan->Forget(this);
}

void* CRes::Demand() {
    return g_pExoResMan ? g_pExoResMan->Demand(this) : nullptr;
}

int CRes::Release() {
    return g_pExoResMan ? g_pExoResMan->Release(this) : 0;
}

int CRes::Request() {
    return g_pExoResMan ? g_pExoResMan->Request(this) : 0;
}

int CRes::CancelRequest() {
    return g_pExoResMan ? g_pExoResMan->CancelRequest(this) : 0;
}

int CRes::ReadRaw(int size, char* buffer) {
    return g_pExoResMan ? g_pExoResMan->ReadRaw(this, size, buffer) : 0;
}

void CRes::Dump(int) {
    if (g_pExoResMan)
        g_pExoResMan->Dump(this);
}

// An unbound object leaves both arguments as they were.
void CRes::GetResRef(CResRef& name, RESTYPE& type) const {
    if (!m_entry)
        return;
    name = m_entry->name;
    type = m_entry->type;
}
