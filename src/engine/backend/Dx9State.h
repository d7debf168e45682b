#pragma once

// The state cache: the render, texture-stage and sampler states that were last set, and their defaults.
//
// A state that is set here always goes to the current device; the cache only spares asking the device for it.
// Without a device a state is only recorded. Tables are indexed by the Direct3D numbers of the states.

#include "direct3d/d3d9.h"

#include <array>

class Dx9State {
public:
    static constexpr DWORD RenderStateCount = 256;
    static constexpr DWORD TextureStateCount = 36;
    static constexpr DWORD SamplerStateCount = 16;
    static constexpr DWORD StageCount = 8;

    static void SetRenderState(D3DRENDERSTATETYPE state, DWORD value);
    static DWORD GetRenderState(D3DRENDERSTATETYPE state) { return RenderStates[state]; }
    static void SetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE state, DWORD value);
    static void SetSamplerState(DWORD stage, D3DSAMPLERSTATETYPE state, DWORD value);
    static void SetStreamSource(UINT stream, IDirect3DVertexBuffer9* buffer, UINT offset, UINT stride);

    // Called whenever a device has been made or reset.
    static void ApplyDefaults();

    // Numbers that are no state have no name.
    static const std::array<char const*, RenderStateCount> RenderStateNames;
    static const std::array<char const*, TextureStateCount> TextureStateNames;
    static const std::array<char const*, SamplerStateCount> SamplerStateNames;
    static const std::array<DWORD, RenderStateCount> RenderStateDefaults;
    static const std::array<DWORD, TextureStateCount> TextureStateDefaults;
    static const std::array<DWORD, SamplerStateCount> SamplerStateDefaults;

    static inline std::array<DWORD, RenderStateCount> RenderStates;
    static inline std::array<std::array<DWORD, TextureStateCount>, StageCount> TextureStates;
    static inline std::array<std::array<DWORD, SamplerStateCount>, StageCount> SamplerStates;
};

// Sets a render state through the cache, and puts the old value back at the end of the scope.
class ScopedRenderState {
public:
    ScopedRenderState(D3DRENDERSTATETYPE state, DWORD value)
        : m_state(state)
        , m_before(Dx9State::GetRenderState(state)) {
        Dx9State::SetRenderState(state, value);
    }
    ~ScopedRenderState() { Dx9State::SetRenderState(m_state, m_before); }
    ScopedRenderState(const ScopedRenderState&) = delete;
    ScopedRenderState& operator=(const ScopedRenderState&) = delete;

private:
    D3DRENDERSTATETYPE m_state;
    DWORD m_before;
};
