#include "engine/shading/ScreenDrawing.h"

#include "direct3d/d3dx9.h"
#include "engine/shading/VertexPrograms.h"

#include <vector>

namespace {

IDirect3DDevice9& Device() {
    return *D3DRender::cm_lpd3dDevice;
}

auto MatrixStacks() {
    return std::array{D3DRender::cm_pProjectionStack, D3DRender::cm_pViewStack, D3DRender::cm_pWorldStack};
}

} // namespace

ScopedScreenSpace::ScopedScreenSpace() {
    for (ID3DXMatrixStack* stack : MatrixStacks()) {
        stack->Push();
        stack->LoadIdentity();
    }
    D3DXMATRIX projection;
    D3DRender::cm_pProjectionStack->LoadMatrix(D3DXMatrixOrthoOffCenterRH(&projection, -1, 1, -1, 1, -1, 1));
    D3DRender::SetUpMatrixConstantsForShaders();
    VertexProgramManager::SetFFDiffuseColor(1, 1, 1, 1);
}

ScopedScreenSpace::~ScopedScreenSpace() {
    for (ID3DXMatrixStack* stack : MatrixStacks())
        stack->Pop();
    D3DRender::cm_dwCurrentTransformState = Zyphra::TransformWorld;
}

ScopedRenderTarget::ScopedRenderTarget() {
    Device().GetRenderTarget(0, Into(m_target));
    Device().GetDepthStencilSurface(Into(m_depth));
    Device().GetViewport(&m_viewport);
}

ScopedRenderTarget::~ScopedRenderTarget() {
    Device().SetRenderTarget(0, m_target.get());
    Device().SetDepthStencilSurface(m_depth.get());
    Device().SetViewport(&m_viewport);
}

void ScopedRenderTarget::Set(IDirect3DTexture9* texture) {
    Device().SetDepthStencilSurface(nullptr);
    Device().SetRenderTarget(0, TopLevelOf(texture).get());
}

void ScopedRenderTarget::SetColorOnly(IDirect3DTexture9* texture) const {
    Device().SetRenderTarget(0, TopLevelOf(texture).get());
    Device().SetDepthStencilSurface(m_depth.get());
    Device().SetViewport(&m_viewport);
}

Held<IDirect3DSurface9> TopLevelOf(IDirect3DTexture9* texture) {
    Held<IDirect3DSurface9> surface;
    if (texture)
        texture->GetSurfaceLevel(0, Into(surface));
    return surface;
}

void SetScreenTexture(unsigned stage, IDirect3DTexture9* texture, D3DTEXTUREFILTERTYPE filter) {
    Device().SetTexture(stage, texture);
    D3DRender::SetCurrentStageTID(stage, 0);
    Dx9State::SetSamplerState(stage, D3DSAMP_ADDRESSU, D3DTADDRESS_CLAMP);
    Dx9State::SetSamplerState(stage, D3DSAMP_ADDRESSV, D3DTADDRESS_CLAMP);
    Dx9State::SetSamplerState(stage, D3DSAMP_MAGFILTER, filter);
    Dx9State::SetSamplerState(stage, D3DSAMP_MINFILTER, filter);
    Dx9State::SetSamplerState(stage, D3DSAMP_MIPFILTER, D3DTEXF_NONE);
}

TextureWindow WholeTexture(int width, int height) {
    return {HalfTexelOffset / width, HalfTexelOffset / height};
}

void DrawScreenQuad(std::span<const TextureWindow> windows) {
    // As shares of the way to the right and down.
    constexpr struct { float right, down; } corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    std::vector<float> vertices;
    for (const auto [right, down] : corners) {
        vertices.insert(vertices.end(), {2 * right - 1, 1 - 2 * down, 0});
        for (const TextureWindow& window : windows)
            vertices.insert(vertices.end(), {window.u + right * window.width, window.v + down * window.height});
    }
    const ScopedRenderState bothSides(D3DRS_CULLMODE, D3DCULL_NONE);
    Device().DrawPrimitiveUP(D3DPT_TRIANGLEFAN, 2, vertices.data(), vertices.size() / std::size(corners) * sizeof(float));
}

void DrawColoredVertices(D3DPRIMITIVETYPE fanOrStrip, std::span<const RenderVertexVC> vertices) {
    D3DRender::cm_VertexProgramManager.FFDiffuseVP->Enable();
    D3DRender::SetUpMatrixConstantsForShaders();
    Device().SetPixelShader(D3DRender::cm_hPassv0PixelShader);
    Device().DrawPrimitiveUP(fanOrStrip, vertices.size() - 2, vertices.data(), sizeof(RenderVertexVC));
}
