/*
 * Answers the script machine's requests: it runs numbered commands through the command table, and
 * fills the names and values that the debugger shows. InitializeCommands must come before
 * ExecuteCommand and GetCommandTable, because the constructor leaves the table pointer null. A
 * command's outcome travels in its CommandCall, whose error code goes back to the machine, with 0
 * for success. The watch views share one helper, which writes two parallel arrays and their count.
 */
#include "game/commands/CVirtualMachineCommands.h"

#include "core/base/CExoDebug.h"
#include "core/base/Log.h"
#include "core/script/ScriptRun.h"
#include "game/Game.h"
#include "game/commands/families/Families.h"
#include "game/world/CGameObject.h"

namespace {

struct WatchRow {
    const char* name;
    CExoString value;
};

// The debugger deletes the strings.
void FillWatchView(std::initializer_list<WatchRow> rows, int* count, CExoString** names, CExoString** values) {
    *count = 0;
    // The count doubles as the write position, so both arrays need room for every row; the views
    // below pass two at most.
    for (const WatchRow& row : rows) {
        names[*count] = new CExoString(row.name);
        values[*count] = new CExoString(row.value);
        ++*count;
    }
}

// Doors are placeables.
const char* KindOf(CGameObject& object) {
    return object.AsCArea()           ? "Area"
           : object.AsCCreature()     ? "Creature"
           : object.AsCWaypoint()     ? "Waypoint"
           : object.AsCTrigger()      ? "Trigger"
           : object.AsCArtPlaceable() ? "Placeable"
           : object.AsCSoundObject()  ? "SoundObject"
                                      : "Invalid";
}

} // namespace

// Defined here because the header only declares CommandTable, and unique_ptr needs the complete
// type to delete it.
CVirtualMachineCommands::CVirtualMachineCommands() = default;
CVirtualMachineCommands::~CVirtualMachineCommands() = default;

void CVirtualMachineCommands::InitializeCommands() {
    // A repeated call starts from an empty table, so the families don't clash with their own
    // earlier entries.
    m_pCommandTable = std::make_unique<CommandTable>();
    for (const auto addFamily : COMMAND_FAMILIES)
        addFamily(*m_pCommandTable);
}

int CVirtualMachineCommands::ExecuteCommand(int command, int argumentCount) {
    // This check must come first, since Execute indexes the slots without one. A free slot is
    // logged, while a number outside the table, such as -1 or 1059, returns the same error
    // silently.
    if (!m_pCommandTable->Has(command)) {
        if (command >= 0 && command < CommandTable::SlotCount) {
            const CExoString warning = "This kelscript command is not mapped to a function #" + CExoString(command);
            CExoDebug::Warning(__LINE__, __FILE__, warning.CStr());
        }
        return static_cast<int>(CommandError::NoSuchCommand);
    }
    CommandCall call(*this, command, argumentCount);
    m_pCommandTable->Execute(call);
    return static_cast<int>(call.Error());
}

void CVirtualMachineCommands::ReportError(CExoString& name, int error) {
    // The constants of ScriptError are negated for the comparison, so errors arrive here as
    // negative numbers.
    const char* reason = error == -ScriptError::TooManyInstructions ? ": it doesn't end"
                         : error == -ScriptError::DivisionByZero    ? ": it divides by 0"
                                                                    : "";
    LogLine("The script %s is stopped with error %d%s.\n", name.CStr(), error, reason);
}

CExoString CVirtualMachineCommands::GetDebuggerLabelName(int label) {
    static constexpr const char* Labels[] = {"Call Stack", "Watch Window", "Name",     "Value",
                                             "Quit",       "Step Over",    "Step Into"};
    // Label 4 gives "Quit"; -1 and 7 give an empty text.
    return label >= 0 && label < std::ssize(Labels) ? Labels[label] : "";
}

void CVirtualMachineCommands::GetEngineStructureWatchView(int kind, void* value, int* count, CExoString** names,
                                                          CExoString** values) {
    // Null has no rows, and is caught before the cast for a location would read through it.
    if (!value) {
        *count = 0;
    } else if (kind == ENGINE_STRUCTURE_EFFECT) {
        FillWatchView({{"Game Effect!", "To Be Defined"}}, count, names, values);
    } else if (kind == ENGINE_STRUCTURE_EVENT) {
        FillWatchView({{"Script Event!", "To Be Defined"}}, count, names, values);
    } else if (kind == ENGINE_STRUCTURE_LOCATION) {
        const auto& location = *static_cast<const CScriptLocation*>(value);
        const auto [x, y, z] = location.m_vPosition;
        CExoString area, position;
        // The area's id is shown in hexadecimal without a prefix, so 255 reads "ff".
        area.Format("%x", uint32_t{location.m_oidArea});
        position.Format("{%f,%f,%f}", x, y, z);
        FillWatchView({{"Area", area}, {"Position", position}}, count, names, values);
    }
}

void CVirtualMachineCommands::GetObjectWatchView(uint32_t id, int* count, CExoString** names,
                                                 CExoString** values) {
    // The id is looked up anew for each view, so an object that is gone just gives no rows.
    if (CGameObject* object = FindObject(id))
        FillWatchView({{"Type", KindOf(*object)}, {"Tag", object->GetTag()}}, count, names, values);
    else
        *count = 0;
}
