/*
 * Writes the stack into a saved game and rebuilds it from there. SaveStack records the base
 * pointer, the height and a list with one struct per cell, bottom first. LoadStack checks the two
 * numbers and has LoadCell push the cells again in that order, so the limits on cells and text
 * hold for loaded data too. Structures are written and read by the command implementer.
 */
#include "core/script/CVirtualMachineStack.h"

#include "core/formats/CResGFF.h"
#include "core/script/CVirtualMachineCmdImplementer.h"

#include <algorithm>

// Fields that are 0 or empty aren't written: they read as that.

int CVirtualMachineStack::SaveStack(CResGFF* file, CResStruct* owner) const {
    if (m_basePointer != 0)
        file->WriteFieldINT(owner, m_basePointer, "BasePointer");
    if (m_stackPointer != 0)
        file->WriteFieldINT(owner, m_stackPointer, "StackPointer");
    // Without room there are no cells, and with a height of 0 LoadStack looks for none.
    if (m_totalSize == 0)
        return 1;
    // LoadStack doesn't read this back: the room grows again with the pushes.
    file->WriteFieldINT(owner, m_totalSize, "TotalSize");
    CResList cells;
    file->AddList(&cells, owner, "Stack");
    for (int i = 0; i < m_stackPointer; ++i) {
        CResStruct cell;
        file->AddListElement(&cell, &cells, i);
        SaveCell(i, file, &cell);
    }
    return 1;
}

void CVirtualMachineStack::SaveCell(int position, CResGFF* file, CResStruct* cell) const {
    const int type = m_types[position];
    const ScriptValue& value = m_values[position];
    file->WriteFieldCHAR(cell, static_cast<int8_t>(type), "Type");
    switch (type) {
    case ScriptType::Integer:
        if (value.integer != 0)
            file->WriteFieldINT(cell, value.integer, "Value");
        return;
    case ScriptType::Float:
        if (value.real != 0)
            file->WriteFieldFLOAT(cell, value.real, "Value");
        return;
    case ScriptType::String:
        if (value.text && !value.text->IsEmpty())
            file->WriteFieldCExoString(cell, *value.text, "Value");
        return;
    case ScriptType::Object:
        // NoObject isn't 0, so it is written; a missing value loads as object 0.
        if (value.object != 0)
            file->WriteFieldDWORD(cell, value.object, "Value");
        return;
    default:
        if (auto* implementer = GetImplementer())
            implementer->SaveGameDefinedStructure(type - ScriptType::Structure, value.structure, file, cell);
    }
}

int CVirtualMachineStack::LoadStack(CResGFF* file, CResStruct* owner) {
    ClearStack();
    int found;
    const int base = file->ReadFieldINT(owner, "BasePointer", found, 0);
    const int height = file->ReadFieldINT(owner, "StackPointer", found, 0);
    // A height of 3 with a base pointer of 4 is refused here, before a cell is read.
    if (height < 0 || height > MaximumCells || base < 0 || base > height)
        return 0;
    CResList cells;
    file->GetList(&cells, owner, "Stack");
    for (int i = 0; i < height; ++i) {
        CResStruct cell;
        if (!file->GetListElement(&cell, &cells, i) || !LoadCell(file, &cell)) {
            // A bad cell drops those loaded before it, together with their texts and structures.
            ClearStack();
            return 0;
        }
    }
    m_basePointer = base;
    return 1;
}

bool CVirtualMachineStack::LoadCell(CResGFF* file, CResStruct* cell) {
    int found;
    const int type = file->ReadFieldCHAR(cell, "Type", found, 0);
    switch (type) {
    case ScriptType::Integer:
        return PushInteger(file->ReadFieldINT(cell, "Value", found, 0));
    case ScriptType::Float:
        return PushFloat(file->ReadFieldFLOAT(cell, "Value", found, 0));
    case ScriptType::String:
        return PushString(file->ReadFieldCExoString(cell, "Value", found, CExoString()));
    case ScriptType::Object:
        return PushObject(file->ReadFieldDWORD(cell, "Value", found, 0));
    // A missing type reads as 0 and is refused here as unknown.
    default:
        auto* implementer = GetImplementer();
        if (!ScriptType::IsStructure(type) || !implementer || !AddToTopOfStack(type))
            return false;
        // The cell counts before its structure is read, so a later ClearStack frees it too.
        void*& structure = m_values[m_stackPointer - 1].structure;
        implementer->LoadGameDefinedStructure(type - ScriptType::Structure, &structure, file, cell);
        return true;
    }
}
