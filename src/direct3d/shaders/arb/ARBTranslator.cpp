/*
 * Checks and compiles one shader into ARB program text. D3DShader_CompileToARB normalises the byte
 * order, runs a translator and hands out results if no error was flagged. The translator goes
 * through the instructions first, filling the body and noting registers, options and temporaries,
 * and then writes the declarations from those notes. Errors go to the shared error state rather
 * than through return values, so the flag decides whether the text counts.
 */
#include "direct3d/shaders/arb/ARBTranslator.h"

#include "direct3d/device/Options.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "direct3d/shaders/TextFormat.h"
#include "direct3d/shaders/glsl/Settings.h"

namespace {

constexpr uint8_t Used = 16;                        // Apart from the write masks of outputs.
constexpr uint32_t RectangleNormalisation = 1 << 5; // In the flags of a key.

bool IsSupported(DWORD version) {
    return MajorVersion(version) < 3 || (MajorVersion(version) == 3 && MinorVersion(version) == 0);
}

} // namespace

std::optional<std::string> D3DShader_CompileToARB(const DWORD* byteCode, uint32_t flags,
                                                  uint32_t depthSamplers, uint64_t* textureTypes,
                                                  ShaderNeeds* needs, const char* effectNameHint,
                                                  const char* shaderNameHint) {
    D3DShader_SetTranslationErrors({});
    // A flag left over from an earlier translation would make the check below reject this one.
    D3DShader_TakeTranslationFailure();
    const auto fail = [](std::string_view message) {
        D3DShader_AddTranslationError(message);
        return std::nullopt;
    };
    if (!byteCode)
        return fail("No binary");
    if (!IsShaderVersion(*byteCode) && !IsSwappedShaderVersion(*byteCode))
        return fail(stringf("Binary data starts with 0x%08x, not a recognizable version opcode", *byteCode));
    // The copy must stay alive until the end of this function, since the translator refers to its
    // tokens.
    const std::vector<DWORD> shader = CopyInNativeOrder(MeasureShader(byteCode));
    if (shader.empty())
        return fail("Binary data ends within an instruction");
    const DWORD version = shader[0];
    if (!IsSupported(version))
        return fail(stringf("%s_%u_%u not supported for ARB", IsPixelShader(version) ? "ps" : "vs",
                            MajorVersion(version), MinorVersion(version)));

    ARBTranslator translator(shader, flags, depthSamplers, textureTypes ? *textureTypes : AllSamplers);
    std::string text = translator.Translate(effectNameHint, shaderNameHint);
    // Errors needn't stop the translator, so text may exist even for a failed shader. Testing the
    // flag before writing needs and textureTypes keeps the caller's values intact on failure.
    if (D3DShader_TakeTranslationFailure())
        return std::nullopt;
    if (needs)
        *needs = translator.GetNeeds();
    if (textureTypes)
        *textureTypes = translator.GetTextureTypes();
    return text;
}

ARBTranslator::ARBTranslator(ShaderTokens shader, uint32_t flags, uint32_t depthSamplers,
                             uint64_t requestedTypes)
    : m_shader(shader)
    , m_version(shader[0])
    , m_major(MajorVersion(m_version))
    , m_minor(MinorVersion(m_version))
    , m_pixelShader(IsPixelShader(m_version))
    , m_flags(flags)
    , m_depthSamplers(depthSamplers)
    , m_requestedTypes(requestedTypes)
    , m_in(shader) {
    // With no display the capabilities stay zeroed, and requests for vendor options are refused.
    if (const GLCaps* caps = GLSLTranslator::GetGLCaps())
        m_caps = *caps;
    // Bit i marks coordinate i as needing a flip or scaling; coordinates 0 and 2 together give 5.
    for (unsigned i = 0; i < CoordinateCount; ++i)
        if (D3DShader_GetYFlip(i, flags) || IsScaledRectangle(D3DShader_GetTT(i, requestedTypes)))
            m_adjustedCoordinates |= 1u << i;
}

std::string ARBTranslator::Translate(const char* effectNameHint, const char* shaderNameHint) {
    for (const char* hint : {effectNameHint, shaderNameHint})
        if (hint && *hint)
            Append(m_declarations, "# ", hint, '\n');
    // Varyings must have their slots before the first declaration is translated, because
    // DeclareVarying looks them up.
    IdentifyVaryings();
    if (!TranslateInstructions())
        return {};

    // What to declare is known only after the body has been generated.
    DeclareInputs();
    DeclareTemporaries();
    DeclareOutputs();
    DeclareConstants();
    // Before version 2 a pixel shader leaves its colour in r0, so it has to be copied to the
    // output.
    if (m_pixelShader && m_major < 2)
        m_body += "MOV result.color, r0;\n";
    (m_pixelShader ? m_needs.psSamplerUse : m_needs.vsSamplerUse) = m_usedSamplers;

    std::string text = m_pixelShader ? "!!ARBfp1.0\n" : "!!ARBvp1.0\n";
    for (const std::string_view option : m_options)
        Append(text, "OPTION ", option, ";\n");
    // ARB programs require options ahead of other statements, and the prologue must fill its
    // temporaries before the body reads them.
    Append(text, m_declarations, m_prologue, m_body, "END\n");
    return text;
}

void ARBTranslator::Error(std::string_view message) {
    D3DShader_AddTranslationError(message);
}

bool ARBTranslator::TranslateInstructions() {
    // The first token is the version, not an instruction.
    m_in.Read();
    while (!m_in.AtEnd()) {
        const ShaderTokens item = m_in.ReadItem();
        if (item.empty() || Opcode(item[0]) == D3DSIO_COMMENT)
            continue;
        if (!TranslateInstruction(item))
            return false;
    }
    return true;
}

// Constants with a definition inside the shader aren't marked, as they have a value of their own.
// A mark never replaces a write mask that is already there.
void ARBTranslator::UseRegister(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg) {
    if (type == D3DSPR_CONST && (reg >= MaximumConstants || m_definitions.contains(reg)))
        return;
    if (m_use[type][reg] == 0)
        m_use[type][reg] = Used;
}

// Masks add up over several writes: 1 and then 2 leave 3.
void ARBTranslator::UseOutputRegister(D3DSHADER_PARAM_REGISTER_TYPE type, unsigned reg, unsigned writeMask) {
    m_use[type][reg] |= writeMask;
}

// In ascending order.
std::vector<unsigned> ARBTranslator::GetUsed(D3DSHADER_PARAM_REGISTER_TYPE type) const {
    std::vector<unsigned> registers;
    for (unsigned reg = 0; reg < m_use[type].size(); ++reg)
        if (m_use[type][reg] != 0)
            registers.push_back(reg);
    return registers;
}

bool ARBTranslator::RequestConditionalBranching() {
    if (m_pixelShader) {
        if (m_caps.hasNVFragmentProgram2)
            AddOption("NV_fragment_program2");
        return m_caps.hasNVFragmentProgram2;
    }
    if (m_caps.hasNVVertexProgram3)
        AddOption("NV_vertex_program3");
    else if (m_caps.hasNVVertexProgram2Option)
        AddOption("NV_vertex_program2");
    return m_caps.hasNVVertexProgram3 || m_caps.hasNVVertexProgram2Option;
}

bool ARBTranslator::RequestPartialDerivatives() {
    if (!m_pixelShader)
        return false;
    if (m_caps.hasNVFragmentProgram2)
        AddOption("NV_fragment_program2");
    else if (m_caps.hasNVFragmentProgramOption)
        AddOption("NV_fragment_program");
    return m_caps.hasNVFragmentProgram2 || m_caps.hasNVFragmentProgramOption;
}

bool ARBTranslator::RequestHardwareShadowMapping() {
    if (!m_pixelShader || !PLXGetUseHardwareShadowMapping() || !m_caps.hasShadow ||
        !m_caps.hasARBFragmentProgramShadow)
        return false;
    AddOption("ARB_fragment_program_shadow");
    return true;
}

bool ARBTranslator::IsScaledRectangle(eShaderTextureType type) const {
    return m_flags & RectangleNormalisation && type == TextureTypeRectangle;
}
