/*
 * Owns its bytes in a vector and hands out a pointer into it, which is valid only while the object
 * lives.
 */
#pragma once

#include <span>
#include <vector>

#include "direct3d/d3dx9.h"

// A reference-counted block of bytes, which carries shader byte code.
class ID3DXBuffer_Mac final : public ID3DXBuffer {
public:
    ID3DXBuffer_Mac() = default;
    explicit ID3DXBuffer_Mac(std::vector<BYTE> bytes)
        : m_bytes(std::move(bytes)) {}
    // Holds a copy.
    ID3DXBuffer_Mac(const void* data, size_t size)
        : m_bytes(static_cast<const BYTE*>(data), static_cast<const BYTE*>(data) + size) {}

    HRESULT QueryInterface(REFIID, void**) override { return E_NOINTERFACE; }
    // Checked because data() of an empty vector needn't be null.
    void* GetBufferPointer() override { return m_bytes.empty() ? nullptr : m_bytes.data(); }
    DWORD GetBufferSize() override { return static_cast<DWORD>(m_bytes.size()); }

private:
    std::vector<BYTE> m_bytes;
};
