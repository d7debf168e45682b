#pragma once

// Runs a script's code on the machine's stack. It runs translated steps (ScriptStep.h) where it can, and
// falls back to single instructions for strings, structures and all errors.

#include "core/script/CVirtualMachine.h"
#include "core/script/ScriptCode.h"
#include "core/script/ScriptInstruction.h"

class ScriptInterpreter {
public:
    ScriptInterpreter(CVirtualMachine& machine, const ScriptCode& code)
        : m_machine(machine)
        , m_run(machine.m_run)
        , m_stack(machine.m_run.stack)
        , m_code(code) {}

    // 0 when the script has ended or the debugger stops it, else the error. Keeps the place up to date.
    int Execute(int& place, CVirtualMachineDebuggingContext* context);

private:
    // A command asked for the debugger while the debugger runs the script already.
    static constexpr int Stopped = 1;

    void RunSteps(const ScriptStep* step, int& place);
    int Step(int& place);
    int Dispatch(const ScriptInstruction& instruction, int& place);

    // --- Cells.
    int CopyDown(int64_t position, int cells);
    int CopyTop(int64_t position, int cells);
    int AddToInteger(const ScriptInstruction& instruction, int64_t position, int change);
    int MoveSp(const ScriptInstruction& instruction);
    int DiscardKeep(const ScriptInstruction& instruction);
    int Reserve(int type);
    int Constant(const ScriptInstruction& instruction);

    // --- Values.
    int Calculate(ScriptOpcode opcode, int types);
    int Equal(const ScriptInstruction& instruction, bool wanted);
    int EqualCells(int upper, int lower, bool& equal);

    // --- Control.
    int Command(const ScriptInstruction& instruction, int& place);
    int Call(int target, int returnAddress, int& place);
    int Return(int& place);
    int JumpIf(bool zero, int target, int& place);
    int SaveState(int resumeAddress, int globals, int locals);
    int SaveBase();
    int RestoreBase();

    CVirtualMachine& m_machine;
    ScriptRun& m_run;
    CVirtualMachineStack& m_stack;
    const ScriptCode& m_code;
    bool m_debugged = false;
};
