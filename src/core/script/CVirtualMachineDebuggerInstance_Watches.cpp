/*
 * Sends the watch window's tree of variables for one frame and remembers what was shown.
 * SendWatchWindowUpdateCommands sends OBJECT_SELF and the frame's variables through
 * SendWatchWindowEntry, which descends into expanded entries by way of SendStructureFields or
 * SendWatchViews; both call it again for the children. m_watches carries values and expansion from
 * one update to the next, so an entry has to be looked up before it is overwritten. Entries that
 * an update doesn't reach are freed at its end.
 */
#include "core/script/CVirtualMachineDebuggerInstance.h"

#include "core/script/CVirtualMachine.h"
#include "core/script/DebuggerMessage.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>

namespace {

// Label, name and value together, so that the message fits into the window's buffer.
constexpr size_t LongestEntry = 4067;
// The implementer fills arrays of this size, so it must not shrink below the 32 that the interface
// promises.
constexpr int MaximumViews = 32;

// What the window shows before an entry.
enum Marker { NotExpandable, Collapsed, Expanded };

} // namespace

void CVirtualMachineDebuggerInstance::SendWatchWindowUpdateCommands(int frame) {
    // Entries sent during this update are marked as seen again; the last loop frees the others.
    for (WatchEntry& entry : m_watches)
        entry.seen = false;
    DebuggerMessage("G3C").Send(m_window);

    char self[16];
    std::snprintf(self, sizeof self, "%08x",
                  m_window.m_bRunningObjectValid == 1 ? m_window.m_oidRunningObject
                                                      : CVirtualMachineStack::NoObject);
    // Labels are positions: OBJECT_SELF is "1" and the first variable "2".
    int label = 1;
    // This entry has no cell, so its cell stays -1 and SendWatchViews reads the object back from
    // the text in `self`.
    SendWatchWindowEntry({std::to_string(label++), "OBJECT_SELF", "o"}, self);

    const int place = GetFramePlace(frame);
    const ScriptDebugInfo::Function* function = m_info.FindFunction(place);
    std::vector<const ScriptDebugInfo::Variable*> shown;
    if (function)
        shown = GetShownVariables(*function, place);
    for (const auto* variable : shown) {
        const int cell = GetCell(frame, *variable);
        SendWatchWindowEntry({std::to_string(label++), variable->name, variable->type, cell},
                             GenerateTypeValueFromStackLocation(cell));
    }
    // A freed entry is no longer found, so a variable that comes back later starts collapsed and
    // without an old value to compare.
    for (WatchEntry& entry : m_watches)
        entry.free = entry.free || !entry.seen;
}

// Parameters come first, in their order, then the other variables in stack order.
std::vector<const ScriptDebugInfo::Variable*>
CVirtualMachineDebuggerInstance::GetShownVariables(const ScriptDebugInfo::Function& function,
                                                   int place) const {
    std::vector<const ScriptDebugInfo::Variable*> shown;
    for (size_t i = 0; i < function.parameterTypes.size(); ++i) {
        const auto* parameter =
            m_info.GenerateDebugVariableLocationForParameter(function, static_cast<int>(i));
        if (parameter)
            shown.push_back(parameter);
    }
    // Marks where the parameters end, so that the sort below leaves their order alone.
    const size_t parameters = shown.size();
    for (const ScriptDebugInfo::Variable& variable : m_info.variables) {
        // The parameters are in m_info.variables too. Comparing addresses keeps them from being
        // listed twice.
        const bool isParameter = std::find(shown.begin(), shown.end(), &variable) != shown.end();
        if (!isParameter && m_info.IsAlive(variable, function, place))
            shown.push_back(&variable);
    }
    std::ranges::stable_sort(shown.begin() + static_cast<ptrdiff_t>(parameters), shown.end(), {},
                             [](const auto* variable) { return variable->stackLocation; });
    return shown;
}

void CVirtualMachineDebuggerInstance::SendWatchWindowEntry(const Watch& watch, const std::string& value,
                                                           int depth) {
    WatchEntry* entry = FindWatchViewEntry(watch);
    // A variable shown for the first time has no earlier value and isn't marked as changed.
    const bool changed = entry && entry->value != value;
    const char kind = watch.type.empty() ? '\0' : watch.type[0];
    // Game structures ('e'), objects ('o') and script structures ('t') can have children.
    const bool expandable = kind == 'e' || kind == 'o' || kind == 't';
    // The fields of a structure are shown expanded.
    const bool expanded = expandable && (depth > 0 || (entry && entry->expanded));
    // What label and name take is no longer there for the value: "2.0" and "oTarget" use 10 of
    // 4067, which leaves 4057. The minimum keeps the unsigned subtraction from wrapping around.
    const size_t used = std::min(watch.label.size() + watch.name.size(), LongestEntry);
    DebuggerMessage("G3L")
        .Text(watch.label)
        .Integer(expanded     ? Expanded
                 : expandable ? Collapsed
                              : NotExpandable)
        .Text(watch.name)
        .Integer(changed)
        .Text(value, LongestEntry - used)
        .Send(m_window);

    (entry ? *entry : FindEmptyWatchViewEntry()) = {watch, value, false, true, expanded};
    // From here on `entry` must not be used: the calls below may add to m_watches and so move its
    // elements. The depth test bounds the recursion.
    if (!expanded || depth > ScriptDebugInfo::DeepestStructure)
        return;
    if (kind == 't')
        SendStructureFields(watch, depth + 1);
    else
        SendWatchViews(watch, value);
}

void CVirtualMachineDebuggerInstance::SendStructureFields(const Watch& watch, int depth) {
    const ScriptDebugInfo::Structure* structure = m_info.FindStructure(watch.type);
    if (!structure)
        return;
    int child = 0, cell = watch.cell;
    for (const ScriptDebugInfo::Field& field : structure->fields) {
        SendWatchWindowEntry({watch.label + "." + std::to_string(child++), field.name, field.type, cell},
                             GenerateTypeValueFromStackLocation(cell), depth);
        // Sizes are in bytes and a cell stands for 4, so a field of 12 bytes puts the next one 3
        // cells further on.
        cell += m_info.GenerateTypeSize(field.type) / 4;
    }
}

// What the game tells about one of its structures or objects.
void CVirtualMachineDebuggerInstance::SendWatchViews(const Watch& watch, const std::string& value) {
    const CVirtualMachineStack& stack = m_machine.m_run.stack;
    // The computed cell may lie outside the stack, and -1 means none at all, so it is tested
    // before each read.
    const bool isCell = watch.cell >= 0 && watch.cell < stack.GetStackPointer();
    CExoString *names[MaximumViews] = {}, *values[MaximumViews] = {};
    int count = 0;
    if (watch.type[0] == 'o') {
        // Without an object in a cell, the id comes from the hexadecimal digits that the window
        // shows as the value.
        const uint32_t object = isCell && stack.GetType(watch.cell) == ScriptType::Object
                                    ? stack.GetValue(watch.cell).object
                                    : static_cast<uint32_t>(std::strtoul(value.c_str(), nullptr, 16));
        m_window.GetObjectWatchView(object, &count, names, values);
    } else if (isCell && ScriptType::IsStructure(stack.GetType(watch.cell))) {
        // The cell's type is the structure base plus the kind, so the subtraction gives the kind
        // that the implementer expects.
        m_window.GetEngineStructureWatchView(stack.GetType(watch.cell) - ScriptType::Structure,
                                             stack.GetValue(watch.cell).structure, &count, names, values);
    }
    for (int i = 0; i < std::min(count, MaximumViews); ++i) {
        // The implementer hands over both strings, which are deleted at the end of each pass.
        // Neither may be null below `count`.
        const std::unique_ptr<CExoString> name(names[i]), text(values[i]);
        SendWatchWindowEntry({watch.label + "." + std::to_string(i), name->CStr(), "s"}, text->CStr());
    }
}

CVirtualMachineDebuggerInstance::WatchEntry*
CVirtualMachineDebuggerInstance::FindWatchViewEntry(const Watch& watch) {
    // The label isn't compared, because it is only a position: a variable that comes to life ahead
    // of others moves them from "3" to "4".
    const auto found = std::ranges::find_if(m_watches, [&](const WatchEntry& entry) {
        return !entry.free && entry.watch.name == watch.name && entry.watch.type == watch.type &&
               entry.watch.cell == watch.cell;
    });
    return found == m_watches.end() ? nullptr : &*found;
}

CVirtualMachineDebuggerInstance::WatchEntry& CVirtualMachineDebuggerInstance::FindEmptyWatchViewEntry() {
    // Freed entries are used again before the list grows. Growing it invalidates pointers and
    // references to its elements.
    const auto found = std::ranges::find(m_watches, true, &WatchEntry::free);
    return found == m_watches.end() ? m_watches.emplace_back() : *found;
}

void CVirtualMachineDebuggerInstance::ToggleWatchWindowExpansion(const std::string& label) {
    for (WatchEntry& entry : m_watches) {
        if (!entry.free && entry.watch.label == label)
            entry.expanded = !entry.expanded;
    }
    DebuggerMessage("G3S").Text(label).Send(m_window);
    // Sends the whole window again, since children that appear or vanish change more than the
    // toggled line. m_shownFrame is the frame displayed last.
    SendWatchWindowUpdateCommands(m_shownFrame);
}
