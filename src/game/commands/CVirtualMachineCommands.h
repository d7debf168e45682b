#pragma once

// The game's side of the script machine: it carries out the commands that scripts call by number.
//
// The application makes one together with the machine, and hands it to SetCommandImplementer. The commands
// themselves stand in the folder families/; CommandTable.h tells how to write one.

#include "game/commands/ScriptStructures.h"

#include <memory>

class CommandTable;

class CVirtualMachineCommands : public ScriptStructures {
public:
    CVirtualMachineCommands();
    ~CVirtualMachineCommands() override;

    void InitializeCommands() override;
    int ExecuteCommand(int command, int argumentCount) override;
    void RunScriptCallback(CExoString&) override {}
    void ReportError(CExoString& name, int error) override;

    CExoString GetDebuggerLabelName(int label) override;
    void GetEngineStructureWatchView(int kind, void* value, int* count, CExoString** names,
                                     CExoString** values) override;
    void GetObjectWatchView(uint32_t object, int* count, CExoString** names, CExoString** values) override;

    const CommandTable& GetCommandTable() const { return *m_pCommandTable; }

    // Where the walk through an area's objects stands. All scripts share it.
    uint32_t m_nAreaObjectIterator = 0;

private:
    std::unique_ptr<CommandTable> m_pCommandTable;
};
