/*
 * Declares the matrix stack behind D3DXCreateMatrixStack. The local operations, which multiply
 * from the left, do real work; their counterparts without "Local" and both yaw, pitch and roll
 * methods report success and leave the stack as it is.
 */
#pragma once

#include <deque>

#include "direct3d/d3dx9.h"

class ID3DXMatrixStack_Mac final : public ID3DXMatrixStack {
public:
    HRESULT QueryInterface(REFIID, void**) override { return E_NOINTERFACE; }

    HRESULT Pop() override;
    HRESULT Push() override;
    HRESULT LoadIdentity() override;
    HRESULT LoadMatrix(const D3DXMATRIX* matrix) override;
    HRESULT MultMatrix(const D3DXMATRIX*) override { return S_OK; }
    HRESULT MultMatrixLocal(const D3DXMATRIX* matrix) override;
    HRESULT RotateAxis(const D3DXVECTOR3*, float) override { return S_OK; }
    HRESULT RotateAxisLocal(const D3DXVECTOR3* axis, float angle) override;
    HRESULT RotateYawPitchRoll(float, float, float) override { return S_OK; }
    HRESULT RotateYawPitchRollLocal(float, float, float) override { return S_OK; }
    HRESULT Scale(float, float, float) override { return S_OK; }
    HRESULT ScaleLocal(float x, float y, float z) override;
    HRESULT Translate(float, float, float) override { return S_OK; }
    HRESULT TranslateLocal(float x, float y, float z) override;
    // Stays valid until the matrix is popped.
    D3DXMATRIX* GetTop() override;

private:
    // Adding to the end of a deque leaves its other elements where they are, so pointers from
    // GetTop survive a Push. A vector could move them.
    std::deque<D3DXMATRIX> m_matrices; // The last one is the top.
};
