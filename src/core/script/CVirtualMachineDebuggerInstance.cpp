/*
 * Drives one debugging session for a stopped script. Debugger opens the window and polls
 * DebuggerMainLoop until that returns 0; each message read from m_input shows a frame, toggles a
 * watch, steps the script or ends the session. A step runs the interpreter again through
 * ExecuteCode with a context that remembers the starting line and call depth, which MustStop
 * compares with the place reached. An error during a step is kept in m_scriptError, which Debugger
 * returns.
 */
#include "core/script/CVirtualMachineDebuggerInstance.h"

#include "core/script/CVirtualMachine.h"
#include "core/script/CVirtualMachineCmdImplementer.h"
#include "core/script/CVirtualMachineDebuggingContext.h"
#include "core/script/DebuggerMessage.h"
#include "platform/ByteReader.h"

#include <algorithm>

int CVirtualMachine::Debugger(int* instructionPointer) {
    CVirtualMachineDebuggerInstance debugger(*this, instructionPointer);
    // SpawnDebugger closes the window itself when it fails, so only a successful start needs the
    // shutdown here.
    if (debugger.SpawnDebugger() == 1) {
        while (debugger.DebuggerMainLoop() == 1) {
        }
        debugger.ShutDownDebugger();
    }
    return debugger.GetScriptError();
}

void CVirtualMachineDebuggingContext::Start(int place, int returnCount) {
    m_startReturnCount = returnCount;
    m_startLine = m_debugger->GetDebugInfo().FindLine(place, false);
}

bool CVirtualMachineDebuggingContext::MustStop(int place, int returnCount) const {
    // Without a line for this place the script runs on. Without a starting line, whichever line is
    // found counts as another one.
    const ScriptDebugInfo::Line* line = m_debugger->GetDebugInfo().FindLine(place, true);
    const bool isOther =
        line && (!m_startLine || line->number != m_startLine->number || line->file != m_startLine->file);
    // A call raises the return count, so stepping over from a count of 2 passes places at 3 and
    // stops at 2 or less.
    return isOther && (m_stepInto || returnCount <= m_startReturnCount);
}

CVirtualMachineDebuggerInstance::CVirtualMachineDebuggerInstance(CVirtualMachine& machine,
                                                                 int* instructionPointer)
    : m_machine(machine)
    , m_window(*machine.GetCommandImplementer())
    , m_instructionPointer(instructionPointer) {}

int CVirtualMachineDebuggerInstance::SpawnDebugger() {
    if (m_window.DebugGUIStart() != 1)
        return 0;
    m_input.resize(BufferSize);
    // The location can only be looked up once m_info is loaded.
    if (LoadDebugInfo() && DebuggerDisplayCurrentLocation(0, 0))
        return 1;
    ShutDownDebugger();
    return 0;
}

void CVirtualMachineDebuggerInstance::ShutDownDebugger() {
    m_input.clear();
    m_window.DebugGUIStop();
}

int CVirtualMachineDebuggerInstance::LoadDebugInfo() {
    m_loader.ReleaseDebugInfo();
    if (!m_loader.DemandDebugInfo(&m_machine.CurrentScript().m_name))
        return 0;
    auto info = ScriptDebugInfo::Read(m_loader.GetBytes());
    m_loader.ReleaseDebugInfo();
    if (!info)
        return 0;
    m_info = std::move(*info);
    return 1;
}

// --- Messages from the window

int CVirtualMachineDebuggerInstance::DebuggerMainLoop() {
    char* buffer = m_input.data();
    int size = BufferSize;
    if (m_window.DebugGUIGetMessageFrom(&buffer, &size) == 1) {
        // The reader must see just what was received, and a reported size outside 0 to 4096 must
        // not resize the buffer beyond its limits.
        m_input.resize(std::clamp(size, 0, BufferSize));
        for (int offset = 0; offset < static_cast<int>(m_input.size());) {
            if (!ParseAndExecuteMessage(&offset))
                return 0;
        }
        // Back to full size, because the next poll offers BufferSize bytes again.
        m_input.resize(BufferSize);
    }
    m_window.DebugGUIUpdate();
    return 1;
}

// Parsing stops at the first message that isn't understood.
int CVirtualMachineDebuggerInstance::ParseAndExecuteMessage(int* offset) {
    constexpr size_t commandSize = 3;
    ByteReader in(m_input.data(), m_input.size());
    in.Seek(*offset);
    const std::string command(in.Text(commandSize));
    // If the reader fails, the offset moves to the end of the input, which ends the loop in
    // DebuggerMainLoop.
    const int goesOn = Execute(command, in);
    *offset = static_cast<int>(in.Ok() ? in.Position() : m_input.size());
    return goesOn;
}

int CVirtualMachineDebuggerInstance::Execute(std::string_view command, ByteReader& in) {
    int frame = 0;
    std::string label;
    const bool isKnown = command == "D2F" ? ReadIntegerFromInput(in, frame)
                         : command == "D3F"
                             ? ReadStringFromInput(in, label)
                             : command == "D42" || command == "D43" || command == "D41" || command == "D0X";
    // The closing 'e' is read only after a known command with valid arguments. Failing the reader
    // drops the rest of the input, while the 1 keeps the debugger open.
    if (!isKnown || in.Read<char>() != 'e') {
        in.Fail();
        return 1;
    }
    if (command == "D2F") {
        // The window counts frames from 1, so its frame 1 is frame 0 here.
        DebuggerDisplayCurrentLocation(frame - 1, 0);
        return 1;
    }
    if (command == "D3F") {
        ToggleWatchWindowExpansion(label);
        return 1;
    }
    const bool steps = command == "D42" || command == "D43";
    // D43 steps over calls and D42 into them. The two commands left, D41 and D0X, give 0, which
    // leaves the debugger.
    return steps ? DebuggerSingleStep(command == "D43") : 0;
}

bool CVirtualMachineDebuggerInstance::ReadIntegerFromInput(ByteReader& in, int& value) {
    if (in.Read<char>() != 'i')
        in.Fail();
    value = in.ReadBigEndian<int32_t>();
    return in.Ok();
}

bool CVirtualMachineDebuggerInstance::ReadStringFromInput(ByteReader& in, std::string& value) {
    if (in.Read<char>() != 's')
        in.Fail();
    value = in.Text(in.ReadBigEndian<uint32_t>());
    return in.Ok();
}

int CVirtualMachineDebuggerInstance::DebuggerSingleStep(int over) {
    CVirtualMachineDebuggingContext context{.m_stepInto = over != 1, .m_debugger = this};
    m_scriptError = m_machine.ExecuteCode(m_instructionPointer, &context);
    // Gives 0, and so ends the session, when the step failed or when the script now stands where
    // there is nothing to show.
    return m_scriptError == ScriptError::None && DebuggerDisplayCurrentLocation(0, 1);
}
