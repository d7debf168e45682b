/*
 * Translates one Direct3D shader instruction at a time into ARB program text. Texture matrix
 * instructions take their whole token span, while the others share one reader that is offered to
 * flow control, then texture instructions, then the rest. Each translator fetches its operands
 * with AddOperand in token order and then emits its text, because fetching an operand can add
 * instructions that must run before or after it. Definitions go to the declarations instead of the
 * body, and are remembered for naming constants later.
 */
#include <algorithm>
#include <bit>

#include "direct3d/shaders/Disassembler.h"
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/TextFormat.h"
#include "direct3d/shaders/arb/ARBTranslator.h"

namespace {

constexpr int DefinitionSize = 4;

std::string FormatValue(DWORD value) {
    // Nine significant digits are enough to get the same 32-bit float back from the text.
    return stringf("%.9g", MakeFinite(std::bit_cast<float>(value)));
}

// The operand with its sign turned.
std::string Negate(const std::string& operand) {
    // Operands begin with a space, so " -r0.x" loses two characters and becomes " r0.x", while "
    // r0.x" becomes " - r0.x". A second minus is never stacked on the first.
    return operand.starts_with(" -") ? ' ' + operand.substr(2) : " -" + operand;
}

} // namespace

bool ARBTranslator::TranslateInstruction(ShaderTokens instruction) {
    switch (Opcode(instruction[0])) {
    case D3DSIO_TEXM3x2PAD:
    case D3DSIO_TEXM3x2TEX:
    case D3DSIO_TEXM3x2DEPTH:
    case D3DSIO_TEXM3x3PAD:
    case D3DSIO_TEXM3x3TEX:
    case D3DSIO_TEXM3x3SPEC:
    case D3DSIO_TEXM3x3VSPEC:
    case D3DSIO_TEXM3x3:
        return TranslateTextureMatrix(instruction);
    }
    // The opcode token is left out, so the first read gives the first operand. A translator that
    // declines must leave the reader where it was, as the next one starts from the same place.
    ShaderTokenReader in(instruction.subspan(1));
    if (!TranslateFlowControl(instruction[0], in) && !TranslateTextureInstruction(instruction[0], in) &&
        !TranslateOther(instruction[0], in))
        return false;
    // Up to version 1, instructions have no length field.
    if (!in.Ok() || (m_major >= 2 && in.Left() > 0))
        Error("Shader instruction length mismatch");
    return true;
}

bool ARBTranslator::TranslateOther(DWORD instruction, ShaderTokenReader& in) {
    const unsigned opcode = Opcode(instruction);
    switch (opcode) {
    case D3DSIO_NOP:
    case D3DSIO_PHASE:
        return true;
    case D3DSIO_DCL:
        TranslateDcl(in);
        return true;
    case D3DSIO_DEF:
    case D3DSIO_DEFI:
        TranslateDef(opcode, in);
        return true;
    case D3DSIO_MOV:
        TranslateMov(in);
        return true;
    case D3DSIO_MOVA:
        TranslateMova(in);
        return true;
    case D3DSIO_LRP:
        TranslateLrp(in);
        return true;
    case D3DSIO_M4x4:
        // In these names the first digit is the length of the dot product and the second the
        // number of rows, so M3x4 is four DP3.
        ExpandMacro("DP4", 4, in);
        return true;
    case D3DSIO_M4x3:
        ExpandMacro("DP4", 3, in);
        return true;
    case D3DSIO_M3x4:
        ExpandMacro("DP3", 4, in);
        return true;
    case D3DSIO_M3x3:
        ExpandMacro("DP3", 3, in);
        return true;
    case D3DSIO_M3x2:
        ExpandMacro("DP3", 2, in);
        return true;
    case D3DSIO_NRM:
        TranslateNrm(in);
        return true;
    case D3DSIO_SINCOS:
        TranslateSinCos(in);
        return true;
    case D3DSIO_EXPP:
        TranslateExpp(in);
        return true;
    case D3DSIO_LOGP:
        TranslateLogp(in);
        return true;
    case D3DSIO_CND:
        TranslateCnd(in);
        return true;
    case D3DSIO_CMP:
        TranslateCmp(in);
        return true;
    case D3DSIO_DP2ADD:
        TranslateDp2add(in);
        return true;
    case D3DSIO_DSX:
        TranslateDerivative('X', in);
        return true;
    case D3DSIO_DSY:
        TranslateDerivative('Y', in);
        return true;
    }
    shaderOpcode_t description;
    if (!D3DShader_FindOpcodeDesc(m_version, opcode, &description)) {
        Error(stringf("Unknown opcode: %08x", opcode));
        return false;
    }
    if (*description.arbName) {
        TranslateDirectly(description, in);
        return true;
    }
    Error(Concat("Unimplemented opocde '", description.name, "'"));
    // The operands are skipped so that the length check doesn't report a second error for the same
    // instruction.
    in.Read(in.Left());
    return true;
}

// Translates the instructions that have a direct ARB equivalent.
void ARBTranslator::TranslateDirectly(const shaderOpcode_t& description, ShaderTokenReader& in) {
    std::string operands = AddOperand(in, 0);
    for (int i = 1; i < description.operands; ++i) {
        std::string source = AddOperand(in, i, description.scalar);
        // Direct3D applies these to the absolute value, while ARB programs leave negative inputs undefined.
        if (i == 1 && (description.opcode == D3DSIO_LOG || description.opcode == D3DSIO_POW)) {
            AddTempRegister("rTemp1");
            // AddOperand has already queued the source's own modifier, so the ABS comes after it.
            // That modifier may have used rTemp1 as well, which does no harm, as ABS reads it
            // before writing it.
            Append(m_setUp, "ABS rTemp1,", source, ";\n");
            source = " rTemp1.x";
        }
        Append(operands, ',', source);
    }
    Emit(description.arbName, operands, ";\n");
}

void ARBTranslator::TranslateMov(ShaderTokenReader& in) {
    // Address and texture registers share one type number, so the kind of shader has to be checked
    // too. The token is only peeked at, as AddOperand still has to read it.
    const bool isAddress = !m_pixelShader && RegisterType(in.Peek()) == D3DSPR_ADDR;
    const std::string destination = AddOperand(in, 0);
    const std::string source = AddOperand(in, 1, isAddress);
    Emit(isAddress ? "ARL" : "MOV", destination, ',', source, ";\n");
}

// The address waits in a temporary until an operand needs it. Loading it cuts it to a whole number, where
// Direct3D would round.
void ARBTranslator::TranslateMova(ShaderTokenReader& in) {
    AddTempRegister("rAddr");
    AddTempRegister("rAddrPlus");
    // The destination bypasses AddOperand, so the use of a0 is recorded by hand. Without it
    // DeclareTemporaries wouldn't declare a0, and DeclareConstants wouldn't know that constants
    // are indexed.
    UseRegister(D3DSPR_ADDR, 0);
    const std::string mask = D3DShader_GetWritemaskString(in.Read());
    const std::string source = AddOperand(in, 1);
    Emit("MOV rAddr", mask, ',', source, ";\n");
    // a0.x may still hold a component of the old address, so the next relative operand must load
    // it again.
    ForgetAddress();
}

void ARBTranslator::TranslateLrp(ShaderTokenReader& in) {
    const std::string destination = AddOperand(in, 0);
    const std::string factor = AddOperand(in, 1);
    const std::string a = AddOperand(in, 2);
    const std::string b = AddOperand(in, 3);
    if (m_pixelShader) {
        Emit("LRP", destination, ',', factor, ',', a, ',', b, ";\n");
        return;
    }
    AddTempRegister("rLRP");
    // Vertex programs have no LRP, so it is computed as factor * (a - b) + b: with 0.25, 8 and 4
    // that is 0.25 * 4 + 4 = 5. The difference goes to a temporary because the destination may
    // also be one of the sources.
    Emit("SUB rLRP,", a, ',', b, ";\nMAD", destination, ',', factor, ", rLRP,", b, ";\n");
}

void ARBTranslator::TranslateNrm(ShaderTokenReader& in) {
    AddTempRegister("rNorm");
    const std::string destination = AddOperand(in, 0);
    const std::string source = AddOperand(in, 1);
    // For (3, 4, 0) the dot product is 25, its reciprocal root 0.2 and the result (0.6, 0.8, 0).
    // The destination is written last, so it may be the source as well.
    Emit("DP3 rNorm.x,", source, ',', source, ";\nRSQ rNorm.x, rNorm.x;\nMUL", destination, ", rNorm.x,",
         source, ";\n");
}

void ARBTranslator::TranslateSinCos(ShaderTokenReader& in) {
    const std::string destination = AddOperand(in, 0);
    const std::string angle = AddOperand(in, 1, true);
    // Up to version 2 two constants for the polynomial follow.
    if (m_major < 3)
        in.Read(2);
    if (m_pixelShader)
        Emit("SCS", destination, ',', angle, ";\n");
    else
        EmitVertexSinCos(destination, angle);
}

// A polynomial for the cosine. The second component has the angle less a quarter turn, which gives the sine.
void ARBTranslator::EmitVertexSinCos(const std::string& destination, const std::string& angle) {
    // The constants are declared once for each program, since a second declaration of the same
    // name would be an error.
    if (!m_hasSinCosConstants) {
        m_hasSinCosConstants = true;
        AddTempRegister("rSCS0");
        AddTempRegister("rSCS1");
        m_declarations += "PARAM scs0 = { 0.0416666418, -0.5, 1.0, 0.0 };\n"
                          "PARAM scs1 = { 0.159154937, 0.25, 0.5, -0.00138883968 };\n"
                          "PARAM scs2 = { 6.28318548, -3.14159274, -2.52398507e-007, 2.47609005e-005 };\n";
    }
    // The first three instructions bring the angle into the range from -pi to pi: divide by a full
    // turn, add an offset, keep the fraction and scale back. Angle 0 gives x = 0.5, which becomes
    // 0 with cosine 1, and y = 0.25, which becomes -pi/2 with cosine 0, the sine of 0. The rest
    // evaluates the polynomial in the squared angle, from its highest coefficient down to 1.0.
    Emit("MAD rSCS1.xy,", angle, ", scs1.x, scs1.zyzy;\n",
         "FRC rSCS0.xy, rSCS1;\n"
         "MAD rSCS0.xy, rSCS0, scs2.x, scs2.y;\n" // Within half a turn.
         "MUL rSCS0.xy, rSCS0, rSCS0;\n"
         "MAD rSCS1.xy, rSCS0, scs2.z, scs2.w;\n"
         "MAD rSCS1.xy, rSCS0, rSCS1, scs1.w;\n"
         "MAD rSCS1.xy, rSCS0, rSCS1, scs0.x;\n"
         "MAD rSCS1.xy, rSCS0, rSCS1, scs0.y;\n"
         "MAD",
         destination, ", rSCS0, rSCS1, scs0.z;\n");
}

void ARBTranslator::TranslateExpp(ShaderTokenReader& in) {
    const std::string destination = AddOperand(in, 0);
    const std::string source = AddOperand(in, 1, true);
    // In version 1 the result has separate parts, which EXP delivers in the same components. Later
    // versions want the power itself in every written component, so it is copied from z.
    if (m_major < 2) {
        Emit("EXP", destination, ',', source, ";\n");
        return;
    }
    AddTempRegister("rEXPP");
    Emit("EXP rEXPP,", source, ";\nMOV", destination, ", rEXPP.z;\n");
}

void ARBTranslator::TranslateLogp(ShaderTokenReader& in) {
    AddTempRegister("rLOGP");
    const std::string destination = AddOperand(in, 0);
    const std::string source = AddOperand(in, 1, true);
    // LOG puts the logarithm in z and other parts elsewhere, so z is spread over the destination.
    Emit("LOG rLOGP,", source, ";\nMOV", destination, ", rLOGP.z;\n");
}

void ARBTranslator::TranslateCnd(ShaderTokenReader& in) {
    AddTempRegister("rCND");
    const std::string destination = AddOperand(in, 0);
    const std::string condition = AddOperand(in, 1);
    const std::string above = AddOperand(in, 2);
    const std::string otherwise = AddOperand(in, 3);
    // CMP picks its second operand where the first is below zero, so the test "above 0.5" becomes
    // 0.5 - condition < 0. A condition of 0.75 gives -0.25 and picks above, while exactly 0.5
    // gives 0 and picks otherwise.
    Emit("ADD rCND,", Negate(condition), ", 0.5;\nCMP", destination, ", rCND,", above, ',', otherwise, ";\n");
}

void ARBTranslator::TranslateCmp(ShaderTokenReader& in) {
    const std::string destination = AddOperand(in, 0);
    const std::string condition = AddOperand(in, 1);
    const std::string notNegative = AddOperand(in, 2);
    const std::string negative = AddOperand(in, 3);
    // Direct3D names the value for zero and above first, ARB the one for below zero, so the two
    // change places.
    Emit("CMP", destination, ',', condition, ',', negative, ',', notNegative, ";\n");
}

void ARBTranslator::TranslateDp2add(ShaderTokenReader& in) {
    AddTempRegister("rTemp1");
    AddTempRegister("rTemp2");
    const std::string destination = AddOperand(in, 0);
    const std::string a = AddOperand(in, 1);
    const std::string b = AddOperand(in, 2);
    const std::string sum = AddOperand(in, 3);
    // The sum rides along as a third product with 1.0: (1, 2), (3, 4) and 5 give 1*3 + 2*4 + 1*5 =
    // 16. Operand modifiers may already have put a in rTemp1 and b in rTemp2, and each is moved
    // within its own temporary, so neither is lost.
    Emit("MOV rTemp1.xy,", a, ";\nMOV rTemp2.xy,", b, ";\nMOV rTemp1.z, 1.0;\nMOV rTemp2.z,", sum, ";\nDP3",
         destination, ", rTemp1, rTemp2;\n");
}

void ARBTranslator::TranslateDerivative(char direction, ShaderTokenReader& in) {
    const std::string destination = AddOperand(in, 0);
    // Both operands are read before support is checked, so a refusal leaves no tokens behind.
    const std::string source = AddOperand(in, 1);
    if (RequestPartialDerivatives())
        Emit("DD", direction, destination, ',', source, ";\n");
    else
        Error(Concat("DS", direction, " not supported on this system"));
}

void ARBTranslator::TranslateDef(unsigned opcode, ShaderTokenReader& in) {
    const unsigned reg = RegisterNumber(in.Read());
    const bool isFloat = opcode == D3DSIO_DEF;
    std::string values = "{ ";
    for (int i = 0; i < DefinitionSize; ++i) {
        const DWORD value = in.Read();
        Append(values, i ? ", " : "", isFloat ? FormatValue(value) : Concat(std::bit_cast<int32_t>(value)));
    }
    values += " }";
    Append(m_declarations, "PARAM ", isFloat ? 'c' : 'i', reg, " = ", values, ";\n");
    // From here on GetRegisterIndex writes c5 instead of c[5] for this register, so a definition
    // has to come before the instructions that read it. The text is kept because GetConstantArray
    // may repeat it inside the array.
    if (isFloat)
        m_definitions[reg] = values;
}

// One instruction for each row of a matrix.
void ARBTranslator::ExpandMacro(std::string_view rowInstruction, unsigned rows, ShaderTokenReader& in) {
    const ShaderTokens operands = in.Read(3);
    if (operands.empty())
        return;
    // A copy, since the mask and the matrix register change from row to row.
    std::array<DWORD, 3> tokens;
    std::ranges::copy(operands, tokens.begin());
    for (unsigned row = 0; row < rows; ++row) {
        // Row 0 writes x, row 1 writes y and so on, whatever mask the instruction had.
        tokens[0] = (tokens[0] & ~D3DSP_WRITEMASK_ALL) | D3DSP_WRITEMASK_0 << row;
        ShaderTokenReader rowTokens(tokens);
        const std::string destination = AddOperand(rowTokens, 0);
        const std::string vector = AddOperand(rowTokens, 1);
        const std::string matrix = AddOperand(rowTokens, 2);
        Emit(rowInstruction, destination, ',', vector, ',', matrix, ";\n");
        // The register number is in the token's low bits, so adding one moves to the next
        // register: a matrix at c4 is read from c4, c5, c6 and so on.
        ++tokens[2];
    }
}
