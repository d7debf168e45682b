/*
 * Creates render targets and draws on them with Direct3D 9. Begin makes a canvas the target and
 * clears it; later draws land there until another target is set. Rectangles::Draw sets its own
 * blending, shaders and vertex layout, while textures and pixel constants must be set by the
 * caller beforehand.
 */
#include "game/opening/Canvas.h"

Canvas::Canvas(IDirect3DDevice9* device, int itsWidth, int itsHeight, bool withDepth)
    : width(itsWidth)
    , height(itsHeight) {
    // Render targets live in the default pool, so a canvas must be released before the device is
    // reset and created again afterwards.
    device->CreateTexture(width, height, 1, D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8, D3DPOOL_DEFAULT,
                          Into(texture), nullptr);
    if (texture)
        texture->GetSurfaceLevel(0, Into(surface));
    if (withDepth)
        device->CreateDepthStencilSurface(width, height, D3DFMT_D24S8, D3DMULTISAMPLE_NONE, 0, FALSE,
                                          Into(depth), nullptr);
}

void Canvas::Begin(IDirect3DDevice9* device) const {
    device->SetRenderTarget(0, surface.get());
    device->SetDepthStencilSurface(depth.get());
    // Without a depth surface the test is switched off, and Clear must not be asked for a depth
    // buffer, or it would fail. The colour 0 is black and fully transparent.
    device->SetRenderState(D3DRS_ZENABLE, depth != nullptr);
    device->Clear(0, nullptr, D3DCLEAR_TARGET | (depth ? D3DCLEAR_ZBUFFER : 0), 0, 1, 0);
}

void SetBlend(IDirect3DDevice9* device, Blend blend) {
    device->SetRenderState(D3DRS_ALPHABLENDENABLE, blend != Blend::None);
    // The source counts in full, so its colours must already be multiplied by their alpha, as
    // CopyPicture does.
    device->SetRenderState(D3DRS_SRCBLEND, D3DBLEND_ONE);
    device->SetRenderState(D3DRS_DESTBLEND, blend == Blend::Add ? D3DBLEND_ONE : D3DBLEND_INVSRCALPHA);
}

void SetPixelConstant(IDirect3DDevice9* device, UINT number, const D3DXVECTOR4& value) {
    device->SetPixelShaderConstantF(number, &value.x, 1);
}

Rectangles::Rectangles(Loader& loader, IDirect3DDevice9* device)
    : m_device(device)
    , m_shader(loader.VertexShader("quad_vs")) {
    constexpr D3DVERTEXELEMENT9 Elements[] = {
        {0, 0, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
        D3DDECL_END(),
    };
    device->CreateVertexDeclaration(Elements, Into(m_layout));
}

void Rectangles::Draw(IDirect3DPixelShader9* shader, const Area& area, Blend blend) const {
    static constexpr float Corners[] = {0, 0, 1, 0, 0, 1, 1, 1};
    SetBlend(m_device, blend);
    m_device->SetVertexDeclaration(m_layout.get());
    m_device->SetVertexShader(m_shader.get());
    m_device->SetPixelShader(shader);
    const D3DXVECTOR4 place{area.width, area.height, area.left, area.top};
    m_device->SetVertexShaderConstantF(0, &place.x, 1);
    m_device->DrawPrimitiveUP(D3DPT_TRIANGLESTRIP, 2, Corners, 2 * sizeof(float));
}
