#pragma once

// What all levels of one outermost run of scripts share: the stack, the calls, the count of instructions, and
// where the next situation resumes.

#include "core/script/CVirtualMachineStack.h"

#include <cstdint>

// How a script can fail. Commands add negative codes of their own.
namespace ScriptError {
enum : int {
    None = 0,
    TooManyInstructions = -93,
    TooManyLevels = -94,
    NoSuchScript = -95,
    BadFile = -96,
    BadQualifier = -97,
    TooDeep = -99, // calls; also a structure without an implementer
    BadStack = -100,
    BadOpcode = -101,
    DivisionByZero = -105,
    EndOfCode = -107,
    NoImplementer = -108,
    BadType = -109, // of cells that can't be compared
};
}

struct ScriptRun {
    static constexpr int MaximumLevels = 8;
    static constexpr int MaximumInstructions = 131071;
    static constexpr int MaximumCalls = 127;
    // The return address of a script's first function.
    static constexpr int End = -1;

    // Left by the last instruction that saved a state, for the next capture of a situation.
    struct SavedState {
        int32_t resumeAddress = 0;
        int32_t globals = 0; // in bytes; both 0: the whole stack
        int32_t locals = 0;
    };

    explicit ScriptRun(CVirtualMachine* machine)
        : stack(machine) {}

    CVirtualMachineStack stack;
    int32_t instructionCounter = 0;
    int32_t returnCount = 0;
    int32_t returns[MaximumCalls + MaximumLevels] = {}; // each level has a place for its own end
    SavedState savedState;
};
