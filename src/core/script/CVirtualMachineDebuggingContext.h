#pragma once

// How far the debugger lets a script run: to the next line, or to the next one that isn't inside a call.

#include "core/script/ScriptDebugInfo.h"

class CVirtualMachineDebuggerInstance;

struct CVirtualMachineDebuggingContext {
    // Where the script goes on, before its first instruction.
    void Start(int place, int returnCount);
    // Whether the script has reached another line.
    bool MustStop(int place, int returnCount) const;

    bool m_stepInto = false;
    int32_t m_startReturnCount = 0;
    const ScriptDebugInfo::Line* m_startLine = nullptr;
    CVirtualMachineDebuggerInstance* m_debugger = nullptr;
};
