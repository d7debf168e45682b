/*
 * Takes in the byte code of a shader and turns it into compiled GLSL shaders on demand. PLXCreate
 * has to come first: it copies the code, gets the table of constants, and either compiles the GLSL
 * found inside or makes a trial translation. Later PLXUpdateAndBind points m_current at the
 * variant of a key, going through PLXTranslate and AddVariant when the map has none. The getters
 * for the current variant read through that iterator.
 */
#include "direct3d/programs/ShaderObject.h"

#include <cstdio>
#include <cstring>

#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "direct3d/device/Options.h"
#include "direct3d/programs/Compiling.h"
#include "direct3d/shaders/DefaultConstants.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "platform/app/Preferences.h"
#include "platform/opengl/OpenGLES.h"

// Releases the table only. The OpenGL shaders need the device, so the destructors of the derived
// classes call DeleteVariants.
ShaderObject::~ShaderObject() {
    if (m_constants)
        m_constants->Release();
}

HRESULT ShaderObject::PLXCreate(const DWORD* code, const char* shaderName, const char* effectName) {
    m_code = CopyInNativeOrder(MeasureShader(code));
    // The test for empty code must stay in front, since the others read the first token.
    if (m_code.empty() || !IsShaderVersion(m_code[0]) || ::IsPixelShader(m_code[0]) != IsPixelShader())
        return D3DERR_INVALIDCALL;
    m_shaderName = shaderName ? shaderName : "";
    m_effectName = effectName ? effectName : "";

    // This changes m_code, so it has to happen before the table is read from it and before a view
    // of a comment inside it is taken.
    if (PLXGetGenerateGLSL() && !FindShaderComment(m_code, CommentCTAB))
        HLSLUtils::PLX_InsertDefaultCTAB(m_code);
    D3DXGetShaderConstantTable(m_code.data(), &m_constants);
    if (const auto text = FindShaderComment(m_code, CommentGLSL))
        return UseOwnText(*text);

    DumpCode();
    ShaderNeeds needs;
    // A trial with an empty key, as there are no textures to look at yet. It yields the sampler
    // use, which PLXCalculateMapKey needs before the first draw; the text itself isn't kept.
    const auto text = PLXTranslate({}, true, needs);
    m_samplerUse = IsPixelShader() ? needs.psSamplerUse : needs.vsSamplerUse;
    // What a pixel shader can't do shows at its first draw.
    if (IsPixelShader() || (text && D3DShader_GetTranslationErrors().empty()))
        return S_OK;
    Report(D3DShader_GetTranslationErrors());
    return D3DERR_INVALIDCALL;
}

// Uses the GLSL that a shader carries in a comment. The text ends at its first NUL or with the comment.
HRESULT ShaderObject::UseOwnText(ShaderTokens comment) {
    // Makes PLXUpdateAndBind ignore its key. The sampler use keeps its initial AllSamplers, since
    // nothing is translated here.
    m_translated = false;
    const auto* text = reinterpret_cast<const char*>(comment.data());
    std::string reasons;
    PLXShaderInstance variant;
    variant.shader = PLXCreateGLSLShader(m_kind, {text, strnlen(text, comment.size_bytes())}, reasons);
    if (!variant.shader)
        Report(reasons);
    // Stored even after a failure, so that m_current points to an entry and PLXUpdateAndBind can
    // read the 0 in it.
    m_current = m_variants.emplace(PLXShaderMapKey{}, variant).first;
    return variant.shader ? S_OK : D3DERR_INVALIDCALL;
}

HRESULT ShaderObject::PLXUpdateAndBind(const PLXShaderMapKey& key) {
    // A repeated key needs no search in the map. Before the first draw m_current is the end, which
    // must not be dereferenced, so that is tested first.
    if (m_translated && (m_current == m_variants.end() || !m_current->first.NamesSameVariant(key))) {
        m_current = m_variants.find(key);
        if (m_current == m_variants.end()) {
            ShaderNeeds needs;
            const auto text = PLXTranslate(key, false, needs);
            return AddVariant(key, text, std::move(needs));
        }
    }
    // A variant that failed before is found with shader 0 and fails again here, without another
    // translation.
    return GetCurrentShader() ? S_OK : D3DERR_INVALIDCALL;
}

std::optional<std::string> ShaderObject::PLXTranslate(const PLXShaderMapKey& key, bool typesAsDeclared,
                                                      ShaderNeeds& needs) {
    auto text = D3DShader_Translate(m_code.data(), key, typesAsDeclared, nullptr, &needs,
                                    m_effectName.c_str(), m_shaderName.c_str());
    if (!text)
        Report(D3DShader_GetTranslationErrors());
    return text;
}

HRESULT ShaderObject::AddVariant(const PLXShaderMapKey& key, const std::optional<std::string>& text,
                                 ShaderNeeds needs) {
    GLuint shader = 0;
    if (text) {
        std::string reasons;
        shader = PLXCreateGLSLShader(m_kind, *text, reasons);
        if (!shader)
            Report(D3DShader_GetTranslationErrors() + reasons);
    }
    // Adding to a map leaves its iterators valid, and the entry is made for failures too.
    m_current = m_variants.emplace(key, PLXShaderInstance{shader, std::move(needs)}).first;
    return shader ? S_OK : D3DERR_INVALIDCALL;
}

void ShaderObject::DeleteVariants(IDirect3DDevice_Mac* device) {
    for (const auto& [key, variant] : m_variants) {
        if (!variant.shader)
            continue;
        // The programs have to go first: they are found by the shader's number, which OpenGL may
        // give to a new shader once this one is deleted.
        device->PLXPurgeShaderFromCache(variant.shader);
        glDeleteShader(variant.shader);
    }
}

std::string ShaderObject::Describe() const {
    std::string text = IsPixelShader() ? "pixel shader" : "vertex shader";
    if (!m_shaderName.empty())
        text += " " + m_shaderName;
    if (!m_effectName.empty())
        text += " of " + m_effectName;
    return text;
}

void ShaderObject::DumpCode() const {
    // Both names are needed, since they form the file name, such as "effect.shader.pso".
    if (m_shaderName.empty() || m_effectName.empty() ||
        !PLX::PLX_GetPrefBool("PLXDebugDumpShaderBinaries", false))
        return;
    D3DShader_DumpBinaryToFile(m_effectName + "." + m_shaderName + (IsPixelShader() ? ".pso" : ".vso"),
                               static_cast<unsigned>(m_code.size() * sizeof(DWORD)), m_code.data());
}

void ShaderObject::Report(const std::string& reasons) {
    if (!m_reported)
        fprintf(stderr, "The %s can't be used: %s\n", Describe().c_str(), reasons.c_str());
    m_reported = true;
}
