#pragma once

// Steps: the fused instructions that byte code is translated to, for speed.
//
// Most instructions of a script only carry values to the next one: copies of cells, constants, results. A
// step does the work of several of them at once, without the detour over the stack: "i < 10" and the jump
// behind it are one step. No step goes past a place that others jump to.
//
// Steps cover only the fast path: numbers and objects, without errors. Where a string, a structure or an
// error comes up, the step does nothing and the interpreter runs the instructions one by one.

#include "core/script/ScriptInstruction.h"
#include "core/script/ScriptOperations.h"

#include <cstdint>
#include <span>

enum class ScriptOperation : uint16_t {
    Interpret,
    Load,       // the constant b, of type a
    Copy,       // the cell a
    LoadGlobal, // the cell b from the base pointer
    StoreGlobal,
    Pop,
    Jump,
    Call,   // b is the place to return to
    Return, // after popping its cells

// With the cells a and b, or with b itself as a constant. Comparisons may also jump unless they hold.
// clang-format off
#define SCRIPT_OPERATION(opcode, types, left, right, result, value) opcode##types, opcode##types##Constant,
#define SCRIPT_UNLESS(opcode, types, left, right, result, value)                                             \
    Unless##opcode##types, Unless##opcode##types##Constant,
    SCRIPT_CALCULATIONS(SCRIPT_OPERATION)
    SCRIPT_COMPARISONS(SCRIPT_OPERATION)
    SCRIPT_COMPARISONS(SCRIPT_UNLESS)
// clang-format on
#undef SCRIPT_OPERATION
#undef SCRIPT_UNLESS
};

// Cells count from the top of the stack before the step: -1 is the uppermost.
struct ScriptStep {
    // How many cells below the top it may use, and how many instructions it takes at most.
    static constexpr int Reach = 120, LongestStep = 5;

    bool Jumps() const {
        return operation == ScriptOperation::Jump || operation == ScriptOperation::Call ||
               operation >= ScriptOperation::UnlessGreaterEqualIntegers;
    }

    ScriptOperation operation = ScriptOperation::Interpret;
    uint8_t instructions = 1; // that it stands for
    int8_t change = 0;        // of the number of cells
    int16_t to = 0;
    int16_t a = 0;
    int32_t b = 0;
    int32_t target = 0; // of a jump: so many steps ahead
};
static_assert(sizeof(ScriptStep) == 16);

// Fuses the longest step that begins with the first of these instructions. Its jump target is still an offset
// in the byte code.
ScriptStep ReadStep(std::span<const ScriptInstruction> code);
