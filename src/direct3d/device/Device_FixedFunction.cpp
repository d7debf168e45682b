// Transforms, lights, material and palettes.
//
// OpenGL ES draws with shaders alone, so all of it is only kept: for the Get methods, and for state blocks.

#include <algorithm>

#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "direct3d/device/StateBlock.h"

// Stores the fixed-function values of the device and gives them back, without calling OpenGL. Most
// setters first look at m_recording: while a state block is being recorded the value goes into the
// block, and the device keeps its old one. Otherwise the value lands in the device's own tables,
// where the Get methods read it. Lights also carry a slot, which tells whether they are enabled,
// and palettes come into being on first use. Range checks mostly come after the recording test, so
// a block can accept an index that the device itself would refuse.
HRESULT IDirect3DDevice_Mac::SetTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix) {
    if (!matrix)
        return D3DERR_INVALIDCALL;
    if (m_recording) {
        m_recording->RecordSetTransform(state, matrix);
        return S_OK;
    }
    // States without storage split at D3DTS_TEXTURE0, which is 16: a lower one is an error, while
    // one from 16 up is accepted and dropped.
    if (D3DMATRIX* stored = m_transforms.Find(state))
        *stored = *matrix;
    else if (state < D3DTS_TEXTURE0)
        return D3DERR_INVALIDCALL;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetTransform(D3DTRANSFORMSTATETYPE state, D3DMATRIX* matrix) {
    if (!matrix)
        return D3DERR_INVALIDCALL;
    // Only these three can be read back. For another state the output stays untouched though the
    // call succeeds. The result of Find isn't tested, so Find has to know all three.
    if (state == D3DTS_VIEW || state == D3DTS_PROJECTION || state == D3DTS_WORLD)
        *matrix = *m_transforms.Find(state);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::MultiplyTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix) {
    if (!matrix)
        return D3DERR_INVALIDCALL;
    const D3DMATRIX* current = m_transforms.Find(state);
    D3DXMATRIX result;
    // The new matrix stands on the left, so with Direct3D's row vectors it acts before the current
    // one. A state without storage counts as the identity.
    D3DXMatrixMultiply(&result, static_cast<const D3DXMATRIX*>(matrix),
                       static_cast<const D3DXMATRIX*>(current ? current : &Transforms::Identity));
    // Going through SetTransform lets a recording catch the product. The current matrix, however,
    // was read from the device and not from the block.
    SetTransform(state, &result);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetMaterial(const D3DMATERIAL9* material) {
    if (!material)
        return D3DERR_INVALIDCALL;
    if (m_recording)
        m_recording->RecordSetMaterial(material);
    else
        m_material = *material;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetMaterial(D3DMATERIAL9* material) {
    if (!material)
        return D3DERR_INVALIDCALL;
    *material = m_material;
    return S_OK;
}

// A disabled light loses its claim on the slot that it had.
HRESULT IDirect3DDevice_Mac::SetLight(DWORD index, const D3DLIGHT9* light) {
    if (!light)
        return D3DERR_INVALIDCALL;
    if (m_recording) {
        m_recording->RecordSetLight(index, light);
        return S_OK;
    }
    if (index >= Lights::Count)
        return D3DERR_INVALIDCALL;
    auto& [values, slot] = m_lights.lights[index];
    values = *light;
    // A slot from 0 up means enabled, and such a light keeps its slot while its values change. Any
    // negative slot becomes None.
    if (slot < 0)
        slot = Lights::None;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetLight(DWORD index, D3DLIGHT9* light) {
    // A Type of zero marks a light that was never set, since Direct3D's light types start at 1.
    // Such a light can't be read.
    if (!light || index >= Lights::Count || !m_lights.lights[index].values.Type)
        return D3DERR_INVALIDCALL;
    *light = m_lights.lights[index].values;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::LightEnable(DWORD index, BOOL enable) {
    if (m_recording) {
        m_recording->RecordLightEnable(index, enable);
        return S_OK;
    }
    if (index >= Lights::Count)
        return D3DERR_INVALIDCALL;
    // A light that was never set becomes a white directional one first. This also happens when it
    // is being disabled, and GetLight succeeds for it from then on.
    if (D3DLIGHT9& values = m_lights.lights[index].values; !values.Type) {
        values = {};
        values.Type = D3DLIGHT_DIRECTIONAL;
        values.Diffuse = {1, 1, 1, 0};
    }
    const int light = static_cast<int>(index);
    // Enabling can be refused by m_lights, and the caller is told. Disabling has no failure to
    // report.
    if (enable)
        return m_lights.Enable(light) ? S_OK : D3DERR_INVALIDCALL;
    m_lights.Disable(light);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetLightEnable(DWORD index, BOOL* enable) {
    if (!enable || index >= Lights::Count)
        return D3DERR_INVALIDCALL;
    *enable = m_lights.lights[index].slot >= 0;
    return S_OK;
}

// Outside a recording the plane is dropped, and the call still succeeds.
HRESULT IDirect3DDevice_Mac::SetClipPlane(DWORD index, const float* plane) {
    if (m_recording)
        m_recording->RecordSetClipPlane(index, plane);
    return S_OK;
}

// A palette is created, white, when it is first used.
std::array<PALETTEENTRY, 256>* IDirect3DDevice_Mac::FindPalette(UINT palette) {
    constexpr PALETTEENTRY White{0xFF, 0xFF, 0xFF, 0xFF};
    // NoPalette is both the mark for "none chosen" and the upper limit. A real palette therefore
    // can't be mistaken for the mark, and palette + 1 below can't overflow.
    if (palette >= NoPalette)
        return nullptr;
    // Growing fills the gap too: with 2 palettes, the first use of number 5 resizes to 6 and makes
    // 2 to 5 white. It may also move the array, so a pointer returned earlier is no longer valid.
    if (palette >= m_palettes.size()) {
        std::array<PALETTEENTRY, 256> fresh;
        fresh.fill(White);
        m_palettes.resize(palette + 1, fresh);
    }
    return &m_palettes[palette];
}

HRESULT IDirect3DDevice_Mac::SetPaletteEntries(UINT palette, const PALETTEENTRY* entries) {
    auto* stored = FindPalette(palette);
    if (!stored || !entries)
        return D3DERR_INVALIDCALL;
    // The caller must supply all 256 entries, as no count is passed.
    std::copy_n(entries, stored->size(), stored->begin());
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetPaletteEntries(UINT palette, PALETTEENTRY* entries) {
    const auto* stored = FindPalette(palette);
    if (!stored || !entries)
        return D3DERR_INVALIDCALL;
    std::ranges::copy(*stored, entries);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetCurrentTexturePalette(UINT palette) {
    if (m_recording) {
        m_recording->RecordSetCurrentTexturePalette(palette);
        return S_OK;
    }
    // The lookup also creates the palette, so the current one has storage behind it.
    if (!FindPalette(palette))
        return D3DERR_INVALIDCALL;
    m_currentPalette = palette;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetCurrentTexturePalette(UINT* palette) {
    // The first question with no palette chosen makes palette 0 the current one. That comes before
    // the null check, so it happens even when the call then fails.
    if (m_currentPalette == NoPalette && FindPalette(0))
        m_currentPalette = 0;
    if (!palette)
        return D3DERR_INVALIDCALL;
    *palette = m_currentPalette;
    return S_OK;
}
