// Which shaders are bound, and the programs made of them.

#include <cstdio>

#include "direct3d/device/Device.h"
#include "direct3d/device/StateBlock.h"
#include "direct3d/programs/Linking.h"
#include "direct3d/programs/OwnConstants.h"
#include "direct3d/programs/PixelShader.h"
#include "direct3d/programs/VertexShader.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "platform/opengl/OpenGLES.h"

namespace {

// Creates shaders, remembers which two are bound, and turns that pair into a linked program for a
// draw. Setting a shader just stores a pointer, or hands it to the state block that is recording.
// PLXSyncShaders does the rest: it updates both shaders, finds or links their program in
// m_programs, makes it current and sends the constants. m_program points into that map, so code
// that erases entries must clear it too.
template <class Shader, class Interface>
HRESULT CreateShader(IDirect3DDevice_Mac* device, const DWORD* function, Interface** out,
                     const char* nameHint, const char* effectName) {
    if (!out)
        return D3DERR_INVALIDCALL;
    *out = nullptr;
    if (!function)
        return D3DERR_INVALIDCALL;
    auto* shader = new Shader(device);
    const HRESULT result = shader->PLXCreate(function, nameHint, effectName);
    // A failed shader is given up through Release, and *out keeps the null from above. On success
    // the reference the object was born with passes to the caller, so there is no AddRef.
    if (FAILED(result))
        shader->Release();
    else
        *out = shader;
    return result;
}

template <class Interface>
HRESULT GiveShader(Interface* shader, Interface** out) {
    if (!out)
        return D3DERR_INVALIDCALL;
    // The caller owns the added reference. With nothing bound it gets null, and still S_OK.
    if (shader)
        shader->AddRef();
    *out = shader;
    return S_OK;
}

} // namespace

HRESULT IDirect3DDevice_Mac::CreateVertexShader(const DWORD* function, IDirect3DVertexShader9** shader) {
    return PLXCreateVertexShader(function, shader, MacGetShaderNameHint(), MacGetShaderEffectNameHint());
}

HRESULT IDirect3DDevice_Mac::CreatePixelShader(const DWORD* function, IDirect3DPixelShader9** shader) {
    return PLXCreatePixelShader(function, shader, MacGetShaderNameHint(), MacGetShaderEffectNameHint());
}

HRESULT IDirect3DDevice_Mac::PLXCreateVertexShader(const DWORD* function, IDirect3DVertexShader9** shader,
                                                   const char* nameHint, const char* effectName) {
    return CreateShader<IDirect3DVertexShader_Mac>(this, function, shader, nameHint, effectName);
}

HRESULT IDirect3DDevice_Mac::PLXCreatePixelShader(const DWORD* function, IDirect3DPixelShader9** shader,
                                                  const char* nameHint, const char* effectName) {
    return CreateShader<IDirect3DPixelShader_Mac>(this, function, shader, nameHint, effectName);
}

HRESULT IDirect3DDevice_Mac::SetVertexShader(IDirect3DVertexShader9* shader) {
    // While a state block records, the device's own binding stays, so GetVertexShader goes on
    // returning the earlier shader. The cast below is unchecked: the pointer has to come from this
    // implementation.
    if (m_recording)
        m_recording->RecordSetVertexShader(shader);
    else
        m_vertexShader = static_cast<IDirect3DVertexShader_Mac*>(shader);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::SetPixelShader(IDirect3DPixelShader9* shader) {
    if (m_recording)
        m_recording->RecordSetPixelShader(shader);
    else
        m_pixelShader = static_cast<IDirect3DPixelShader_Mac*>(shader);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetVertexShader(IDirect3DVertexShader9** shader) {
    return GiveShader<IDirect3DVertexShader9>(m_vertexShader, shader);
}

HRESULT IDirect3DDevice_Mac::GetPixelShader(IDirect3DPixelShader9** shader) {
    return GiveShader<IDirect3DPixelShader9>(m_pixelShader, shader);
}

void IDirect3DDevice_Mac::ForgetShader(IDirect3DVertexShader_Mac* shader) {
    // The comparison keeps another bound shader in place. Once cleared, PLXSyncShaders refuses
    // until a new one is set.
    if (m_vertexShader == shader)
        m_vertexShader = nullptr;
}

void IDirect3DDevice_Mac::ForgetShader(IDirect3DPixelShader_Mac* shader) {
    if (m_pixelShader == shader)
        m_pixelShader = nullptr;
}

HRESULT IDirect3DDevice_Mac::PLXSyncShaders() {
    if (!m_vertexShader || !m_pixelShader) {
        static bool reported = false;
        // Reported once per process, since the flag is static. If both shaders are missing, the
        // message names the vertex shader.
        if (!std::exchange(reported, true))
            fprintf(stderr, "Nothing is drawn without a %s shader.\n", m_vertexShader ? "pixel" : "vertex");
        return D3DERR_INVALIDCALL;
    }
    // Both updates have to come before the lookup, because GetCurrentShader supplies the two
    // halves of its key.
    if (const HRESULT result = m_pixelShader->PLXUpdateAndBind(m_pixelShader->PLXCalculateMapKey());
        FAILED(result))
        return result;
    // No device state changes the text of a vertex shader, so it has one variant.
    if (const HRESULT result = m_vertexShader->PLXUpdateAndBind({}); FAILED(result))
        return result;
    m_vertexShader->HoldPixelShader(m_pixelShader);

    const auto [entry, added] =
        m_programs.try_emplace({m_vertexShader->GetCurrentShader(), m_pixelShader->GetCurrentShader()});
    m_program = &entry->second;
    // A pair is linked when it is first met. A failed link stays in the map with program 0, so
    // later draws with that pair fail below without linking again.
    if (added)
        *m_program = PLXLinkProgram(*this, *m_vertexShader, *m_pixelShader);
    if (!m_program->program)
        return D3DERR_INVALIDCALL;

    // Uniform calls write to the current program, so this comes before the constants.
    UseProgram(m_program->program);
    PLXDynamicSetUniforms(*this, *m_program);
    if (!m_vertexShader->IsTranslated())
        MacSetUniforms(m_program->program, m_vertexShader->GetConstantTable(), m_vertexConstants);
    if (!m_pixelShader->IsTranslated())
        MacSetUniforms(m_program->program, m_pixelShader->GetConstantTable(), m_pixelConstants);
    return S_OK;
}

void IDirect3DDevice_Mac::UseProgram(GLuint program) {
    if (m_gl.currentProgram == program)
        return;
    glUseProgram(program);
    m_gl.currentProgram = program;
    // Attribute locations belong to a program, so MacEnableArrays has to set the arrays anew.
    m_vertexArraysDirty = true;
}

void IDirect3DDevice_Mac::PLXPurgeShaderFromCache(GLuint shader) {
    std::erase_if(m_programs, [&](const auto& entry) {
        const auto& [key, pair] = entry;
        // Either half is enough. With the pairs (3, 7), (3, 9) and (4, 7), purging 3 removes the
        // first two.
        if (key.vertexShader != shader && key.pixelShader != shader)
            return false;
        if (m_program == &pair)
            m_program = nullptr;
        // OpenGL puts off deleting a program that is current. Leaving its name in
        // m_gl.currentProgram would also make UseProgram skip a later program that was given the
        // same name.
        if (m_gl.currentProgram == pair.program)
            UseProgram(0);
        glDeleteProgram(pair.program);
        return true;
    });
}
