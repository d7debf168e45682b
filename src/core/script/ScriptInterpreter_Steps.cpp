// Running the steps that a script was translated to.

#include "core/script/ScriptInterpreter.h"

#include <algorithm>
#include <bit>

// Runs steps until one can't be done. That step has changed nothing, and the interpreter goes on from its
// offset.
void ScriptInterpreter::RunSteps(const ScriptStep* step, int& place) {
    using enum ScriptOperation;
    // A step pushes one cell at most, so there is room for all of them up to the next jump.
    const int room = m_code.GetStepCount();
    if (!m_stack.MakeRoom(room))
        return;
    uint8_t* types = m_stack.m_types + m_stack.m_stackPointer;
    ScriptValue* cells = m_stack.m_values.get() + m_stack.m_stackPointer;
    const uint8_t* const full =
        m_stack.m_types + std::min(m_stack.m_totalSize, CVirtualMachineStack::MaximumCells) - room;
    int instructions = m_run.instructionCounter;

    // A cell that holds a string or a structure can't be overwritten here, since it must be freed first.
    const auto canTake = [&](int cell) { return cell >= 0 || ScriptType::IsPlain(types[cell]); };
    const auto popsPlain = [&] { return std::all_of(types + step->change, types, ScriptType::IsPlain); };
    // The position of a global from the top; 0 when there is none.
    const auto findGlobal = [&](int offset) {
        const int64_t position = int64_t{m_stack.m_basePointer} + offset;
        const int64_t height = types - m_stack.m_types;
        return position >= 0 && position < height ? static_cast<int>(position - height) : 0;
    };

#define NEEDS(condition)                                                                                     \
    if (!(condition)) [[unlikely]]                                                                           \
    break
#define NEXT                                                                                                 \
    cells += step->change;                                                                                   \
    types += step->change;                                                                                   \
    instructions += step->instructions;                                                                      \
    ++step;                                                                                                  \
    continue
#define JUMP(next)                                                                                           \
    cells += step->change;                                                                                   \
    types += step->change;                                                                                   \
    instructions += step->instructions;                                                                      \
    step = next;                                                                                             \
    NEEDS(instructions < ScriptRun::MaximumInstructions && types <= full);                                   \
    continue

// A calculation with a cell and one with a constant, `action` being what becomes of the value.
#define CALCULATE(name, left, right, needed, action)                                                         \
    case name: {                                                                                             \
        NEEDS(types[step->a] == ScriptMember::left && types[step->b] == ScriptMember::right);                \
        const auto a = cells[step->a].left;                                                                  \
        const auto b = cells[step->b].right;                                                                 \
        NEEDS(needed);                                                                                       \
        action;                                                                                              \
        NEXT;                                                                                                \
    }                                                                                                        \
    case name##Constant: {                                                                                   \
        NEEDS(types[step->a] == ScriptMember::left);                                                         \
        const auto a = cells[step->a].left;                                                                  \
        const auto b = std::bit_cast<decltype(ScriptValue::right)>(step->b);                                 \
        NEEDS(needed);                                                                                       \
        action;                                                                                              \
        NEXT;                                                                                                \
    }
#define STORE(opcode, types_, left, right, result, value)                                                    \
    CALCULATE(opcode##types_, left, right,                                                                   \
              (types[step->to] == ScriptMember::result || canTake(step->to)) &&                              \
                  (b != 0 || !ScriptArithmetic::IsDivision(ScriptOpcode::opcode)),                           \
              cells[step->to].result = value;                                                                \
              types[step->to] = ScriptMember::result)
#define UNLESS(opcode, types_, left, right, result, value)                                                   \
    CALCULATE(                                                                                               \
        Unless##opcode##types_, left, right, true, if (!(value)) { JUMP(step + step->target); })

    for (;;) {
        switch (step->operation) {
            SCRIPT_CALCULATIONS(STORE)
            SCRIPT_COMPARISONS(STORE)
            SCRIPT_COMPARISONS(UNLESS)
        case Load:
            NEEDS(canTake(step->to));
            types[step->to] = static_cast<uint8_t>(step->a);
            cells[step->to].integer = step->b;
            NEXT;
        case Copy:
            NEEDS(ScriptType::IsPlain(types[step->a]) && canTake(step->to));
            types[step->to] = types[step->a];
            cells[step->to] = cells[step->a];
            NEXT;
        case LoadGlobal: {
            const int global = findGlobal(step->b);
            NEEDS(global != 0 && ScriptType::IsPlain(types[global]) && canTake(step->to));
            types[step->to] = types[global];
            cells[step->to] = cells[global];
            NEXT;
        }
        case StoreGlobal: {
            const int global = findGlobal(step->b);
            NEEDS(global != 0 && ScriptType::IsPlain(types[global]) && ScriptType::IsPlain(types[-1]));
            types[global] = types[-1];
            cells[global] = cells[-1];
            NEXT;
        }
        case Pop:
            NEEDS(popsPlain());
            NEXT;
        case Jump:
            JUMP(step + step->target);
        case Call:
            NEEDS(m_run.returnCount < ScriptRun::MaximumCalls);
            m_run.returns[m_run.returnCount++] = step->b;
            JUMP(step + step->target);
        case Return: {
            NEEDS(m_run.returnCount > 0 && popsPlain());
            // The end of the script has no step.
            const ScriptStep* next = m_code.Find(m_run.returns[m_run.returnCount - 1]);
            NEEDS(next);
            m_run.returnCount--;
            JUMP(next);
        }
        case Interpret:
            break;
        }
        break;
    }
    m_run.instructionCounter = instructions;
    m_stack.m_stackPointer = static_cast<int>(types - m_stack.m_types);
    place = m_code.GetPlace(step);
#undef NEEDS
#undef NEXT
#undef JUMP
#undef CALCULATE
#undef STORE
#undef UNLESS
}
