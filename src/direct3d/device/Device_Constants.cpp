// Constant registers, and the uniforms that stand in for fixed functions.

#include <bit>
#include <cmath>
#include <limits>
#include <utility>

#include "direct3d/device/Device.h"
#include "direct3d/device/Options.h"
#include "direct3d/device/StateBlock.h"
#include "direct3d/resources/Surface.h"
#include "platform/opengl/OpenGLES.h"

// The number of registers from `start` on that exist, at most `count`.
static UINT CutCount(UINT start, UINT count, UINT registers) {
    // With 256 registers, a start of 250 and a count of 10 give 6. The comparison comes first
    // because the unsigned subtraction would wrap around for a start beyond the end.
    return start < registers ? std::min(count, registers - start) : 0;
}

// While a state block is being recorded, the call goes there uncut and the device's own registers
// stay as they are. Otherwise registers past usableFloats are dropped without an error.
HRESULT IDirect3DDevice_Mac::SetVertexShaderConstantF(UINT start, const float* data, UINT count) {
    if (m_recording)
        m_recording->RecordSetVertexShaderConstantF(start, data, count);
    else
        m_vertexConstants.floats.Set(start, data, CutCount(start, count, m_vertexConstants.usableFloats),
                                     m_constantTime);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetPixelShaderConstantF(UINT start, const float* data, UINT count) {
    if (m_recording)
        m_recording->RecordSetPixelShaderConstantF(start, data, count);
    else
        m_pixelConstants.floats.Set(start, data, CutCount(start, count, m_pixelConstants.usableFloats),
                                    m_constantTime);
    return S_OK;
}

// Reads the device's own registers even during recording, so values that went to a state block
// don't show up here. The limit is the full FloatCount, not usableFloats as in the setters.
// Whatever lies past the end leaves the caller's memory untouched.
HRESULT IDirect3DDevice_Mac::GetPixelShaderConstantF(UINT start, float* data, UINT count) {
    const UINT available = CutCount(start, count, ShaderConstants::FloatCount);
    if (available > 0)
        std::memcpy(data, &m_pixelConstants.floats[start], available * sizeof(D3D_SHADER_VECTOR));
    return S_OK;
}

// Integer and boolean registers are stored only if PLXGetGenerateGLSL says so. Otherwise the
// values are dropped and the call still succeeds.
HRESULT IDirect3DDevice_Mac::SetVertexShaderConstantI(UINT start, const int* data, UINT count) {
    if (m_recording)
        m_recording->RecordSetVertexShaderConstantI(start, data, count);
    else if (PLXGetGenerateGLSL())
        m_vertexConstants.integers.Set(start, data, count, m_constantTime);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetPixelShaderConstantI(UINT start, const int* data, UINT count) {
    if (m_recording)
        m_recording->RecordSetPixelShaderConstantI(start, data, count);
    else if (PLXGetGenerateGLSL())
        m_pixelConstants.integers.Set(start, data, count, m_constantTime);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetVertexShaderConstantB(UINT start, const BOOL* data, UINT count) {
    if (m_recording)
        m_recording->RecordSetVertexShaderConstantB(start, data, count);
    else if (PLXGetGenerateGLSL())
        m_vertexConstants.booleans.Set(start, data, count, m_constantTime);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetPixelShaderConstantB(UINT start, const BOOL* data, UINT count) {
    if (m_recording)
        m_recording->RecordSetPixelShaderConstantB(start, data, count);
    else if (PLXGetGenerateGLSL())
        m_pixelConstants.booleans.Set(start, data, count, m_constantTime);
    return S_OK;
}

// For linear fog computed by the shader: its end and the inverse of its depth. Otherwise values that leave
// the shader's own fog value unchanged.
static D3D_SHADER_VECTOR GetVertexFog(std::span<const DWORD> states) {
    const bool enabled = states[D3DRS_FOGENABLE];
    const bool table = states[D3DRS_FOGTABLEMODE];
    // An end of 0 and a factor of -1 are neutral in the linear formula: (0 - fog) * -1 is fog
    // again.
    if (!enabled || !table)
        return {0, -1, table ? 1.0F : 0.0F, enabled ? 1.0F : 0.0F};
    // Render states are DWORDs, so the float is recovered from its bits and not converted from an
    // integer.
    const auto end = std::bit_cast<float>(states[D3DRS_FOGEND]);
    const float depth = end - std::bit_cast<float>(states[D3DRS_FOGSTART]);
    // A start of 100 and an end of 500 give a depth of 400 and a factor of 0.0025. If both are
    // practically equal, the factor is 1, which avoids a division by zero. A start beyond the end
    // keeps its negative factor.
    return {end, std::abs(depth) <= std::numeric_limits<float>::epsilon() ? 1 : 1 / depth, 1, 1};
}

static D3D_SHADER_VECTOR GetFogColor(D3DCOLOR color) {
    const auto [red, green, blue, alpha] = D3DUtils::ToColorValue(color);
    return {red, green, blue, 1};
}

// glUniform4fv writes to the program in use, so the one that owns these uniforms must be current.
void IDirect3DDevice_Mac::PLXSetSpecialUniforms(std::span<UniformMapping> uniforms) {
    for (UniformMapping& uniform : uniforms) {
        D3D_SHADER_VECTOR value{1, 1, 1, 1}; // Also the size of textures: none of them counts in texels.
        switch (uniform.firstRegister) {
        case UniformWindowFlip:
            // Depends on the current target, so this value can change while the shader stays the
            // same.
            value = {1, -1, 0, m_renderTarget ? static_cast<float>(m_renderTarget->m_height) : 0};
            break;
        case UniformAlphaTestRef:
            value = {m_gl.alphaRef, 0, 0, 0};
            break;
        case UniformFogVertex:
            value = GetVertexFog(m_renderStates);
            break;
        case UniformFogPixel:
            value = GetFogColor(m_renderStates[D3DRS_FOGCOLOR]);
            break;
        default:
            break;
        }
        // A new uniform is uploaded even if its value equals the cached one, as the program hasn't
        // received it yet.
        const bool isNew = std::exchange(uniform.dirty, false);
        // The comparison stands to the left of the || so that it also runs for a new uniform. The
        // other way round, the cached value would be skipped then and later comparisons would use
        // an old one.
        if (D3DUtils::CopyVectorsAndCheckForDiff(&uniform.cached, &value, 1) || isNew)
            glUniform4fv(uniform.location, 1, &value.x);
    }
}
