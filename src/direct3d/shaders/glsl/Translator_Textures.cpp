/*
 * Translates the texture instructions of Direct3D shader bytecode into GLSL statements.
 * TranslateTextureInstruction picks a handler by opcode; the handler reads its operands from the
 * token stream in order, fills a Lookup and assigns the result of Sample to the destination. The
 * matrix instructions work across several calls: pad instructions store their rows in m_pads, and
 * the instruction that ends the matrix takes them out again. Operands have to be consumed even
 * when a handler reports an error, so that the reader stands at the next instruction.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include <utility>

#include "direct3d/shaders/TextPieces.h"

namespace GLSLTranslator {

bool Translator::TranslateTextureInstruction(DWORD instruction, ShaderTokenReader& in) {
    switch (Opcode(instruction)) {
    case D3DSIO_TEX:
        TranslateTex(instruction, in);
        return true;
    case D3DSIO_TEXLDL:
        TranslateTexldl(in);
        return true;
    case D3DSIO_TEXCOORD:
        TranslateTexcoord(in);
        return true;
    case D3DSIO_TEXKILL:
        TranslateTexkill(in);
        return true;
    case D3DSIO_TEXREG2AR:
        TranslateTexreg(".ar", in);
        return true;
    case D3DSIO_TEXREG2GB:
        TranslateTexreg(".gb", in);
        return true;
    case D3DSIO_TEXM3x2PAD:
    case D3DSIO_TEXM3x3PAD:
        TranslatePad(in);
        return true;
    case D3DSIO_TEXM3x2TEX:
        TranslateTexm3x2tex(in);
        return true;
    case D3DSIO_TEXM3x3VSPEC:
        TranslateTexm3x3vspec(in);
        return true;
    default:
        // No token has been read at this point, so the caller can still try the opcode elsewhere.
        return false;
    }
}

// Up to version 1 the number of the destination is that of the sampler too.
void Translator::TranslateTex(DWORD instruction, ShaderTokenReader& in) {
    // The number is peeked because GetDestOperand consumes the token. From version 2 on it is
    // replaced by the number of the separate sampler operand.
    Lookup lookup{.sampler = RegisterNumber(in.Peek())};
    const Destination destination = GetDestOperand(in);
    if (m_major >= 2) {
        lookup.coordinates.text = GetSourceOperand(in);
        lookup.sampler = RegisterNumber(in.Peek());
        lookup.name = GetSourceOperand(in);
        if (instruction & D3DSI_TEXLD_PROJECT)
            lookup.kind = LookupKind::Projected;
        else if (instruction & D3DSI_TEXLD_BIAS)
            lookup.kind = LookupKind::Biased;
    } else {
        // Version 1.4 names its coordinates in a source operand; earlier versions use the texture
        // coordinate with the destination's number.
        lookup.coordinates.text = m_minor == 4 ? GetSourceOperand(in) : GetCoordinate(lookup.sampler);
        lookup.name = GetSamplerName(lookup.sampler);
    }
    // Sample is evaluated before Assign runs, so any coordinate adjustments it appends to m_body
    // come ahead of the assignment that uses them.
    Assign(destination, Sample(std::move(lookup)));
}

void Translator::TranslateTexldl(ShaderTokenReader& in) {
    const Destination destination = GetDestOperand(in);
    Lookup lookup{.kind = LookupKind::Level};
    lookup.coordinates.text = GetSourceOperand(in);
    lookup.sampler = RegisterNumber(in.Peek());
    if (!m_pixelShader) {
        // Skips the sampler operand, which was only peeked at.
        in.Read();
        Error("TEXLDL not supported in vertex shaders without PLX_Opt_DX9SampleInVS");
        return;
    }
    lookup.name = GetSourceOperand(in);
    if (RequestTextureAccessLod())
        Assign(destination, Sample(std::move(lookup)));
    else
        Error("TEXLDL not supported in pixel shaders on this system");
}

void Translator::TranslateTexcoord(ShaderTokenReader& in) {
    const unsigned reg = RegisterNumber(in.Peek());
    const Destination destination = GetDestOperand(in);
    // Before version 1.4 the coordinate is clamped to 0 to 1 and w is forced to 1. Version 1.4
    // copies it unclamped from a source operand that may ask for a division.
    if (m_minor != 4) {
        Assign(destination, Concat("clamp(vec4(", GetCoordinate(reg), ".xyz, 1.0), 0.0, 1.0)"));
        return;
    }
    const DWORD source = in.Read();
    const std::string coordinate = GetCoordinate(RegisterNumber(source));
    const DWORD modifier = source & D3DSP_SRCMOD_MASK;
    if (modifier == D3DSPSM_NONE) {
        Assign(destination, coordinate + GetSwizzleString(source));
        return;
    }
    // The divisor is the third component for D3DSPSM_DZ and otherwise the fourth, after the
    // source's swizzle. With x 2, y 4 and a divisor of 4 the result is (0.5, 1, 1, 1); a divisor
    // of 0 gives 1 throughout instead of an undefined quotient.
    const std::string divisor = Concat(coordinate, '.', GetComponent(source, modifier == D3DSPSM_DZ ? 2 : 3));
    Assign(destination,
           Concat(divisor, " == 0.0 ? vec4(1.0) : vec4(", coordinate, '.', GetComponent(source, 0), " / ",
                  divisor, ", ", coordinate, '.', GetComponent(source, 1), " / ", divisor, ", 1.0, 1.0)"));
}

void Translator::TranslateTexkill(ShaderTokenReader& in) {
    const DWORD token = in.Read();
    // Up to version 1.3 the operand stands for the interpolated texture coordinate, later for the
    // register's current content.
    const bool readsVarying = m_major == 1 && m_minor <= 3;
    m_helpers.Add(Helper::texkill);
    Append(m_body, "texkill(", readsVarying ? GetCoordinate(RegisterNumber(token)) : GetRegisterName(token),
           ");\n");
}

void Translator::TranslateTexreg(std::string_view components, ShaderTokenReader& in) {
    Lookup lookup{.sampler = RegisterNumber(in.Peek())};
    const Destination destination = GetDestOperand(in);
    // The two chosen components of the source register serve as x and y, hence the size of 2.
    lookup.coordinates = {Concat(GetSourceOperand(in), components), 2};
    lookup.name = GetSamplerName(lookup.sampler);
    Assign(destination, Sample(std::move(lookup)));
}

// The rows are only collected here: the instruction that ends the matrix computes the products.
void Translator::TranslatePad(ShaderTokenReader& in) {
    const DWORD token = in.Peek();
    const Destination destination = GetDestOperand(in);
    m_pads.push_back({token, in.Read()});
    // GetMatrixRow reads this register by name later, so the coordinate has to be in it before the
    // matrix ends.
    Assign(destination, GetCoordinate(RegisterNumber(token)));
}

void Translator::TranslateTexm3x2tex(ShaderTokenReader& in) {
    const DWORD token = in.Peek();
    const Destination destination = GetDestOperand(in);
    const DWORD source = in.Read();
    // Taken after both operands are read, so a missing row leaves the reader in the right place.
    const auto pads = TakePads(1, "TEXM3x2TEX");
    if (pads.empty())
        return;
    const unsigned reg = RegisterNumber(token);
    // The last row has no pad instruction, so its coordinate is loaded here, before GetMatrixRow
    // multiplies it.
    Append(m_body, destination.text, " = ", GetCoordinate(reg), ";\n");
    Append(m_body, "vec2 UVP = vec2(", GetMatrixRow(pads[0]), ", ", GetMatrixRow({token, source}), ");\n");
    Assign(destination, Sample({.sampler = reg, .name = GetSamplerName(reg), .coordinates = {"UVP", 2}}));
}

void Translator::TranslateTexm3x3vspec(ShaderTokenReader& in) {
    const DWORD token = in.Peek();
    const Destination destination = GetDestOperand(in);
    const DWORD source = in.Read();
    const auto pads = TakePads(2, "TEXM3x3VSPEC");
    if (pads.empty())
        return;
    const unsigned reg = RegisterNumber(token);
    // The register keeps this coordinate, including the w needed for E, until the final Assign
    // overwrites it with the sample.
    Append(m_body, destination.text, " = ", GetCoordinate(reg), ";\n");
    Append(m_body, "vec3 N = vec3(", GetMatrixRow(pads[0]), ", ", GetMatrixRow(pads[1]), ", ",
           GetMatrixRow({token, source}), ");\n");
    // The rows' last components are the vector to the eye.
    Append(m_body, "vec3 E = vec3(", GetRegisterName(pads[0].destination), ".w, ",
           GetRegisterName(pads[1].destination), ".w, ", GetRegisterName(token), ".w);\n");
    // Equals 2 * dot(N, E) * N - E for the normalized N. With N (0, 0, 1) and E (1, 0, 1), reflect
    // gives (1, 0, -1) and R is (-1, 0, 1). E can keep its length because a cube lookup uses only
    // the direction.
    m_body += "vec3 R = -(reflect(E, normalize(N)));\n";
    Assign(destination, Sample({.sampler = reg,
                                .name = GetSamplerName(reg),
                                .coordinates = {"R", 3},
                                .declaredType = TextureTypeCube}));
}

// The last rows, which must directly precede the instruction. None, and an error, when there are fewer.
std::vector<Translator::MatrixRow> Translator::TakePads(size_t count, std::string_view instruction) {
    // Empties m_pads even on failure, so rows never carry over into a later matrix.
    std::vector<MatrixRow> pads = std::exchange(m_pads, {});
    if (pads.size() < count) {
        Error(Concat(instruction, " without the rows before it"));
        return {};
    }
    // Of three collected rows a count of 2 drops the first. The size check above keeps the
    // iterator inside the vector.
    pads.erase(pads.begin(), pads.end() - static_cast<ptrdiff_t>(count));
    return pads;
}

std::string Translator::GetMatrixRow(const MatrixRow& row) {
    // Replays the stored source token through a reader of its own, so that modifiers and swizzles
    // are handled as for any other operand.
    ShaderTokenReader source(ShaderTokens(&row.source, 1));
    return Concat("dot(vec3(", GetRegisterName(row.destination), "), vec3(", GetSourceOperand(source), "))");
}

std::string Translator::GetCoordinate(unsigned index) {
    return AddVarying(D3DDECLUSAGE_TEXCOORD, index);
}

} // namespace GLSLTranslator
