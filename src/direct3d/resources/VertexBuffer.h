#pragma once

#include <array>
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

    const BYTE* PLXGetBufferStartOffset() const { return m_storage.GetStart(); }
    const BufferStorage& GetStorage() const { return m_storage; }

    // The layout of the vertices, with the end marker; null when there is none yet.
    const D3DVERTEXELEMENT9* PLXGetDeclaration(UINT* count) const;

    // Takes the layout from the code, or from the declaration when the code is 0. False when nothing changed.
    bool PLXSetDecl(DWORD fvf, IDirect3DVertexDeclaration_Mac* declaration, UINT stream);

    // Where the fixed-function attributes lie in a vertex; -1 for those that it lacks.
    struct Offsets {
        int normal = -1;
        int diffuse = -1;
        int specular = -1;
        std::array<int, 8> textureCoordinates{-1, -1, -1, -1, -1, -1, -1, -1};
        std::array<int, 8> textureCoordinateSizes{-1, -1, -1, -1, -1, -1, -1, -1}; // In floats.
        int position = -1;
        int transformedPosition = -1;
    };
    const Offsets& GetOffsets() const { return m_offsets; }

private:
    BufferStorage m_storage;
    DWORD m_fvf = 0;
    // Which declaration the layout came from. Its number tells it from a later one at the same address.
    uint64_t m_declarationSerial = 0;
    UINT m_stream = 0;
    std::vector<D3DVERTEXELEMENT9> m_elements;
    Offsets m_offsets;
};
