#pragma once

// How far the debugger lets a script run: to the next line, or to the next one that isn't inside a call.

#include <cstdint>

class CVirtualMachineDebuggerInstance;

struct CVirtualMachineDebuggingContext {
    // Where the script goes on, before its first instruction.
    void Start(int place, int returnCount);
    // Whether the script has reached another line.
    bool MustStop(int place, int returnCount) const;

    int32_t m_stepInto = 0;
    int32_t m_stepOver = 0;
    int32_t m_startReturnCount = 0;
    int32_t m_startLine = -1;
    CVirtualMachineDebuggerInstance* m_debugger = nullptr;
};
