// The stencil buffer as a picture, for debugging shadows.

#include "engine/backend/RenderSystem.h"

#include "core/base/CExoString.h"
#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/PlayerFiles.h"
#include "engine/shading/VertexPrograms.h"

namespace {

constexpr DWORD StencilValues = 256;
// 256 values in steps of 32 give eight levels: 0, 32, 64 and so on up to 224.
constexpr DWORD GreyStep = 32;
// Opaque red can't be mistaken for a grey. Level 0 passes the stencil test everywhere, so red
// stays only where nothing was drawn.
constexpr D3DCOLOR Undrawn = 0xFFFF0000;

// The corners are given in clip space, from -1 to 1, so the strip's two triangles fill the whole
// viewport. This relies on the identity transform that DrawStencilAsGreys sets.
void CoverTarget(IDirect3DDevice9& device, D3DCOLOR color) {
    const RenderVertexVC corners[] = {
        {{-1, 1, 0}, color}, {{1, 1, 0}, color}, {{-1, -1, 0}, color}, {{1, -1, 0}, color}};
    device.DrawPrimitiveUP(D3DPT_TRIANGLESTRIP, 2, corners, sizeof(RenderVertexVC));
}

// Each pixel ends in the lightest grey whose level doesn't exceed its stencil value.
void DrawStencilAsGreys(IDirect3DDevice9& device) {
    // The test passes where the reference is less than or equal to the stencil value. Both
    // operations keep that value, so the passes read the buffer without changing it. Depth, alpha,
    // fog and culling are off because they could drop or tint pixels.
    const ScopedRenderState states[] = {
        {D3DRS_STENCILENABLE, TRUE},
        {D3DRS_ZENABLE, FALSE},
        {D3DRS_ALPHATESTENABLE, FALSE},
        {D3DRS_ALPHABLENDENABLE, FALSE},
        {D3DRS_ZWRITEENABLE, FALSE},
        {D3DRS_COLORWRITEENABLE, Dx9State::RenderStateDefaults[D3DRS_COLORWRITEENABLE]},
        {D3DRS_CULLMODE, D3DCULL_NONE},
        {D3DRS_STENCILMASK, Dx9State::RenderStateDefaults[D3DRS_STENCILMASK]},
        {D3DRS_STENCILPASS, D3DSTENCILOP_KEEP},
        {D3DRS_STENCILFAIL, D3DSTENCILOP_KEEP},
        {D3DRS_STENCILFUNC, D3DCMP_LESSEQUAL},
        {D3DRS_FOGENABLE, FALSE},
    };
    D3DXMATRIX identity;
    D3DXMatrixScaling(&identity, 1, 1, 1);
    D3DRender::cm_VertexProgramManager.FFDiffuseVP->Enable();
    device.SetVertexShaderConstantF(VertexRegister::ClipTransform, identity, 4);
    device.SetPixelShader(D3DRender::cm_hPassv0PixelShader);

    // Only the colour is cleared, since clearing the stencil too would destroy what is to be
    // shown.
    device.Clear(0, nullptr, D3DCLEAR_TARGET, Undrawn, 1, 0);
    // The levels must rise, because each pass paints over the one before. A stencil value of 70
    // passes at 0, 32 and 64 but not at 96, so the pixel ends as grey 64.
    for (DWORD level = 0; level < StencilValues; level += GreyStep) {
        const ScopedRenderState reference(D3DRS_STENCILREF, level);
        CoverTarget(device, D3DCOLOR_ARGB(255, level, level, level));
    }
}

} // namespace

void RenderSystem::SaveStencilBuffer() {
    static int nSaves = 0;
    IDirect3DDevice9* device = Device();
    Held<IDirect3DTexture9> texture;
    // The depth-stencil buffer stays bound while the target is exchanged, so the texture takes the
    // size of the current mode to match it.
    if (!device || FAILED(device->CreateTexture(pCurDev->m_pCurrentMode->m_nWidth,
                                                pCurDev->m_pCurrentMode->m_nHeight, 1, D3DUSAGE_RENDERTARGET,
                                                D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT, Into(texture), nullptr)))
        return;

    Held<IDirect3DSurface9> picture, formerTarget;
    Held<IDirect3DPixelShader9> formerShader;
    D3DVIEWPORT9 formerViewport;
    texture->GetSurfaceLevel(0, Into(picture));
    device->GetRenderTarget(0, Into(formerTarget));
    device->GetPixelShader(Into(formerShader));
    device->GetViewport(&formerViewport);

    device->SetRenderTarget(0, picture.get());
    DrawStencilAsGreys(*device);
    device->SetRenderTarget(0, formerTarget.get());
    // This must follow SetRenderTarget, which sets the viewport to the whole of the new target.
    device->SetViewport(&formerViewport);
    device->SetPixelShader(formerShader.get());

    CExoString name;
    // The count starts at 0 in each run, so pictures of an earlier run are replaced. It advances
    // even if the save fails.
    name.Format("Stencil_%04i.jpg", nSaves++);
    D3DXSaveSurfaceToFileA(PlayerFile(name.CStr()).c_str(), D3DXIFF_JPG, picture.get(), nullptr, nullptr);
}
