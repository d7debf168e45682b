/*
 * Translates between the names and numbers of shader assembly through three constant tables. A
 * lookup scans for the first row that fits, moves on by a fixed number of rows where the shader
 * version calls for a later form, and copies the result out. The order of rows is therefore part
 * of the logic: a row inserted between two forms of an instruction or register would make these
 * steps land on the wrong one. Usages don't depend on the version and need no step.
 */
#include "direct3d/shaders/ShaderTables.h"

#include "direct3d/shaders/ShaderTokens.h"

namespace {

// In a row's number: the row fits every register of its type. Rows with a number of their own,
// such as oFog with 1, stand for that one register.
constexpr int AnyNumber = -1;

// An instruction that differs between versions has several consecutive rows, the oldest first.
constexpr shaderOpcode_t sOpcodeList[] = {
    {"def", "", 5, D3DSIO_DEF, false},
    {"defi", "", 5, D3DSIO_DEFI, false},
    {"defb", "", 2, D3DSIO_DEFB, false},
    {"dcl", "", 2, D3DSIO_DCL, false},
    {"add", "ADD", 3, D3DSIO_ADD, false},
    {"dp3", "DP3", 3, D3DSIO_DP3, false},
    {"dp4", "DP4", 3, D3DSIO_DP4, false},
    {"dst", "DST", 3, D3DSIO_DST, false},
    {"frc", "FRC", 2, D3DSIO_FRC, false},
    {"lit", "LIT", 2, D3DSIO_LIT, false},
    {"mad", "MAD", 4, D3DSIO_MAD, false},
    {"max", "MAX", 3, D3DSIO_MAX, false},
    {"min", "MIN", 3, D3DSIO_MIN, false},
    {"mov", "MOV", 2, D3DSIO_MOV, false},
    {"mul", "MUL", 3, D3DSIO_MUL, false},
    {"nop", "", 0, D3DSIO_NOP, false},
    {"rcp", "RCP", 2, D3DSIO_RCP, true},
    {"rsq", "RSQ", 2, D3DSIO_RSQ, true},
    {"sge", "SGE", 3, D3DSIO_SGE, false},
    {"slt", "SLT", 3, D3DSIO_SLT, false},
    {"sub", "SUB", 3, D3DSIO_SUB, false},
    {"exp", "EX2", 2, D3DSIO_EXP, true},
    {"expp", "EXP", 2, D3DSIO_EXPP, true},
    {"log", "LG2", 2, D3DSIO_LOG, true},
    {"logp", "LOG", 2, D3DSIO_LOGP, true},
    {"m3x2", "", 3, D3DSIO_M3x2, false},
    {"m3x3", "", 3, D3DSIO_M3x3, false},
    {"m3x4", "", 3, D3DSIO_M3x4, false},
    {"m4x3", "", 3, D3DSIO_M4x3, false},
    {"m4x4", "", 3, D3DSIO_M4x4, false},
    {"abs", "ABS", 2, D3DSIO_ABS, false},
    {"break", "", 0, D3DSIO_BREAK, false},
    {"break_comp", "", 2, D3DSIO_BREAKC, false},
    {"breakp", "", 1, D3DSIO_BREAKP, false},
    {"crs", "XPD", 3, D3DSIO_CRS, false},
    {"lrp", "LRP", 4, D3DSIO_LRP, false},
    {"mova", "", 2, D3DSIO_MOVA, true},
    {"nrm", "", 2, D3DSIO_NRM, false},
    {"pow", "POW", 3, D3DSIO_POW, true},
    {"sgn", "", 4, D3DSIO_SGN, false},
    {"sincos", "", 4, D3DSIO_SINCOS, false},
    {"sincos", "", 2, D3DSIO_SINCOS, false},
    {"call", "", 1, D3DSIO_CALL, false},
    {"callnz", "", 2, D3DSIO_CALLNZ, false},
    {"else", "", 0, D3DSIO_ELSE, false},
    {"endif", "", 0, D3DSIO_ENDIF, false},
    {"endloop", "", 0, D3DSIO_ENDLOOP, false},
    {"endrep", "", 0, D3DSIO_ENDREP, false},
    {"if", "", 1, D3DSIO_IF, false},
    {"if_comp", "", 2, D3DSIO_IFC, false},
    {"label", "", 1, D3DSIO_LABEL, false},
    {"loop", "", 2, D3DSIO_LOOP, false},
    {"rep", "", 1, D3DSIO_REP, false},
    {"ret", "", 0, D3DSIO_RET, false},
    {"setp", "", 3, D3DSIO_SETP, false},
    {"texldl", "", 3, D3DSIO_TEXLDL, false},
    {"bem", "", 3, D3DSIO_BEM, false},
    {"cmp", "", 4, D3DSIO_CMP, false},
    {"cnd", "", 4, D3DSIO_CND, false},
    {"dp2add", "", 4, D3DSIO_DP2ADD, false},
    {"dsx", "", 2, D3DSIO_DSX, false},
    {"dsy", "", 2, D3DSIO_DSY, false},
    {"phase", "", 0, D3DSIO_PHASE, false},
    {"tex", "TEX", 1, D3DSIO_TEX, false},
    {"texld", "TEX", 2, D3DSIO_TEX, false},
    {"texld", "TEX", 3, D3DSIO_TEX, false},
    {"texldd", "", 5, D3DSIO_TEXLDD, false},
    {"texkill", "KIL", 1, D3DSIO_TEXKILL, false},
    {"texcoord", "", 1, D3DSIO_TEXCOORD, false},
    {"texcrd", "", 2, D3DSIO_TEXCOORD, false},
    {"texdepth", "", 1, D3DSIO_TEXDEPTH, false},
    {"texdp3", "", 2, D3DSIO_TEXDP3, false},
    {"texdp3tex", "", 2, D3DSIO_TEXDP3TEX, false},
    {"texm3x2depth", "", 2, D3DSIO_TEXM3x2DEPTH, false},
    {"texm3x2pad", "", 2, D3DSIO_TEXM3x2PAD, false},
    {"texm3x2tex", "", 2, D3DSIO_TEXM3x2TEX, false},
    {"texm3x3", "", 2, D3DSIO_TEXM3x3, false},
    {"texm3x3pad", "", 2, D3DSIO_TEXM3x3PAD, false},
    {"texm3x3spec", "", 3, D3DSIO_TEXM3x3SPEC, false},
    {"texm3x3tex", "", 2, D3DSIO_TEXM3x3TEX, false},
    {"texm3x3vspec", "", 2, D3DSIO_TEXM3x3VSPEC, false},
    {"texreg2ar", "", 2, D3DSIO_TEXREG2AR, false},
    {"texreg2gb", "", 2, D3DSIO_TEXREG2GB, false},
    {"texreg2rgb", "", 2, D3DSIO_TEXREG2RGB, false},
    {"texbem", "", 2, D3DSIO_TEXBEM, false},
    {"texbeml", "", 2, D3DSIO_TEXBEML, false},
};

// The same: each type's registers by version.
constexpr registerEntry_t sRegisterList[] = {
    {"r", D3DSPR_TEMP, AnyNumber, "r"},        {"v", D3DSPR_INPUT, AnyNumber, "v"},
    {"c", D3DSPR_CONST, AnyNumber, "c"},       {"a", D3DSPR_ADDR, AnyNumber, "a"},
    {"t", D3DSPR_TEXTURE, AnyNumber, "t"},     {"t", D3DSPR_TEXTURE, AnyNumber, "T"},
    {"oPos", D3DSPR_RASTOUT, 0, "oPos"},       {"oFog", D3DSPR_RASTOUT, 1, "oFog"},
    {"oPts", D3DSPR_RASTOUT, 2, "oPts"},       {"oD", D3DSPR_ATTROUT, AnyNumber, "oD"},
    {"oT", D3DSPR_TEXCRDOUT, AnyNumber, "oT"}, {"o", D3DSPR_OUTPUT, AnyNumber, "o"},
    {"i", D3DSPR_CONSTINT, AnyNumber, "i"},    {"oC", D3DSPR_COLOROUT, AnyNumber, "oC"},
    {"oDepth", D3DSPR_DEPTHOUT, 0, "oDepth"},  {"s", D3DSPR_SAMPLER, AnyNumber, ""},
    {"b", D3DSPR_CONSTBOOL, AnyNumber, ""},    {"aL", D3DSPR_LOOP, 0, ""},
    {"vFace", D3DSPR_MISCTYPE, 1, "vFace"},    {"vPos", D3DSPR_MISCTYPE, 0, "vPos"},
    {"l", D3DSPR_LABEL, AnyNumber, ""},        {"p", D3DSPR_PREDICATE, AnyNumber, ""},
};

// A usage without a name in ARB programs has a count of 0.
constexpr usageMappingDX9_t sUsageMappingDX9[] = {
    {"position", D3DDECLUSAGE_POSITION, "position", 1},
    {"blendweight", D3DDECLUSAGE_BLENDWEIGHT, "", 0},
    {"blendindices", D3DDECLUSAGE_BLENDINDICES, "", 0},
    {"normal", D3DDECLUSAGE_NORMAL, "", 0},
    {"psize", D3DDECLUSAGE_PSIZE, "pointsize", 1},
    {"texcoord", D3DDECLUSAGE_TEXCOORD, "texcoord", 8},
    {"tangent", D3DDECLUSAGE_TANGENT, "", 0},
    {"binormal", D3DDECLUSAGE_BINORMAL, "", 0},
    {"tessfactor", D3DDECLUSAGE_TESSFACTOR, "", 0},
    {"positiont", D3DDECLUSAGE_POSITIONT, "", 0},
    {"color", D3DDECLUSAGE_COLOR, "color", 1},
    {"fog", D3DDECLUSAGE_FOG, "fogcoord", 1},
    {"depth", D3DDECLUSAGE_DEPTH, "", 0},
    {"sample", D3DDECLUSAGE_SAMPLE, "", 0},
};

bool IsVersion(unsigned version, unsigned major, unsigned minor) {
    return MajorVersion(version) == major && MinorVersion(version) == minor;
}

// From these versions on texture registers are plain inputs.
bool HasTextureInputs(unsigned version) {
    // The minor version decides only below version 2: 1.3 gives false and 1.4 true, while 2.0
    // passes by its major version.
    return MajorVersion(version) >= 2 || MinorVersion(version) >= 4;
}

// Gives a pointer into the table itself, so that callers can step to the rows behind it. It is
// null when no row fits, which has to be tested before a step.
template <class Row, size_t count, class Fits>
const Row* Find(const Row (&table)[count], const Fits& fits) {
    for (const Row& row : table)
        if (fits(row))
            return &row;
    return nullptr;
}

// Writes to out in either case, so a failed lookup leaves no old row behind. A default usage row
// still says D3DDECLUSAGE_POSITION, so only the return value tells a failure.
template <class Row>
bool Copy(const Row* row, Row* out) {
    *out = row ? *row : Row{};
    return row;
}

} // namespace

// The whole name has to match, in lower case and without modifiers: mul is found, mul_sat isn't.
bool D3DShader_FindOpcodeDesc(unsigned version, const std::string& name, shaderOpcode_t* out) {
    const auto* row = Find(sOpcodeList, [&](const auto& row) { return row.name == name; });
    // The name texld finds the row with two operands, which version 1.4 keeps. From version 2 on
    // the next row adds the sampler as a third.
    if (row && row->opcode == D3DSIO_TEX && MajorVersion(version) >= 2)
        ++row;
    // Before version 3 sincos takes two constants as further sources, hence four operands against
    // two.
    if (row && row->opcode == D3DSIO_SINCOS && MajorVersion(version) == 3)
        ++row;
    return Copy(row, out);
}

// The opcode may be a whole instruction token, as only its opcode bits are compared: 0x03000042
// finds D3DSIO_TEX.
bool D3DShader_FindOpcodeDesc(unsigned version, unsigned opcode, shaderOpcode_t* out) {
    const auto* row = Find(sOpcodeList, [&](const auto& row) { return row.opcode == Opcode(opcode); });
    // Goes from texcoord with one operand to texcrd with two. The lookup by name needs no such
    // step, as the names differ.
    if (row && row->opcode == D3DSIO_TEXCOORD && IsVersion(version, 1, 4))
        ++row;
    // The first match is tex with one operand. Version 1.4 moves one row on, to texld with two;
    // version 2 and later move two rows on, to texld with three.
    if (row && row->opcode == D3DSIO_TEX)
        row += MajorVersion(version) >= 2 ? 2 : IsVersion(version, 1, 4) ? 1 : 0;
    if (row && row->opcode == D3DSIO_SINCOS && MajorVersion(version) == 3)
        ++row;
    return Copy(row, out);
}

bool D3DShader_FindRegisterDesc(unsigned version, const std::string& name, registerEntry_t* out) {
    const auto* row = Find(sRegisterList, [&](const auto& row) { return row.name == name; });
    // The two rows of t differ only in the ARB name: t up to version 1.3, T from 1.4 on.
    if (row && row->type == D3DSPR_TEXTURE && HasTextureInputs(version))
        ++row;
    return Copy(row, out);
}

bool D3DShader_FindRegisterDesc(unsigned version, D3DSHADER_PARAM_REGISTER_TYPE type, int number,
                                registerEntry_t* out) {
    const auto* row = Find(sRegisterList, [&](const auto& row) {
        // Some types hold several registers that only the number tells apart: D3DSPR_RASTOUT with
        // 1 gives oFog, with 3 no row.
        return row.type == type && (row.number == AnyNumber || row.number == number);
    });
    // D3DSPR_ADDR and D3DSPR_TEXTURE are the same value, so the row of a is found first. A vertex
    // shader keeps it; a pixel shader moves one row on to t, or two from version 1.4 on, where the
    // ARB name is T.
    if (row && type == D3DSPR_TEXTURE && IsPixelShader(version))
        row += HasTextureInputs(version) ? 2 : 1;
    // D3DSPR_OUTPUT shares its value with D3DSPR_TEXCRDOUT, whose row oT comes first; version 3
    // takes the row of o behind it.
    if (row && type == D3DSPR_OUTPUT && MajorVersion(version) == 3)
        ++row;
    return Copy(row, out);
}

bool D3DShader_FindUsageDesc(D3DDECLUSAGE usage, usageMappingDX9_t* out) {
    return Copy(Find(sUsageMappingDX9, [&](const auto& row) { return row.usage == usage; }), out);
}

// The name has to come without its index: texcoord is found, texcoord1 isn't.
bool D3DShader_FindUsageDesc(std::string_view name, usageMappingDX9_t* out) {
    return Copy(Find(sUsageMappingDX9, [&](const auto& row) { return row.name == name; }), out);
}

// False doesn't mean that an instruction can't write to the register: temporaries are destinations
// too and give false.
bool D3DShader_IsOutputReg(int type) {
    switch (type) {
    case D3DSPR_RASTOUT:
    case D3DSPR_ATTROUT:
    case D3DSPR_TEXCRDOUT:
    case D3DSPR_COLOROUT:
    case D3DSPR_DEPTHOUT:
        return true;
    default:
        return false;
    }
}
