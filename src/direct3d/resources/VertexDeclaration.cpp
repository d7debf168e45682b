/*
 * Copies a caller's vertex elements, end marker included, and tags the copy with a serial number
 * for comparisons.
 */
#include "direct3d/resources/VertexDeclaration.h"

#include <algorithm>

#include "direct3d/device/Device.h"

IDirect3DVertexDeclaration_Mac::~IDirect3DVertexDeclaration_Mac() {
    if (m_device)
        m_device->ForgetDeclaration(this);
}

HRESULT IDirect3DVertexDeclaration_Mac::PLXCreate(const D3DVERTEXELEMENT9* elements) {
    static uint64_t created = 0;
    // Starts at 1, which leaves 0 for holders without a declaration.
    m_serial = ++created;

    const D3DVERTEXELEMENT9* end = elements;
    // The end marker is the only bound, so the array must have one.
    while (end->Stream != 0xFF)
        ++end;
    m_elements.assign(elements, end + 1);
    return S_OK;
}

HRESULT IDirect3DVertexDeclaration_Mac::GetDeclaration(D3DVERTEXELEMENT9* elements, UINT* count) {
    if (m_elements.empty() || (!elements && !count))
        return D3DERR_INVALIDCALL;
    if (elements)
        std::ranges::copy(m_elements, elements);
    if (count)
        *count = static_cast<UINT>(m_elements.size());
    return S_OK;
}
