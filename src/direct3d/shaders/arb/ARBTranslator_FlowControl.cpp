/*
 * Turns Direct3D's comparisons and blocks into ARB program text, with structured blocks for pixel
 * shaders and labels with branches for vertex shaders. m_ifDepth and m_repDepth count the open
 * blocks, so that a stray end is reported. m_branches holds, innermost last, the label that each
 * open vertex block still has to place. A comparison is a SUBC that sets the condition code, which
 * the next instruction tests.
 */
#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/arb/ARBTranslator.h"

namespace {

// GT, EQ, GE, LT, NE and LE are 1 to 6, so opposites add up to 7: GT is 1, and 1 ^ 7 = 6 is LE.
constexpr unsigned OppositeComparison = 7; // Turns each code into that of the opposite.

unsigned GetComparison(DWORD instruction) {
    return (instruction & D3DSHADER_COMPARISON_MASK) >> D3DSHADER_COMPARISON_SHIFT;
}

} // namespace

// False means that no token was read, so the caller can pass the same reader on.
bool ARBTranslator::TranslateFlowControl(DWORD instruction, ShaderTokenReader& in) {
    switch (Opcode(instruction)) {
    case D3DSIO_IFC:
        TranslateIf(instruction, in);
        return true;
    case D3DSIO_ELSE:
        TranslateElse();
        return true;
    case D3DSIO_ENDIF:
        TranslateEndif();
        return true;
    case D3DSIO_REP:
        TranslateRep(in);
        return true;
    case D3DSIO_ENDREP:
        TranslateEndrep();
        return true;
    case D3DSIO_BREAKC:
        TranslateBreak(instruction, in);
        return true;
    default:
        return false;
    }
}

// Fragment programs have blocks. Vertex programs jump over them when the condition fails.
void ARBTranslator::TranslateIf(DWORD instruction, ShaderTokenReader& in) {
    const std::string a = AddOperand(in, 1, true);
    const std::string b = AddOperand(in, 2, true);
    const unsigned comparison = GetComparison(instruction);
    const std::string name = GetConditionalName(comparison);
    // Counted before the check, so that ELSE and ENDIF still find their IF where branching is
    // refused.
    ++m_ifDepth;
    if (!RequestConditionalBranching()) {
        Error("D3DSIO_IFC unimplemented opcode");
        return;
    }
    AddTempRegister("rIFC");
    // Both operands are scalars, so testing the x component is enough.
    Emit("SUBC rIFC,", a, ',', b, ";\n");
    if (m_pixelShader) {
        Emit("IF ", name, ".x;\n");
        return;
    }
    m_branches.push_back(m_nextLabel++);
    Emit("BRA labelif_", m_branches.back(), " (", GetConditionalName(comparison ^ OppositeComparison),
         ".x); # IF ", name, ".x\n");
    ForgetAddress();
}

void ARBTranslator::TranslateElse() {
    if (m_ifDepth == 0) {
        Error("Encountered D3DSIO_ELSE with no matching IF");
    } else if (!RequestConditionalBranching()) {
        Emit("# ELSE\n");
    } else if (m_pixelShader) {
        Emit("ELSE;\n");
    } else {
        // The IF's label is placed here, and a new one takes its place for ENDIF. If IF pushed 4,
        // this emits a branch to 5 and then label 4. The address is forgotten because a failed
        // condition skips the loads in the first block.
        const unsigned label = std::exchange(m_branches.back(), m_nextLabel++);
        Emit("BRA labelif_", m_branches.back(), ";\nlabelif_", label, ": # ELSE\n");
        ForgetAddress();
    }
}

void ARBTranslator::TranslateEndif() {
    if (m_ifDepth == 0) {
        Error("Encountered D3DSIO_ENDIF with no matching IF");
        return;
    }
    --m_ifDepth;
    if (!RequestConditionalBranching()) {
        Emit("# ENDIF\n");
    } else if (m_pixelShader) {
        Emit("ENDIF;\n");
    } else {
        // This is the label from ELSE, or the one from IF if there was no ELSE.
        Emit("labelif_", m_branches.back(), ": # ENDIF\n");
        m_branches.pop_back();
        ForgetAddress();
    }
}

void ARBTranslator::TranslateRep(ShaderTokenReader& in) {
    const std::string count = AddOperand(in, 1, true);
    // Raised even when REP is refused, so that the matching ENDREP isn't reported as stray.
    ++m_repDepth;
    if (!m_pixelShader || !m_caps.hasNVFragmentProgram2) {
        Error("D3DSIO_REP unimplemented opcode");
        return;
    }
    AddOption("NV_fragment_program2");
    Emit("REP", count, ";\n");
}

void ARBTranslator::TranslateEndrep() {
    if (m_repDepth == 0) {
        Error("Encountered D3DSIO_ENDREP with no matching REP");
        return;
    }
    --m_repDepth;
    Emit("ENDREP;\n");
}

void ARBTranslator::TranslateBreak(DWORD instruction, ShaderTokenReader& in) {
    if (m_repDepth == 0) {
        Error("Encountered D3DSIO_BREAKC with no pending REP");
        return;
    }
    const std::string a = AddOperand(in, 1, true);
    const std::string b = AddOperand(in, 2, true);
    const std::string name = GetConditionalName(GetComparison(instruction));
    AddTempRegister("rBRK");
    Emit("SUBC rBRK,", a, ',', b, ";\n");
    Emit("BRK (", name, ".x);\n");
}

std::string ARBTranslator::GetConditionalName(unsigned comparison) const {
    if (const ShaderWord* word = FindShaderWord(sConditionalMappingDX9, comparison))
        return word->arbName;
    Error("Unknown comparison operator!");
    return {};
}

// Makes the next operand reload the address register, whose value is unknown where branches meet.
void ARBTranslator::ForgetAddress() {
    // No component has the number -1, so the next relative operand emits an ARL.
    m_addressComponent = -1;
    m_addressBase = 0;
}
