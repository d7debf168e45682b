/*
 * Gathers the lines of one shader and refuses those that don't fit its patterns. The first call of
 * Add must bring the version; later calls check the instruction's name, the form of each operand
 * and their number. Declarations and definitions are kept apart from the other instructions, so
 * Finish can put them first, whatever the order in which they came.
 */
#include "kit/formats/ShaderText.h"

#include <algorithm>
#include <regex>

namespace kit {

namespace {

struct InstructionForm {
    size_t operands;
    std::regex name;
};

// The instructions that the device can translate, by their number of operands.
size_t CountOperands(const SourcePlace& place, const std::string& instruction) {
    // The patterns are built once, at the first call. They must match the whole name: "mul_x2_sat"
    // takes 3 operands, while "mul_x3" is refused.
    static const std::string Modifiers = "(_x[248]|_d[248])?(_sat)?";
    static const InstructionForm FORMS[] = {
        {0, std::regex("nop")},
        {1, std::regex("tex|texcoord|texkill|dcl|dcl_(2d|cube)|"
                       "dcl_(position|normal|blendweight|blendindices|texcoord|tangent|color)[0-7]?")},
        {2, std::regex("(mov|mova|rcp|rsq|exp|log|lit|frc|abs|nrm)" + Modifiers +
                       "|texreg2ar|texreg2gb|texm3x2pad|texm3x2tex|texm3x3pad|texm3x3vspec")},
        {3, std::regex("(add|sub|mul|dp3|dp4|dst|min|max|slt|sge|pow)" + Modifiers + "|texld")},
        {4, std::regex("(mad|lrp|cnd|cmp|dp2add)" + Modifiers)},
        {5, std::regex("def")},
    };
    for (const auto& form : FORMS)
        if (std::regex_match(instruction, form.name))
            return form.operands;
    place.Fail("the device has no instruction \"" + instruction + "\"");
}

// An address may only be added to, a complement has no blanks, and ';' would begin a comment.
bool IsRegister(const std::string& operand) {
    // Passes "-c12.xyz", "1-r0" and "c[a0.x+3]". A swizzle keeps to one set of letters, so "r0.xg"
    // fails.
    static const std::regex FORM(R"((-|1-)?(([rvtsa]|oD|oT|oC)\d+|oPos|oFog|oPts|c\d+|c\d*\[a0\.[xyzw](\+\d+)?\]))"
                                 R"((_bias|_bx2|_x2|_abs)?(\.([xyzw]{1,4}|[rgba]{1,4}))?)");
    // The pattern alone would let "1-r0_bias" through.
    const bool complementWithModifier = operand.starts_with("1-") && operand.find('_') != operand.npos;
    return std::regex_match(operand, FORM) && !complementWithModifier;
}

// "-1" and "0.5" pass, but ".5", "1e3" and "1.0f" don't.
bool IsNumber(const std::string& operand) {
    static const std::regex FORM(R"(-?\d+(\.\d+)?)");
    return std::regex_match(operand, FORM);
}

} // namespace

void ShaderText::Add(const SourcePlace& place, const std::string& instruction,
                     const std::vector<std::string>& operands) {
    // An empty version marks a shader that hasn't begun.
    if (m_version.empty()) {
        constexpr std::string_view Versions[] = {"vs_1_1", "vs_2_0", "ps_1_1", "ps_2_0"};
        if (std::ranges::count(Versions, instruction) == 0 || !operands.empty())
            place.Fail("a shader begins with its version, 1_1 or 2_0");
        m_version = instruction;
        return;
    }

    const size_t count = CountOperands(place, instruction);
    const bool defines = instruction == "def";
    std::string line = instruction;
    for (size_t i = 0; i < operands.size(); ++i) {
        // A definition names a register first and then four numbers, as in "def c0, 1, 0, 0, 1".
        if (!(defines && i > 0 ? IsNumber(operands[i]) : IsRegister(operands[i])))
            place.Fail("the assembler would misread \"" + operands[i] + "\"");
        line += (i == 0 ? " " : ", ") + operands[i];
    }
    // This must come before operands[0] is read below: "def" and each "dcl" form need at least one
    // operand.
    if (operands.size() != count)
        place.Fail(instruction + " takes " + std::to_string(count) + " operands");

    if (defines || instruction.starts_with("dcl"))
        AddDeclaration(place, line, operands[0]);
    else
        m_instructions += line + '\n';
}

void ShaderText::AddDeclaration(const SourcePlace& place, const std::string& line, const std::string& reg) {
    // The same line again is dropped, so callers may repeat a declaration. A different line for
    // the same register fails.
    const auto earlier = std::ranges::find(m_declarations, reg, &std::pair<std::string, std::string>::first);
    if (earlier == m_declarations.end())
        m_declarations.emplace_back(reg, line);
    else if (earlier->second != line)
        place.Fail(reg + " is already taken by \"" + earlier->second + "\"");
}

std::string ShaderText::Finish(const SourcePlace& place) const {
    if (m_instructions.empty())
        place.Fail("this shader has no instructions");
    std::string text = m_version + '\n';
    for (const auto& [reg, line] : m_declarations)
        text += line + '\n';
    return text + m_instructions;
}

} // namespace kit
