#pragma once

// What vertex and pixel shaders have in common: the byte code, and its translated variants.
//
// A variant is made for each key that a draw comes with, translated and compiled at its first use and kept
// until the shader object dies. The device links the current variants of its two shaders, see Linking.h.
//
// What can't be translated or compiled is written to the log with the shader's names, once for each shader.

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "direct3d/resources/DeviceDependent.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/ShaderTokens.h"
#include "platform/opengl/OpenGLConstants.h"

struct ID3DXConstantTable;

// One translated variant.
struct PLXShaderInstance {
    GLuint shader = 0; // 0 for one that can't be translated or compiled: it isn't tried again.
    ShaderNeeds needs;
};

class ShaderObject {
public:
    // The kind is GL_VERTEX_SHADER or GL_FRAGMENT_SHADER.
    explicit ShaderObject(GLenum kind)
        : m_kind(kind) {}
    ~ShaderObject();
    ShaderObject(const ShaderObject&) = delete;
    ShaderObject& operator=(const ShaderObject&) = delete;

    // Refuses what isn't byte code of this kind, and vertex shaders that can't be translated. The first draw
    // compiles the shader: the engine creates many more at its start than a scene uses. The names may be
    // null.
    HRESULT PLXCreate(const DWORD* code, const char* shaderName, const char* effectName);

    // Makes the variant of the key the current one. Fails when it can't be translated or compiled.
    HRESULT PLXUpdateAndBind(const PLXShaderMapKey& key);

    // Of the current variant: only after a successful PLXUpdateAndBind.
    GLuint GetCurrentShader() const { return m_current->second.shader; }
    const ShaderNeeds& PLXGetNeeds() const { return m_current->second.needs; }

    // The samplers that the shader reads, 3 bits each.
    uint64_t GetSamplerUse() const { return m_samplerUse; }
    // False for a shader that came with its own GLSL: that serves every key.
    bool IsTranslated() const { return m_translated; }
    ShaderTokens GetCode() const { return m_code; }
    ID3DXConstantTable* GetConstantTable() const { return m_constants; } // May be null.
    // For messages: its kind and names.
    std::string Describe() const;

protected:
    // Deletes the variants and the programs made with them.
    void DeleteVariants(IDirect3DDevice_Mac* device);

private:
    using Variants = std::map<PLXShaderMapKey, PLXShaderInstance>;

    bool IsPixelShader() const { return m_kind == GL_FRAGMENT_SHADER; }
    HRESULT UseOwnText(ShaderTokens comment);
    // With the texture types that the shader declares, or with those of the key.
    std::optional<std::string> PLXTranslate(const PLXShaderMapKey& key, bool typesAsDeclared,
                                            ShaderNeeds& needs);
    // Without a text the variant only remembers the failure.
    HRESULT AddVariant(const PLXShaderMapKey& key, const std::optional<std::string>& text, ShaderNeeds needs);
    void DumpCode() const;
    void Report(const std::string& reasons);

    const GLenum m_kind;
    std::string m_shaderName;
    std::string m_effectName;
    std::vector<DWORD> m_code; // In the machine's byte order, with a table of constants.
    ID3DXConstantTable* m_constants = nullptr;
    uint64_t m_samplerUse = AllSamplers;
    bool m_translated = true;
    bool m_reported = false;
    Variants m_variants;
    Variants::iterator m_current = m_variants.end();
};
