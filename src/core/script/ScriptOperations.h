/*
 * Supplies the formulas that translation, the step loop and the single-instruction interpreter
 * expand into their own switch cases, so that a script gets the same number whichever way it runs.
 * A user passes a macro that takes the six columns and binds a and b before it uses the value
 * column. ScriptMember turns a column's member name into a cell type, and ScriptArithmetic holds
 * the integer operations that plain C++ operators would leave undefined for some inputs. Zero
 * divisors must be ruled out by the user before the value is evaluated.
 */
#pragma once

// What scripts calculate from two numbers, in one table for all that decodes or runs them.

#include "core/script/CVirtualMachineStack.h"
#include "core/script/ScriptInstruction.h"

#include <cstdint>

// X(opcode, types, left, right, result, value): the types of a, b and the value are members of ScriptValue.
// Integers wrap around. A division fails when b is 0.
#define SCRIPT_CALCULATIONS(X)                                                                               \
    X(Add, Integers, integer, integer, integer, ScriptArithmetic::Wrap(int64_t{a} + b))                      \
    X(Sub, Integers, integer, integer, integer, ScriptArithmetic::Wrap(int64_t{a} - b))                      \
    X(Mul, Integers, integer, integer, integer, ScriptArithmetic::Wrap(int64_t{a} * b))                      \
    X(Div, Integers, integer, integer, integer, ScriptArithmetic::Divide(a, b))                              \
    X(Mod, Integers, integer, integer, integer, ScriptArithmetic::Remainder(a, b))                           \
    X(LogicalAnd, Integers, integer, integer, integer, (a && b))                                             \
    X(LogicalOr, Integers, integer, integer, integer, (a || b))                                              \
    X(BitOr, Integers, integer, integer, integer, a | b)                                                     \
    X(BitXor, Integers, integer, integer, integer, a ^ b)                                                    \
    X(BitAnd, Integers, integer, integer, integer, (a & b))                                                  \
    X(ShiftLeft, Integers, integer, integer, integer, ScriptArithmetic::ShiftLeft(a, b))                     \
    X(ShiftRight, Integers, integer, integer, integer, ScriptArithmetic::ShiftRight(a, b))                   \
    X(ShiftRightArith, Integers, integer, integer, integer, a >> (b & 31))                                   \
    X(Add, Floats, real, real, real, a + b)                                                                  \
    X(Sub, Floats, real, real, real, a - b)                                                                  \
    X(Mul, Floats, real, real, real, (a * b))                                                                \
    X(Div, Floats, real, real, real, a / b)                                                                  \
    X(Add, IntegerFloat, integer, real, real, static_cast<float>(a) + b)                                     \
    X(Sub, IntegerFloat, integer, real, real, static_cast<float>(a) - b)                                     \
    X(Mul, IntegerFloat, integer, real, real, static_cast<float>(a) * b)                                     \
    X(Div, IntegerFloat, integer, real, real, static_cast<float>(a) / b)                                     \
    X(Add, FloatInteger, real, integer, real, a + static_cast<float>(b))                                     \
    X(Sub, FloatInteger, real, integer, real, a - static_cast<float>(b))                                     \
    X(Mul, FloatInteger, real, integer, real, (a * static_cast<float>(b)))                                   \
    X(Div, FloatInteger, real, integer, real, a / static_cast<float>(b))

// Floats are compared as floats but give an integer, 1 or 0. With a NaN on either side all four
// give 0. They are apart from the equalities because ScriptInterpreter::Calculate takes these rows
// alone.
#define SCRIPT_ORDERS(X)                                                                                     \
    X(GreaterEqual, Integers, integer, integer, integer, a >= b)                                             \
    X(Greater, Integers, integer, integer, integer, a > b)                                                   \
    X(Less, Integers, integer, integer, integer, a < b)                                                      \
    X(LessEqual, Integers, integer, integer, integer, a <= b)                                                \
    X(GreaterEqual, Floats, real, real, integer, a >= b)                                                     \
    X(Greater, Floats, real, real, integer, a > b)                                                           \
    X(Less, Floats, real, real, integer, a < b)                                                              \
    X(LessEqual, Floats, real, real, integer, a <= b)

// Floats have no row here. ScriptInterpreter::Equal compares their bits, and a == b would give
// another answer for 0.0 and -0.0.
#define SCRIPT_EQUALITIES(X)                                                                                 \
    X(Equal, Integers, integer, integer, integer, a == b)                                                    \
    X(NotEqual, Integers, integer, integer, integer, a != b)                                                 \
    X(Equal, Objects, object, object, integer, a == b)                                                       \
    X(NotEqual, Objects, object, object, integer, a != b)

// These rows can also be the condition of a jump, so the step loop expands them twice: once to
// store the result and once to branch on it.
#define SCRIPT_COMPARISONS(X)                                                                                \
    SCRIPT_ORDERS(X)                                                                                         \
    SCRIPT_EQUALITIES(X)

// The type of a cell that uses the member of ScriptValue.
namespace ScriptMember {
// The names must match the members of ScriptValue, because the macros paste one column after both
// ScriptValue:: and ScriptMember::.
inline constexpr uint8_t integer = ScriptType::Integer, real = ScriptType::Float, object = ScriptType::Object;
}

namespace ScriptArithmetic {

// Keeps the low 32 bits: 2147483647 + 1 becomes -2147483648. The tables widen a first, and sums,
// differences and products of two 32-bit integers all fit in 64 bits.
constexpr int32_t Wrap(int64_t value) {
    return static_cast<int32_t>(value);
}
// The least integer divided by -1 stays what it is.
constexpr int32_t Divide(int32_t a, int32_t b) {
    // The plain division would overflow for -2147483648 / -1, which is undefined. b must not be 0.
    // Other quotients round toward zero: -7 / 2 gives -3.
    return b == -1 ? Wrap(-int64_t{a}) : a / b;
}
// The case of -1 is split off because a % b is undefined for the least integer, although the
// remainder is 0 for every a. Otherwise the sign follows a: -7 and 3 give -1. b must not be 0.
constexpr int32_t Remainder(int32_t a, int32_t b) {
    return b == -1 ? 0 : a % b;
}
// Users test this together with b == 0 before they evaluate a row. It covers the float rows as
// well, so a float division by zero is an error and not an infinity.
constexpr bool IsDivision(ScriptOpcode opcode) {
    return opcode == ScriptOpcode::Div || opcode == ScriptOpcode::Mod;
}
// The low five bits of b count, so 33 shifts by 1 and -1 by 31. Shifting as unsigned lets bits
// move into the sign: 1 shifted by 31 gives -2147483648.
constexpr int32_t ShiftLeft(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) << (b & 31));
}
// Shifts the magnitude and keeps the sign, so that it rounds toward zero.
constexpr int32_t ShiftRight(int32_t a, int32_t b) {
    // Widened so that the magnitude of the least integer, 2147483648, fits. For -7 shifted by 1, 7
    // becomes 3 and the result is -3, where ShiftRightArith gives -4.
    const int64_t magnitude = a < 0 ? -int64_t{a} : int64_t{a};
    const int64_t shifted = magnitude >> (b & 31);
    return static_cast<int32_t>(a < 0 ? -shifted : shifted);
}

} // namespace ScriptArithmetic
