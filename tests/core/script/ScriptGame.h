/*
 * Gives the tests a script machine together with the game behind it: a library of resources, a
 * table of numbered commands and the structures that scripts may hold. Play assembles a source,
 * writes it as a resource, runs it and returns the text gathered in `told`. The machine calls back
 * into this object for commands, structures and errors, and errors join the same text as what
 * scripts tell. A test puts its own functions into `commands` before it runs a script that needs
 * them.
 */
#pragma once

// A small game for scripts to act on. Scripts are written as assembler text; what they tell the game with
// COMMAND 0 1 is gathered as text: 5, 1.5, "abc", #7f (an object), <3> (a structure that holds a number).

#include "core/resources/CResRef.h"
#include "core/script/CVirtualMachine.h"
#include "core/script/CVirtualMachineCmdImplementer.h"
#include "kit/formats/Script.h"
#include "support/ResourceLibrary.h"

#include <functional>
#include <map>
#include <string>

class ScriptGame : public CVirtualMachineCmdImplementer {
public:
    ScriptGame() {
        library.resources.AddResourceDirectory("HD0:scripts");
        commands[0] = [this] { return Tell(); };
        Restart();
    }
    // The machine goes first, while this object is still whole and can answer the calls that
    // giving up its structures may make.
    ~ScriptGame() override { machine.reset(); }

    // With a new machine.
    void Restart() {
        machine = std::make_unique<CVirtualMachine>();
        machine->SetCommandImplementer(this);
    }

    void Write(const std::string& name, std::string_view source) {
        WriteFile(name, kit::AssembleScript(source));
    }
    void WriteFile(const std::string& name, std::span<const std::byte> file) {
        library.data.Write("scripts/" + name + ".ncs", file);
        // Added anew after each write, so that the next run finds the file as it now is.
        library.resources.AddResourceDirectory("HD0:scripts");
    }

    int Run(char const* name, uint32_t object = 0x7F, int objectValid = 1) {
        CExoString script(name);
        return machine->RunScript(&script, object, objectValid);
    }

    // What the script tells, then its errors, then "= 42" for a result.
    std::string Play(std::string_view source) {
        told.clear();
        Write("played", source);
        const int done = Run("played");
        int type;
        void* value;
        // The result is no address: the pointer itself carries the integer.
        if (machine->GetRunScriptReturnValue(&type, &value))
            Add("= " + std::to_string(reinterpret_cast<intptr_t>(value)));
        // A run that fails with a reported error has said so already; "failed" stands for one that
        // reports nothing.
        if (!done && told.find("error") == std::string::npos)
            Add("failed");
        return told;
    }

    void Add(const std::string& text) { told += (told.empty() ? "" : " ") + text; }

    // --- Structures of kind 0 hold a number, at first 3.
    void* CreateGameDefinedStructure(int kind) override { return kind == 0 ? new int(3) : nullptr; }
    void DestroyGameDefinedStructure(int, void* value) override { delete static_cast<int*>(value); }
    int GetEqualGameDefinedStructure(int, void* a, void* b) override { return Number(a) == Number(b); }
    void* CopyGameDefinedStructure(int, void* value) override { return new int(Number(value)); }
    int SaveGameDefinedStructure(int, void* value, CResGFF* file, CResStruct* cell) override;
    int LoadGameDefinedStructure(int, void** value, CResGFF* file, CResStruct* cell) override;
    CExoString GetGameDefinedStructureName(int kind) override { return kind == 0 ? "effect" : ""; }

    void InitializeCommands() override {}
    // An answer of 0 means success; a number that has no entry fails with -1.
    int ExecuteCommand(int command, int) override {
        const auto found = commands.find(command);
        return found == commands.end() ? -1 : found->second();
    }
    void RunScriptCallback(CExoString&) override {}
    void ReportError(CExoString& name, int error) override { Add("error " + std::to_string(error)); }

    ResourceLibrary library;
    std::map<int, std::function<int()>> commands;
    std::unique_ptr<CVirtualMachine> machine;
    std::string told;

private:
    // A null structure counts as a new one, which holds 3.
    static int Number(void* value) { return value ? *static_cast<int*>(value) : 3; }
    int Tell();
};
