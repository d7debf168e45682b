#pragma once

// The table of a shader's constants, read from its "CTAB" comment.

#include <vector>

#include "direct3d/d3dx9.h"

class ID3DXConstantTable_Mac final : public ID3DXConstantTable {
public:
    // D3DERR_NOTFOUND for a shader without a table, D3DERR_INVALIDCALL for one whose table is damaged.
    HRESULT PLXCreate(const DWORD* byteCode);

    HRESULT QueryInterface(REFIID iid, void** out) override;
    void* GetBufferPointer() override { return nullptr; }
    DWORD GetBufferSize() override { return 0; }

    HRESULT GetDesc(D3DXCONSTANTTABLE_DESC* desc) override;
    HRESULT GetConstantDesc(D3DXHANDLE constant, D3DXCONSTANT_DESC* desc, UINT* count) override;
    UINT GetSamplerIndex(D3DXHANDLE constant) override;
    D3DXHANDLE GetConstant(D3DXHANDLE parent, UINT index) override;
    D3DXHANDLE GetConstantByName(D3DXHANDLE parent, LPCSTR name) override;
    D3DXHANDLE GetConstantElement(D3DXHANDLE constant, UINT element) override;

    HRESULT SetDefaults(IDirect3DDevice9*) override { return S_OK; }
    HRESULT SetValue(IDirect3DDevice9*, D3DXHANDLE, LPCVOID, UINT) override { return S_OK; }
    HRESULT SetBool(IDirect3DDevice9*, D3DXHANDLE, BOOL) override { return S_OK; }
    HRESULT SetBoolArray(IDirect3DDevice9*, D3DXHANDLE, const BOOL*, UINT) override { return S_OK; }
    HRESULT SetInt(IDirect3DDevice9*, D3DXHANDLE, INT) override { return S_OK; }
    HRESULT SetIntArray(IDirect3DDevice9*, D3DXHANDLE, const INT*, UINT) override { return S_OK; }
    HRESULT SetFloat(IDirect3DDevice9*, D3DXHANDLE, float) override { return S_OK; }
    HRESULT SetFloatArray(IDirect3DDevice9*, D3DXHANDLE, const float*, UINT) override { return S_OK; }
    HRESULT SetVector(IDirect3DDevice9*, D3DXHANDLE, const D3DXVECTOR4*) override { return S_OK; }
    HRESULT SetVectorArray(IDirect3DDevice9*, D3DXHANDLE, const D3DXVECTOR4*, UINT) override { return S_OK; }
    HRESULT SetMatrix(IDirect3DDevice9*, D3DXHANDLE, const D3DXMATRIX*) override { return S_OK; }
    HRESULT SetMatrixArray(IDirect3DDevice9*, D3DXHANDLE, const D3DXMATRIX*, UINT) override { return S_OK; }
    HRESULT SetMatrixPointerArray(IDirect3DDevice9*, D3DXHANDLE, const D3DXMATRIX**, UINT) override {
        return S_OK;
    }
    HRESULT SetMatrixTranspose(IDirect3DDevice9*, D3DXHANDLE, const D3DXMATRIX*) override { return S_OK; }
    HRESULT SetMatrixTransposeArray(IDirect3DDevice9*, D3DXHANDLE, const D3DXMATRIX*, UINT) override {
        return S_OK;
    }
    HRESULT SetMatrixTransposePointerArray(IDirect3DDevice9*, D3DXHANDLE, const D3DXMATRIX**, UINT) override {
        return S_OK;
    }

private:
    // Null for an invalid handle. The element comes with all bits set when the whole constant is meant.
    const D3DXCONSTANT_DESC* Find(D3DXHANDLE constant, uint32_t& element) const;

    std::vector<BYTE> m_table; // The comment's contents; names and default values point into it.
    D3DXCONSTANTTABLE_DESC m_desc{};
    std::vector<D3DXCONSTANT_DESC> m_constants;
};

// Calls the function with each constant that can be read. A damaged table ends the walk, null counts as empty.
template <class Visit>
void ForEachConstant(ID3DXConstantTable* table, const Visit& visit) {
    D3DXCONSTANTTABLE_DESC description;
    if (!table || FAILED(table->GetDesc(&description)))
        return;
    for (UINT i = 0; i < description.Constants; ++i) {
        D3DXCONSTANT_DESC constant;
        UINT count = 1;
        if (FAILED(table->GetConstantDesc(table->GetConstant(nullptr, i), &constant, &count)))
            return;
        visit(constant);
    }
}
