/*
 * Turns Direct3D's texture instructions into ARB program text. TranslateTextureInstruction picks a
 * handler by opcode, and the handler takes its operands from the reader in the order in which they
 * are stored, so reads must not be swapped. Handlers that look up a texture fill in a Lookup and
 * pass it to Sample, which writes the instructions; the others emit their text directly. While
 * HasTextureResults holds, T registers are the incoming coordinates and t registers the results of
 * earlier instructions.
 */
#include "direct3d/shaders/Disassembler.h"
#include "direct3d/shaders/arb/ARBTranslator.h"

// False means that the opcode isn't one of these; nothing has been read from the operands then.
bool ARBTranslator::TranslateTextureInstruction(DWORD instruction, ShaderTokenReader& in) {
    switch (Opcode(instruction)) {
    case D3DSIO_TEXCOORD:
        TranslateTexcoord(in);
        return true;
    case D3DSIO_TEXKILL:
        TranslateTexkill(in);
        return true;
    case D3DSIO_TEX:
        TranslateTex(instruction, in);
        return true;
    case D3DSIO_TEXLDL:
        TranslateTexldl(in);
        return true;
    case D3DSIO_TEXBEM:
    case D3DSIO_TEXBEML:
        TranslateTexbem(in);
        return true;
    case D3DSIO_TEXREG2AR:
        // The second texture coordinate comes from red and the first from alpha; the repeated
        // letters only fill up the swizzle.
        TranslateTexreg(".arrr", in);
        return true;
    case D3DSIO_TEXREG2GB:
        TranslateTexreg(".gbbb", in);
        return true;
    case D3DSIO_TEXDEPTH:
        TranslateTexdepth(in);
        return true;
    default:
        return false;
    }
}

void ARBTranslator::TranslateTexcoord(ShaderTokenReader& in) {
    const DWORD token = in.Read();
    const std::string name = GetDestinationName(token);
    const std::string mask = D3DShader_GetWritemaskString(token);
    // This form has no source operand: the coordinate with the destination's number is copied,
    // clamped to 0..1. The w component is overwritten with 1 afterwards, since the first MOV may
    // have written it.
    if (HasTextureResults()) {
        Emit("MOV_SAT", name, mask, ", T", RegisterNumber(token), ";\n");
        if (token & D3DSP_WRITEMASK_3)
            Emit("MOV", name, ".w, 1.0;\n");
        return;
    }
    const DWORD source = in.Read();
    const std::string coordinate = GetTEXLDTexcoordSourceReg(source);
    if ((source & D3DSP_SRCMOD_MASK) == D3DSPSM_NONE) {
        Emit("MOV", name, mask, ',', coordinate, ";\n");
        return;
    }
    // Divided by the third or fourth component, which the swizzle has in the last place.
    AddTempRegister("rTemp1");
    // A swizzle that ends in w makes rTemp1.x the reciprocal of w, and the MUL then does the
    // division.
    Emit("RCP rTemp1.x, T", RegisterNumber(source), '.', "xyzw"[SwizzleComponent(source, 3)], ";\nMUL", name,
         mask, ',', coordinate, ", rTemp1.x;\n");
}

// Only the first three components count.
void ARBTranslator::TranslateTexkill(ShaderTokenReader& in) {
    const DWORD token = in.Read();
    std::string swizzle;
    // The write mask says which components are tested: y and z give "yz".
    for (unsigned i = 0; i < 3; ++i)
        if (token & D3DSP_WRITEMASK_0 << i)
            swizzle += "xyz"[i];
    const std::string name = GetDestinationName(token);
    // Nothing to test, so nothing is emitted. This must precede the padding, because an empty
    // string has no last letter.
    if (swizzle.empty())
        return;
    // KIL tests four components, so the last letter is repeated: "yz" becomes "yzzz", which tests
    // nothing new.
    swizzle.resize(4, swizzle.back());
    if (HasTextureResults())
        Emit("KIL T", RegisterNumber(token), '.', swizzle, ";\n");
    else
        Emit("KIL", name, '.', swizzle, ";\n");
}

// Up to version 1 the number of the destination is that of the sampler too.
void ARBTranslator::TranslateTex(DWORD instruction, ShaderTokenReader& in) {
    const DWORD token = in.Read();
    Lookup lookup{.sampler = RegisterNumber(token),
                  .destination = GetDestinationName(token),
                  .mask = D3DShader_GetWritemaskString(token)};
    // From version 2 on the coordinate and the sampler are operands of their own, in this order.
    // Projection is tested before bias and wins if both flags are set.
    if (m_major >= 2) {
        lookup.coordinate = AddOperand(in, 1);
        lookup.sampler = RegisterNumber(in.Read());
        if (instruction & D3DSI_TEXLD_PROJECT)
            lookup.kind = LookupKind::Projected;
        else if (instruction & D3DSI_TEXLD_BIAS)
            lookup.kind = LookupKind::Biased;
    } else if (HasTextureResults()) {
        lookup.coordinate = Concat(" T", lookup.sampler);
    } else {
        const DWORD source = in.Read();
        lookup.coordinate = GetTEXLDTexcoordSourceReg(source);
        // Any modifier on the source asks for a division, which is left to the projected lookup.
        if (source & D3DSP_SRCMOD_MASK)
            lookup.kind = LookupKind::Projected;
    }
    Sample(std::move(lookup));
}

void ARBTranslator::TranslateTexldl(ShaderTokenReader& in) {
    const DWORD token = in.Read();
    Lookup lookup{.destination = GetDestinationName(token),
                  .coordinate = AddOperand(in, 1),
                  .mask = D3DShader_GetWritemaskString(token),
                  .kind = LookupKind::Level};
    // The sampler follows the coordinate, so it can be read only after AddOperand. All operands
    // are read before the errors below, which keeps the length check from failing too.
    lookup.sampler = RegisterNumber(in.Read());
    if (!m_pixelShader) {
        Error("Sampling from VS not possible!");
    } else if (!m_caps.hasNVFragmentProgram2) {
        Error("TEXLDL not supported in pixel shaders on this system");
    } else {
        AddOption("NV_fragment_program2");
        Sample(std::move(lookup));
    }
}

// The matrix and the luminance of bump maps aren't applied.
void ARBTranslator::TranslateTexbem(ShaderTokenReader& in) {
    // Peeked, because the same token is read again for the destination's name.
    const unsigned reg = RegisterNumber(in.Peek());
    const std::string destination = GetDestinationName(in.Read());
    UseRegister(D3DSPR_TEXTURE, RegisterNumber(in.Read()));
    Sample({.sampler = reg, .destination = destination, .coordinate = Concat(" T", reg)});
}

// A dependent lookup: the coordinate is the result in an earlier t register, with two of its
// components chosen by the swizzle.
void ARBTranslator::TranslateTexreg(std::string_view components, ShaderTokenReader& in) {
    const DWORD token = in.Read();
    Sample({.sampler = RegisterNumber(token),
            .destination = GetDestinationName(token),
            .coordinate = Concat(" t", RegisterNumber(in.Read()), components),
            .mask = D3DShader_GetWritemaskString(token)});
}

void ARBTranslator::TranslateTexdepth(ShaderTokenReader& in) {
    // The token is read only to get past it; the instruction works on r5.
    in.Read();
    UseRegister(D3DSPR_TEMP, 5);
    // The depth is red divided by green: 0.3 and 0.6 give 0.5. The reciprocal replaces the green
    // value in r5.
    Emit("RCP r5.g, r5.g;\nMUL result.depth.z, r5.r, r5.g;\n");
}
