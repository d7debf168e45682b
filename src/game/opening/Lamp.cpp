/*
 * Draws the lamp's mesh into a canvas of its own, which others show as a texture. Fit creates that
 * canvas and must come before the first Draw and again whenever the size changes. Draw combines
 * pose, eye and projection into shader constants and then draws part after part, each with its own
 * pixel shader. FlamePlace works out from the same measures where the flame appears in the
 * picture, without drawing.
 */
#include "game/opening/Lamp.h"

#include <algorithm>
#include <cmath>

namespace {

// In the lengths of the model: what the picture shows, and from where. The lamp hangs above the eye.
constexpr float ViewWidth = 2.5F;
constexpr float ViewBottom = -1.03F;
constexpr float EyeDistance = 5.5F;
constexpr float EyeHeight = -0.9F;
constexpr float ChainEnd = 3.4F;
constexpr float FlameHeight = 0.24F;

// Vectors are rows, so this translates first and then rotates, about the upper end of the chain.
D3DXMATRIX PlaceLamp(const LampPose& pose) {
    const float cosine = std::cos(pose.turn), sine = std::sin(pose.turn);
    const float lean = std::cos(pose.swing), side = std::sin(pose.swing);
    // Moves the chain's end to the origin, and the second matrix moves it back. Without swing the
    // two shifts of 3.4 cancel; with swing the lamp's origin goes to the right by 3.4 times the
    // sine.
    D3DXMATRIX turned(D3DMATRIX{{{cosine, 0, -sine, 0, 0, 1, 0, 0, sine, 0, cosine, 0, 0, -ChainEnd, 0, 1}}});
    const D3DXMATRIX swung(D3DMATRIX{{{lean, side, 0, 0, -side, lean, 0, 0, 0, 0, 1, 0, 0, ChainEnd, 0, 1}}});
    return *D3DXMatrixMultiply(&turned, &turned, &swung);
}

// The eye looks straight ahead, past the foot of the lamp: upright edges stay upright.
D3DXMATRIX ProjectLamp(float shape) {
    D3DXMATRIX projection;
    constexpr float Nearest = 1, Farthest = 20;
    const float halfHeight = ViewWidth / shape / 2;
    D3DXMatrixPerspectiveFovRH(&projection, 2 * std::atan(halfHeight / EyeDistance), shape, Nearest,
                               Farthest);
    // Shifts the picture so that ViewBottom lies on its lower edge. For shape 1 halfHeight is 1.25
    // and the shift 1.12 / 1.25 = 0.896; the point at -1.03 is 0.13 below the eye and ends at
    // -0.104 - 0.896 = -1.
    projection(2, 1) = (ViewBottom + halfHeight - EyeHeight) / halfHeight;
    return projection;
}

// The shaders take the columns as constants.
void SetMatrix(IDirect3DDevice9* device, UINT number, const D3DXMATRIX& matrix, UINT columns) {
    D3DXMATRIX constants;
    D3DXMatrixTranspose(&constants, &matrix);
    device->SetVertexShaderConstantF(number, constants, columns);
}

} // namespace

Lamp::Lamp(Loader& loader, IDirect3DDevice9* device)
    : m_device(device)
    , m_parts(loader.Mesh("lastlamp"))
    , m_shader(loader.VertexShader("lamp_vs"))
    , m_relief(loader.Picture("lamp_relief"))
    , m_surroundings(loader.Picture("surroundings")) {
    // One shader for each part in the same order, since Draw uses one index for both.
    for (const auto& part : m_parts)
        m_materials.push_back(loader.PixelShader((part.material + "_ps").c_str()));
    // Offsets and types must match the vertices in the mesh resource: three vectors of 12 bytes
    // and a pair of 8.
    constexpr D3DVERTEXELEMENT9 Elements[] = {
        {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
        {0, 12, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_NORMAL, 0},
        {0, 24, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TANGENT, 0},
        {0, 36, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
        D3DDECL_END(),
    };
    device->CreateVertexDeclaration(Elements, Into(m_layout));
}

void Lamp::Fit(int width, int height) {
    constexpr int Finer = 2, Largest = 2048;
    // 800 by 600 becomes 1600 by 1200. From a longer side of 1024 on, the limit of 2048 decides,
    // and above 2048 the canvas is smaller than the screen.
    const float scale =
        std::min<float>(Finer, static_cast<float>(Largest) / static_cast<float>(std::max(width, height)));
    // This replaces the texture, so a pointer taken from Picture before must be fetched again.
    m_canvas = Canvas(m_device, static_cast<int>(static_cast<float>(width) * scale),
                      static_cast<int>(static_cast<float>(height) * scale), true);
}

Lamp::Place Lamp::FlamePlace(const LampPose& pose) {
    // At a swing of 0.1 the flame is 0.0998 * 3.16 / 2.5 = 0.126 widths to the right. The height
    // leaves the swing out, which at that angle would lift it by only about 0.006. The turn
    // doesn't matter, as the flame is on the axis.
    return {std::sin(pose.swing) * (ChainEnd - FlameHeight) / ViewWidth,
            (FlameHeight - ViewBottom) / ViewWidth};
}

void Lamp::Draw(const LampPose& pose, const D3DXVECTOR4& light) {
    // The canvas is still the render target when Draw returns, so the caller must set its own
    // before going on.
    m_canvas.Begin(m_device);
    SetBlend(m_device, Blend::Over);
    const D3DXMATRIX place = PlaceLamp(pose);
    D3DXMATRIX view;
    D3DXMatrixTranslation(&view, 0, -EyeHeight, -EyeDistance);
    D3DXMatrixMultiply(&view, &place, &view);
    const D3DXMATRIX projection =
        ProjectLamp(static_cast<float>(m_canvas.width) / static_cast<float>(m_canvas.height));
    D3DXMATRIX onto;
    D3DXMatrixMultiply(&onto, &view, &projection);
    SetMatrix(m_device, 0, onto, 4);
    // Three columns are enough here, because the fourth of a matrix that only moves and rotates is
    // always 0, 0, 0, 1. The projected one needs all four.
    SetMatrix(m_device, 4, view, 3);
    SetPixelConstant(m_device, 0, light);
    // The flame's point (0, FlameHeight, 0) carried into the space of the eye, written out as row
    // 1 times the height plus row 3.
    SetPixelConstant(m_device, 1,
                     {view(1, 0) * FlameHeight + view(3, 0), view(1, 1) * FlameHeight + view(3, 1),
                      view(1, 2) * FlameHeight + view(3, 2), 0});
    m_device->SetSamplerState(0, D3DSAMP_ADDRESSU, D3DTADDRESS_WRAP);
    m_device->SetSamplerState(0, D3DSAMP_ADDRESSV, D3DTADDRESS_WRAP);
    m_device->SetTexture(0, m_relief.get());
    m_device->SetTexture(1, m_surroundings.get());
    m_device->SetVertexDeclaration(m_layout.get());
    m_device->SetVertexShader(m_shader.get());
    for (size_t i = 0; i < m_parts.size(); ++i) {
        const auto& part = m_parts[i];
        m_device->SetPixelShader(m_materials[i].get());
        m_device->SetStreamSource(0, part.vertices.get(), 0, MeshPart::VertexSize);
        m_device->SetIndices(part.indices.get());
        m_device->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, part.vertexCount, 0, part.triangleCount);
    }
}
