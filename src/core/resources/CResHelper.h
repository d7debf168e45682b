#pragma once

// A typed holder of one resource, bound by name. Holders of the same name share one resource object.
//
// A class that loads a resource derives from it, demands m_resource, and must release it before it is
// destroyed: the holder only gives back the resource object, not outstanding demands.

#include "core/resources/CExoResMan.h"
#include "core/resources/CRes.h"
#include "core/resources/CResRef.h"

template <class T, RESTYPE type>
class CResHelper {
public:
    CResHelper() = default;
    CResHelper(const CResHelper&) = delete;
    CResHelper& operator=(const CResHelper&) = delete;
    virtual ~CResHelper() { LetGo(); }

    // Binds the holder to a name; the empty name unbinds it. With `request` the container stays open as long.
    void SetResRef(const CResRef& name, int request = 0) {
        if (name == m_name)
            return;
        LetGo();
        m_name = name;
        if (!name.IsValid())
            return;
        m_resource = static_cast<T*>(g_pExoResMan->GetResObject(name, type));
        if (!m_resource) {
            m_resource = new T;
            g_pExoResMan->SetResObject(name, type, m_resource);
        }
        // A request for a resource that is already loaded isn't counted, and so must not be cancelled later.
        m_requested = request ? m_resource->Request() : 0;
    }

protected:
    int m_requested = 0;
    // Null while no name is bound. When no container holds the name, an object whose demands fail.
    T* m_resource = nullptr;
    CResRef m_name;

private:
    void LetGo() {
        if (!m_resource)
            return;
        if (m_requested)
            m_resource->CancelRequest();
        m_requested = 0;
        if (CExoResMan::ReleaseResObject(m_resource) == 0)
            delete m_resource;
        m_resource = nullptr;
    }
};
