/*
 * Ends a trace and puts it together. Leave writes the values and types that so far were only names
 * to the stack, then adds an Exit or a Loop; it serves the main road and side exits alike, without
 * changing what the registers stand for. Finish removes unread results from the exits first, since
 * what they read must survive on the main road, then appends them behind it and turns the cells
 * relied upon into guards.
 */
#include "core/script/ScriptTraceBuilder.h"

#include <algorithm>
#include <cstring>

namespace {

// As many one-byte types as fit the 32 bits of a step's b.
constexpr int TYPES_AT_ONCE = 4;

bool ReadsFirst(TraceOperation operation) {
    return operation < TraceOperation::Load ||
           (operation >= TraceOperation::UnlessEqual && operation <= TraceOperation::StoreBase);
}

// Each operation with two operands is followed by its form with a constant.
bool ReadsSecond(TraceOperation operation) {
    // Counted from the first of the pairs, register forms have even distances: Sub is 2 from Add,
    // SubConstant 3.
    const auto isFirst = [&](TraceOperation first) {
        return (static_cast<int>(operation) - static_cast<int>(first)) % 2 == 0;
    };
    if (operation < TraceOperation::Move)
        return isFirst(TraceOperation::Add);
    return operation >= TraceOperation::UnlessEqual && operation < TraceOperation::StoreBase &&
           isFirst(TraceOperation::UnlessEqual);
}

} // namespace

void ScriptTraceBuilder::Emit(TraceOperation operation, int to, int a, int32_t b) {
    m_steps.push_back({operation, static_cast<int16_t>(to), static_cast<int16_t>(a), 0, b});
}

// Brings the stack to what the interpreter expects, and goes on elsewhere.
void ScriptTraceBuilder::Leave(Steps& steps, int place) {
    StoreValues(steps);
    // Must come before CountKnownTypes, as it may mark more cells as used. A Loop skips the
    // guards, so it is allowed only if no type had to be written.
    const bool sameTypes = !StoreTypes(steps);
    for (const int address : m_returns)
        steps.push_back({TraceOperation::PushReturn, 0, 0, 0, address});
    const bool loops = place == m_start && m_top == 0 && m_returns.empty() && sameTypes;
    steps.push_back({loops ? TraceOperation::Loop : TraceOperation::Exit, static_cast<int16_t>(m_top),
                     static_cast<int16_t>(m_instructions), CountKnownTypes(), place});
}

int16_t ScriptTraceBuilder::CountKnownTypes() const {
    int lowest = m_top;
    // Cells from 0 on were pushed by the trace; those below count until the first without a guard.
    // With the top at 2, and -1 and -2 used but not -3, that makes 4.
    while (lowest > -Below && (lowest > 0 || m_used[lowest - 1 + Below]))
        lowest--;
    return static_cast<int16_t>(m_top - lowest);
}

void ScriptTraceBuilder::StoreValues(Steps& steps) const {
    for (int i = m_lowestTop; i < m_top; ++i) {
        const Value& value = At(i).value;
        const auto to = static_cast<int16_t>(i);
        if (value.kind == Value::Constant)
            steps.push_back({TraceOperation::Load, to, 0, 0, value.data});
        else if (value.kind == Value::Copy)
            steps.push_back({TraceOperation::Move, to, static_cast<int16_t>(value.data), 0, 0});
    }
}

// Writes four types at once. Those that were right already are then relied upon.
bool ScriptTraceBuilder::StoreTypes(Steps& steps) {
    bool any = false;
    for (int i = m_trace->lowest; i < m_top; ++i) {
        if (At(i).value.type == At(i).typeInStack)
            continue;
        uint8_t types[TYPES_AT_ONCE];
        for (int k = 0; k < TYPES_AT_ONCE; ++k) {
            const bool isCell = i + k < m_top;
            types[k] = isCell ? At(i + k).value.type : uint8_t{ScriptType::Integer};
            // If only -2 changed its type, the word rewrites that of -1 as well, with the type
            // seen when the trace was made. The guard ensures that it is still that one.
            if (isCell && i + k < 0)
                m_used.set(i + k + Below);
        }
        int32_t word;
        std::memcpy(&word, types, sizeof word);
        steps.push_back({TraceOperation::SetTypes, static_cast<int16_t>(i), 0, 0, word});
        any = true;
        i += TYPES_AT_ONCE - 1;
    }
    return any;
}

// Takes out the results that nothing reads. Gives the registers that the steps read.
ScriptTraceBuilder::Registers ScriptTraceBuilder::RemoveUnused(Steps& steps, std::vector<SideExit>& exits) {
    Registers read;
    size_t exit = exits.size();
    // Backwards, each step is met after all its readers, so one pass also removes the steps that
    // fed only removed ones.
    for (size_t i = steps.size(); i-- > 0;) {
        const TraceStep& step = steps[i];
        if (exit > 0 && exits[exit - 1].branch == i)
            read |= exits[--exit].read;
        if (step.operation == TraceOperation::Exit || step.operation == TraceOperation::Loop ||
            step.operation == TraceOperation::Return) {
            // The interpreter may read anything under the new top. For a top of 2, the shift by
            // 118 leaves the lowest 122 bits, registers -120 to 1.
            read = ~Registers() >> (Above - step.to);
        } else if (HasResult(step.operation)) {
            if (!read[step.to + Below]) {
                steps.erase(steps.begin() + static_cast<ptrdiff_t>(i));
                // Branches behind the removed step move up by one; without this, Finish would
                // patch the wrong steps.
                for (size_t k = exit; k < exits.size(); ++k)
                    exits[k].branch--;
                continue;
            }
            // Cleared before the operands are marked: a step that adds to its own register still
            // needs the old value.
            read.reset(step.to + Below);
        }
        if (ReadsFirst(step.operation))
            read.set(step.a + Below);
        if (ReadsSecond(step.operation))
            read.set(step.b + Below);
    }
    return read;
}

std::unique_ptr<ScriptTrace> ScriptTraceBuilder::Finish() {
    std::vector<SideExit> none;
    for (SideExit& exit : m_exits)
        exit.read = RemoveUnused(exit.steps, none);
    RemoveUnused(m_steps, m_exits);
    for (const SideExit& exit : m_exits) {
        // Distances count from the branch. With 10 steps on the main road and a branch at 4, the
        // first exit is 6 ahead; if it has 3 steps, the next exit begins at 13.
        m_steps[exit.branch].to = static_cast<int16_t>(m_steps.size() - exit.branch);
        m_steps.insert(m_steps.end(), exit.steps.begin(), exit.steps.end());
    }
    m_trace->steps = std::move(m_steps);
    m_trace->start = m_start;
    m_trace->instructions = m_instructions;
    for (int i = -Below; i < 0; ++i) {
        // The type from the start, not the current one, which the trace may have changed.
        if (m_used[i + Below])
            m_trace->guards.push_back({i, At(i).typeInStack});
    }
    for (const auto& [position, type] : m_baseTypes)
        m_trace->baseGuards.push_back({position, type});
    return std::move(m_trace);
}
