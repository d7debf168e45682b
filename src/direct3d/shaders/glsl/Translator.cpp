/*
 * Translates Direct3D shader byte code into GLSL. Translate checks the bytes, sets up its state
 * from the key and the display's capabilities, declares uniforms, and then goes through the
 * instructions one at a time. Text gathers in members such as m_header, m_body and m_errors until
 * BuildText puts the pieces in the order that GLSL needs. Problems that needn't stop the work are
 * collected by Error and make the finished text fail to compile; the others end in an empty
 * result.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include "direct3d/device/Options.h"
#include "direct3d/shaders/Disassembler.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/TextFormat.h"
#include "direct3d/shaders/TextPieces.h"
#include "direct3d/shaders/glsl/Settings.h"
#include "platform/Hooks.h"
#include "platform/app/Preferences.h"

namespace GLSLTranslator {

namespace {

constexpr unsigned RectangleNormalisation = 1 << 5; // In the flags of a key.

void AppendBlock(std::string& out, std::string_view block) {
    if (!block.empty())
        Append(out, '\n', block);
}

// The set gives each name once and in sorted order, so the text doesn't depend on the order of
// use.
void AppendVariables(std::string& out, std::string_view type, const std::set<std::string>& names) {
    for (const auto& name : names)
        Append(out, type, ' ', name, ";\n");
    if (!names.empty())
        out += '\n';
}

std::string Disassemble(const DWORD* byteCode) {
    ID3DXBuffer* listing = nullptr;
    if (!D3DShader_Disassemble(byteCode, &listing, true) || !listing)
        return "D3DShader_Disassemble failed\n";
    // Copied before Release, which may free the buffer.
    std::string text = static_cast<const char*>(listing->GetBufferPointer());
    listing->Release();
    return text;
}

// Why the bytes can't be a shader; empty when they may be one.
std::string FindFlaw(const DWORD* byteCode) {
    // Null is tested first because the other checks read the first token. Swapped bytes are tested
    // before the version, so they get a message of their own.
    if (!byteCode)
        return "No binary";
    if (IsSwappedShaderVersion(*byteCode))
        return "Not native byte order";
    if (!IsShaderVersion(*byteCode))
        return stringf("Binary data starts with 0x%08x, not a recognizable version opcode", *byteCode);
    return {};
}

// The text that the application wants in place of the generated one.
const char* FindSubstitute(const char* effectName, const char* shaderName, bool pixelShader,
                           const std::string& text) {
    const auto callback = Hooks().substituteShader;
    if (!callback)
        return nullptr;
    // The callback gets empty strings for missing names. If it returns null, the generated text is
    // kept.
    return callback(effectName ? effectName : "", shaderName ? shaderName : "", pixelShader, text.c_str());
}

} // namespace

// Nothing here clears m_header or m_errors, which are appended to, so each translation needs a new
// object.
std::optional<std::string> Translator::Translate(const DWORD* byteCode, const PLXShaderMapKey& key,
                                                 bool useDefaultTextureTypes, uint64_t* outTextureTypes,
                                                 ShaderNeeds* needs, const char* effectNameHint,
                                                 const char* shaderNameHint) {
    if (const std::string flaw = FindFlaw(byteCode); !flaw.empty()) {
        Error(flaw);
        return std::nullopt;
    }
    const GLCaps* caps = GetGLCaps();
    m_key = key;
    m_needs = needs;
    m_requestedTypes = useDefaultTextureTypes ? D3DShader_GetDefaultTextureTypeList() : key.textureTypes;
    // Without a display, shadow support is assumed and left to the preference, while the two
    // features below count as absent.
    m_hardwareShadow = PLXGetUseHardwareShadowMapping() && (!caps || caps->hasShadow);
    m_hasGPUShader4 = caps && caps->hasGPUShader4;
    m_hasTextureSwizzle = caps && caps->hasTextureSwizzle;
    m_tokens = MeasureShader(byteCode);
    m_coordinateOutputs.fill(-1);
    if (m_tokens.empty()) {
        Error("Binary data ends within an instruction");
        return std::nullopt;
    }
    StartShader(*byteCode, effectNameHint, shaderNameHint);

    if (!AddUniformsFromCTAB(byteCode)) {
        Error("CTAB error");
        return std::nullopt;
    }
    AddUniformsFromPRES();
    if (!TranslateInstructions())
        return std::nullopt;
    // An undefined word makes the GLSL compiler refuse a shader whose translation reported errors.
    // The text is still returned, so it can be inspected.
    if (!m_errors.empty())
        m_body += "\nPLX_FORCE_COMPILE_ERROR\n";

    // Completes the body before BuildText copies it.
    if (m_pixelShader)
        FinishPixelBody();
    else
        CopyCoordinateOutputs();
    std::string text = BuildText(GetEpilogue());
    // The #if 0 keeps the listing readable in the text but out of the compilation.
    if (PLX::PLX_GetPrefBool("PLXDebugDasmInGLSL", false))
        Append(text, "\n#if 0\n", Disassemble(byteCode), "\n#endif\n");

    // Only the field of the shader's own stage is set, so one ShaderNeeds can take the results of
    // both stages.
    if (needs)
        (m_pixelShader ? needs->psSamplerUse : needs->vsSamplerUse) = m_usedSamplers;
    if (outTextureTypes)
        *outTextureTypes = m_resolvedTypes;
    // Asked last, so the sampler use and texture types handed out above are those of the generated
    // text even if a substitute replaces it.
    if (const char* substitute = FindSubstitute(effectNameHint, shaderNameHint, m_pixelShader, text))
        return substitute;
    return text;
}

// Only records the message. Whoever can't go on has to return false or an empty result as well.
void Translator::Error(std::string_view message) {
    Append(m_errors, message, '\n');
}

void Translator::StartShader(DWORD version, const char* effectNameHint, const char* shaderNameHint) {
    m_version = version;
    // The major version is in the second byte and the minor in the lowest: 0xFFFE0101 is a vertex
    // shader of version 1.1.
    m_major = version >> 8 & 0xF;
    m_minor = version & 0xF;
    m_pixelShader = IsPixelShader(version);
    // Written as comments, since GLSL allows only comments and white space ahead of #version.
    for (const char* hint : {effectNameHint, shaderNameHint})
        if (hint && *hint)
            Append(m_header, "// ", hint, '\n');
    Append(m_header, "// D3D", m_pixelShader ? "PS" : "VS", "_VERSION(", m_major, ',', m_minor, ")\n");
}

bool Translator::TranslateInstructions() {
    ShaderTokenReader in(m_tokens);
    // Skips the version token, which isn't an instruction.
    in.Read();
    while (!in.AtEnd()) {
        const ShaderTokens item = in.ReadItem();
        if (item.empty() || Opcode(item[0]) == D3DSIO_COMMENT)
            continue;
        // Limited to this instruction's tokens, so a handler that reads too far is noticed by the
        // check below instead of running into the next instruction.
        ShaderTokenReader operands(item.subspan(1));
        if (!TranslateInstruction(item[0], operands))
            return false;
        // Up to version 1, instructions have no length field.
        if (!operands.Ok() || (m_major >= 2 && operands.Left() > 0))
            Error("Shader instruction length mismatch");
    }
    return true;
}

std::string Translator::BuildText(std::string_view epilogue) const {
    std::string text;
    text.reserve(m_body.size() + 4096);
    // Extensions must come before everything else but the version.
    Append(text, m_header, "#version 100\n");
    if (GetSettings().bindableUniforms)
        text += "#extension GL_EXT_bindable_uniform : require\n";
    for (const auto& extension : m_extensions)
        Append(text, "#extension ", extension, '\n');
    // The fragment language of version 100 has no default precision for float, so one must be
    // stated before the first declaration that uses it.
    text += m_pixelShader ? "precision lowp float;\n" : "precision highp float;\n";

    AppendBlock(text, GetUniformDeclarations());
    AppendBlock(text, GetAttributeDeclarations());
    AppendBlock(text, GetVaryingDeclarations());
    m_helpers.AppendTo(text);

    text += "\nvoid main(void)\n{\n";
    // Declared at the top of main, ahead of the prologue and body that may use them.
    AppendVariables(text, "vec4", m_temporaries);
    AppendVariables(text, "int", m_loopCounters);
    text += GetInitsForDEFArrays();
    if (!m_prologue.empty())
        Append(text, m_prologue, '\n');
    text += m_body;
    AppendBlock(text, epilogue);
    text += "}\n";
    return text;
}

// The & binds before the &&, so the flag is isolated first. Both the key's flag and a rectangle
// texture are needed.
bool Translator::IsScaledRectangle(eShaderTextureType type) const {
    return m_key.flags & RectangleNormalisation && type == TextureTypeRectangle;
}

// The index is checked before the texture type is looked up, so coordinates beyond the samplers
// count as adjusted only when flipped.
bool Translator::IsCoordinateAdjusted(unsigned index) const {
    return IsFlipped(index) ||
           (index < MaximumSamplers && IsScaledRectangle(D3DShader_GetTT(index, m_requestedTypes)));
}

} // namespace GLSLTranslator
