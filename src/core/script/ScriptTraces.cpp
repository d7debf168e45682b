/*
 * Keeps the traces of a running script and executes them directly on its stack. Find counts
 * visits, has a trace built when a place is busy enough, and checks that the trace fits the
 * present stack; Run then goes from step to step and from trace to trace. An exit that has led to
 * a fitting trace may be turned into a link, which skips the type checks from then on. The stack
 * pointer, the instruction count and the place are brought up to date when a trace is left, so the
 * interpreter can go on from there.
 */
#include "core/script/ScriptTraces.h"

#include "core/script/ScriptTraceBuilder.h"

#include <algorithm>
#include <bit>
#include <cstring>

bool ScriptTraces::Make(int place) {
    std::unique_ptr<ScriptTrace> trace;
    if (m_traces.size() < MaximumTraces)
        trace = ScriptTraceBuilder(m_code, m_places, m_run).Build(place);
    // A failure is remembered as Never, so the place is not tried again. Beyond MaximumTraces this
    // happens without building anything.
    if (!trace) {
        m_places[place] = Never;
        return false;
    }
    // Numbers from FirstTrace on mean a trace: the first gets 8, the second 9. The number is taken
    // before the trace is added, so it matches its index.
    m_places[place] = static_cast<int16_t>(FirstTrace + m_traces.size());
    m_traces.push_back(std::move(trace));
    return true;
}

bool ScriptTraces::HasTypes(const std::vector<TraceGuard>& guards, int origin) const {
    // Guards are relative to the origin, the stack pointer or the base pointer, and may be
    // negative.
    const uint8_t* types = m_run.stack.m_types.get() + origin;
    return std::ranges::all_of(guards,
                               [&](const TraceGuard& guard) { return types[guard.position] == guard.type; });
}

// Whether there is room for the trace, on all sides.
bool ScriptTraces::HasRoom(const ScriptTrace& trace) {
    // The whole trace is accounted for in advance, so its steps need no checks of their own. With
    // 10 instructions left before the limit, a trace of 12 is refused.
    return m_run.stack.m_stackPointer + trace.lowest >= 0 &&
           m_run.instructionCounter + trace.instructions <= ScriptRun::MaximumInstructions &&
           m_run.returnCount + trace.calls <= ScriptRun::MaximumCalls && m_run.stack.MakeRoom(trace.highest);
}

bool ScriptTraces::Fits(const ScriptTrace& trace) {
    const int top = m_run.stack.m_stackPointer, base = m_run.stack.m_basePointer;
    if (!HasRoom(trace) || !HasTypes(trace.guards, top))
        return false;
    // Without guards on globals the trace doesn't depend on the base pointer. Otherwise the test
    // of the front guard covers the rest, which relies on the lowest position coming first.
    if (trace.baseGuards.empty())
        return true;
    // Cells reached in both ways could change behind the trace's back.
    return base + trace.baseGuards.front().position >= 0 && base <= top + trace.lowest &&
           HasTypes(trace.baseGuards, base);
}

// The trace that can go on at this place.
ScriptTrace* ScriptTraces::Find(int place) {
    // This may build the trace on the spot, so m_traces can grow during the call.
    if (!IsReady(place))
        return nullptr;
    ScriptTrace& trace = *m_traces[m_places[place] - FirstTrace];
    return Fits(trace) ? &trace : nullptr;
}

// The next trace fits behind this exit. It always will when the exit leaves all the types that it looks at.
void ScriptTraces::Connect(TraceStep& exit, const ScriptTrace& next) const {
    // exit.known tells how many cells below the new top have settled types. If the lowest guard is
    // at -3, a known of 3 is enough, but 2 is not. Guards on globals are never settled by an exit,
    // so such traces aren't linked.
    if (!next.baseGuards.empty() || (!next.guards.empty() && next.guards.front().position + exit.known < 0))
        return;
    exit.operation = TraceOperation::Link;
    // From here on b is the index of a trace instead of a place. The other fields keep their
    // meaning, as Link uses them like Exit.
    exit.b = m_places[next.start] - FirstTrace;
}

// Each operation jumps straight to the next one, which the processor predicts much better than a common
// switch.
int ScriptTraces::Run(int& place) {
    CVirtualMachineStack& stack = m_run.stack;
    ScriptTrace* trace;
    TraceStep* step;
    ScriptValue *cells, *base;
    uint8_t* types;

    // In the order of TraceOperation.
    // clang-format off
#define TRACE_LABELS(name, member, result) &&name, &&name##Constant,
#define TRACE_UNLESS(name, member, result) &&Unless##name, &&Unless##name##Constant,
    static constexpr void* operations[] = {
        TRACE_CALCULATIONS(TRACE_LABELS)
        TRACE_COMPARISONS(TRACE_LABELS)
        &&Move, &&ToFloat, &&Load, &&LoadBase,
        TRACE_COMPARISONS(TRACE_UNLESS)
        &&StoreBase, &&SetTypes, &&PushReturn, &&Exit, &&Link, &&Loop, &&Return, &&Fail};
#undef TRACE_LABELS
#undef TRACE_UNLESS
    // clang-format on
    static_assert(std::size(operations) == static_cast<size_t>(TraceOperation::Fail) + 1);

#define TRACE_RUN goto* operations[static_cast<size_t>(step->operation)]
#define TRACE_NEXT                                                                                           \
    ++step;                                                                                                  \
    TRACE_RUN

Start:
    trace = Find(place);
    if (!trace)
        return ScriptError::None;
Enter:
    // The pointers are taken afresh for each trace, because its cells count from the stack pointer
    // at its entry and HasRoom has just called MakeRoom.
    step = trace->steps.data();
    cells = &stack.m_values[stack.m_stackPointer];
    base = trace->baseGuards.empty() ? nullptr : &stack.m_values[stack.m_basePointer];
    types = &stack.m_types[stack.m_stackPointer];
    TRACE_RUN;

// The operation with a register, and with a constant, as its second operand.
#define TRACE_BOTH(name, member, action)                                                                     \
    name : {                                                                                                 \
        const auto a = cells[step->a].member, b = cells[step->b].member;                                     \
        action;                                                                                              \
        TRACE_NEXT;                                                                                          \
    }                                                                                                        \
    name##Constant : {                                                                                       \
        const auto a = cells[step->a].member, b = std::bit_cast<decltype(ScriptValue::member)>(step->b);     \
        action;                                                                                              \
        TRACE_NEXT;                                                                                          \
    }
// Both operands are read before the result is written, so a step may overwrite one of its own
// operands.
#define TRACE_CALCULATE(name, member, result) TRACE_BOTH(name, member, cells[step->to].member = result)
// A failed Unless jumps by step->to, counted from itself. TRACE_NEXT adds one more, hence the -1:
// a jump of 5 adds 4 and then 1.
#define TRACE_COMPARE(name, member, result)                                                                  \
    TRACE_BOTH(name, member, cells[step->to].integer = result)                                               \
    TRACE_BOTH(Unless##name, member, if (!(result)) step += step->to - 1)

    TRACE_CALCULATIONS(TRACE_CALCULATE)
    TRACE_COMPARISONS(TRACE_COMPARE)

Move:
    // Copying as an integer keeps the bits of any type.
    cells[step->to].integer = cells[step->a].integer;
    TRACE_NEXT;
ToFloat:
    cells[step->to].real = static_cast<float>(cells[step->a].integer);
    TRACE_NEXT;
Load:
    cells[step->to].integer = step->b;
    TRACE_NEXT;
LoadBase:
    cells[step->to].integer = base[step->b].integer;
    TRACE_NEXT;
StoreBase:
    base[step->b].integer = cells[step->a].integer;
    TRACE_NEXT;
SetTypes:
    // Writes the types of several neighbouring cells at once, one for each byte of b.
    std::memcpy(types + step->to, &step->b, sizeof step->b);
    TRACE_NEXT;
PushReturn:
    // HasRoom has already counted the calls of the trace, so there is no check here.
    m_run.returns[m_run.returnCount++] = step->b;
    TRACE_NEXT;

Loop:
    // The stack pointer stays, so the pointers remain valid and only the instruction limit is
    // tested again. The place is set first, for the interpreter to go on from if the limit is
    // near.
    m_run.instructionCounter += step->a;
    place = step->b;
    if (m_run.instructionCounter + trace->instructions > ScriptRun::MaximumInstructions)
        return ScriptError::None;
    step = trace->steps.data();
    TRACE_RUN;
Exit:
    m_run.instructionCounter += step->a;
    stack.m_stackPointer += step->to;
    place = step->b;
    trace = Find(place);
    if (!trace)
        return ScriptError::None;
    // The step still belongs to the trace just left. It stays valid even if Find added a trace, as
    // each is allocated on its own.
    Connect(*step, *trace);
    goto Enter;
Link:
    m_run.instructionCounter += step->a;
    stack.m_stackPointer += step->to;
    trace = m_traces[step->b].get();
    // The types are settled, but the counts and the height of the stack differ each time. If there
    // is no room, the place has to come from the trace, as b no longer holds it.
    if (HasRoom(*trace))
        goto Enter;
    place = trace->start;
    return ScriptError::None;
Return:
    m_run.instructionCounter += step->a;
    stack.m_stackPointer += step->to;
    // The same return can lead to different callers, so it looks for its trace each time and is
    // never linked.
    place = m_run.returns[--m_run.returnCount];
    goto Start;
Fail:
    m_run.instructionCounter += step->a;
    return step->b;

#undef TRACE_RUN
#undef TRACE_NEXT
#undef TRACE_BOTH
#undef TRACE_CALCULATE
#undef TRACE_COMPARE
}
