#pragma once

// The source-level debugger of the script machine. It shows a script that has stopped after a command in the
// window that the command implementer provides, and steps it line by line until the user lets it go on.
//
// Messages to the window begin with 'G', those from it with 'D'; a digit for the part of the window, a
// letter, the arguments and an 'e' follow.

#include "core/base/CExoString.h"
#include "core/script/ScriptDebugInfo.h"
#include "core/script/ScriptFiles.h"

#include <string>
#include <string_view>
#include <vector>

class ByteReader;
class CVirtualMachine;
class CVirtualMachineCmdImplementer;

class CVirtualMachineDebuggerInstance {
public:
    // The script resumes at *instructionPointer, which is updated as it is stepped.
    CVirtualMachineDebuggerInstance(CVirtualMachine& machine, int* instructionPointer);

    // 1 when the window is open and shows where the script stands.
    int SpawnDebugger();
    // Handles what the window has sent. 0 when the debugger must be left.
    int DebuggerMainLoop();
    void ShutDownDebugger();

    // The error that a step ended the script with, or 0.
    int GetScriptError() const { return m_scriptError; }
    const ScriptDebugInfo& GetDebugInfo() const { return m_info; }

private:
    static constexpr int BufferSize = 4096;

    // A variable as the window shows it.
    struct Watch {
        std::string label; // its position: "2", and "2.0" for its first part
        std::string name;
        std::string type;
        int cell = -1; // in the stack; -1 without one
    };
    struct WatchEntry {
        Watch watch;
        std::string value; // that the window shows
        bool free = true;
        bool seen = false;
        bool expanded = false;
    };

    // --- Messages from the window. 0 when the debugger must be left.
    int ParseAndExecuteMessage(int* offset);
    int Execute(std::string_view command, ByteReader& in);
    static bool ReadIntegerFromInput(ByteReader& in, int& value);
    static bool ReadStringFromInput(ByteReader& in, std::string& value);
    int DebuggerSingleStep(int over);

    // --- What the window shows.
    int LoadDebugInfo();
    int DebuggerDisplayCurrentLocation(int frame, int afterStep);
    void SendLabelsAndKeywords();
    void SendCodeWindowUpdateCommands(const ScriptDebugInfo::Line& line);
    void SendSource(const std::string& file);
    void SendCallStackWindowUpdateCommands();
    std::string GenerateCallStackView(int frame, const ScriptDebugInfo::Function& function) const;
    std::string GenerateCallStackParameterView(int frame, const ScriptDebugInfo::Function& function) const;

    // --- Watches.
    void SendWatchWindowUpdateCommands(int frame);
    std::vector<const ScriptDebugInfo::Variable*> GetShownVariables(const ScriptDebugInfo::Function& function,
                                                                    int place) const;
    void SendWatchWindowEntry(const Watch& watch, const std::string& value, int depth = 0);
    void SendStructureFields(const Watch& watch, int depth);
    void SendWatchViews(const Watch& watch, const std::string& value);
    WatchEntry* FindWatchViewEntry(const Watch& watch);
    WatchEntry& FindEmptyWatchViewEntry();
    void ToggleWatchWindowExpansion(const std::string& label);

    // --- Values.
    int GetFramePlace(int frame) const; // -1 behind the last frame
    int GetFrameStart(int frame) const; // in cells
    int GetCell(int frame, const ScriptDebugInfo::Variable& variable) const;
    std::string GenerateTypeName(const std::string& type) const;
    std::string GenerateTypeValueFromStackLocation(int cell) const;

    CVirtualMachine& m_machine;
    CVirtualMachineCmdImplementer& m_window;
    int* m_instructionPointer;
    int m_scriptError = 0;
    std::vector<char> m_input;
    ScriptDebugInfo m_info;
    CScriptSourceFile m_source;
    CVirtualMachineDebugLoader m_loader;
    bool m_labelsSent = false;
    std::string m_shownFile;
    int m_shownFrame = 0;
    std::vector<WatchEntry> m_watches;
};
