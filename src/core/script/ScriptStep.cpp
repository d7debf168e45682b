/*
 * Folds the instructions at the start of a span into one step. ReadStep gathers up to two pushes,
 * tries to join them with a calculation, and otherwise settles for a counting pattern, the first
 * push or a single instruction. If the result ends up on top of the stack, ReadUse may also take
 * in the jump or assignment that follows. Positions in a step count from the top as it was before
 * the step, and `instructions` tells how many instructions it replaces, which keeps the run's
 * instruction count right.
 */
#include "core/script/ScriptStep.h"

#include <optional>

namespace {

using Code = std::span<const ScriptInstruction>;

// An operation with one operand is expressed as one with two, whose right side is `constant`.
// `rightType` is what a folded constant must have as its type.
struct Calculation {
    ScriptOperation operation;
    int operands = 2;
    uint8_t rightType = 0;
    int32_t constant = 0; // in place of a second operand
};

// Moves along the enumerators, so it depends on their order: a variant with a constant directly
// follows its plain one.
constexpr ScriptOperation Later(ScriptOperation operation, int steps) {
    return static_cast<ScriptOperation>(static_cast<int>(operation) + steps);
}

// The comparisons are listed in the same order as the comparing jumps.
constexpr int FromComparisonToJump = static_cast<int>(ScriptOperation::UnlessGreaterEqualIntegers) -
                                     static_cast<int>(ScriptOperation::GreaterEqualIntegers);

bool IsComparison(ScriptOperation operation) {
    return operation >= ScriptOperation::GreaterEqualIntegers &&
           operation < ScriptOperation::UnlessGreaterEqualIntegers;
}

// Gives nothing for strings, vectors and other pairs without a row, which then aren't folded.
std::optional<Calculation> FindCalculation(const ScriptInstruction& instruction) {
    using enum ScriptOperation;
    switch (ScriptKey(instruction.opcode, instruction.qualifier)) {
#define SCRIPT_CASE(opcode, types, left, right, result, value)                                               \
    case ScriptKey(ScriptOpcode::opcode, ScriptPair::types):                                                 \
        return Calculation{opcode##types, 2, ScriptMember::right};
        SCRIPT_CALCULATIONS(SCRIPT_CASE)
        SCRIPT_COMPARISONS(SCRIPT_CASE)
#undef SCRIPT_CASE
    case ScriptKey(ScriptOpcode::Not, ScriptType::Integer):
        // These three become calculations with a constant: !a is a == 0, ~a is a ^ -1 (5 gives
        // -6), and -a is a * -1, which wraps for the least integer just as the negation does.
        return Calculation{EqualIntegersConstant, 1, 0, 0};
    case ScriptKey(ScriptOpcode::Complement, ScriptType::Integer):
        return Calculation{BitXorIntegersConstant, 1, 0, -1};
    case ScriptKey(ScriptOpcode::Neg, ScriptType::Integer):
        return Calculation{MulIntegersConstant, 1, 0, -1};
    default:
        return std::nullopt;
    }
}

// Position 0 is the free cell above the top, so it can't be a source.
bool IsCell(int position) {
    return position >= -ScriptStep::Reach && position < 0;
}

bool PopsOne(const ScriptInstruction& instruction) {
    return instruction.opcode == ScriptOpcode::MoveSp && instruction.PoppedCells() == 1;
}

// Pushes a constant, or the copy of one cell. `pushed` more cells lie on the stack than before the step.
bool ReadOperand(const ScriptInstruction& instruction, int pushed, ScriptStep& step) {
    const int type = instruction.qualifier;
    // The instruction counts from a top that earlier operands have raised, but the step doesn't
    // push them. After one push, a copy of cell -3 means cell -2 before the step. A copy of the
    // operand just pushed gives 0 and is refused.
    const int cell = instruction.Cells(0) + pushed;
    step = {.change = 1};
    switch (instruction.opcode) {
    case ScriptOpcode::Const:
        step.operation = ScriptOperation::Load;
        // For a Load, `a` holds the type of the cell and `b` its bits.
        step.a = static_cast<int16_t>(type);
        step.b = instruction.parameters[0];
        return type == ScriptType::Integer || type == ScriptType::Float;
    case ScriptOpcode::Reserve:
        step.operation = ScriptOperation::Load;
        step.a = static_cast<int16_t>(type);
        step.b = type == ScriptType::Object ? static_cast<int32_t>(CVirtualMachineStack::NoObject) : 0;
        return ScriptType::IsPlain(type);
    case ScriptOpcode::CopyTopSp:
        step.operation = ScriptOperation::Copy;
        step.a = static_cast<int16_t>(cell);
        return IsCell(cell) && instruction.Cells(1) == 1;
    default:
        return false;
    }
}

// A calculation whose last operands, `count` of them, never have to reach the stack.
bool ReadCalculation(const ScriptInstruction& instruction, const ScriptStep* operands, int count,
                     ScriptStep& step) {
    const auto calculation = FindCalculation(instruction);
    // With more pushes than operands, the first push would have to stay on the stack, so nothing
    // is joined.
    if (!calculation || count > calculation->operands)
        return false;
    // For two operands, a count of 0 gives -2 (both are on the stack, and the height falls by 1),
    // 1 gives -1 (the height stays) and 2 gives 0 (the height grows by 1). The result replaces the
    // first operand in each case.
    const int first = count - calculation->operands; // where the operands begin on the stack
    step = {.operation = calculation->operation,
            .instructions = static_cast<uint8_t>(count + 1),
            .change = static_cast<int8_t>(first + 1),
            .to = static_cast<int16_t>(first),
            .a = static_cast<int16_t>(first),
            .b = calculation->operands == 2 ? -1 : calculation->constant};
    // The left operand was pushed by a folded instruction. A step reads it from a cell, so a
    // constant on the left can't be folded.
    if (first == 0) {
        if (operands[0].operation != ScriptOperation::Copy)
            return false;
        step.a = operands[0].a;
    }
    if (calculation->operands == 1 || count == 0)
        return true;
    const ScriptStep& right = operands[count - 1];
    if (right.operation == ScriptOperation::Copy) {
        step.b = right.a;
        return true;
    }
    // The right operand is a Load here, so its bits go into the step. A constant of the wrong type
    // is refused, which leaves the calculation unfolded.
    step.operation = Later(step.operation, 1);
    step.b = right.b;
    return right.a == calculation->rightType;
}

// A jump that depends on the step's result, or an assignment of it.
void ReadUse(Code next, ScriptStep& step) {
    const ScriptOpcode opcode = next[0].opcode;
    // Counted from the top before the step, while the instruction counts from the top after it.
    const int cell = next[0].Cells(0) + step.change;
    // The comparison's result is consumed at once, so it isn't stored and the height is one less.
    if (IsComparison(step.operation) && opcode == ScriptOpcode::JumpIfZero) {
        step.operation = Later(step.operation, FromComparisonToJump);
        step.target = next[0].Target();
        step.instructions += 1;
        // The target must lie below the result, and the result must be popped right after. For x =
        // y + 1, the copy, constant, addition, assignment and removal become one step of 5
        // instructions that leaves the height unchanged.
        step.change--;
    } else if (opcode == ScriptOpcode::CopyDownSp && next[0].Cells(1) == 1 && IsCell(cell) &&
               cell < step.to && PopsOne(next[1])) {
        step.to = static_cast<int16_t>(cell);
        step.instructions += 2;
        step.change--;
    }
}

int Change(const ScriptInstruction& counting) {
    return counting.opcode == ScriptOpcode::IncSpInt ? 1 : -1;
}

ScriptStep AddTo(int cell, int number, int instructions) {
    return {.operation = ScriptOperation::AddIntegersConstant,
            .instructions = static_cast<uint8_t>(instructions),
            .to = static_cast<int16_t>(cell),
            .a = static_cast<int16_t>(cell),
            .b = number};
}

// Recognises "i++" whose old value is discarded.
bool IsCounting(Code code, const ScriptStep& operand) {
    const bool counts = code[1].opcode == ScriptOpcode::IncSpInt || code[1].opcode == ScriptOpcode::DecSpInt;
    return counts && code[1].qualifier == ScriptType::Integer && operand.operation == ScriptOperation::Copy &&
           code[1].Cells(0) + 1 == operand.a && PopsOne(code[2]);
}

// An instruction by itself, perhaps with the removal of what it copied.
ScriptStep ReadSingle(Code code) {
    using enum ScriptOperation;
    const ScriptInstruction& instruction = code[0];
    // Used as a number: 1 adds the removal to the step and lowers the height, 0 does neither.
    const int popped = PopsOne(code[1]);
    const int cell = instruction.Cells(0);
    const bool isOneCell = instruction.Cells(1) == 1;
    switch (instruction.opcode) {
    case ScriptOpcode::CopyDownSp:
        if (isOneCell && IsCell(cell))
            return {.operation = Copy,
                    .instructions = static_cast<uint8_t>(1 + popped),
                    .change = static_cast<int8_t>(-popped),
                    .to = static_cast<int16_t>(cell),
                    .a = -1};
        break;
    case ScriptOpcode::CopyTopBp:
        // The offset counts from the base pointer, which is known only at run time, so RunSteps
        // does the range check.
        if (isOneCell)
            return {.operation = LoadGlobal, .change = 1, .b = cell};
        break;
    case ScriptOpcode::CopyDownBp:
        if (isOneCell)
            return {.operation = StoreGlobal,
                    .instructions = static_cast<uint8_t>(1 + popped),
                    .change = static_cast<int8_t>(-popped),
                    .b = cell};
        break;
    case ScriptOpcode::IncSpInt:
    case ScriptOpcode::DecSpInt:
        if (instruction.qualifier == ScriptType::Integer && IsCell(cell))
            return AddTo(cell, Change(instruction), 1);
        break;
    case ScriptOpcode::MoveSp:
        // A removal followed by a return becomes one Return step, which pops the cells as it
        // leaves.
        if (instruction.PoppedCells() > 0 && instruction.PoppedCells() <= ScriptStep::Reach) {
            const bool returns = code[1].opcode == ScriptOpcode::Return;
            return {.operation = returns ? Return : Pop,
                    .instructions = static_cast<uint8_t>(1 + returns),
                    .change = static_cast<int8_t>(-instruction.PoppedCells())};
        }
        break;
    case ScriptOpcode::Jump:
        return {.operation = Jump, .target = instruction.Target()};
    // The Unless steps jump when their condition is false, so a jump on zero is written as "unless
    // a != 0", and its opposite below as "unless a == 0".
    case ScriptOpcode::JumpIfZero:
        return {.operation = UnlessNotEqualIntegersConstant,
                .change = -1,
                .a = -1,
                .target = instruction.Target()};
    case ScriptOpcode::JumpIfNotZero:
        return {
            .operation = UnlessEqualIntegersConstant, .change = -1, .a = -1, .target = instruction.Target()};
    case ScriptOpcode::Call:
        // `b` is the return address, which RunSteps puts on the list of returns and a later Return
        // looks up.
        return {.operation = Call, .b = instruction.End(), .target = instruction.Target()};
    case ScriptOpcode::Return:
        return {.operation = Return};
    default:
        break;
    }
    return {};
}

} // namespace

// Reads as far as code[4]: two pushes, a calculation, and the two instructions that ReadUse looks
// at. The span must reach that far.
ScriptStep ReadStep(Code code) {
    constexpr int mostOperands = 2;
    ScriptStep operands[mostOperands], step;
    int count = 0;
    while (count < mostOperands && ReadOperand(code[count], count, operands[count]))
        count++;
    // A failed attempt may leave the step half filled, but both branches below replace it whole.
    // When two pushes can't be joined, the first alone becomes the step.
    if (!ReadCalculation(code[count], operands, count, step)) {
        if (count > 0 && IsCounting(code, operands[0]))
            step = AddTo(operands[0].a, Change(code[1]), 3);
        else
            step = count > 0 ? operands[0] : ReadSingle(code);
    }
    // The uppermost cell after the step is change - 1 in positions from before it: a push has
    // change 1 and writes cell 0.
    const bool leavesResult = step.to == step.change - 1; // on top of the stack
    // A copy that removes its source may overwrite a text, which must be freed before the value moves on.
    const bool mayOverwriteText = step.operation == ScriptOperation::Copy && step.change < 0;
    if (leavesResult && !mayOverwriteText)
        ReadUse(code.subspan(step.instructions), step);
    return step;
}
