/*
 * Walks byte code from one place on, tracking what each register stands for, and emits steps only
 * where work is left for run time. The constructor takes the types of the cells from the stack;
 * Build then passes one instruction after another to Follow, which moves the place along through
 * jumps, calls and returns. A jump on an unknown condition becomes a branch with exit steps of its
 * own, made from the state at that moment. Finish gives the trace away, so a builder serves for
 * one Build.
 */
#include "core/script/ScriptTraceBuilder.h"

#include <algorithm>
#include <bit>

namespace {

// A trace of fewer instructions costs more than it saves.
constexpr int SHORTEST = 3;

// Behind the end of any code, and safe to add to a place.
constexpr int MAXIMUM_JUMP = 1 << 30;

// The comparisons of integers come first, each before its opposite, and each in two forms.
constexpr bool IsComparison(TraceOperation operation, bool opposite) {
    // Comparisons of floats have no opposite to swap in: with a NaN, a < b and a >= b are both
    // false.
    const auto last = opposite ? TraceOperation::GreaterConstant : TraceOperation::FloatLessEqualConstant;
    return operation >= TraceOperation::Equal && operation <= last;
}

constexpr TraceOperation Unless(TraceOperation comparison, bool opposite) {
    const int index = static_cast<int>(comparison) - static_cast<int>(TraceOperation::Equal);
    // The register and constant forms alternate, so opposites lie two apart: LessConstant has
    // index 7, and 7 ^ 2 = 5 is GreaterEqualConstant.
    return static_cast<TraceOperation>(static_cast<int>(TraceOperation::UnlessEqual) +
                                       (opposite ? index ^ 2 : index));
}
static_assert(Unless(TraceOperation::LessConstant, true) == TraceOperation::UnlessGreaterEqualConstant);
static_assert(Unless(TraceOperation::Greater, true) == TraceOperation::UnlessLessEqual);

} // namespace

ScriptTraceBuilder::ScriptTraceBuilder(std::span<const char> code, std::span<const int16_t> visits,
                                       const ScriptRun& run)
    : m_code(code)
    , m_visits(visits)
    , m_run(run) {
    const int height = run.stack.GetStackPointer();
    for (int i = -std::min(height, Below); i < 0; ++i) {
        const auto type = static_cast<uint8_t>(run.stack.GetType(height + i));
        // With 50 cells on the stack, register -1 is cell 49 and the loop begins at -50.
        At(i) = {{Value::Own, type, i}, type};
    }
}

std::unique_ptr<ScriptTrace> ScriptTraceBuilder::Build(int start) {
    m_start = start;
    for (int place = start; !m_ended;) {
        ScriptInstruction instruction;
        const bool readable = ReadInstruction(m_code, place, instruction) == ScriptError::None;
        m_instructions++;
        if (readable && m_instructions <= MaximumInstructions && Follow(instruction, place))
            continue;
        // Counted beforehand, so that an end emitted within Follow includes its own instruction. A
        // refused one hasn't run: the count goes back, and the exit leads to its place, which
        // Follow must therefore leave unchanged on failure.
        m_instructions--;
        Leave(m_steps, place);
        break;
    }
    return m_instructions < SHORTEST ? nullptr : Finish();
}

// --- Registers

bool ScriptTraceBuilder::Use(int position) {
    if (position < -Below || position >= m_top || !ScriptType::IsPlain(At(position).value.type))
        return false;
    // Finish makes a guard of each marked cell. Registers from 0 on are pushed by the trace itself
    // and need none.
    if (position < 0)
        m_used.set(position + Below);
    m_trace->lowest = std::min(m_trace->lowest, position);
    return true;
}

void ScriptTraceBuilder::Push(const Value& value) {
    At(m_top++).value = value;
    m_trace->highest = std::max(m_trace->highest, m_top);
}

ScriptTraceBuilder::Value ScriptTraceBuilder::Pop() {
    // Registers under the lowest top were never popped, so they hold their own values. Only those
    // from it on can be mere names, which is why FreeCopiesOf and StoreValues start there.
    m_lowestTop = std::min(m_lowestTop, --m_top);
    return At(m_top).value;
}

// The register is about to change: what stands for its old value takes a copy.
bool ScriptTraceBuilder::FreeCopiesOf(int position) {
    bool any = false;
    // A copy always names a register below itself, so the search can begin above the position.
    for (int i = std::max(m_lowestTop, position + 1); i < m_top; ++i) {
        Value& value = At(i).value;
        if (value.kind != Value::Copy || value.data != position)
            continue;
        Emit(TraceOperation::Move, i, position, 0);
        value = {Value::Own, value.type, i};
        any = true;
    }
    return any;
}

void ScriptTraceBuilder::Copy(int from, int to) {
    const Value value = At(from).value;
    if (value.kind != Value::Constant && value.data == to)
        return;
    const bool moved = FreeCopiesOf(to);
    // Lets the calculation write straight to the destination. If the last step put a sum in
    // register 2 and it is copied to -3, the step now writes -3, and 2 becomes a copy of it that
    // costs a Move only if still needed. The source must be the top, as registers above might name
    // it, and not under the lowest top, where StoreValues wouldn't restore it.
    const bool isLastResult = value.kind == Value::Own && from == m_top - 1 && from >= m_lowestTop &&
                              !moved && to < from && !m_steps.empty() &&
                              HasResult(m_steps.back().operation) && m_steps.back().to == from;
    if (isLastResult) {
        m_steps.back().to = static_cast<int16_t>(to);
        At(from).value = {Value::Copy, value.type, to};
    } else {
        Store(value, to);
    }
    At(to).value = {Value::Own, value.type, to};
}

void ScriptTraceBuilder::Store(const Value& value, int position) {
    if (value.kind == Value::Constant)
        Emit(TraceOperation::Load, position, 0, value.data);
    else
        Emit(TraceOperation::Move, position, value.data, 0);
}

// An operand that must stand in a register: in this one, when it is a constant.
ScriptTraceBuilder::Value ScriptTraceBuilder::InRegister(const Value& value, int position) {
    if (value.kind != Value::Constant)
        return value;
    Store(value, position);
    return {Value::Own, value.type, position};
}

ScriptTraceBuilder::Value ScriptTraceBuilder::AsFloat(const Value& value, int position) {
    if (value.type == ScriptType::Float)
        return value;
    // Converted now rather than at run time. Constants travel as 32 bits, so the integer 1 becomes
    // the bits of 1.0f, 1065353216.
    if (value.kind == Value::Constant)
        return {Value::Constant, ScriptType::Float, std::bit_cast<int32_t>(static_cast<float>(value.data))};
    Emit(TraceOperation::ToFloat, position, value.data, 0);
    return {Value::Own, ScriptType::Float, position};
}

// --- The way through the code

bool ScriptTraceBuilder::Follow(const ScriptInstruction& instruction, int& place) {
    const int next = place + instruction.length;
    // A place outside the code ends the trace, and the interpreter reports it.
    const int target = place + std::clamp(instruction.parameters[0], -MAXIMUM_JUMP, MAXIMUM_JUMP);
    switch (instruction.opcode) {
    case ScriptOpcode::Jump:
        return Jump(target, place);
    case ScriptOpcode::JumpIfZero:
        return JumpIf(true, target, next, place);
    case ScriptOpcode::JumpIfNotZero:
        return JumpIf(false, target, next, place);
    case ScriptOpcode::Call:
        return Call(target, next, place);
    case ScriptOpcode::Return:
        return Return(place);
    default:
        if (!Translate(instruction))
            return false;
        place = next;
        return true;
    }
}

// A jump back ends the trace: each loop gets one of its own.
bool ScriptTraceBuilder::Jump(int target, int& place) {
    // Leave turns this into a Loop instead of an Exit if the target is the trace's start and the
    // stack has its old height and types.
    if (target <= place) {
        Leave(m_steps, target);
        m_ended = true;
    }
    place = target;
    return true;
}

bool ScriptTraceBuilder::JumpIf(bool zero, int target, int next, int& place) {
    if (!Use(m_top - 1, ScriptType::Integer))
        return false;
    const Value condition = Pop();
    const bool known = condition.kind == Value::Constant;
    // A constant condition decides the road for good and needs no branch. Otherwise the busier
    // road wins, and a tie goes on without the jump.
    const bool jumps = known ? (condition.data == 0) == zero : VisitsOf(target) > VisitsOf(next);
    // For JumpIfZero with the jump as the main road, the condition is zero there, so the branch
    // leaves when it isn't: true != true gives false.
    if (!known)
        Branch(condition, jumps != zero, jumps ? next : target);
    return Jump(jumps ? target : next, place);
}

int ScriptTraceBuilder::VisitsOf(int place) const {
    // The cast turns a negative place into a huge one, so it counts as unvisited too.
    return static_cast<size_t>(place) < m_visits.size() ? m_visits[place] : 0;
}

// Leaves the main road when the condition is zero, or when it isn't.
void ScriptTraceBuilder::Branch(const Value& condition, bool zero, int target) {
    TraceStep branch{zero ? TraceOperation::UnlessNotEqualConstant : TraceOperation::UnlessEqualConstant, 0,
                     static_cast<int16_t>(condition.data), 0, 0};
    // A comparison made only for this jump merges with it. The condition is popped already, so its
    // register is m_top, and nothing else needs the result. Less followed by leaving on zero
    // becomes UnlessLess; leaving on non-zero gives UnlessGreaterEqual.
    const bool isLastResult = condition.kind == Value::Own && condition.data == m_top && !m_steps.empty() &&
                              m_steps.back().to == m_top;
    if (isLastResult && IsComparison(m_steps.back().operation, !zero)) {
        branch = m_steps.back();
        branch.operation = Unless(branch.operation, !zero);
        m_steps.pop_back();
    }
    // The size is the index of the branch emitted next. Its distance to the exit stays 0 until
    // Finish knows where the exit steps go.
    m_exits.push_back({m_steps.size(), {}});
    Emit(branch.operation, 0, branch.a, branch.b);
    Leave(m_exits.back().steps, target);
}

bool ScriptTraceBuilder::Call(int target, int returnAddress, int& place) {
    m_returns.push_back(returnAddress);
    m_trace->calls = std::max(m_trace->calls, static_cast<int32_t>(m_returns.size()));
    place = target;
    // Recursion to the start, or the fourth open call, ends the trace. Leave then pushes the
    // return addresses, which exist only in m_returns so far.
    if (target == m_start || m_returns.size() == MaximumCalls) {
        Leave(m_steps, target);
        m_ended = true;
    }
    return true;
}

bool ScriptTraceBuilder::Return(int& place) {
    if (!m_returns.empty()) {
        place = m_returns.back();
        m_returns.pop_back();
        return true;
    }
    // The call came before the trace, so the place to return to is known only at run time. The
    // stack must be complete here, as with Leave.
    StoreValues(m_steps);
    StoreTypes(m_steps);
    Emit(TraceOperation::Return, m_top, m_instructions, 0);
    m_ended = true;
    return true;
}
