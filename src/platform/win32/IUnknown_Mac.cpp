/*
 * Counts references and answers QueryInterface for IID_IUnknown alone.
 */
#include "platform/win32/IUnknown_Mac.h"

HRESULT IUnknown_Mac::QueryInterface(const GUID& iid, void** out) {
    if (!out)
        return E_POINTER;
    if (iid != IID_IUnknown) {
        *out = nullptr;
        return E_NOINTERFACE;
    }
    AddRef();
    *out = this;
    return S_OK;
}

ULONG IUnknown_Mac::AddRef() {
    return ++m_references;
}

ULONG IUnknown_Mac::Release() {
    // Kept in a local variable, because m_references is gone after the delete.
    const ULONG left = --m_references;
    if (left == 0 && m_keepAlive == 0)
        delete this;
    return left;
}
