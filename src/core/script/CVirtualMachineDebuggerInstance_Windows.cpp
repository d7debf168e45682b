/*
 * Turns the state of the stopped script into messages for the window: source, current line, call
 * stack and watches. DebuggerDisplayCurrentLocation leads the way and sends nothing unless the
 * place has a line. The value helpers at the end find a variable in the machine's stack:
 * GetFramePlace gives the place of a frame, GetFrameStart takes the sizes of the frames off the
 * stack pointer, and GetCell adds the variable's offset. Debug information counts in bytes, the
 * stack in cells of 4.
 */
#include "core/script/CVirtualMachineDebuggerInstance.h"

#include "core/script/CVirtualMachine.h"
#include "core/script/DebuggerMessage.h"

#include <cstdio>

namespace {

constexpr int Kinds = 10; // of the game's structures

// Cuts the next line off a text. A CR and an LF in any order end one line together.
std::string_view LoadScriptLine(std::string_view& text) {
    // Without a line end the search gives npos, which the minimum turns into the whole rest of the
    // text.
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(end);
    // The two characters must differ: "\r\n" is cut as one line end, but "\n\n" as two, so that
    // empty lines keep their numbers.
    const bool pair = text.size() >= 2 && text[0] != text[1] && (text[1] == '\r' || text[1] == '\n');
    text.remove_prefix(std::min<size_t>(text.size(), pair ? 2 : 1));
    return line;
}

std::string Format(char const* format, auto value) {
    // Wide enough for the longest finite float: a sign, 39 digits, the point and 6 decimals make
    // 47 characters.
    char text[64];
    std::snprintf(text, sizeof text, format, value);
    return text;
}

} // namespace

int CVirtualMachineDebuggerInstance::DebuggerDisplayCurrentLocation(int frame, int afterStep) {
    const int place = GetFramePlace(frame);
    const ScriptDebugInfo::Function* function = m_info.FindFunction(place);
    const ScriptDebugInfo::Line* line = m_info.FindLine(place, false);
    // Checked before anything is sent. After a step, a 0 makes DebuggerSingleStep leave the
    // debugger, which is also how stepping ends in an internal function.
    if (!line || (afterStep && function && function->IsInternal()))
        return 0;
    SendCodeWindowUpdateCommands(*line);
    SendCallStackWindowUpdateCommands();
    // After a step the old entries stay, so that changed values can be marked. When the debugger
    // opens or another frame is chosen, they would be compared with values that don't belong to
    // them.
    if (!afterStep)
        m_watches.clear();
    SendWatchWindowUpdateCommands(frame);
    m_shownFrame = frame;
    return 1;
}

void CVirtualMachineDebuggerInstance::SendLabelsAndKeywords() {
    for (int kind = 0; kind < Kinds; ++kind) {
        // Kinds that aren't used have an empty name and are left out.
        const CExoString name = m_window.GetGameDefinedStructureName(kind);
        if (!name.IsEmpty())
            DebuggerMessage("G1K").Text(name.CStr()).Send(m_window);
    }
    // The label numbers follow the order of this list: "G2T" gets label 0 and "G4G" label 7. A
    // reordered list would put the texts in the wrong places.
    int label = 0;
    for (char const* command : {"G2T", "G3T", "G3O", "G3V", "G4E", "G4O", "G4I", "G4G"})
        DebuggerMessage(command).Text(m_window.GetDebuggerLabelName(label++).CStr()).Send(m_window);
}

void CVirtualMachineDebuggerInstance::SendCodeWindowUpdateCommands(const ScriptDebugInfo::Line& line) {
    // The exchange sets the flag as it reads it, so the labels go out once for each debugger
    // instance.
    if (!std::exchange(m_labelsSent, true))
        SendLabelsAndKeywords();
    const size_t index = line.file;
    // A file index outside the table gives an empty name instead of a read past its end.
    const std::string file = index < m_info.files.size() ? m_info.files[index] : "";
    // Steps within one file send only the new line number, not the whole source again.
    if (file != m_shownFile)
        SendSource(file);
    m_shownFile = file;
    DebuggerMessage("G1D").Integer(line.number).Send(m_window);
}

void CVirtualMachineDebuggerInstance::SendSource(const std::string& file) {
    DebuggerMessage("G1C").Send(m_window);
    DebuggerMessage("G1N").Send(m_window);
    char* text = nullptr;
    uint32_t size = 0;
    // When the source can't be loaded, the messages around it are still sent, just without lines.
    if (m_source.LoadScript(file.c_str(), &text, &size) == 0) {
        std::string_view rest(text, size);
        for (int number = 1; !rest.empty(); ++number)
            DebuggerMessage("G1L").Integer(number).Text(LoadScriptLine(rest)).Send(m_window);
        // `rest` points into the text that m_source loaded, so it is unloaded only after the last
        // line has been sent.
        m_source.UnloadScript();
    }
    DebuggerMessage("G1U").Send(m_window);
}

void CVirtualMachineDebuggerInstance::SendCallStackWindowUpdateCommands() {
    DebuggerMessage("G2C").Send(m_window);
    for (int frame = 0;; ++frame) {
        const ScriptDebugInfo::Function* function = m_info.FindFunction(GetFramePlace(frame));
        // Behind the last return place GetFramePlace gives End. FindFunction must find nothing
        // there, or the loop wouldn't stop.
        if (!function)
            return;
        DebuggerMessage("G2L")
            .Integer(frame + 1)
            .Text(GenerateCallStackView(frame, *function))
            .Send(m_window);
    }
}

std::string
CVirtualMachineDebuggerInstance::GenerateCallStackView(int frame,
                                                       const ScriptDebugInfo::Function& function) const {
    if (function.IsInternal())
        return function.name;
    const ScriptDebugInfo::Line* line = m_info.FindLine(GetFramePlace(frame), false);
    return GenerateTypeName(function.returnType) + " " + function.name + "(" +
           GenerateCallStackParameterView(frame, function) + ") at line " +
           std::to_string(line ? line->number : 0);
}

std::string CVirtualMachineDebuggerInstance::GenerateCallStackParameterView(
    int frame, const ScriptDebugInfo::Function& function) const {
    std::string view;
    for (size_t i = 0; i < function.parameterTypes.size(); ++i) {
        const auto* variable =
            m_info.GenerateDebugVariableLocationForParameter(function, static_cast<int>(i));
        if (!variable)
            continue;
        view += (view.empty() ? "" : ", ") + GenerateTypeName(variable->type) + " " + variable->name + " = " +
                GenerateTypeValueFromStackLocation(GetCell(frame, *variable));
    }
    return view;
}

// --- Values

int CVirtualMachineDebuggerInstance::GetFramePlace(int frame) const {
    const ScriptRun& run = m_machine.m_run;
    if (frame == 0)
        return *m_instructionPointer;
    // The newest return place is the last one. With 3 of them, frame 1 reads index 2, frame 3
    // reads index 0 and frame 4 gives End.
    return frame > 0 && frame <= run.returnCount ? run.returns[run.returnCount - frame] : ScriptRun::End;
}

int CVirtualMachineDebuggerInstance::GetFrameStart(int frame) const {
    // The innermost frame lies on top. With the stack pointer at 20 and frames of 12 and 16 bytes,
    // frame 1 starts at 20 - 3 - 4 = 13, and its variable at byte 8 is in cell 15.
    int start = m_machine.m_run.stack.GetStackPointer();
    for (int i = 0; i <= frame; ++i)
        start -= m_info.GenerateStackSizeAtInstructionPointer(GetFramePlace(i)) / 4;
    return start;
}

int CVirtualMachineDebuggerInstance::GetCell(int frame, const ScriptDebugInfo::Variable& variable) const {
    return GetFrameStart(frame) + variable.stackLocation / 4;
}

std::string CVirtualMachineDebuggerInstance::GenerateTypeName(const std::string& type) const {
    constexpr std::pair<char const*, char const*> names[] = {
        {"v", "void"}, {"i", "int"}, {"f", "float"}, {"s", "string"}, {"o", "object"}};
    for (const auto& [letter, name] : names) {
        if (type == letter)
            return name;
    }
    // The digit after the 'e' is the kind: "e2" asks for the name of kind 2.
    if (type.size() == 2 && type[0] == 'e')
        return m_window.GetGameDefinedStructureName(type[1] - '0').CStr();
    const ScriptDebugInfo::Structure* structure = m_info.FindStructure(type);
    return structure ? "struct " + structure->name : "";
}

std::string CVirtualMachineDebuggerInstance::GenerateTypeValueFromStackLocation(int cell) const {
    const CVirtualMachineStack& stack = m_machine.m_run.stack;
    if (cell < 0 || cell >= stack.GetStackPointer())
        return "{}";
    const ScriptValue& value = stack.GetValue(cell);
    // The type that the cell holds now decides, not the declared one. Structures fall to the
    // default and show "{}"; their contents come from the watch views.
    switch (stack.GetType(cell)) {
    case ScriptType::Integer:
        return Format("%d", value.integer);
    case ScriptType::Float:
        return Format("%f", value.real);
    case ScriptType::Object:
        return Format("%08x", value.object);
    case ScriptType::String:
        return std::string("\"").append(value.text ? value.text->CStr() : "").append("\"");
    default:
        return "{}";
    }
}
