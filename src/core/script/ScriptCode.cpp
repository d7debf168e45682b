/*
 * Translates byte code into steps once: it decodes the instructions, marks the jump targets, fuses
 * neighbouring instructions into steps and then links the jumps. m_steps and m_places grow
 * together, one entry a step, while m_numbers leads from a byte offset back to the step that
 * begins there. Jumps are linked last, because a forward jump needs steps that don't exist before.
 */
#include "core/script/ScriptCode.h"

#include <algorithm>

namespace {

// Stops at the first instruction that can't be decoded, so the steps cover just the code before
// it.
std::vector<ScriptInstruction> ReadInstructions(std::span<const char> bytes) {
    std::vector<ScriptInstruction> instructions;
    ScriptInstruction instruction;
    for (int place = 0; ReadInstruction(bytes, place, instruction) == 0; place = instruction.End())
        instructions.push_back(instruction);
    return instructions;
}

bool HasTarget(ScriptOpcode opcode) {
    return opcode == ScriptOpcode::Jump || opcode == ScriptOpcode::Call ||
           opcode == ScriptOpcode::JumpIfZero || opcode == ScriptOpcode::JumpIfNotZero;
}

} // namespace

ScriptCode::ScriptCode(std::span<const char> bytes)
    : m_bytes(bytes.begin(), bytes.end())
    , m_numbers(bytes.size(), NoStep) {
    const std::vector<ScriptInstruction> instructions = ReadInstructions(m_bytes);
    std::vector<bool> isTarget(m_bytes.size());
    for (const ScriptInstruction& instruction : instructions) {
        // A negative target, such as the -2 of a jump out of range, becomes a huge size_t and
        // fails the bounds check.
        const int target = instruction.Target();
        if (HasTarget(instruction.opcode) && static_cast<size_t>(target) < isTarget.size())
            isTarget[target] = true;
    }
    for (size_t i = 0; i < instructions.size(); i += m_steps.back().instructions) {
        // A step may fuse instructions only up to the next jump target.
        ScriptInstruction code[ScriptStep::LongestStep];
        std::ranges::fill(code, ScriptInstruction{.opcode = ScriptOpcode::Nop});
        for (size_t k = 0; k < std::size(code) && i + k < instructions.size(); ++k) {
            // A jump must find a step that begins at its target. The first instruction may itself
            // be a target, since the step begins with it.
            if (k > 0 && isTarget[instructions[i + k].place])
                break;
            code[k] = instructions[i + k];
        }
        AddStep(ReadStep(code), code[0].place);
    }
    // The last step hands over to the interpreter, which reports that the code ran out.
    AddStep({}, instructions.empty() ? 0 : instructions.back().End());
    for (ScriptStep& step : m_steps)
        ConnectJump(step);
}

void ScriptCode::AddStep(const ScriptStep& step, int place) {
    // The closing step may stand right behind the last byte, where m_numbers has no entry.
    if (static_cast<size_t>(place) < m_numbers.size())
        m_numbers[place] = static_cast<int32_t>(m_steps.size());
    m_steps.push_back(step);
    m_places.push_back(place);
}

// A jump to an offset where no step begins is left to the interpreter.
void ScriptCode::ConnectJump(ScriptStep& step) const {
    if (!step.Jumps())
        return;
    if (const ScriptStep* target = Find(step.target))
        step.target = static_cast<int32_t>(target - &step);
    else
        step = {};
}
