/*
 * Joins a block of vertex memory, held in a BufferStorage, with the layout of the vertices in it.
 * Locks and the size go through the storage; the layout comes from an FVF code or a declaration
 * and can be replaced later through PLXSetDecl.
 */
#include "direct3d/resources/VertexBuffer.h"

#include "direct3d/device/Device.h"
#include "direct3d/resources/Formats.h"
#include "direct3d/resources/VertexDeclaration.h"
#include "platform/opengl/OpenGLConstants.h"

IDirect3DVertexBuffer_Mac::IDirect3DVertexBuffer_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DPOOL pool)
    : ResourceObject(device, D3DRTYPE_VERTEXBUFFER, usage, D3DFMT_VERTEXDATA, pool)
    , m_storage(GL_ARRAY_BUFFER) {}

IDirect3DVertexBuffer_Mac::~IDirect3DVertexBuffer_Mac() {
    if (m_device)
        m_device->ForgetBuffer(this);
    m_storage.Destroy(m_device);
}

HRESULT IDirect3DVertexBuffer_Mac::PLXCreate(UINT size, DWORD fvf) {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    // A code of 0 leaves the layout empty until a declaration is set.
    PLXSetDecl(fvf, nullptr);
    return m_storage.Create(m_device, size, !HasUsage(D3DUSAGE_DYNAMIC) && m_pool != D3DPOOL_SYSTEMMEM);
}

HRESULT IDirect3DVertexBuffer_Mac::Lock(UINT offset, UINT size, void** data, DWORD flags) {
    return m_storage.Lock(m_device, offset, size, data, flags);
}

HRESULT IDirect3DVertexBuffer_Mac::Unlock() {
    return m_storage.Unlock(m_device);
}

HRESULT IDirect3DVertexBuffer_Mac::GetDesc(D3DVERTEXBUFFER_DESC* desc) {
    if (!desc)
        return D3DERR_INVALIDCALL;
    *desc = {m_format, m_type, m_usage, m_pool, m_storage.GetSize(), m_fvf};
    return S_OK;
}

const D3DVERTEXELEMENT9* IDirect3DVertexBuffer_Mac::PLXGetDeclaration(UINT* count) const {
    *count = static_cast<UINT>(m_elements.size());
    return m_elements.empty() ? nullptr : m_elements.data();
}

bool IDirect3DVertexBuffer_Mac::PLXSetDecl(DWORD fvf, const IDirect3DVertexDeclaration_Mac* declaration) {
    if (fvf) {
        if (fvf == m_fvf)
            return false;
        m_elements = D3DUtils::ConvertFVFToDeclaration(fvf);
        // No created declaration has the number 0, so the next one counts as new even if it was
        // the last in use.
        m_declarationSerial = 0;
    } else {
        if (!declaration || declaration->GetSerial() == m_declarationSerial)
            return false;
        m_elements = declaration->GetElements();
        m_declarationSerial = declaration->GetSerial();
    }
    // Becomes 0 with a declaration, so that a later call with the earlier code converts it again.
    m_fvf = fvf;
    return true;
}
