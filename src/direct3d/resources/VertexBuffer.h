#pragma once

#include <vector>

#include "direct3d/resources/BufferStorage.h"
#include "direct3d/resources/Resource.h"

class IDirect3DVertexDeclaration_Mac;

class IDirect3DVertexBuffer_Mac final
    : public ResourceObject<IDirect3DVertexBuffer9, IID_IDirect3DVertexBuffer9> {
public:
    IDirect3DVertexBuffer_Mac(IDirect3DDevice_Mac* device, DWORD usage, D3DPOOL pool);
    ~IDirect3DVertexBuffer_Mac() override;

    HRESULT PLXCreate(UINT size, DWORD fvf);

    HRESULT Lock(UINT offset, UINT size, void** data, DWORD flags) override;
    HRESULT Unlock() override;
    HRESULT GetDesc(D3DVERTEXBUFFER_DESC* desc) override;

    const BufferStorage& GetStorage() const { return m_storage; }

    // The layout of the vertices, with the end marker; null when there is none yet.
    const D3DVERTEXELEMENT9* PLXGetDeclaration(UINT* count) const;

    // Takes the layout from the code, or from the declaration when the code is 0. False when nothing changed.
    // With neither of them the layout stays as it was.
    bool PLXSetDecl(DWORD fvf, const IDirect3DVertexDeclaration_Mac* declaration);

private:
    BufferStorage m_storage;
    DWORD m_fvf = 0;
    // The declaration that the layout came from. The serial number tells it from a later one at the same
    // address.
    uint64_t m_declarationSerial = 0;
    std::vector<D3DVERTEXELEMENT9> m_elements;
};
