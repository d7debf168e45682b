#pragma once

// Turns one shader's byte code into an ARB vertex or fragment program.
//
// Each instruction becomes one or more lines of the program's body. On the way the translator gathers what
// they need and declares it above them. Float constants are the program's local parameters of the same
// numbers; what the device has to set beside them stands in the ShaderNeeds. A translator serves for one
// translation.
//
// Branches, loops and derivatives need vendor extensions, and fail without them.

#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/ShaderTokens.h"
#include "direct3d/shaders/TextPieces.h"
#include "platform/opengl/Capabilities.h"

struct shaderOpcode_t;

// See D3DShader_Translate; flags and depthSamplers are those of the key. The requested texture types are
// replaced by those that the program samples with. A failure leaves its reason in
// D3DShader_GetTranslationErrors, and the types and needs as they were.
std::optional<std::string> D3DShader_CompileToARB(const DWORD* byteCode, uint32_t flags,
                                                  uint32_t depthSamplers, uint64_t* textureTypes,
                                                  ShaderNeeds* needs, const char* effectNameHint,
                                                  const char* shaderNameHint);

class ARBTranslator {
public:
    // The shader is in the machine's byte order and outlives the translator.
    ARBTranslator(ShaderTokens shader, uint32_t flags, uint32_t depthSamplers, uint64_t requestedTypes);

    // The program makes sense only when no error was added.
    std::string Translate(const char* effectNameHint, const char* shaderNameHint);

    // After the translation.
    const ShaderNeeds& GetNeeds() const { return m_needs; }
    uint64_t GetTextureTypes() const { return m_resolvedTypes; }

private:
    static constexpr unsigned CoordinateCount = 8;
    static constexpr unsigned MaximumConstants = 1009;

    // An input of a vertex shader.
    struct Attribute {
        std::string GetDeclaration() const;

        unsigned reg;
        DWORD usage;
    };

    // From version 3 on: an output of a vertex shader or an input of a pixel shader.
    struct Varying {
        DWORD usage;
        DWORD usageIndex;
        bool needsSlot = false; // It travels as a texture coordinate,
        int slot = -1;          // as this one.
    };

    enum class LookupKind { Plain, Projected, Biased, Level };
    // Texts of operands begin with a blank.
    struct Lookup {
        unsigned sampler;
        std::string destination;
        std::string coordinate;
        std::string mask; // Of the destination.
        LookupKind kind = LookupKind::Plain;
        eShaderTextureType declaredType = TextureType2D;
    };

    // ARBTranslator.cpp
    static void Error(std::string_view message);
    bool TranslateInstructions();
    // Appends lines to the body, between what the operands need before and after them.
    void Emit(const auto&... pieces) {
        Append(m_body, m_setUp, pieces..., m_followUp);
        m_setUp.clear();
        m_followUp.clear();
    }
    void UseRegister(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg);
    void UseOutputRegister(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg, unsigned writeMask);
    uint8_t GetUse(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg) const { return m_use[type][reg]; }
    std::vector<unsigned> GetUsed(D3DSHADER_PARAM_REGISTER_TYPE type) const;
    void AddOption(std::string_view name) { m_options.insert(name); }
    void AddTempRegister(std::string name) { m_temporaries.insert(std::move(name)); }
    // These add the program option that a feature needs, or report that the driver lacks it.
    bool RequestConditionalBranching();
    bool RequestPartialDerivatives();
    bool RequestHardwareShadowMapping();
    // In versions 1.0 to 1.3 texture registers take results, later they are the coordinates themselves.
    bool HasTextureResults() const { return m_major < 2 && m_minor <= 3; }
    // The texture is addressed in texels, by coordinates that come between 0 and 1.
    bool IsScaledRectangle(eShaderTextureType type) const;

    // ARBTranslator_Layout.cpp
    void DeclareInputs();
    void DeclareTemporaries();
    void DeclareOutputs();
    void DeclareConstants();
    void DeclarePixelParameters(unsigned parameter);
    std::string GetConstantArray(unsigned count, bool withDefinitions) const;

    // ARBTranslator_Instructions.cpp. False ends the translation.
    bool TranslateInstruction(ShaderTokens instruction);
    bool TranslateOther(DWORD instruction, ShaderTokenReader& in);
    void TranslateDirectly(const shaderOpcode_t& description, ShaderTokenReader& in);
    void TranslateMov(ShaderTokenReader& in);
    void TranslateMova(ShaderTokenReader& in);
    void TranslateLrp(ShaderTokenReader& in);
    void TranslateNrm(ShaderTokenReader& in);
    void TranslateSinCos(ShaderTokenReader& in);
    void EmitVertexSinCos(const std::string& destination, const std::string& angle);
    void TranslateExpp(ShaderTokenReader& in);
    void TranslateLogp(ShaderTokenReader& in);
    void TranslateCnd(ShaderTokenReader& in);
    void TranslateCmp(ShaderTokenReader& in);
    void TranslateDp2add(ShaderTokenReader& in);
    void TranslateDerivative(char direction, ShaderTokenReader& in);
    void TranslateDef(unsigned opcode, ShaderTokenReader& in);
    void ExpandMacro(std::string_view rowInstruction, unsigned rows, ShaderTokenReader& in);

    // ARBTranslator_FlowControl.cpp. False for other instructions.
    bool TranslateFlowControl(DWORD instruction, ShaderTokenReader& in);
    void TranslateIf(DWORD instruction, ShaderTokenReader& in);
    void TranslateElse();
    void TranslateEndif();
    void TranslateRep(ShaderTokenReader& in);
    void TranslateEndrep();
    void TranslateBreak(DWORD instruction, ShaderTokenReader& in);
    std::string GetConditionalName(unsigned comparison) const;
    void ForgetAddress();

    // ARBTranslator_Operands.cpp
    // The destination has index 0. A scalar source in its own order gives its first component.
    std::string AddOperand(ShaderTokenReader& in, unsigned index, bool scalar = false);
    std::string AddDestination(DWORD token);
    std::string GetDestinationName(DWORD token);
    std::string AddSource(DWORD token, ShaderTokenReader& in, unsigned index);
    std::string GetRegisterIndex(DWORD token);
    std::string GetRelativeIndex(DWORD token, ShaderTokenReader& in);
    std::string ApplySourceModifier(DWORD modifier, unsigned index, const std::string& source);
    std::string GetTEXLDTexcoordSourceReg(DWORD token);
    int GetCoordinateSlot(unsigned output) const;

    // ARBTranslator_Textures.cpp. False for other instructions.
    bool TranslateTextureInstruction(DWORD instruction, ShaderTokenReader& in);
    void TranslateTexcoord(ShaderTokenReader& in);
    void TranslateTexkill(ShaderTokenReader& in);
    void TranslateTex(DWORD instruction, ShaderTokenReader& in);
    void TranslateTexldl(ShaderTokenReader& in);
    void TranslateTexbem(ShaderTokenReader& in);
    void TranslateTexreg(std::string_view components, ShaderTokenReader& in);
    void TranslateTexdepth(ShaderTokenReader& in);

    // ARBTranslator_TextureMatrices.cpp. These also take the instructions that belong to the first one.
    bool TranslateTextureMatrix(ShaderTokens instruction);
    bool TranslateTexm3x2(ShaderTokens pad);
    bool TranslateTexm3x3(ShaderTokens pad);
    bool EndTexm3x3(ShaderTokens end, unsigned first);
    void EmitMatrixRow(char component, ShaderTokens instruction);
    bool IsMatrixEnd(ShaderTokens instruction, unsigned reg, std::string_view size);
    void EmitReflection();

    // ARBTranslator_Sampling.cpp
    void Sample(Lookup lookup);
    void AdjustPSTexcoords(Lookup& lookup, eShaderTextureType type);
    void AdjustVSTexcoords();
    void AdjustVSTexcoord(unsigned slot, unsigned reg, eShaderTextureType type);
    void FillVSTexcoords();
    int GetCoordinateOutput(unsigned slot) const;
    eShaderTextureType GetTextureType(unsigned sampler, eShaderTextureType declaredType);

    // ARBTranslator_Declarations.cpp
    void TranslateDcl(ShaderTokenReader& in);
    void DeclareInput(unsigned reg, DWORD usage, DWORD usageIndex);
    void DeclareMisc(unsigned reg);
    void IdentifyVaryings();
    std::string DeclareVarying(D3DSHADER_PARAM_REGISTER_TYPE kind, unsigned reg);
    std::string DeclareVertexOutput(unsigned reg, const Varying& varying);
    std::string DeclarePixelInput(unsigned reg, const Varying& varying);
    void UseConstantsFromCTAB();

    const ShaderTokens m_shader;
    const DWORD m_version;
    const unsigned m_major;
    const unsigned m_minor;
    const bool m_pixelShader;
    const uint32_t m_flags;
    const uint32_t m_depthSamplers;
    uint64_t m_requestedTypes;
    uint64_t m_resolvedTypes = 0;
    uint64_t m_usedSamplers = 0;
    GLCaps m_caps{};
    ShaderNeeds m_needs;

    ShaderTokenReader m_in;
    std::string m_setUp;    // What the current instruction's operands need before it,
    std::string m_followUp; // and after it.
    std::string m_declarations;
    std::string m_prologue;
    std::string m_body;
    std::set<std::string_view> m_options;
    std::set<std::string> m_temporaries;

    // By type and number: the components that were written of outputs, a mark for others.
    std::array<std::array<uint8_t, D3DSP_REGNUM_MASK + 1>, 32> m_use{};
    std::map<unsigned, std::string> m_definitions; // The values of float constants.
    std::map<unsigned, Attribute> m_attributes;
    std::map<unsigned, Varying> m_varyings;
    unsigned m_adjustedCoordinates = 0; // Bit i: the vertex shader's coordinate i is gathered in TXCi.
    bool m_readsPosition = false;
    bool m_needsTexcoordConstant = false;

    // What the address register holds from version 2 on: a component of rAddr, less the base.
    int m_addressComponent = -1;
    unsigned m_addressBase = 0;

    bool m_hasSinCosConstants = false;
    unsigned m_ifDepth = 0;
    unsigned m_repDepth = 0;
    std::vector<unsigned> m_branches; // The labels at which the open blocks go on.
    unsigned m_nextLabel = 0;
};
