/*
 * Carries out calculations and comparisons one instruction at a time on the machine's stack. Each
 * operation pops its operands through typed overloads, applies a function and pushes the result.
 * Numbers take their formulas from the shared tables, strings and vectors have cases of their own,
 * and equality works on the cells in place before it removes them. Failures come back as error
 * codes, and by then a calculation may already have taken its operands off the stack.
 */
#include "core/script/ScriptInterpreter.h"

#include "core/math/Vector.h"
#include "core/script/CVirtualMachineCmdImplementer.h"
#include "core/script/ScriptOperations.h"

#include <bit>

namespace {

bool Pop(CVirtualMachineStack& stack, int32_t& value) {
    return stack.PopInteger(value);
}
bool Pop(CVirtualMachineStack& stack, float& value) {
    return stack.PopFloat(value);
}
bool Pop(CVirtualMachineStack& stack, CExoString& value) {
    return stack.PopString(value);
}
// The components come off in reverse, because Push leaves z uppermost. If a pop fails halfway, the
// components already taken aren't put back.
bool Pop(CVirtualMachineStack& stack, Vector& value) {
    return stack.PopFloat(value.z) && stack.PopFloat(value.y) && stack.PopFloat(value.x);
}

bool Push(CVirtualMachineStack& stack, int32_t value) {
    return stack.PushInteger(value);
}
bool Push(CVirtualMachineStack& stack, float value) {
    return stack.PushFloat(value);
}
bool Push(CVirtualMachineStack& stack, CExoString value) {
    return stack.PushString(std::move(value));
}
bool Push(CVirtualMachineStack& stack, const Vector& value) {
    return stack.PushFloat(value.x) && stack.PushFloat(value.y) && stack.PushFloat(value.z);
}

// The right operand lies on top, so it is popped first. The operation runs only after both pops
// succeeded, so a flag that it sets says nothing about a bad stack.
template <class Left, class Right, class Operation>
int Binary(CVirtualMachineStack& stack, Operation operation) {
    Right b;
    Left a;
    const bool done = Pop(stack, b) && Pop(stack, a) && Push(stack, operation(a, b));
    return done ? ScriptError::None : ScriptError::BadStack;
}

template <class T, class Operation>
int Unary(CVirtualMachineStack& stack, Operation operation) {
    T value;
    return Pop(stack, value) && Push(stack, operation(value)) ? ScriptError::None : ScriptError::BadStack;
}

} // namespace

// A zero divisor is noticed inside the operation, which still has to give a value to push. That
// placeholder goes onto the stack, and the flag then turns the outcome into DivisionByZero.
int ScriptInterpreter::Calculate(ScriptOpcode opcode, int types) {
    bool byZero = false;
    const auto divide = [&](const Vector& a, float b) {
        byZero = b == 0;
        return byZero ? a : a * (1 / b);
    };
    // Stays in place when no case matches, since the switch has no default.
    int error = ScriptError::BadQualifier;
    switch (ScriptKey(opcode, types)) {
#define SCRIPT_CASE(opcode, types, left, right, result, value)                                               \
    case ScriptKey(ScriptOpcode::opcode, ScriptPair::types): {                                               \
        using Result = decltype(ScriptValue::result);                                                        \
        error =                                                                                              \
            Binary<decltype(ScriptValue::left), decltype(ScriptValue::right)>(m_stack, [&](auto a, auto b) { \
                byZero = ScriptArithmetic::IsDivision(ScriptOpcode::opcode) && b == 0;                       \
                return byZero ? Result() : static_cast<Result>(value);                                       \
            });                                                                                              \
        break;                                                                                               \
    }
        // Each row becomes one case. The equalities are left out because Equal handles them, with
        // rules of its own for mixed types.
        SCRIPT_CALCULATIONS(SCRIPT_CASE)
        SCRIPT_ORDERS(SCRIPT_CASE)
#undef SCRIPT_CASE
    case ScriptKey(ScriptOpcode::Neg, ScriptType::Integer):
        // Negated in 64 bits, since -2147483648 has no positive counterpart in 32 bits: 2147483648
        // wraps back to -2147483648.
        return Unary<int32_t>(m_stack, [](int32_t a) { return ScriptArithmetic::Wrap(-int64_t{a}); });
    case ScriptKey(ScriptOpcode::Neg, ScriptType::Float):
        return Unary<float>(m_stack, std::negate());
    case ScriptKey(ScriptOpcode::Complement, ScriptType::Integer):
        return Unary<int32_t>(m_stack, std::bit_not());
    case ScriptKey(ScriptOpcode::Not, ScriptType::Integer):
        return Unary<int32_t>(m_stack, [](int32_t a) -> int32_t { return a == 0; });
    case ScriptKey(ScriptOpcode::Add, ScriptPair::Strings):
        error = Binary<CExoString, CExoString>(m_stack, [](auto& a, auto& b) { return a + b; });
        break;
    case ScriptKey(ScriptOpcode::Add, ScriptPair::Vectors):
        error = Binary<Vector, Vector>(m_stack, [](auto& a, auto& b) { return a + b; });
        break;
    case ScriptKey(ScriptOpcode::Sub, ScriptPair::Vectors):
        error = Binary<Vector, Vector>(m_stack, [](auto& a, auto& b) { return a - b; });
        break;
    case ScriptKey(ScriptOpcode::Mul, ScriptPair::VectorFloat):
        error = Binary<Vector, float>(m_stack, [](auto& a, float b) { return a * b; });
        break;
    case ScriptKey(ScriptOpcode::Mul, ScriptPair::FloatVector):
        error = Binary<float, Vector>(m_stack, [](float a, auto& b) { return a * b; });
        break;
    case ScriptKey(ScriptOpcode::Div, ScriptPair::VectorFloat):
        error = Binary<Vector, float>(m_stack, divide);
        break;
    case ScriptKey(ScriptOpcode::Div, ScriptPair::FloatVector):
        // The operands are swapped, so the float is the divisor here too: 2 and (4, 6, 8) give (2,
        // 3, 4).
        error = Binary<float, Vector>(m_stack, [&](float a, auto& b) { return divide(b, a); });
        break;
    }
    return byZero ? ScriptError::DivisionByZero : error;
}

// Compares the upper half of the operands with the lower half and leaves one integer. With a
// height of 10 and 3 cells, cells 9 to 7 are compared with 6 to 4, the pointer drops to 4, and the
// result becomes cell 4.
int ScriptInterpreter::Equal(const ScriptInstruction& instruction, bool wanted) {
    const int types = instruction.qualifier;
    const bool known = (types >= ScriptPair::Integers && types <= ScriptPair::Cells) ||
                       (types >= ScriptPair::Structures && types <= ScriptPair::LastStructures);
    if (!known)
        return ScriptError::BadQualifier;
    // A negative count becomes 0. Nothing is compared then, and the operands count as equal.
    const int cells = types == ScriptPair::Cells ? std::max(instruction.Cells(0), 0) : 1;
    const int height = m_stack.GetStackPointer();
    if (height < 2 * cells)
        return ScriptError::BadStack;
    bool equal = true;
    // Stops at the first difference, so an incomparable pair further down goes unnoticed. An error
    // returns with the operands still on the stack.
    for (int upper = height - 1; equal && upper >= height - cells; --upper) {
        if (const int error = EqualCells(upper, upper - cells, equal); error != ScriptError::None)
            return error;
    }
    m_stack.SetStackPointer(height - 2 * cells);
    return m_stack.PushInteger(equal == wanted) ? ScriptError::None : ScriptError::BadStack;
}

// The type of the upper cell decides.
int ScriptInterpreter::EqualCells(int upper, int lower, bool& equal) {
    const int type = m_stack.GetType(upper), other = m_stack.GetType(lower);
    const ScriptValue &a = m_stack.GetValue(upper), &b = m_stack.GetValue(lower);
    if (ScriptType::IsPlain(type) && ScriptType::IsPlain(other)) {
        // Compares bits whatever the two types are: integer 0 equals float 0.0, but float 0.0
        // differs from -0.0.
        equal = a.integer == b.integer;
        return ScriptError::None;
    }
    if (type != other)
        return ScriptError::BadType;
    if (type == ScriptType::String) {
        // A null text stands for an empty one, so neither pointer is dereferenced unchecked.
        const CExoString none, &first = a.text ? *a.text : none, &second = b.text ? *b.text : none;
        equal = (first.IsEmpty() && second.IsEmpty()) || first.CompareNoCase(second);
        return ScriptError::None;
    }
    CVirtualMachineCmdImplementer* implementer = m_machine.GetCommandImplementer();
    if (!implementer)
        return ScriptError::NoImplementer;
    // Structure types are numbered upward from ScriptType::Structure, so the difference is the
    // index of the kind, starting at 0.
    equal = implementer->GetEqualGameDefinedStructure(type - ScriptType::Structure, a.structure, b.structure);
    return ScriptError::None;
}
