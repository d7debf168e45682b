#pragma once

// The bytes of a resource that is read once and then given back. They stay in place while this object lives.

#include "core/resources/CResHelper.h"
#include "platform/ByteReader.h"

template <RESTYPE type>
class ResourceBytes : private CResHelper<CRes, type> {
public:
    explicit ResourceBytes(const CResRef& name) {
        if (g_pExoResMan->Exists(name, type))
            this->SetResRef(name);
        m_found = this->m_resource && this->m_resource->Demand();
    }
    ~ResourceBytes() override {
        if (m_found)
            this->m_resource->Release();
    }

    bool Found() const { return m_found; }
    // Without the resource there are no bytes.
    ByteReader Reader() const {
        return m_found ? ByteReader(this->m_resource->GetData(), this->m_resource->GetSize()) : ByteReader();
    }

private:
    bool m_found = false;
};
