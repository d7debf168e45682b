#pragma once

// Runs byte code instruction by instruction, with the machine's stack and return addresses. Code that runs
// often is taken over by ScriptTraces, which gives the same results faster.

#include "core/script/CVirtualMachine.h"
#include "core/script/ScriptInstruction.h"
#include "core/script/ScriptTraces.h"

class ScriptInterpreter {
public:
    ScriptInterpreter(CVirtualMachine& machine, std::span<const char> code)
        : m_machine(machine)
        , m_run(machine.m_run)
        , m_stack(machine.m_run.stack)
        , m_code(code)
        , m_traces(code, m_run) {}

    // 0 when the script has ended or the debugger stops it, else the error. Keeps the place up to date.
    int Execute(int& place, CVirtualMachineDebuggingContext* context);

private:
    // A command asked for the debugger while the debugger runs the script already.
    static constexpr int Stopped = 1;

    int Step(int& place);
    int Dispatch(const ScriptInstruction& instruction, int& place);
    static int Target(int here, int offset);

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
    int Add(int types);
    int Subtract(int types);
    int Multiply(int types);
    int Divide(int types);
    int Remainder(int types);
    int Unary(ScriptOpcode opcode, int type);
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
    std::span<const char> m_code;
    ScriptTraces m_traces;
    bool m_debugged = false;
};
