/*
 * Keeps a script's values in two parallel arrays, type bytes and value unions, indexed by the same
 * cell position. Pushes go through MakeRoom, which has Grow and Allocate enlarge the arrays, and
 * lowering the top with SetStackPointer releases owned texts and structures through FreeCell.
 * Copies between cells go through CopyValue, so two cells don't share an owned pointer. m_textSize
 * follows the lengths of the texts: SetText adds, FreeCell subtracts. Structures are copied and
 * freed by the machine's command implementer.
 */
#include "core/script/CVirtualMachineStack.h"

#include "core/base/CExoString.h"
#include "core/script/CVirtualMachine.h"
#include "core/script/CVirtualMachineCmdImplementer.h"

#include <algorithm>
#include <bit>
#include <utility>

// Swapping hands this stack's old cells to the other one, whose destructor frees them. The machine
// goes along, so structures stay with the implementer that frees them.
CVirtualMachineStack& CVirtualMachineStack::operator=(CVirtualMachineStack&& other) noexcept {
    std::swap(m_stackPointer, other.m_stackPointer);
    std::swap(m_basePointer, other.m_basePointer);
    std::swap(m_totalSize, other.m_totalSize);
    std::swap(m_typesFromBelow, other.m_typesFromBelow);
    std::swap(m_types, other.m_types);
    std::swap(m_values, other.m_values);
    std::swap(m_machine, other.m_machine);
    std::swap(m_textSize, other.m_textSize);
    return *this;
}

CVirtualMachineCmdImplementer* CVirtualMachineStack::GetImplementer() const {
    return m_machine ? m_machine->GetCommandImplementer() : nullptr;
}

void CVirtualMachineStack::ClearStack() {
    Empty();
    m_totalSize = 0;
    m_typesFromBelow.reset();
    m_types = nullptr;
    m_values.reset();
}

// The new room must not be smaller than m_totalSize, or copying the types would overrun the array.
// The values move as raw pointers: the old array frees none of them, so each text keeps one owner.
void CVirtualMachineStack::Allocate(int cells) {
    auto types = std::make_unique<uint8_t[]>(TypesBelow + cells);
    auto values = std::make_unique<ScriptValue[]>(cells);
    // The types above the top are copied too, because RestoreHeight reads them.
    std::copy_n(m_types, m_totalSize, types.get() + TypesBelow);
    std::copy_n(m_values.get(), m_stackPointer, values.get());
    m_typesFromBelow = std::move(types);
    m_types = m_typesFromBelow.get() + TypesBelow;
    m_values = std::move(values);
    m_totalSize = cells;
}

bool CVirtualMachineStack::Grow() {
    if (m_stackPointer >= MaximumCells)
        return false;
    Allocate(m_totalSize + GrowthInCells);
    return true;
}

bool CVirtualMachineStack::AddToTopOfStack(int type) {
    // Type 0 and other unknown types are refused; RestoreHeight relies on that.
    const bool known = ScriptType::IsPlain(type) || type == ScriptType::String ||
                       (ScriptType::IsStructure(type) && m_machine);
    if (!known || !MakeRoom())
        return false;
    ScriptValue value{};
    if (type == ScriptType::Object)
        value.object = NoObject;
    m_types[m_stackPointer] = static_cast<uint8_t>(type);
    m_values[m_stackPointer++] = value;
    return true;
}

// Leaves the type byte in place, because RestoreHeight reads it to bring the cell back. Lowering
// the height is up to the caller.
void CVirtualMachineStack::FreeCell(int position) {
    const int type = m_types[position];
    ScriptValue& value = m_values[position];
    if (type == ScriptType::String) {
        if (value.text)
            m_textSize -= value.text->GetLength();
        delete std::exchange(value.text, nullptr);
    } else if (ScriptType::IsStructure(type)) {
        void* structure = std::exchange(value.structure, nullptr);
        if (auto* implementer = GetImplementer())
            implementer->DestroyGameDefinedStructure(type - ScriptType::Structure, structure);
    }
}

// False when the stack would hold too much text. The value must be free.
bool CVirtualMachineStack::SetText(ScriptValue& value, CExoString text) {
    const uint64_t size = text.GetLength();
    // The subtraction can't wrap, because m_textSize stays within MaximumText: with 15 MiB held, 1
    // MiB more fits, and one byte beyond that doesn't.
    if (size > MaximumText - m_textSize)
        return false;
    m_textSize += size;
    value.text = new CExoString(std::move(text));
    return true;
}

bool CVirtualMachineStack::CopyValue(int type, const ScriptValue& from, ScriptValue& to) {
    if (type == ScriptType::String)
        return SetText(to, from.text ? *from.text : CExoString());
    if (ScriptType::IsStructure(type)) {
        auto* implementer = GetImplementer();
        to.structure =
            implementer ? implementer->CopyGameDefinedStructure(type - ScriptType::Structure, from.structure)
                        : nullptr;
        return true;
    }
    to = from;
    return true;
}

bool CVirtualMachineStack::AssignLocationToLocation(int from, int to) {
    if (!IsCell(from) || to < 0 || to > m_stackPointer)
        return false;
    if (from == to)
        return true;
    const uint8_t type = m_types[from];
    ScriptValue copy{};
    // Room comes first, since growing replaces the arrays that the copy reads. The old cell is
    // freed only after the copy succeeded, so a failure leaves it as it was. Until then both texts
    // count: copying 6 MiB onto another 6 MiB needs 18 and is refused.
    if ((to == m_stackPointer && !MakeRoom()) || !CopyValue(type, m_values[from], copy))
        return false;
    if (to == m_stackPointer)
        m_stackPointer++;
    else
        FreeCell(to);
    m_types[to] = type;
    m_values[to] = copy;
    return true;
}

bool CVirtualMachineStack::AddToInteger(int position, int change) {
    if (!IsCell(position))
        return false;
    // The sum is made in 64 bits and cut to 32, so it wraps: 2147483647 plus 1 gives -2147483648.
    if (m_types[position] == ScriptType::Integer)
        m_values[position].integer = static_cast<int32_t>(int64_t{m_values[position].integer} + change);
    return true;
}

void CVirtualMachineStack::SetStackPointer(int height) {
    if (height < 0)
        return;
    while (m_stackPointer > height)
        FreeCell(--m_stackPointer);
}

void CVirtualMachineStack::RestoreHeight(int height) {
    SetStackPointer(height);
    while (m_stackPointer < height) {
        // Freed cells still have their type here: after a drop from 5 cells to 3, cells 3 and 4
        // return with the types they last held. Without a usable type an integer 0 fills the
        // place.
        const int type = m_stackPointer < m_totalSize ? m_types[m_stackPointer] : 0;
        if (!AddToTopOfStack(type) && !AddToTopOfStack(ScriptType::Integer))
            return;
    }
}

// With 10 cells and a base pointer of 4, 8 bytes of locals and 4 of globals give cells 3, 8 and 9,
// and a new base pointer of 1. The source must be another stack, since this one is emptied first.
void CVirtualMachineStack::CopyFromStack(const CVirtualMachineStack* source, int localsBytes,
                                         int globalsBytes) {
    ClearStack();
    const int base = std::clamp(source->m_basePointer, 0, source->m_stackPointer);
    int locals = localsBytes >> 2, globals = globalsBytes >> 2;
    if (locals == 0 && globals == 0) {
        globals = base;
        locals = source->m_stackPointer - base;
    }
    globals = std::clamp(globals, 0, base);
    // Limited by the height alone, so the locals may reach below the base pointer.
    locals = std::clamp(locals, 0, source->m_stackPointer);
    if (globals + locals == 0)
        return;
    Allocate(globals + locals + SpareCells);
    CopyCells(*source, base - globals, globals);
    CopyCells(*source, source->m_stackPointer - locals, locals);
    m_basePointer = globals;
}

void CVirtualMachineStack::CopyCells(const CVirtualMachineStack& source, int first, int count) {
    for (int i = first; i < first + count; ++i) {
        const uint8_t type = source.m_types[i];
        // The new cell starts out empty, as CopyValue needs. A text that doesn't fit leaves it so;
        // a type that can't be pushed is left out.
        if (AddToTopOfStack(type))
            CopyValue(type, source.m_values[i], m_values[m_stackPointer - 1]);
    }
}

bool CVirtualMachineStack::PushFloat(float value) {
    return PushPlain(ScriptType::Float, std::bit_cast<int32_t>(value));
}

bool CVirtualMachineStack::PushString(CExoString text) {
    ScriptValue value{};
    // Room is checked before the text is counted, so a refused push leaves m_textSize alone.
    if (!MakeRoom() || !SetText(value, std::move(text)))
        return false;
    m_types[m_stackPointer] = ScriptType::String;
    m_values[m_stackPointer++] = value;
    return true;
}

bool CVirtualMachineStack::PushStructure(int kind, void* value) {
    auto* implementer = GetImplementer();
    const int type = ScriptType::Structure + kind;
    // The range check keeps out kinds that would land on another type: -13 would give 3, an
    // integer.
    if (!implementer || !ScriptType::IsStructure(type) || !AddToTopOfStack(type))
        return false;
    m_values[m_stackPointer - 1].structure = implementer->CopyGameDefinedStructure(kind, value);
    return true;
}

bool CVirtualMachineStack::PopFloat(float& value) {
    int32_t bits;
    if (!PopPlain(ScriptType::Float, bits))
        return false;
    value = std::bit_cast<float>(bits);
    return true;
}

bool CVirtualMachineStack::PopObject(uint32_t& value) {
    int32_t bits;
    if (!PopPlain(ScriptType::Object, bits))
        return false;
    value = static_cast<uint32_t>(bits);
    return true;
}

bool CVirtualMachineStack::PopString(CExoString& text) {
    if (!HasTop(ScriptType::String))
        return false;
    const CExoString* top = m_values[m_stackPointer - 1].text;
    text = top ? *top : CExoString();
    SetStackPointer(m_stackPointer - 1);
    return true;
}

bool CVirtualMachineStack::PopStructure(int kind, void*& value) {
    auto* implementer = GetImplementer();
    const int type = ScriptType::Structure + kind;
    if (!implementer || !ScriptType::IsStructure(type) || !HasTop(type))
        return false;
    // The copy has to come before SetStackPointer, which destroys the cell's own structure.
    value = implementer->CopyGameDefinedStructure(kind, m_values[m_stackPointer - 1].structure);
    SetStackPointer(m_stackPointer - 1);
    return true;
}
