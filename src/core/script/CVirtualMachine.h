#pragma once

// The script machine: runs the game's compiled scripts on a typed stack, and hands every command that a
// script calls to the command implementer, which stands for the game. The game has one machine, on the main
// thread.
//
// A command may run further scripts, up to eight deep, and may capture the rest of an action as a situation,
// to resume it later. A script that fails leaves its caller's stack as it was: the failure is reported to the
// implementer, and the caller goes on. All scripts of one outermost run together may take 131,071
// instructions.

#include "core/base/CExoString.h"
#include "core/script/CVirtualMachineScript.h"
#include "core/script/ScriptRun.h"

#include <cstdint>
#include <memory>

class CVirtualMachineCache;
class CVirtualMachineCmdImplementer;
struct CVirtualMachineDebuggingContext;
struct Vector;

class CVirtualMachine {
public:
    CVirtualMachine();
    ~CVirtualMachine();
    CVirtualMachine(const CVirtualMachine&) = delete;
    CVirtualMachine& operator=(const CVirtualMachine&) = delete;

    // Not owned. Its commands are initialised at once.
    void SetCommandImplementer(CVirtualMachineCmdImplementer* implementer);
    CVirtualMachineCmdImplementer* GetCommandImplementer() const { return m_implementer; }

    // Runs a script on an object, which counts only when `objectValid` is 1. 1 on success.
    int RunScript(CExoString* name, uint32_t objectId, int objectValid);
    // 1 when the last script left an integer; else both stay as they are.
    int GetRunScriptReturnValue(int* type, void** value);
    bool IsRunning() const { return m_recursionLevel >= 0; }
    // Of the innermost script that is running, as its caller wrote it. Empty when none is.
    CExoString GetRunningScriptName() const {
        return IsRunning() ? m_levels[m_recursionLevel].script.m_name : CExoString();
    }

    // --- For commands: their arguments and results. 1 on success. A failed pop changes nothing, except that
    // StackPopVector stops at the first cell that is no float.
    int StackPushInteger(int value);
    int StackPushFloat(float value);
    int StackPushObject(uint32_t value);
    int StackPushString(const CExoString& value);
    int StackPushVector(Vector value);
    int StackPushEngineStructure(int kind, void* value); // copies it
    int StackPopInteger(int* value);
    int StackPopFloat(float* value);
    int StackPopObject(uint32_t* value);
    int StackPopString(CExoString* value);
    int StackPopVector(Vector* value);
    int StackPopEngineStructure(int kind, void** value); // the caller owns it
    // An action argument: the situation that the script saved last. The caller owns it.
    int StackPopCommand_Internal(CVirtualMachineScript** situation);

    // --- Situations.
    // Resumes and destroys a situation. 1 when it ran without an error.
    int RunScriptSituation(CVirtualMachineScript* situation, uint32_t objectId, int objectValid);
    static void DeleteScriptSituation(void* situation);
    // Saves a situation together with its code, so that it resumes unchanged even if the script's file
    // changes.
    int SaveScriptSituation_Internal(CVirtualMachineScript* situation, CResGFF* file, CResStruct* owner);
    // 0, and no situation, when the data is damaged.
    int LoadScriptSituation_Internal(CVirtualMachineScript** situation, CResGFF* file, CResStruct* owner);

    // --- The debugger.
    // Opens the debugger after the next command.
    void RequestDebugger() { m_debuggerRequest = 1; }
    // Runs the debugger. Returns 0, or the error that ended the script while it was stepped.
    int Debugger(int* instructionPointer);

private:
    friend class CVirtualMachineDebuggerInstance;
    friend class ScriptInterpreter;

    struct Level {
        CVirtualMachineScript script;
        int32_t objectValid = 0;
        uint32_t objectId = 0xFFFFFFFF;
    };

    uint32_t GetRunningObject() const;
    CVirtualMachineScript& CurrentScript() { return m_levels[m_recursionLevel].script; }
    int ReadScriptFile(const CExoString* name);
    int DeleteScript(CVirtualMachineScript* script);
    void SetRunningObject(uint32_t objectId, int objectValid);
    void LeaveLevel();
    void TellRunningObject();
    int RunScriptFile(int startOffset);
    int ExecuteCode(int* instructionPointer, CVirtualMachineDebuggingContext* context);
    int SetUpScriptSituation(CVirtualMachineScript* situation);
    bool TakeReturnValue(int startHeight);

    int32_t m_returnValueType = 0;
    int32_t m_returnValue = 0;
    int32_t m_recursionLevel = -1;
    Level m_levels[ScriptRun::MaximumLevels];
    ScriptRun m_run;
    CVirtualMachineCmdImplementer* m_implementer = nullptr;
    int32_t m_debuggerRequest = 0;
    std::unique_ptr<CVirtualMachineCache> m_cache;
};
