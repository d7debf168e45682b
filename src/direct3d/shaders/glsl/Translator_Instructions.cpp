/*
 * Translates arithmetic, definitions and flow control into statements of the body.
 * TranslateInstruction offers each instruction to the arithmetic, flow control and texture
 * translators in turn, then handles the rest itself. Most arithmetic comes from a table of
 * expression patterns: the destination is read first, then the sources in token order, and Assign
 * puts the finished expression into a statement. Reading an operand can also register temporaries,
 * varyings and helpers, so operands must be read once and in order. The depths of open if and rep
 * blocks set the indentation and the names of loop counters.
 */
#include "direct3d/shaders/glsl/Translator.h"

#include <bit>

#include "direct3d/shaders/ShaderTables.h"
#include "direct3d/shaders/TextFormat.h"
#include "direct3d/shaders/TextPieces.h"
#include "direct3d/shaders/glsl/Settings.h"

namespace GLSLTranslator {

namespace {

// An instruction that is one expression of its sources.
struct Operation {
    unsigned opcode;
    std::string_view sources;    // The form of each: v Vector, s Scalar, c Component.
    std::string_view expression; // $0 to $2 stand for the sources.
    bool isFloat = false;        // Gives one component.
};

// Sources are put in as they are, without parentheses of their own; GetSourceOperand has already
// wrapped those with a modifier. The order may differ from the tokens: lrp blends from its third
// source to its second by its first, hence mix($2, $1, $0).
constexpr Operation Operations[] = {
    // Addresses are truncated where they are used; neither mov nor mova rounds.
    {D3DSIO_MOV, "c", "$0"},
    {D3DSIO_MOVA, "c", "$0"},
    {D3DSIO_ADD, "vv", "$0 + $1"},
    {D3DSIO_SUB, "vv", "$0 - $1"},
    {D3DSIO_MAD, "vvv", "$0 * $1 + $2"},
    {D3DSIO_MUL, "vv", "$0 * $1"},
    {D3DSIO_RCP, "s", "1.0 / $0", true},
    {D3DSIO_RSQ, "s", "inversesqrt($0)", true},
    {D3DSIO_DP3, "vv", "dot(vec3($0), vec3($1))", true},
    {D3DSIO_DP4, "vv", "dot($0, $1)", true},
    {D3DSIO_MIN, "vv", "min($0, $1)"},
    {D3DSIO_MAX, "vv", "max($0, $1)"},
    {D3DSIO_SLT, "vv", "vec4(lessThan($0, $1))"},
    {D3DSIO_SGE, "vv", "vec4(greaterThanEqual($0, $1))"},
    {D3DSIO_EXP, "s", "exp2($0)", true},
    {D3DSIO_LOG, "s", "log2(abs($0))", true},
    {D3DSIO_LOGP, "s", "log2(abs($0))", true},
    {D3DSIO_LIT, "v", "litfunc($0)"},
    {D3DSIO_LRP, "vvv", "mix($2, $1, $0)"},
    {D3DSIO_FRC, "v", "fract($0)"},
    {D3DSIO_POW, "ss", "pow(abs($0), $1)", true},
    {D3DSIO_ABS, "v", "abs($0)"},
    {D3DSIO_CND, "ccc", "cnd($0, $1, $2)"},
    {D3DSIO_CMP, "ccc", "cmp($0, $1, $2)"},
    {D3DSIO_DP2ADD, "vvs", "dot(vec2($0), vec2($1)) + $2", true},
    {D3DSIO_DSX, "v", "dFdx($0)"},
    {D3DSIO_DSY, "v", "dFdy($0)"},
};
constexpr Operation Expp = {D3DSIO_EXPP, "s", "exp2($0)", true};
constexpr Operation ExppOfVersion1 = {D3DSIO_EXPP, "s", "expp_vs_1_1($0)"};

// Only expp depends on the version: in version 1 its helper gives a vector, later it is a plain
// exp2 with one component. Null means that the opcode isn't in the table, and nothing has been
// read yet.
const Operation* FindOperation(unsigned opcode, unsigned major) {
    if (opcode == D3DSIO_EXPP)
        return major == 1 ? &ExppOfVersion1 : &Expp;
    for (const auto& operation : Operations)
        if (operation.opcode == opcode)
            return &operation;
    return nullptr;
}

// A $ must be followed by a digit from 0 to 2. Inserted sources aren't searched again. "$0 * $1 +
// $2" with r0, r1 and r2 becomes "r0 * r1 + r2".
std::string FillIn(std::string_view expression, const std::string (&sources)[3]) {
    std::string text;
    text.reserve(64);
    for (size_t i = 0; i < expression.size(); ++i) {
        if (expression[i] == '$')
            text += sources[expression[++i] - '0'];
        else
            text += expression[i];
    }
    return text;
}

bool IsTextureMatrix(unsigned opcode) {
    return opcode == D3DSIO_TEXM3x2PAD || opcode == D3DSIO_TEXM3x2TEX || opcode == D3DSIO_TEXM3x3PAD ||
           opcode == D3DSIO_TEXM3x3VSPEC;
}

} // namespace

bool Translator::TranslateInstruction(DWORD instruction, ShaderTokenReader& in) {
    const unsigned opcode = Opcode(instruction);
    // The rows of a matrix must follow each other directly. Any other instruction drops the
    // waiting ones, so that they can't end up in a later matrix.
    if (!IsTextureMatrix(opcode))
        m_pads.clear();
    if (TranslateArithmetic(opcode, in) || TranslateFlowControl(instruction, in) ||
        TranslateTextureInstruction(instruction, in))
        return true;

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
    default:
        return Refuse(opcode, in);
    }
}

// An unknown opcode ends the translation. A known one only leaves an error: its remaining tokens
// are skipped and the translation goes on, which gathers further errors.
bool Translator::Refuse(unsigned opcode, ShaderTokenReader& in) {
    shaderOpcode_t description;
    if (!D3DShader_FindOpcodeDesc(m_version, opcode, &description)) {
        Error(stringf("Unknown opcode: %08x", opcode));
        return false;
    }
    Error(Concat("Unimplemented opcode '", description.name, "'"));
    in.Read(in.Left());
    return true;
}

bool Translator::TranslateArithmetic(unsigned opcode, ShaderTokenReader& in) {
    switch (opcode) {
    case D3DSIO_DST:
        TranslateDst(in);
        return true;
    case D3DSIO_NRM:
        TranslateNrm(in);
        return true;
    case D3DSIO_SINCOS:
        TranslateSinCos(in);
        return true;
    }
    const Operation* operation = FindOperation(opcode, m_major);
    if (!operation)
        return false;

    const Destination destination = GetDestOperand(in);
    std::string sources[3];
    bool isFloat = operation->isFloat;
    for (size_t i = 0; i < operation->sources.size(); ++i) {
        auto form = static_cast<SourceForm>(operation->sources[i]);
        // With a single destination component, only the matching source component is taken: mov
        // r0.y, r1.zwxy gives "r0.y = r1.w". With several, the whole vector is used and Assign
        // cuts it: mov r0.xy, r1.zwxy gives "r0.xy = vec2(r1.zwxy)".
        if (form == SourceForm::Component) {
            isFloat = destination.scalar;
            form = destination.scalar ? form : SourceForm::Vector;
        }
        sources[i] = GetSourceOperand(in, form, destination.component);
    }
    std::string expression = FillIn(operation->expression, sources);
    // The settings cap large results: 1.0 / 0.00001 would be 100000 and becomes 65535.
    if ((opcode == D3DSIO_RCP && GetSettings().preventDivideByZero) ||
        (opcode == D3DSIO_RSQ && GetSettings().preventDivideByZeroInverseSqrt))
        expression = Concat("min(", expression, ", 65535.0)");
    RequestForOperation(opcode);
    Assign(destination, expression, isFloat);
    return true;
}

void Translator::RequestForOperation(unsigned opcode) {
    switch (opcode) {
    case D3DSIO_LIT:
        m_helpers.Add(Helper::litfunc);
        break;
    case D3DSIO_EXPP:
        if (m_major == 1)
            m_helpers.Add(Helper::expp_vs_1_1);
        break;
    // In version 1.4 cnd tests each component, before that one component decides for all.
    case D3DSIO_CND:
        m_helpers.Add(m_minor == 4 ? Helper::cndPerComponent : Helper::cndFirstComponent);
        break;
    case D3DSIO_CMP:
        m_helpers.Add(GetSettings().useAlternateCMPImpl ? Helper::cmpPerComponent : Helper::cmpMix);
        break;
    case D3DSIO_DSX:
    case D3DSIO_DSY:
        AddRequiredExtension("GL_OES_standard_derivatives");
        break;
    }
}

void Translator::TranslateDst(ShaderTokenReader& in) {
    const Destination destination = GetDestOperand(in);
    // The token is needed for its swizzle, but GetSourceOperand consumes it, so it is peeked at
    // first. For r1 and r2 without swizzles the result is "vec4(1.0, (r1).y * (r2).y, (r1).z,
    // (r2).w)".
    const DWORD first = in.Peek();
    const std::string a = GetSourceOperand(in, SourceForm::Raw);
    const DWORD second = in.Peek();
    const std::string b = GetSourceOperand(in, SourceForm::Raw);
    Assign(destination,
           Concat("vec4(1.0, (", a, ").", GetComponent(first, 1), " * (", b, ").", GetComponent(second, 1),
                  ", (", a, ").", GetComponent(first, 2), ", (", b, ").", GetComponent(second, 3), ")"));
}

void Translator::TranslateNrm(ShaderTokenReader& in) {
    const Destination destination = GetDestOperand(in);
    const DWORD token = in.Peek();
    const std::string source = GetSourceOperand(in, SourceForm::Raw);
    // If w is written too, it is divided by the length of xyz like the others, which needs all
    // four components. Otherwise a w of 0.0 keeps the fourth component out of the length.
    if (destination.mask & 8) {
        const std::string vector = source + GetSwizzleString(token);
        Assign(destination, Concat(vector, " / length(vec3(", vector, "))"));
        return;
    }
    Assign(destination,
           Concat("vec3(normalize(vec4(", source, '.', GetComponent(token, 0), ", ", source, '.',
                  GetComponent(token, 1), ", ", source, '.', GetComponent(token, 2), ", 0.0)))"));
}

void Translator::TranslateSinCos(ShaderTokenReader& in) {
    const Destination destination = GetDestOperand(in);
    const std::string angle = GetSourceOperand(in, SourceForm::Scalar);
    // Up to version 2 two constants for the polynomial follow.
    if (m_major <= 2)
        in.Read(2);
    // The cosine goes to x and the sine to y. The helper gives both as a vector; a single one is a
    // float, which Assign widens if need be.
    const bool cosine = destination.mask & 1;
    const bool sine = destination.mask & 2;
    if (cosine && sine)
        m_helpers.Add(Helper::sincos);
    const std::string_view function = cosine && sine ? "sincos(" : cosine ? "cos(" : "sin(";
    Assign(destination, Concat(function, angle, ')'), !(cosine && sine));
}

void Translator::TranslateDef(unsigned opcode, ShaderTokenReader& in) {
    const unsigned reg = RegisterNumber(in.Read());
    std::array<DWORD, 4> value;
    for (DWORD& component : value)
        component = in.Read();
    // The tokens hold the bits of the values: 0x3F800000 is 1.0 for def, but the integer
    // 1065353216 for defi. The array's type selects the overload.
    if (opcode == D3DSIO_DEF)
        AddDEFUniform(reg, std::bit_cast<std::array<float, 4>>(value));
    else
        AddDEFUniform(reg, std::bit_cast<std::array<int32_t, 4>>(value));
}

bool Translator::TranslateFlowControl(DWORD instruction, ShaderTokenReader& in) {
    switch (Opcode(instruction)) {
    case D3DSIO_IF:
        Append(m_body, "if (", GetSourceOperand(in, SourceForm::Raw), ") {\n");
        ++m_ifDepth;
        return true;
    case D3DSIO_IFC:
        Append(m_body, "if (", GetComparison(instruction, in), ") {\n");
        ++m_ifDepth;
        return true;
    case D3DSIO_ELSE:
        // The depth stays the same, because one block closes and another opens.
        if (m_ifDepth > 0)
            m_body += "}\nelse\n{\n";
        else
            Error("Encountered D3DSIO_ELSE with no matching IF");
        return true;
    case D3DSIO_ENDIF:
        EndBlock(m_ifDepth, "Encountered D3DSIO_ENDIF with no matching IF");
        return true;
    case D3DSIO_REP:
        StartRep(in);
        return true;
    case D3DSIO_ENDREP:
        EndBlock(m_repDepth, "Encountered D3DSIO_ENDREP with no matching REP");
        return true;
    case D3DSIO_BREAKC:
        TranslateBreak(instruction, in);
        return true;
    default:
        return false;
    }
}

void Translator::StartRep(ShaderTokenReader& in) {
    // Named by depth, so nested loops don't share a counter, while loops that follow each other
    // reuse it. The count is copied because the loop counts down and a uniform can't be written. A
    // count of 3 runs three times, 0 or less not at all.
    const std::string counter = Concat("rep", m_repDepth);
    m_loopCounters.insert(counter);
    Append(m_body, counter, " = ", GetSourceOperand(in, SourceForm::Scalar), ";\n");
    Append(m_body, "for ( ; ", counter, " > 0; ", counter, "--) {\n");
    ++m_repDepth;
}

void Translator::TranslateBreak(DWORD instruction, ShaderTokenReader& in) {
    // Read before the check, so that the operands are consumed even if the break is refused.
    const std::string comparison = GetComparison(instruction, in);
    if (m_repDepth == 0) {
        Error("Encountered D3DSIO_BREAKC with no pending REP");
        return;
    }
    m_body.append(m_repDepth, '\t');
    Append(m_body, "if (", comparison, ") break;\n");
}

void Translator::EndBlock(unsigned& depth, std::string_view error) {
    // Without an open block nothing is written, and the unsigned depth can't wrap around.
    if (depth == 0) {
        Error(error);
        return;
    }
    m_body += "}\n";
    --depth;
}

std::string Translator::GetComparison(DWORD instruction, ShaderTokenReader& in) {
    // Indexed by the three comparison bits of the instruction. The values 0 and 7 have no operator
    // and are reported.
    constexpr std::string_view operators[] = {"", ">", "==", ">=", "<", "!=", "<=", ""};
    const std::string_view comparison =
        operators[(instruction & D3DSHADER_COMPARISON_MASK) >> D3DSHADER_COMPARISON_SHIFT];
    if (comparison.empty())
        Error("Unknown comparison operator!");
    // Read in a statement of its own: C++ doesn't fix the order in which arguments are evaluated,
    // and the left operand's tokens come first.
    const std::string left = GetSourceOperand(in, SourceForm::Scalar);
    return Concat(left, ' ', comparison, ' ', GetSourceOperand(in, SourceForm::Scalar));
}

void Translator::Assign(const Destination& destination, std::string_view expression, bool isFloat) {
    // A float fits a scalar destination as it is, so even the conversion is dropped. Otherwise it
    // is widened to four components and then cut to the mask: "r0.xy = vec2(vec4(1.0 / r1.x));".
    const bool widen = isFloat && !destination.scalar;
    const Modifier conversion = isFloat && destination.scalar ? Modifier{} : destination.conversion;

    m_body.append(m_ifDepth + m_repDepth, '\t');
    Append(m_body, destination.text, " = ", conversion.before, widen ? "vec4(" : "");
    // The modifiers open from the outermost and close from the innermost. A doubled and saturated
    // sum becomes "imod_sat(imod_x2(r0 + r1))". They stand inside the widening, so their helpers
    // may get a float as well as a vector.
    for (auto modifier = destination.modifiers.rbegin(); modifier != destination.modifiers.rend(); ++modifier)
        m_body += modifier->before;
    m_body += expression;
    for (const Modifier& modifier : destination.modifiers)
        m_body += modifier.after;
    Append(m_body, widen ? ")" : "", conversion.after, ";\n");
}

} // namespace GLSLTranslator
