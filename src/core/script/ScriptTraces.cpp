#include "core/script/ScriptTraces.h"

#include "core/script/ScriptTraceBuilder.h"

#include <bit>
#include <cstring>

bool ScriptTraces::Make(int place) {
    std::unique_ptr<ScriptTrace> trace;
    if (m_traces.size() < MaximumTraces)
        trace = ScriptTraceBuilder(m_code, m_run).Build(place);
    if (!trace) {
        m_places[place] = Never;
        return false;
    }
    m_places[place] = static_cast<int16_t>(FirstTrace + m_traces.size());
    m_traces.push_back(std::move(trace));
    return true;
}

bool ScriptTraces::HasTypes(const std::vector<TraceGuard>& guards, int origin) const {
    for (const TraceGuard& guard : guards) {
        uint64_t types;
        std::memcpy(&types, &m_run.stack.m_types[origin + guard.position], sizeof types);
        if ((types & guard.mask) != guard.types)
            return false;
    }
    return true;
}

bool ScriptTraces::Fits(const ScriptTrace& trace) {
    CVirtualMachineStack& stack = m_run.stack;
    const int top = stack.m_stackPointer, base = stack.m_basePointer;
    if (top + trace.lowest < 0 || m_run.instructionCounter + trace.instructions > ScriptRun::MaximumInstructions ||
        m_run.returnCount + trace.calls > ScriptRun::MaximumCalls || !stack.MakeRoom(trace.highest) ||
        !HasTypes(trace.guards, top))
        return false;
    if (trace.baseGuards.empty())
        return true;
    // Cells reached in both ways could change behind the trace's back.
    return base + trace.baseGuards.front().position >= 0 && base <= top + trace.lowest &&
           HasTypes(trace.baseGuards, base);
}

int ScriptTraces::Run(int& place) {
    do {
        const ScriptTrace& trace = *m_traces[m_places[place] - FirstTrace];
        if (!Fits(trace))
            return ScriptError::None;
        if (const int error = RunSteps(trace, place); error != ScriptError::None)
            return error;
    } while (place != ScriptRun::End && IsReady(place));
    return ScriptError::None;
}

int ScriptTraces::RunSteps(const ScriptTrace& trace, int& place) {
    CVirtualMachineStack& stack = m_run.stack;
    ScriptValue* const cells = &stack.m_values[stack.m_stackPointer];
    ScriptValue* const base = trace.baseGuards.empty() ? nullptr : &stack.m_values[stack.m_basePointer];
    uint8_t* const types = &stack.m_types[stack.m_stackPointer];
    const TraceStep* step = trace.steps.data();
    for (;; ++step) {
        switch (step->operation) {
#define TRACE_CASES(name, member, result)                                                                    \
    case TraceOperation::name: {                                                                             \
        const auto a = cells[step->a].member, b = cells[step->b].member;                                     \
        cells[step->to].member = result;                                                                     \
        break;                                                                                               \
    }                                                                                                        \
    case TraceOperation::name##Constant: {                                                                   \
        const auto a = cells[step->a].member, b = std::bit_cast<decltype(ScriptValue::member)>(step->b);     \
        cells[step->to].member = result;                                                                     \
        break;                                                                                               \
    }
            TRACE_CALCULATIONS(TRACE_CASES)
#undef TRACE_CASES

#define TRACE_CASES(name, member, result)                                                                    \
    case TraceOperation::name: {                                                                             \
        const auto a = cells[step->a].member, b = cells[step->b].member;                                     \
        cells[step->to].integer = result;                                                                    \
        break;                                                                                               \
    }                                                                                                        \
    case TraceOperation::name##Constant: {                                                                   \
        const auto a = cells[step->a].member, b = std::bit_cast<decltype(ScriptValue::member)>(step->b);     \
        cells[step->to].integer = result;                                                                    \
        break;                                                                                               \
    }                                                                                                        \
    case TraceOperation::Unless##name: {                                                                     \
        const auto a = cells[step->a].member, b = cells[step->b].member;                                     \
        if (!(result))                                                                                       \
            step += step->to - 1;                                                                            \
        break;                                                                                               \
    }                                                                                                        \
    case TraceOperation::Unless##name##Constant: {                                                           \
        const auto a = cells[step->a].member, b = std::bit_cast<decltype(ScriptValue::member)>(step->b);     \
        if (!(result))                                                                                       \
            step += step->to - 1;                                                                            \
        break;                                                                                               \
    }
            TRACE_COMPARISONS(TRACE_CASES)
#undef TRACE_CASES

        case TraceOperation::Move:
            cells[step->to].integer = cells[step->a].integer;
            break;
        case TraceOperation::Load:
            cells[step->to].integer = step->b;
            break;
        case TraceOperation::ToFloat:
            cells[step->to].real = static_cast<float>(cells[step->a].integer);
            break;
        case TraceOperation::LoadBase:
            cells[step->to].integer = base[step->b].integer;
            break;
        case TraceOperation::StoreBase:
            base[step->b].integer = cells[step->a].integer;
            break;
        case TraceOperation::SetTypes:
            std::memcpy(types + step->to, &step->b, sizeof step->b);
            break;
        case TraceOperation::PushReturn:
            m_run.returns[m_run.returnCount++] = step->b;
            break;

        case TraceOperation::Loop:
            m_run.instructionCounter += step->a;
            if (m_run.instructionCounter + trace.instructions <= ScriptRun::MaximumInstructions) {
                step = trace.steps.data() - 1;
                break;
            }
            place = step->b;
            return ScriptError::None;
        case TraceOperation::Exit:
            m_run.instructionCounter += step->a;
            stack.m_stackPointer += step->to;
            place = step->b;
            return ScriptError::None;
        case TraceOperation::Return:
            m_run.instructionCounter += step->a;
            stack.m_stackPointer += step->to;
            place = m_run.returns[--m_run.returnCount];
            return ScriptError::None;
        case TraceOperation::Fail:
            m_run.instructionCounter += step->a;
            return step->b;
        }
    }
}
