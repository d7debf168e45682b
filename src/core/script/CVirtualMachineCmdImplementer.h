#pragma once

// The game's side of the script machine. The machine hands every command that a script calls to its
// implementer, which also creates, copies and destroys the values that only the game understands
// ("structures" of kind 0 to 9: effects, events, locations).
//
// A command pops its arguments from the machine's stack and pushes its result. Everything runs on the main
// thread, inside the run of a script. The debugger's window is optional: without it no debugger opens.

#include "core/base/CExoString.h"

#include <cstdint>

class CResGFF;
struct CResStruct;

class CVirtualMachineCmdImplementer {
public:
    virtual ~CVirtualMachineCmdImplementer() = default;

    // Once, when the machine gets this implementer.
    virtual void InitializeCommands() = 0;
    // A negative result ends the script with it as its error.
    virtual int ExecuteCommand(int command, int argumentCount) = 0;
    // Before a script runs from its start.
    virtual void RunScriptCallback(CExoString& name) = 0;
    // The error is positive: 105 for a division by zero.
    virtual void ReportError(CExoString& name, int error) = 0;

    // --- Structures. Null values are valid: their type is known before they are filled.
    // Null for a kind that the game doesn't know.
    virtual void* CreateGameDefinedStructure(int kind) = 0;
    virtual void DestroyGameDefinedStructure(int kind, void* value) = 0;
    virtual int GetEqualGameDefinedStructure(int kind, void* a, void* b) = 0;
    // The caller owns the copy. A copy of null is a new structure with its default contents.
    virtual void* CopyGameDefinedStructure(int kind, void* value) = 0;
    virtual int SaveGameDefinedStructure(int kind, void* value, CResGFF* file, CResStruct* cell) = 0;
    virtual int LoadGameDefinedStructure(int kind, void** value, CResGFF* file, CResStruct* cell) = 0;
    // The type's name in scripts; empty for kinds that aren't used.
    virtual CExoString GetGameDefinedStructureName(int kind) = 0;

    // --- The debugger's window.
    // 0 call stack, 1 watches, 2 names, 3 values, 4 quit, 5 step over, 6 step into, 7 the last control.
    virtual CExoString GetDebuggerLabelName(int label) { return {}; }
    // Both fill arrays of 32 with new strings, which the caller deletes.
    virtual void GetEngineStructureWatchView(int kind, void* value, int* count, CExoString** names,
                                             CExoString** values) {
        *count = 0;
    }
    virtual void GetObjectWatchView(uint32_t object, int* count, CExoString** names, CExoString** values) {
        *count = 0;
    }
    // 1 when there is a window.
    virtual int DebugGUIStart() { return 0; }
    virtual void DebugGUIStop() {}
    virtual void DebugGUISendMessageTo(char* data, int length) {}
    // 1 when messages were put into the buffer. `length` is its size, and then their length.
    virtual int DebugGUIGetMessageFrom(char** data, int* length) { return 0; }
    virtual void DebugGUIUpdate() {}

    // The object that the innermost running script runs on; valid while the flag is 1. The machine sets both.
    int32_t m_bRunningObjectValid = 0;
    uint32_t m_oidRunningObject = 0xFFFFFFFF;
};
