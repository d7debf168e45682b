/*
 * Keeps a stack of transforms and changes only its top. The local operations build a matrix and
 * hand it to MultMatrixLocal, which multiplies it from the left, so with row vectors it applies
 * before what is already there. An empty stack is allowed: GetTop then adds an identity matrix.
 */
#include "direct3d/d3dx/MatrixStack.h"

HRESULT ID3DXMatrixStack_Mac::Pop() {
    if (!m_matrices.empty())
        m_matrices.pop_back();
    return S_OK;
}

HRESULT ID3DXMatrixStack_Mac::Push() {
    m_matrices.push_back(*GetTop());
    return S_OK;
}

HRESULT ID3DXMatrixStack_Mac::LoadIdentity() {
    // Mustn't use GetTop, which calls this method for an empty stack and would recurse without
    // end.
    if (m_matrices.empty())
        m_matrices.emplace_back();
    D3DXMatrixScaling(&m_matrices.back(), 1, 1, 1);
    return S_OK;
}

HRESULT ID3DXMatrixStack_Mac::LoadMatrix(const D3DXMATRIX* matrix) {
    *GetTop() = *matrix;
    return S_OK;
}

HRESULT ID3DXMatrixStack_Mac::MultMatrixLocal(const D3DXMATRIX* matrix) {
    D3DXMATRIX* top = GetTop();
    D3DXMatrixMultiply(top, matrix, top);
    return S_OK;
}

HRESULT ID3DXMatrixStack_Mac::RotateAxisLocal(const D3DXVECTOR3* axis, float angle) {
    D3DXMATRIX rotation;
    // The angle is negated because D3DXMatrixRotationAxis turns row vectors the other way: a
    // quarter turn about z now takes x to y.
    return MultMatrixLocal(D3DXMatrixRotationAxis(&rotation, axis, -angle));
}

HRESULT ID3DXMatrixStack_Mac::ScaleLocal(float x, float y, float z) {
    D3DXMATRIX scaling;
    return MultMatrixLocal(D3DXMatrixScaling(&scaling, x, y, z));
}

HRESULT ID3DXMatrixStack_Mac::TranslateLocal(float x, float y, float z) {
    D3DXMATRIX translation;
    return MultMatrixLocal(D3DXMatrixTranslation(&translation, x, y, z));
}

D3DXMATRIX* ID3DXMatrixStack_Mac::GetTop() {
    if (m_matrices.empty())
        LoadIdentity();
    return &m_matrices.back();
}

HRESULT D3DXCreateMatrixStack(DWORD, ID3DXMatrixStack** stack) {
    *stack = new ID3DXMatrixStack_Mac;
    return (*stack)->LoadIdentity();
}
