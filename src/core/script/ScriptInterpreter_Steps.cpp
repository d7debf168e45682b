// Running the steps that a script was translated to.

#include "core/script/ScriptInterpreter.h"

#include <algorithm>
#include <bit>
#include <type_traits>

namespace {

using Integer = decltype(ScriptValue::integer);
using Real = decltype(ScriptValue::real);

template <class Value>
constexpr uint8_t TypeOf = std::is_same_v<Value, Integer> ? ScriptType::Integer
                           : std::is_same_v<Value, Real>  ? ScriptType::Float
                                                          : ScriptType::Object;

// The cells of the stack, counted from its top: -1 is the uppermost, and 0 is free. What gives false has changed
// nothing.
struct Cells {
    bool IsPlain(int cell) const { return ScriptType::IsPlain(types[cell]); }
    // A string or a structure can't be overwritten here, since it must be freed first.
    bool CanTake(int cell) const { return cell >= 0 || IsPlain(cell); }

    bool Store(int cell, uint8_t type, int32_t bits) const {
        if (!CanTake(cell))
            return false;
        types[cell] = type;
        values[cell].integer = bits;
        return true;
    }
    bool Copy(int from, int to) const {
        return IsPlain(from) && Store(to, types[from], values[from].integer);
    }

    // Gives `use` the cell a, and the cell b or b itself as a constant.
    template <class Left, class Right>
    bool Calculate(const ScriptStep& step, bool constant, auto use) const {
        if (types[step.a] != TypeOf<Left> || (!constant && types[step.b] != TypeOf<Right>))
            return false;
        return use(std::bit_cast<Left>(values[step.a].integer),
                   std::bit_cast<Right>(constant ? step.b : values[step.b].integer));
    }

    uint8_t* types;
    ScriptValue* values;
};

} // namespace

// Runs steps until one can't be done. That step has changed nothing, and the interpreter goes on from its
// offset.
void ScriptInterpreter::RunSteps(const ScriptStep* step, int& place) {
    using enum ScriptOperation;
    // A step pushes one cell at most.
    if (!m_stack.MakeRoom())
        return;
    Cells top{m_stack.m_types + m_stack.m_stackPointer, m_stack.m_values.get() + m_stack.m_stackPointer};
    const uint8_t* const end =
        m_stack.m_types + std::min(m_stack.m_totalSize, CVirtualMachineStack::MaximumCells);
    int instructions = m_run.instructionCounter;

    const auto popsPlain = [&] {
        return std::all_of(top.types + step->change, top.types, ScriptType::IsPlain);
    };
    // The position of a global from the top; 0 when there is none.
    const auto findGlobal = [&](int offset) {
        const int64_t position = int64_t{m_stack.m_basePointer} + offset;
        const int64_t height = top.types - m_stack.m_types;
        return position >= 0 && position < height ? static_cast<int>(position - height) : 0;
    };

    while (instructions < ScriptRun::MaximumInstructions && top.types < end) {
        const ScriptStep* next = step + 1;
        bool done = false;
        switch (step->operation) {
// A row of the tables stores its value, or it is the condition of a jump.
#define SCRIPT_VALUE(opcode, types, left, right, result, value)                                              \
    case opcode##types:                                                                                      \
    case opcode##types##Constant:                                                                            \
        done = top.Calculate<decltype(ScriptValue::left), decltype(ScriptValue::right)>(                     \
            *step, step->operation == opcode##types##Constant, [&](auto a, auto b) {                         \
                if (b == 0 && ScriptArithmetic::IsDivision(ScriptOpcode::opcode))                            \
                    return false;                                                                            \
                const decltype(ScriptValue::result) stored = value;                                          \
                return top.Store(step->to, ScriptMember::result, std::bit_cast<int32_t>(stored));            \
            });                                                                                              \
        break;
#define SCRIPT_CONDITION(opcode, types, left, right, result, value)                                          \
    case Unless##opcode##types:                                                                              \
    case Unless##opcode##types##Constant:                                                                    \
        done = top.Calculate<decltype(ScriptValue::left), decltype(ScriptValue::right)>(                     \
            *step, step->operation == Unless##opcode##types##Constant, [&](auto a, auto b) {                 \
                next = value ? next : step + step->target;                                                   \
                return true;                                                                                 \
            });                                                                                              \
        break;
            SCRIPT_CALCULATIONS(SCRIPT_VALUE)
            SCRIPT_COMPARISONS(SCRIPT_VALUE)
            SCRIPT_COMPARISONS(SCRIPT_CONDITION)
#undef SCRIPT_VALUE
#undef SCRIPT_CONDITION
        case Load:
            done = top.Store(step->to, static_cast<uint8_t>(step->a), step->b);
            break;
        case Copy:
            done = top.Copy(step->a, step->to);
            break;
        case LoadGlobal:
            if (const int global = findGlobal(step->b))
                done = top.Copy(global, step->to);
            break;
        case StoreGlobal:
            if (const int global = findGlobal(step->b))
                done = top.Copy(-1, global);
            break;
        case Pop:
            done = popsPlain();
            break;
        case Jump:
            done = true;
            next = step + step->target;
            break;
        case Call:
            if (m_run.returnCount < ScriptRun::MaximumCalls) {
                done = true;
                m_run.returns[m_run.returnCount++] = step->b;
                next = step + step->target;
            }
            break;
        case Return:
            if (m_run.returnCount > 0 && popsPlain()) {
                // The end of the script has no step.
                next = m_code.Find(m_run.returns[m_run.returnCount - 1]);
                done = next != nullptr;
                m_run.returnCount -= done;
            }
            break;
        case Interpret:
            break;
        }
        if (!done)
            break;
        top.types += step->change;
        top.values += step->change;
        instructions += step->instructions;
        step = next;
    }
    m_run.instructionCounter = instructions;
    m_stack.m_stackPointer = static_cast<int>(top.types - m_stack.m_types);
    place = m_code.GetPlace(step);
}
