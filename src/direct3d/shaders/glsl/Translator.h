#pragma once

// Turns one shader's byte code into the text of a GLSL ES 1.00 shader.
//
// Each instruction becomes one or more statements in main. On the way the translator gathers what they need:
// uniforms, attributes, varyings, samplers, temporaries and helper texts, which it declares above main. A
// translator serves for one translation.
//
// Errors don't end a translation that can go on; the text then has a line that no compiler accepts, and
// GetErrors tells why. Programs may search the texts for statements to replace: the spelling of statements
// and constants, blanks included, and of the precision line must not change.

#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "direct3d/d3d9types.h"
#include "direct3d/d3dx9.h"
#include "direct3d/shaders/ShaderKey.h"
#include "direct3d/shaders/ShaderTokens.h"
#include "direct3d/shaders/glsl/HelperTexts.h"

namespace GLSLTranslator {

class Translator {
public:
    // See D3DShader_Translate.
    std::optional<std::string> Translate(const DWORD* byteCode, const PLXShaderMapKey& key,
                                         bool useDefaultTextureTypes, uint64_t* outTextureTypes,
                                         ShaderNeeds* needs, const char* effectNameHint,
                                         const char* shaderNameHint);

    // A line for each error; empty without any.
    const std::string& GetErrors() const { return m_errors; }

private:
    // One or more constant registers in a row under one name.
    struct Uniform {
        std::string GetName(unsigned reg) const;
        // The index, the text of a number, is added to the register. Only arrays can be indexed: of a single
        // register it is dropped.
        std::string GetName(unsigned reg, std::string_view relativeIndex) const;
        std::string GetDeclaration() const;
        bool Covers(unsigned reg) const { return reg >= first && reg - first < elements; }

        std::string name;
        D3DXREGISTER_SET set = D3DXRS_FLOAT4;
        unsigned first = 0;
        unsigned elements = 1;
    };
    using Uniforms = std::map<unsigned, Uniform>; // By first register.

    // What an input or output means.
    struct Semantic {
        DWORD usage;
        DWORD usageIndex;

        auto operator<=>(const Semantic&) const = default;
    };

    struct Sampler {
        eShaderTextureType type;
        std::string name;
    };

    // Text around an expression.
    struct Modifier {
        std::string_view before;
        std::string_view after;
    };

    struct Destination {
        std::string text;                // The register with its write mask.
        unsigned mask = 0;               // Bit 0 for x.
        bool scalar = false;             // Takes one component,
        unsigned component = 0;          // and this is its number.
        std::vector<Modifier> modifiers; // The innermost first.
        Modifier conversion;             // Fits a vector to the mask.
    };

    enum class SourceForm : char {
        Vector = 'v',
        Scalar = 's',    // The first component.
        Component = 'c', // The component that a scalar destination takes.
        Raw = 'r',       // The register alone.
    };

    // Some instructions make coordinates with fewer than four components.
    struct Coordinates {
        std::string text;
        int size = 4;
    };
    enum class LookupKind { Plain, Projected, Biased, Level };
    struct Lookup {
        unsigned sampler = 0;
        std::string name;
        Coordinates coordinates;
        LookupKind kind = LookupKind::Plain;
        eShaderTextureType declaredType = TextureType2D;
        std::string extra; // The last argument: bias or level.
    };

    // A row of a matrix that is multiplied with a coordinate: both as tokens.
    struct MatrixRow {
        DWORD destination;
        DWORD source;
    };

    // Translator.cpp
    void Error(std::string_view message);
    void StartShader(DWORD version, const char* effectNameHint, const char* shaderNameHint);
    bool TranslateInstructions();
    std::string BuildText(std::string_view epilogue) const;
    bool IsFlipped(unsigned sampler) const { return D3DShader_GetYFlip(sampler, m_key.flags); }
    bool IsScaledRectangle(eShaderTextureType type) const;
    bool IsCoordinateAdjusted(unsigned index) const;

    // Translator_Instructions.cpp. False from TranslateInstruction and Refuse ends the translation, from the
    // others it means another kind of instruction.
    bool TranslateInstruction(DWORD instruction, ShaderTokenReader& in);
    bool Refuse(unsigned opcode, ShaderTokenReader& in);
    bool TranslateArithmetic(unsigned opcode, ShaderTokenReader& in);
    void RequestForOperation(unsigned opcode);
    void TranslateDst(ShaderTokenReader& in);
    void TranslateNrm(ShaderTokenReader& in);
    void TranslateSinCos(ShaderTokenReader& in);
    void TranslateDef(unsigned opcode, ShaderTokenReader& in);
    bool TranslateFlowControl(DWORD instruction, ShaderTokenReader& in);
    void StartRep(ShaderTokenReader& in);
    void TranslateBreak(DWORD instruction, ShaderTokenReader& in);
    void EndBlock(unsigned& depth, std::string_view error);
    std::string GetComparison(DWORD instruction, ShaderTokenReader& in);
    // Appends the statement. A float is widened where the destination has several components.
    void Assign(const Destination& destination, std::string_view expression, bool isFloat = false);

    // Translator_Operands.cpp
    static std::string_view GetMaskText(unsigned mask);
    static char GetComponent(DWORD source, unsigned component);
    static std::string GetSwizzleString(DWORD source);
    Destination GetDestOperand(ShaderTokenReader& in);
    void MarkWritten(DWORD token, unsigned mask);
    std::string GetSourceOperand(ShaderTokenReader& in, SourceForm form = SourceForm::Vector,
                                 unsigned component = 0);
    std::string GetRelativeName(DWORD token, ShaderTokenReader& in);
    std::string ApplySourceModifier(DWORD token, std::string text);
    std::string GetRegisterName(DWORD token, bool destination = false);
    std::string MakeUnsupported();
    std::string GetVertexRegisterName(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg, bool destination);
    std::string GetOutputName(unsigned reg, bool destination);
    std::string GetPixelRegisterName(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg);
    const std::string& AddTemporary(std::string name) { return *m_temporaries.insert(std::move(name)).first; }

    // Translator_Uniforms.cpp
    bool AddUniformsFromCTAB(const DWORD* byteCode);
    bool AddConstants(ID3DXConstantTable& table);
    bool AddConstant(const D3DXCONSTANT_DESC& constant);
    void AddUniformsFromPRES();
    void AddDEFUniform(unsigned reg, const std::array<float, 4>& value);
    void AddDEFUniform(unsigned reg, const std::array<int32_t, 4>& value);
    void CompactDEFUniformsIntoArrays(unsigned reg);
    std::string GetInitsForDEFArrays() const;
    std::string GetUniformDeclarations() const;
    // These give the uniform's name.
    std::string AddSpecialUniform(uint32_t number);
    std::string AddWindowFlipUniform();
    std::string AddAlphaTestRefUniform();
    // The constant that covers the register, or null. A relative read may begin behind the constant's end.
    const Uniform* GetUniform(unsigned reg, D3DSHADER_PARAM_REGISTER_TYPE type, bool relative) const;

    // Translator_Declarations.cpp
    void TranslateDcl(ShaderTokenReader& in);
    void DeclareInput(unsigned reg, const Semantic& semantic);
    void DeclareOutput(unsigned reg, const Semantic& semantic);
    void DeclareMisc(unsigned reg);
    std::string AddVarying(DWORD usage, DWORD usageIndex);
    std::string GetVaryingName(const Semantic& varying) const;
    std::string GetAttributeDeclarations() const;
    std::string GetVaryingDeclarations() const;
    std::string GetSamplerDeclaration(const Sampler& sampler) const;
    std::string GetSamplerName(unsigned reg) const;
    eShaderTextureType AddSampler(unsigned reg, eShaderTextureType declaredType);
    eShaderTextureType GetTextureType(unsigned reg, eShaderTextureType declaredType);
    void AddExtension(std::string_view name, std::string_view behaviour);
    void AddRequiredExtension(std::string_view name) { AddExtension(name, "require"); }
    bool RequestTextureAccessLod();

    // Translator_Textures.cpp. False for other instructions.
    bool TranslateTextureInstruction(DWORD instruction, ShaderTokenReader& in);
    void TranslateTex(DWORD instruction, ShaderTokenReader& in);
    void TranslateTexldl(ShaderTokenReader& in);
    void TranslateTexcoord(ShaderTokenReader& in);
    void TranslateTexkill(ShaderTokenReader& in);
    void TranslateTexreg(std::string_view components, ShaderTokenReader& in);
    void TranslatePad(ShaderTokenReader& in);
    void TranslateTexm3x2tex(ShaderTokenReader& in);
    void TranslateTexm3x3vspec(ShaderTokenReader& in);
    std::vector<MatrixRow> TakePads(size_t count, std::string_view instruction);
    std::string GetMatrixRow(const MatrixRow& row);
    std::string GetCoordinate(unsigned index);

    // Translator_Sampling.cpp
    std::string Sample(Lookup lookup);
    void AdjustPSTexcoords(Lookup& lookup, eShaderTextureType type);
    static std::string FitCoordinates(const Coordinates& coordinates, int size);
    std::string GetSampleOperation(const Lookup& lookup, eShaderTextureType type);
    std::string GetShadowOperation(const Lookup& lookup, eShaderTextureType type);
    std::string SwizzleSample(unsigned sampler, std::string sample) const;

    // Translator_Outputs.cpp
    void CopyCoordinateOutputs();
    void CopyAdjustedCoordinate(unsigned index, unsigned written, const std::string& output);
    void FinishPixelBody();
    std::string GetEpilogue();
    std::string GetAlphaTest();
    std::string GetPixelFog();
    std::string GetVertexFog();

    PLXShaderMapKey m_key;
    ShaderNeeds* m_needs = nullptr;
    std::string m_errors;

    ShaderTokens m_tokens;
    DWORD m_version = 0;
    unsigned m_major = 0;
    unsigned m_minor = 0;
    bool m_pixelShader = false;
    bool m_hardwareShadow = false; // Depth textures are compared by the hardware.
    bool m_hasGPUShader4 = false;
    bool m_hasTextureSwizzle = false;

    Uniforms m_floatUniforms; // Of the constant table and the preshader, and the special ones.
    Uniforms m_integerUniforms;
    Uniforms m_boolUniforms;
    Uniforms m_definedUniforms; // Definitions of registers in a row are one array.
    std::map<unsigned, std::array<float, 4>> m_definedValues;
    std::map<unsigned, std::array<int32_t, 4>> m_definedIntegers;

    std::map<unsigned, Semantic> m_attributes;       // By input register.
    std::set<Semantic> m_legacyVaryings;             // Up to version 2.
    std::map<unsigned, Semantic> m_declaredVaryings; // From version 3 on, by register.
    // From version 3 on: the output that carries each texture coordinate, or -1.
    std::array<int, 16> m_coordinateOutputs;
    // The components that are written of each coordinate, or of each output from version 3 on.
    std::array<uint8_t, D3DSP_REGNUM_MASK + 1> m_writtenOutputs{};
    bool m_writesColor = false;

    std::map<unsigned, Sampler> m_samplers;
    std::array<std::string, MaximumSamplers> m_samplerNames; // From the constant table.
    uint64_t m_requestedTypes = AllSamplers;
    uint64_t m_resolvedTypes = 0;
    uint64_t m_usedSamplers = 0;

    std::string m_header;
    std::string m_prologue;
    std::string m_body;
    std::set<std::string> m_temporaries;
    std::set<std::string> m_loopCounters;
    std::set<std::string> m_extensions;
    HelperTexts m_helpers;
    unsigned m_ifDepth = 0;
    unsigned m_repDepth = 0;
    std::vector<MatrixRow> m_pads; // Wait for the instruction that ends their matrix.
};

} // namespace GLSLTranslator
