// The one road by which the quads of the GUI reach the device.

#include "engine/backend/D3DRender.h"

#include "direct3d/d3dx9.h"
#include "engine/FrameGlobals.h"
#include "engine/gui/ZypGUI.h"
#include "engine/materials/Material.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/ScreenDrawing.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"

#include <bit>
#include <cstring>

using namespace Zyphra;

namespace {

constexpr int QuadVertices = 4;
// Corners 0 and 2 belong to both triangles, so the four vertices of a quad become six in the
// buffer.
constexpr std::array TriangleCorners = {0, 1, 2, 0, 2, 3};

IDirect3DDevice9& Device() {
    return *D3DRender::cm_lpd3dDevice;
}

// Where the current GUI viewport lies in that of the device. Both are counted from the bottom of the screen.
class Placement {
public:
    // On a screen 480 high, a device viewport with its top at 100 and a height of 200 has its
    // bottom at 180.
    Placement()
        : m_world(*D3DRender::cm_pWorldStack->GetTop())
        , m_box(ZypGUIGlobals::CurrentViewport()) {
        Device().GetViewport(&m_device);
        const int height = m_device.Height;
        m_deviceBottom = g_nScreenHeight - static_cast<int>(m_device.Y) - height;
        // With no GUI viewport open, the box is the device's own rectangle. Sharing its bottom
        // then makes Map leave everything but the world matrix out of the result.
        m_boxBottom =
            ZypGUIGlobals::cm_nCurrentViewport < 0 ? m_deviceBottom : height - m_box.y - m_box.height;
    }

    // Scissor rectangles count from the top, so the bottom is turned round again. A box bottom of
    // 330 and a height of 50 on a screen 480 high give a top of 100 and a bottom of 150. The right
    // and bottom edges are clamped against the left and top ones, so a box off the screen gives an
    // empty rectangle and not an inverted one.
    RECT Scissor() const {
        const int left = std::clamp<int>(m_box.x, 0, g_nScreenWidth);
        const int top = std::clamp(g_nScreenHeight - m_boxBottom - m_box.height, 0, g_nScreenHeight);
        return {left, top, std::clamp(m_box.x + m_box.width, left, g_nScreenWidth),
                std::clamp(g_nScreenHeight - m_boxBottom, top, g_nScreenHeight)};
    }

    // Applies the world matrix, and turns fractions of the GUI viewport into those of the device's.
    Vector Map(const Vector& point) const {
        // Points are row vectors here, so the translation is in the fourth row. Only x and y are
        // transformed, and z passes through.
        const float x = m_world._11 * point.x + m_world._21 * point.y + m_world._41;
        const float y = m_world._12 * point.x + m_world._22 * point.y + m_world._42;
        // Take a box at x 160 that is 320 wide, in a device viewport 640 wide at 0. An x of 0.25
        // is pixel 240, which is 0.375 of the device's width.
        return {(m_box.x + m_box.width * x - m_device.X) / m_device.Width,
                (m_boxBottom + m_box.height * y - m_deviceBottom) / m_device.Height, point.z};
    }

private:
    D3DXMATRIX m_world;
    ZypGUIViewport m_box;
    D3DVIEWPORT9 m_device{};
    int m_deviceBottom;
    int m_boxBottom;
};

void SetAddressing(const CZypTexture& texture) {
    // A single set bit means a power of two, so 256 may wrap and 300 may not. Direct3D 9 hardware
    // can limit textures of other sizes to clamping.
    const bool wraps = bWrapThatGui && std::has_single_bit<unsigned>(texture.GetWidth()) &&
                       std::has_single_bit<unsigned>(texture.GetHeight());
    for (const D3DSAMPLERSTATETYPE side : {D3DSAMP_ADDRESSU, D3DSAMP_ADDRESSV})
        Dx9State::SetSamplerState(0, side, wraps ? D3DTADDRESS_WRAP : D3DTADDRESS_CLAMP);
}

// The first picture that is present wins: the device texture, then the texture, then the
// material's first one. Without any, stage 0 is cleared and the other pixel shader is used.
void BindPicture(CBaseMaterial* material, CZypTexture* texture, IDirect3DTexture9* deviceTexture) {
    if (deviceTexture) {
        SetScreenTexture(0, deviceTexture);
    } else if (texture) {
        texture->Bind();
        SetAddressing(*texture);
    } else if (material) {
        material->BindTexture0();
        SetAddressing(*material->m_textures[0]);
    } else {
        D3DRender::ClearStage(0);
    }
    Device().SetPixelShader(deviceTexture || texture || material ? D3DRender::cm_hDecalPixelShader
                                                                 : D3DRender::cm_hPassv0PixelShader);
}

void SetBlending(const CBaseMaterial* material) {
    // A material sets its own blending, which EndElement has to undo, so both must be given the
    // same material.
    if (material)
        material->SetGUIBlendingMode();
    else
        D3DRender::SetBlendMode(BlendSrcAlpha, BlendInvSrcAlpha);
}

void UseProgramWithColor(uint32_t color) {
    // The colour is packed as alpha, red, green and blue from the highest byte down. 0x80FF0000
    // gives a red of 1 and an alpha of about 0.5.
    const auto channel = [color](int shift) { return (color >> shift & 0xFF) / 255.0f; };
    D3DRender::cm_VertexProgramManager.FFTex1VP->Enable();
    VertexProgramManager::SetFFDiffuseColor(channel(16), channel(8), channel(0), channel(24));
}

// The count is in vertices, and those beyond a multiple of four are dropped: ten make two quads.
// Runs longer than the shared buffer are drawn in batches, with the source pointer moving on from
// one batch to the next.
template <class Vertex>
void DrawQuads(IDirect3DVertexBuffer9* buffer, const void* vertices, int count, const Placement& placement) {
    constexpr int MostQuads = D3DRender::SharedBufferVertices / TriangleCorners.size();
    const auto* quad = static_cast<const std::byte*>(vertices);
    for (int left = count / QuadVertices; left > 0; left -= MostQuads) {
        const int quads = std::min(left, MostQuads);
        void* memory = nullptr;
        // Discarding gives each batch fresh memory, so the device can still read the batch before.
        // If the lock fails, the remaining quads aren't drawn.
        if (!buffer || FAILED(buffer->Lock(0, quads * TriangleCorners.size() * sizeof(Vertex), &memory,
                                           D3DLOCK_DISCARD)))
            return;
        auto* written = static_cast<Vertex*>(memory);
        for (int i = 0; i < quads; i++, quad += QuadVertices * sizeof(Vertex)) {
            for (const int corner : TriangleCorners) {
                Vertex vertex;
                // The vertices come as plain bytes, so each is copied into a real vertex before it
                // is changed. The caller's array stays as it was.
                std::memcpy(&vertex, quad + corner * sizeof(Vertex), sizeof(Vertex));
                vertex.position = placement.Map(vertex.position);
                *written++ = vertex;
            }
        }
        buffer->Unlock();
        Dx9State::SetStreamSource(0, buffer, 0, sizeof(Vertex));
        Device().DrawPrimitive(D3DPT_TRIANGLELIST, 0, 2 * quads);
    }
}

// While the gamma ramp brightens the screen the GUI is hidden, and a draw only leaves its states behind.
void SetStatesOfGammaMode(const CBaseMaterial* material) {
    D3DRender::Enable(EnableAlphaTest);
    ClearTextureStages();
    Device().SetPixelShader(nullptr);
    SetBlending(material);
}

void EndElement(const CBaseMaterial* material) {
    // The scissor test must not outlast the element, or it would clip whatever is drawn next.
    Dx9State::SetRenderState(D3DRS_SCISSORTESTENABLE, FALSE);
    if (material)
        material->UnSetGUIBlendingMode();
}

} // namespace

void D3DRender::DrawGuiElement(bool colored, const void* vertices, int count, CBaseMaterial* material,
                               CZypTexture* texture, uint32_t color, IDirect3DTexture9* deviceTexture) {
    // This copies the world matrix, so it must come before LoadIdentity. The vertices are
    // transformed on the processor with that copy, and the shaders get an identity matrix so that
    // it isn't applied twice.
    const Placement placement;
    PushCurrentMatrix();
    LoadIdentity();
    SetUpMatrixConstantsForShaders();

    if (!cm_bBrightenUseGamma) {
        BindPicture(material, texture, deviceTexture);
        SetBlending(material);
        Dx9State::SetRenderState(D3DRS_SCISSORTESTENABLE, TRUE);
        if (const RECT scissor = placement.Scissor(); !g_temporaryDisableScissor)
            Device().SetScissorRect(&scissor);
        // The flag also decides the layout of the vertices, so it must match the array that is
        // passed. Coloured vertices bring their own colours, and the colour argument is then
        // ignored.
        if (colored) {
            cm_VertexProgramManager.FFDiffuseTex1VP->Enable();
            DrawQuads<RenderVertexVTC>(lpVbVTC, vertices, count, placement);
        } else {
            UseProgramWithColor(color);
            DrawQuads<RenderVertexVT>(lpVbVT, vertices, count, placement);
        }
        EndElement(material);
    } else if (cm_FrameBufTargetTexture) {
        SetStatesOfGammaMode(material);
        EndElement(material);
    }
    // This matches the push above on every path, including the one that draws nothing.
    PopCurrentMatrix();
}
