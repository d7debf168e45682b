#pragma once

// What vertex and pixel shaders have in common: the byte code, and its translated variants.
//
// A variant is made for each key that a draw comes with, translated and compiled at its first use and kept
// until the shader object dies. Linking the current variants of a pair is the business of the two derived
// classes.

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "direct3d/resources/DeviceDependent.h"
#include "direct3d/shaders/ProgramBindings.h"
#include "direct3d/shaders/ShaderNeeds.h"

class IDirect3DDevice_Mac;

// One translated variant.
struct PLXShaderInstance {
    GLuint shader = 0;
    ShaderNeeds needs;
};

// A linked program and what is attached to it.
struct GLSLProgramObject {
    GLuint program = 0;
    GLuint vertexShader = 0;
    GLuint pixelShader = 0;
};

class ShaderObject {
public:
    // The kind is GL_VERTEX_SHADER or GL_FRAGMENT_SHADER.
    explicit ShaderObject(GLenum kind)
        : m_kind(kind) {}
    ~ShaderObject();
    ShaderObject(const ShaderObject&) = delete;
    ShaderObject& operator=(const ShaderObject&) = delete;

    // Makes the variant of the key the current one. Fails when it can't be translated or compiled.
    HRESULT PLXUpdateAndBind(IDirect3DDevice_Mac* device, const PLXShaderMapKey& key);

    // Of the current variant, or of the shader as declared before the first draw.
    const ShaderNeeds& PLXGetNeeds() const;

    GLuint GetCurrentShader() const { return m_currentShader; }
    uint64_t GetSamplerUse() const { return m_samplerUse; }
    // False for a shader that came with its own GLSL; its only variant serves every key.
    bool IsTranslated() const { return m_translated; }
    ID3DXConstantTable* GetConstantTable() const { return m_constants; }
    const DWORD* GetPreshaderRegisters() const { return m_preshaderRegisters; }

    // The program that this shader is linked into now. Its maps are the shader's own, or those of the
    // device's cache.
    GLSLProgramObject m_program;
    UniformMap m_uniforms;
    UniformMap m_specialUniforms;
    UniformMap* m_activeUniforms = &m_uniforms;
    UniformMap* m_activeSpecialUniforms = &m_specialUniforms;

protected:
    // Judges the byte code and keeps a copy.
    HRESULT Load(const DWORD* code, const char* shaderName, const char* effectName);
    std::optional<std::string> PLXTranslate(const PLXShaderMapKey& key, uint64_t* outTypes,
                                            ShaderNeeds* outNeeds);
    // With shader 0 only tells whether the text compiles.
    HRESULT PLXCreateGLSLShader(const std::string& text, GLuint shader);
    // Deletes the variants and the programs made with them.
    void DeleteVariants(IDirect3DDevice_Mac* device);

    const GLenum m_kind;
    std::vector<DWORD> m_code;
    std::string m_shaderName;
    std::string m_effectName;
    std::map<PLXShaderMapKey, PLXShaderInstance> m_variants;
    std::map<PLXShaderMapKey, PLXShaderInstance>::iterator m_current = m_variants.end();
    PLXShaderMapKey m_lastKey;
    uint64_t m_samplerUse = AllSamplers;
    ShaderNeeds m_declaredNeeds;
    GLuint m_currentShader = 0;
    ID3DXConstantTable* m_constants = nullptr;
    const DWORD* m_preshaderRegisters = nullptr; // Points into the byte code.
    bool m_translated = false;
};
