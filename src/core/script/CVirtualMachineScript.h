#pragma once

// A script that runs, or one that waits: a situation, captured where a script handed an action to the game,
// with the values that the action needs. It resumes with CVirtualMachine::RunScriptSituation, also after a
// save and a restart.

#include "core/base/CExoString.h"
#include "core/script/CVirtualMachineStack.h"

#include <cstdint>
#include <memory>

class ScriptCode;

struct CVirtualMachineScript {
    // In a file the header stands before the byte code.
    static constexpr int FirstInstruction = 13;

    // Leaves the name.
    void Clear();

    std::unique_ptr<CVirtualMachineStack> m_stack; // of a situation
    int32_t m_stackSize = 0;                       // height of the stack when the situation was captured
    int32_t m_instructionPointer = 0;              // where a situation resumes
    int32_t m_secondaryPointer = 0;
    std::shared_ptr<const ScriptCode> m_code;
    CExoString m_name;
    // The code came with a saved situation. Situations captured from such a script take the code along too;
    // others find it again by the name.
    int32_t m_codeTravels = 0;
};
