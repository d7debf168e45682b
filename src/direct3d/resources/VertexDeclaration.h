#pragma once

#include <vector>

#include "direct3d/resources/DeviceDependent.h"

class IDirect3DVertexDeclaration_Mac final
    : public DeviceChild<IDirect3DVertexDeclaration9, IID_IDirect3DVertexDeclaration9> {
public:
    using DeviceChild::DeviceChild;
    ~IDirect3DVertexDeclaration_Mac() override;

    HRESULT PLXCreate(const D3DVERTEXELEMENT9* elements);

    // Gives the elements or their number, the end marker counted, or both.
    HRESULT GetDeclaration(D3DVERTEXELEMENT9* elements, UINT* count) override;

    const std::vector<D3DVERTEXELEMENT9>& GetElements() const { return m_elements; }

    // A number that no other declaration of this process has.
    uint64_t GetSerial() const { return m_serial; }

private:
    std::vector<D3DVERTEXELEMENT9> m_elements;
    uint64_t m_serial = 0;
};
