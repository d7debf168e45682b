// The sequences of version 1 that multiply a coordinate with a matrix, a row an instruction, and sample
// there.

#include "direct3d/shaders/arb/ARBTranslator.h"

namespace {

// Gives 0 for an instruction without operands, so the token isn't read past its end.
unsigned GetDestinationNumber(ShaderTokens instruction) {
    return instruction.size() > 1 ? RegisterNumber(instruction[1]) : 0;
}

std::string_view GetMatrixEndName(unsigned opcode) {
    switch (opcode) {
    case D3DSIO_TEXM3x2TEX:
        return "TEXM3x2TEX";
    case D3DSIO_TEXM3x2DEPTH:
        return "TEXM3x2DEPTH";
    case D3DSIO_TEXM3x3TEX:
        return "TEXM3x3TEX";
    case D3DSIO_TEXM3x3SPEC:
        return "TEXM3x3SPEC";
    case D3DSIO_TEXM3x3VSPEC:
        return "TEXM3x3VSPEC";
    default:
        return "TEXM3x3";
    }
}

} // namespace

// Only a pad can begin a sequence, and the functions for the pads read the rest of it from m_in
// themselves. An end that arrives here therefore had no pad before it.
bool ARBTranslator::TranslateTextureMatrix(ShaderTokens instruction) {
    const unsigned opcode = Opcode(instruction[0]);
    if (opcode == D3DSIO_TEXM3x2PAD)
        return TranslateTexm3x2(instruction);
    if (opcode == D3DSIO_TEXM3x3PAD)
        return TranslateTexm3x3(instruction);
    const std::string_view name = GetMatrixEndName(opcode);
    // The first seven letters name the size: TEXM3x2DEPTH gives TEXM3x2, and so D3DSIO_TEXM3x2PAD.
    Error(Concat("D3DSIO_", name, " must be preceded by D3DSIO_", name.substr(0, 7), "PAD"));
    return false;
}

// Takes the following instruction from m_in as well, so the caller goes on after the whole
// sequence. The pad gives rPad.x and the end rPad.y.
bool ARBTranslator::TranslateTexm3x2(ShaderTokens pad) {
    AddTempRegister("rPad");
    const unsigned first = GetDestinationNumber(pad);
    EmitMatrixRow('x', pad);

    const ShaderTokens end = m_in.ReadItem();
    // A missing instruction counts as the end of the shader, which fails the test below like any
    // other wrong opcode.
    const unsigned opcode = end.empty() ? D3DSIO_END : Opcode(end[0]);
    if (opcode != D3DSIO_TEXM3x2TEX && opcode != D3DSIO_TEXM3x2DEPTH) {
        Error("texm3x2pad must be followed by texm3x2tex or texm3x2depth");
        return false;
    }
    if (!IsMatrixEnd(end, first + 1, "3x2"))
        return false;
    EmitMatrixRow('y', end);
    // The depth form divides the rows instead of sampling: x 1 and y 4 give a depth of 0.25.
    if (opcode == D3DSIO_TEXM3x2TEX)
        Sample({.sampler = first + 1, .destination = Concat(" t", first + 1), .coordinate = " rPad"});
    else
        Emit("RCP rPad.y, rPad.y;\nMUL result.depth.z, rPad.x, rPad.y;\n");
    return true;
}

// Reads the second pad and the end from m_in. The three destinations must be consecutive, such as
// t1, t2 and t3, because the last one names both the sampler and the result.
bool ARBTranslator::TranslateTexm3x3(ShaderTokens pad) {
    AddTempRegister("rPad");
    const unsigned first = GetDestinationNumber(pad);
    EmitMatrixRow('x', pad);

    const ShaderTokens second = m_in.ReadItem();
    if (second.empty() || Opcode(second[0]) != D3DSIO_TEXM3x3PAD) {
        Error("texm3x3pad must be repeated");
        return false;
    }
    if (GetDestinationNumber(second) != first + 1) {
        Error("illegal usage in tex3x3pad");
        return false;
    }
    EmitMatrixRow('y', second);
    return EndTexm3x3(m_in.ReadItem(), first);
}

bool ARBTranslator::EndTexm3x3(ShaderTokens end, unsigned first) {
    const unsigned opcode = end.empty() ? D3DSIO_END : Opcode(end[0]);
    if (opcode != D3DSIO_TEXM3x3TEX && opcode != D3DSIO_TEXM3x3SPEC && opcode != D3DSIO_TEXM3x3VSPEC &&
        opcode != D3DSIO_TEXM3x3) {
        Error("texm3x3pad must be followed by texm3x3, texm3x3spec, texm3x3vspec, or texm3x3tex");
        return false;
    }
    const unsigned last = first + 2;
    if (!IsMatrixEnd(end, last, "3x3"))
        return false;
    EmitMatrixRow('z', end);
    // Without a lookup the product itself is the result. The second MOV has to come last, because
    // the first writes w too.
    if (opcode == D3DSIO_TEXM3x3) {
        Emit("MOV t", last, ", rPad;\nMOV t", last, ".w, 1.0;\n");
        return true;
    }
    // The operands are destination, source and eye vector, so two tokens are skipped to reach the
    // constant. Its type is checked before AddOperand consumes it.
    if (opcode == D3DSIO_TEXM3x3SPEC) {
        ShaderTokenReader in(end.subspan(1));
        in.Read(2);
        if (RegisterType(in.Peek()) != D3DSPR_CONST) {
            Error("third parameter must be a constant register in texm3x3spec");
            return false;
        }
        const std::string eye = AddOperand(in, 2);
        Emit("MOV rEye.xyz,", eye, ";\nMOV rEye.w, 1.0;\n");
    } else if (opcode == D3DSIO_TEXM3x3VSPEC) {
        // Here the eye vector comes from the w components of the three coordinates, which the DP3
        // rows leave out.
        Emit("MOV rEye.x, T", first, ".w;\nMOV rEye.y, T", first + 1, ".w;\nMOV rEye.z, T", last, ".w;\n");
    }
    // Both forms that reflect have filled rEye by now; EmitReflection registers it as a temporary
    // and reads it.
    const bool isReflected = opcode != D3DSIO_TEXM3x3TEX;
    if (isReflected)
        EmitReflection();
    // The three products form a direction, hence a cube as the declared type.
    Sample({.sampler = last,
            .destination = Concat(" t", last),
            .coordinate = isReflected ? " rRFL" : " rPad",
            .declaredType = TextureTypeCube});
    return true;
}

// The product of the register's coordinate with the source, as one component of rPad.
void ARBTranslator::EmitMatrixRow(char component, ShaderTokens instruction) {
    ShaderTokenReader in(instruction.subspan(1));
    // The destination's number also picks the coordinate: a row that writes t2 reads T2.
    const unsigned reg = RegisterNumber(in.Read());
    UseRegister(D3DSPR_TEXTURE, reg);
    const std::string source = AddOperand(in, 1);
    Emit("DP3 rPad.", component, ", T", reg, ',', source, ";\n");
}

// The end must write all components of the expected register. The size only words the message. A
// missing destination counts as 0, which has no mask bits and is refused as well.
bool ARBTranslator::IsMatrixEnd(ShaderTokens instruction, unsigned reg, std::string_view size) {
    const DWORD token = instruction.size() > 1 ? instruction[1] : 0;
    if ((token & D3DSP_WRITEMASK_ALL) != D3DSP_WRITEMASK_ALL)
        Error(Concat("writemask not supported in texm", size, "xxx"));
    else if (RegisterNumber(token) != reg)
        Error(Concat("illegal usage in tex", size, "xxx"));
    else
        return true;
    return false;
}

// Of the vector to the eye about the normal in rPad.
void ARBTranslator::EmitReflection() {
    // Computes 2 * (N.E) / (N.N) * N - E; dividing by N.N spares normalising N. For N (0, 0, 2)
    // and E (0, 1, 1), N.N is 4 and N.E is 2, so the factor is 1 and the result (0, -1, 1).
    AddTempRegister("rEye");
    AddTempRegister("rRFL");
    Emit("DP3 rRFL.w, rPad, rPad;\n"
         "DP3 rRFL.x, rPad, rEye;\n"
         "ADD rRFL.x, rRFL.x, rRFL.x;\n"
         "RCP rRFL.w, rRFL.w;\n"
         "MUL rRFL.x, rRFL.x, rRFL.w;\n"
         "MAD rRFL.xyz, rRFL.x, rPad, -rEye;\n");
}
