#pragma once

// The typed value stack of the script machine, in cells. Each variable, argument and result of a script is a
// cell; a vector is three of them.
//
// A string cell owns its text and a structure cell its structure, which the command implementer makes, copies
// and frees: copying a cell copies them. The stack holds at most 65,536 cells and 16 MiB of text. What
// doesn't fit isn't pushed, and neither positions outside the stack nor unknown types are ever used.

#include <algorithm>
#include <cstdint>
#include <memory>

class CExoString;
class CResGFF;
struct CResStruct;
class CVirtualMachine;
class CVirtualMachineCmdImplementer;

namespace ScriptType {
enum : uint8_t {
    Integer = 3,
    Float = 4,
    String = 5,
    Object = 6,
    Structure = 16, // of kind 0; kind 9 is 25
    LastStructure = 25,
};

constexpr bool IsStructure(int type) {
    return type >= Structure && type <= LastStructure;
}
// Types whose value is all in the cell's 32 bits.
constexpr bool IsPlain(int type) {
    return type == Integer || type == Float || type == Object;
}
} // namespace ScriptType

union ScriptValue {
    int32_t integer;
    float real;
    uint32_t object;
    CExoString* text; // may be null, which is the empty text
    void* structure;
};

class CVirtualMachineStack {
public:
    static constexpr int MaximumCells = 65536;
    static constexpr uint32_t NoObject = 0xFFFFFFFF;

    // Without a machine the stack takes no structures.
    explicit CVirtualMachineStack(CVirtualMachine* machine = nullptr)
        : m_machine(machine) {}
    CVirtualMachineStack(CVirtualMachineStack&& other) noexcept {
        *this = static_cast<CVirtualMachineStack&&>(other);
    }
    CVirtualMachineStack& operator=(CVirtualMachineStack&& other) noexcept;
    ~CVirtualMachineStack() { ClearStack(); }

    int GetStackPointer() const { return m_stackPointer; } // the number of cells
    int GetBasePointer() const { return m_basePointer; }   // where the function's locals begin
    void SetBasePointer(int position) { m_basePointer = position; }
    int GetType(int position) const { return m_types[position]; }
    const ScriptValue& GetValue(int position) const { return m_values[position]; }

    // Frees the cells, and keeps the room for others.
    void Empty() {
        SetStackPointer(0);
        m_basePointer = 0;
    }
    // Frees the room too.
    void ClearStack();
    // Pushes 0, an empty text, no object or a null structure. False when nothing was pushed.
    bool AddToTopOfStack(int type);
    // Copies a cell onto another, or onto the top when `to` is the number of cells.
    bool AssignLocationToLocation(int from, int to);
    // Changes an integer in its place; cells of other types stay. False outside the stack.
    bool AddToInteger(int position, int change);
    // Frees the cells from the top down to this height. A greater height changes nothing.
    void SetStackPointer(int height);
    // Brings the stack to a height it had before: cells that are missing come back with default values.
    void RestoreHeight(int height);
    // Takes a copy of the top locals and of the globals just below the source's base pointer, given in bytes
    // of 4 a cell. Both 0: everything.
    void CopyFromStack(const CVirtualMachineStack* source, int localsBytes, int globalsBytes);

    // Pushing and popping values. False, and nothing changed, when there is no room, or the top cell is of
    // another type.
    bool PushInteger(int32_t value) { return PushPlain(ScriptType::Integer, value); }
    bool PushFloat(float value);
    bool PushObject(uint32_t value) { return PushPlain(ScriptType::Object, static_cast<int32_t>(value)); }
    bool PushString(CExoString text);
    bool PushStructure(int kind, void* value); // copies it
    bool PopInteger(int32_t& value) { return PopPlain(ScriptType::Integer, value); }
    bool PopFloat(float& value);
    bool PopObject(uint32_t& value);
    bool PopString(CExoString& text);
    bool PopStructure(int kind, void*& value); // gives a copy

    // As fields of a struct in a saved game. Loading gives 0 and an empty stack for damaged data.
    int SaveStack(CResGFF* file, CResStruct* owner) const;
    int LoadStack(CResGFF* file, CResStruct* owner);

private:
    friend class ScriptInterpreter;

    static constexpr int GrowthInCells = 256;
    static constexpr int SpareCells = 16;
    // Guard entries below the first cell. They hold no valid type, so a look slightly below the stack finds
    // no value.
    static constexpr int TypesBelow = 128;
    static constexpr uint64_t MaximumText = 16 << 20;

    CVirtualMachineCmdImplementer* GetImplementer() const;
    bool IsCell(int position) const { return position >= 0 && position < m_stackPointer; }
    bool HasTop(int type) const { return m_stackPointer > 0 && m_types[m_stackPointer - 1] == type; }
    // For one more cell.
    bool MakeRoom() { return m_stackPointer < std::min(m_totalSize, MaximumCells) || Grow(); }
    bool Grow();
    void Allocate(int cells);
    bool PushPlain(uint8_t type, int32_t value) {
        if (!MakeRoom())
            return false;
        m_types[m_stackPointer] = type;
        m_values[m_stackPointer++].integer = value;
        return true;
    }
    bool PopPlain(uint8_t type, int32_t& value) {
        if (!HasTop(type))
            return false;
        value = m_values[--m_stackPointer].integer;
        return true;
    }
    bool SetText(ScriptValue& value, CExoString text);
    bool CopyValue(int type, const ScriptValue& from, ScriptValue& to);
    void CopyCells(const CVirtualMachineStack& source, int first, int count);
    void FreeCell(int position);
    void SaveCell(int position, CResGFF* file, CResStruct* cell) const;
    bool LoadCell(CResGFF* file, CResStruct* cell);

    int32_t m_stackPointer = 0;
    int32_t m_basePointer = 0;
    int32_t m_totalSize = 0; // room, in cells
    std::unique_ptr<uint8_t[]> m_typesFromBelow;
    uint8_t* m_types = nullptr;
    std::unique_ptr<ScriptValue[]> m_values;
    CVirtualMachine* m_machine = nullptr;
    uint64_t m_textSize = 0;
};
