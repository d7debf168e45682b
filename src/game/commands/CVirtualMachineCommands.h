#pragma once

// The game's side of the script machine: it carries out the commands that scripts call by number.
//
// The application makes one together with the machine, and hands it to SetCommandImplementer. The commands
// themselves stand in the folder families/; Command.h tells how to write one.

#include "game/commands/ScriptStructures.h"

#include <vector>

struct Command;

class CVirtualMachineCommands : public ScriptStructures {
public:
    static constexpr int COMMAND_SLOTS = 1059;

    void InitializeCommands() override;
    int ExecuteCommand(int command, int argumentCount) override;
    void RunScriptCallback(CExoString&) override {}
    void ReportError(CExoString&, int) override {}

    CExoString GetDebuggerLabelName(int label) override;
    void GetEngineStructureWatchView(int kind, void* value, int* count, CExoString** names,
                                     CExoString** values) override;
    void GetObjectWatchView(uint32_t object, int* count, CExoString** names, CExoString** values) override;

    // Null for a number that has no command.
    const Command* FindCommand(int command) const;

    // Where the walk through an area's objects stands. All scripts share it.
    uint32_t m_nAreaObjectIterator = 0;

private:
    std::vector<const Command*> m_pCommandTable;
};
