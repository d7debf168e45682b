#pragma once

// A stretch of byte code, translated to steps on registers: what it pushes and copies only to use it once
// never reaches the stack. Registers are the cells of the stack, counted from the top at the trace's start.
//
// A trace follows jumps and calls as far as they are known, and leaves at the first place that isn't. It
// holds for the types that the cells had when it was made, so the types are compared before it runs.

#include "core/script/ScriptArithmetic.h"

#include <cstdint>
#include <vector>

// X(name, member of the cells, result from a and b). The comparisons of integers come in pairs of opposites.
#define TRACE_COMPARISONS(X)                                                                                 \
    X(Equal, integer, a == b)                                                                                \
    X(NotEqual, integer, a != b)                                                                             \
    X(GreaterEqual, integer, a >= b)                                                                         \
    X(Less, integer, a < b)                                                                                  \
    X(LessEqual, integer, a <= b)                                                                            \
    X(Greater, integer, a > b)                                                                               \
    X(FloatNotEqual, real, a != b)                                                                           \
    X(FloatGreaterEqual, real, a >= b)                                                                       \
    X(FloatGreater, real, a > b)                                                                             \
    X(FloatLess, real, a < b)                                                                                \
    X(FloatLessEqual, real, a <= b)

#define TRACE_CALCULATIONS(X)                                                                                \
    X(Add, integer, ScriptArithmetic::Wrap(int64_t{a} + b))                                                  \
    X(Sub, integer, ScriptArithmetic::Wrap(int64_t{a} - b))                                                  \
    X(Mul, integer, ScriptArithmetic::Wrap(int64_t{a} * b))                                                  \
    X(Div, integer, ScriptArithmetic::Divide(a, b))                                                          \
    X(Mod, integer, ScriptArithmetic::Remainder(a, b))                                                       \
    X(LogicalAnd, integer, (a && b))                                                                         \
    X(LogicalOr, integer, (a || b))                                                                          \
    X(BitOr, integer, a | b)                                                                                 \
    X(BitXor, integer, a ^ b)                                                                                \
    X(BitAnd, integer, (a & b))                                                                              \
    X(ShiftLeft, integer, ScriptArithmetic::ShiftLeft(a, b))                                                 \
    X(ShiftRight, integer, ScriptArithmetic::ShiftRight(a, b))                                               \
    X(ShiftRightArith, integer, ScriptArithmetic::ShiftRightArith(a, b))                                     \
    X(FloatAdd, real, a + b)                                                                                 \
    X(FloatSub, real, a - b)                                                                                 \
    X(FloatMul, real, (a * b))                                                                               \
    X(FloatDiv, real, a / b)

// clang-format off
enum class TraceOperation : uint16_t {
    // Each with a register, and with a constant, as its second operand.
#define TRACE_NAMES(name, member, result) name, name##Constant,
    TRACE_CALCULATIONS(TRACE_NAMES)
    TRACE_COMPARISONS(TRACE_NAMES)
#undef TRACE_NAMES
    Move,
    ToFloat,  // from an integer
    Load,     // the constant b
    LoadBase, // the cell b cells from the base pointer

    // Leave the main road, to the step `to` steps ahead, unless the comparison holds.
#define TRACE_NAMES(name, member, result) Unless##name, Unless##name##Constant,
    TRACE_COMPARISONS(TRACE_NAMES)
#undef TRACE_NAMES
    StoreBase, // `a` to the cell b cells from the base pointer
    SetTypes,  // of the four cells from `to` on
    PushReturn,

    // The ends: `to` is the new top, `a` the number of instructions that ran, b the next place.
    Exit,
    Link, // as Exit, where the next trace is known to fit: b is its number
    Loop, // at the trace's own start, where everything holds already
    Return,
    Fail, // with the error b
};
// clang-format on

// Whether the operation writes the register `to`, and does nothing else.
constexpr bool HasResult(TraceOperation operation) {
    return operation <= TraceOperation::LoadBase;
}

// The same operation with a constant as its second operand.
constexpr TraceOperation WithConstant(TraceOperation operation) {
    return static_cast<TraceOperation>(static_cast<int>(operation) + 1);
}

struct TraceStep {
    TraceOperation operation;
    int16_t to;
    int16_t a;
    int16_t known; // of an Exit: how many cells from the top down always have the same types there
    int32_t b;
};

// The type that a cell had when the trace was made.
struct TraceGuard {
    int32_t position;
    uint8_t type;
};

struct ScriptTrace {
    // The steps of the main road, then those of its exits.
    std::vector<TraceStep> steps;
    std::vector<TraceGuard> guards;     // positions from the top
    std::vector<TraceGuard> baseGuards; // positions from the base pointer, the lowest first
    int32_t start = 0;
    // What it may need on its longest road.
    int32_t instructions = 0;
    int32_t calls = 0;
    int32_t lowest = 0; // registers
    int32_t highest = 0;
};
