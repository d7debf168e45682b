#include "core/script/ScriptInterpreter.h"

#include "core/math/Vector.h"
#include "core/script/CVirtualMachineCmdImplementer.h"
#include "core/script/ScriptArithmetic.h"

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

template <class Left, class Right, class Operation>
int Binary(CVirtualMachineStack& stack, Operation operation) {
    Right b;
    Left a;
    const bool done = Pop(stack, b) && Pop(stack, a) && Push(stack, operation(a, b));
    return done ? ScriptError::None : ScriptError::BadStack;
}

template <class Operation>
int Integers(CVirtualMachineStack& stack, int types, Operation operation) {
    if (types != ScriptPair::Integers)
        return ScriptError::BadQualifier;
    return Binary<int32_t, int32_t>(stack, [&](int32_t a, int32_t b) -> int32_t { return operation(a, b); });
}

// Of integers, or of floats.
template <class Operation>
int Compare(CVirtualMachineStack& stack, int types, Operation operation) {
    if (types == ScriptPair::Floats)
        return Binary<float, float>(stack, [&](float a, float b) -> int32_t { return operation(a, b); });
    return Integers(stack, types, operation);
}

// Of integers and floats in any mix: one float makes the result a float.
template <class Operation>
int Numbers(CVirtualMachineStack& stack, int types, Operation operation) {
    const auto floats = [&](auto a, auto b) {
        return operation(static_cast<float>(a), static_cast<float>(b));
    };
    switch (types) {
    case ScriptPair::Integers:
        return Binary<int32_t, int32_t>(
            stack, [&](int64_t a, int64_t b) { return ScriptArithmetic::Wrap(operation(a, b)); });
    case ScriptPair::Floats:
        return Binary<float, float>(stack, floats);
    case ScriptPair::IntegerFloat:
        return Binary<int32_t, float>(stack, floats);
    case ScriptPair::FloatInteger:
        return Binary<float, int32_t>(stack, floats);
    default:
        return ScriptError::BadQualifier;
    }
}

} // namespace

int ScriptInterpreter::Calculate(ScriptOpcode opcode, int types) {
    switch (opcode) {
    case ScriptOpcode::Add:
        return Add(types);
    case ScriptOpcode::Sub:
        return Subtract(types);
    case ScriptOpcode::Mul:
        return Multiply(types);
    case ScriptOpcode::Div:
        return Divide(types);
    case ScriptOpcode::Mod:
        return Remainder(types);
    case ScriptOpcode::Neg:
    case ScriptOpcode::Complement:
    case ScriptOpcode::Not:
        return Unary(opcode, types);
    case ScriptOpcode::GreaterEqual:
        return Compare(m_stack, types, [](auto a, auto b) { return a >= b; });
    case ScriptOpcode::Greater:
        return Compare(m_stack, types, [](auto a, auto b) { return a > b; });
    case ScriptOpcode::Less:
        return Compare(m_stack, types, [](auto a, auto b) { return a < b; });
    case ScriptOpcode::LessEqual:
        return Compare(m_stack, types, [](auto a, auto b) { return a <= b; });
    case ScriptOpcode::LogicalAnd:
        return Integers(m_stack, types, [](int a, int b) { return a && b; });
    case ScriptOpcode::LogicalOr:
        return Integers(m_stack, types, [](int a, int b) { return a || b; });
    case ScriptOpcode::BitOr:
        return Integers(m_stack, types, [](int a, int b) { return a | b; });
    case ScriptOpcode::BitXor:
        return Integers(m_stack, types, [](int a, int b) { return a ^ b; });
    case ScriptOpcode::BitAnd:
        return Integers(m_stack, types, [](int a, int b) { return a & b; });
    case ScriptOpcode::ShiftLeft:
        return Integers(m_stack, types, ScriptArithmetic::ShiftLeft);
    case ScriptOpcode::ShiftRight:
        return Integers(m_stack, types, ScriptArithmetic::ShiftRight);
    case ScriptOpcode::ShiftRightArith:
        return Integers(m_stack, types, ScriptArithmetic::ShiftRightArith);
    default:
        return ScriptError::BadOpcode;
    }
}

int ScriptInterpreter::Add(int types) {
    switch (types) {
    case ScriptPair::Strings:
        return Binary<CExoString, CExoString>(m_stack, [](auto& a, auto& b) { return a + b; });
    case ScriptPair::Vectors:
        return Binary<Vector, Vector>(m_stack, [](auto& a, auto& b) { return a + b; });
    default:
        return Numbers(m_stack, types, [](auto a, auto b) { return a + b; });
    }
}

int ScriptInterpreter::Subtract(int types) {
    if (types == ScriptPair::Vectors)
        return Binary<Vector, Vector>(m_stack, [](auto& a, auto& b) { return a - b; });
    return Numbers(m_stack, types, [](auto a, auto b) { return a - b; });
}

int ScriptInterpreter::Multiply(int types) {
    switch (types) {
    case ScriptPair::VectorFloat:
        return Binary<Vector, float>(m_stack, [](auto& a, float b) { return a * b; });
    case ScriptPair::FloatVector:
        return Binary<float, Vector>(m_stack, [](float a, auto& b) { return a * b; });
    default:
        return Numbers(m_stack, types, [](auto a, auto b) { return a * b; });
    }
}

int ScriptInterpreter::Divide(int types) {
    bool byZero = false;
    const auto divide = [&](auto a, float b) {
        byZero = b == 0;
        return byZero ? a : a * (1 / b);
    };
    const auto numbers = [&](auto a, auto b) {
        byZero = b == 0;
        return byZero ? a : a / b;
    };
    int error;
    switch (types) {
    case ScriptPair::VectorFloat:
        error = Binary<Vector, float>(m_stack, divide);
        break;
    case ScriptPair::FloatVector:
        error = Binary<float, Vector>(m_stack, [&](float a, const Vector& b) { return divide(b, a); });
        break;
    default:
        error = Numbers(m_stack, types, numbers);
    }
    return byZero ? ScriptError::DivisionByZero : error;
}

int ScriptInterpreter::Remainder(int types) {
    bool byZero = false;
    const int error = Integers(m_stack, types, [&](int a, int b) {
        byZero = b == 0;
        return byZero ? 0 : ScriptArithmetic::Remainder(a, b);
    });
    return byZero ? ScriptError::DivisionByZero : error;
}

int ScriptInterpreter::Unary(ScriptOpcode opcode, int type) {
    if (opcode == ScriptOpcode::Neg && type == ScriptType::Float) {
        float value;
        return m_stack.PopFloat(value) && m_stack.PushFloat(-value) ? ScriptError::None
                                                                    : ScriptError::BadStack;
    }
    if (type != ScriptType::Integer)
        return ScriptError::BadQualifier;
    int32_t value;
    if (!m_stack.PopInteger(value))
        return ScriptError::BadStack;
    m_stack.PushInteger(opcode == ScriptOpcode::Neg          ? ScriptArithmetic::Wrap(-int64_t{value})
                        : opcode == ScriptOpcode::Complement ? ~value
                                                             : value == 0);
    return ScriptError::None;
}

int ScriptInterpreter::Equal(const ScriptInstruction& instruction, bool wanted) {
    const int types = instruction.qualifier;
    const bool known = (types >= ScriptPair::Integers && types <= ScriptPair::Cells) ||
                       (types >= ScriptPair::Structures && types <= ScriptPair::LastStructures);
    if (!known)
        return ScriptError::BadQualifier;
    const int cells = types == ScriptPair::Cells ? std::max(instruction.Cells(0), 0) : 1;
    const int height = m_stack.GetStackPointer();
    if (height < 2 * cells)
        return ScriptError::BadStack;
    bool equal = true;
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
        equal = a.integer == b.integer;
        return ScriptError::None;
    }
    if (type != other)
        return ScriptError::BadType;
    if (type == ScriptType::String) {
        const CExoString none, &first = a.text ? *a.text : none, &second = b.text ? *b.text : none;
        equal = (first.IsEmpty() && second.IsEmpty()) || first.CompareNoCase(second);
        return ScriptError::None;
    }
    CVirtualMachineCmdImplementer* implementer = m_machine.GetCommandImplementer();
    if (!implementer)
        return ScriptError::NoImplementer;
    equal = implementer->GetEqualGameDefinedStructure(type - ScriptType::Structure, a.structure, b.structure);
    return ScriptError::None;
}
