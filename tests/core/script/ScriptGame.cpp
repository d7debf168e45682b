/*
 * Stores the number of a structure in a GFF field and reads it back, and turns the top cell of the
 * stack into text for the tests.
 */
#include "core/script/ScriptGame.h"

#include "core/formats/CResGFF.h"

#include <cstdio>

int ScriptGame::SaveGameDefinedStructure(int, void* value, CResGFF* file, CResStruct* cell) {
    return file->WriteFieldINT(cell, Number(value), "Number");
}

int ScriptGame::LoadGameDefinedStructure(int, void** value, CResGFF* file, CResStruct* cell) {
    // The value is allocated even when the field isn't there: it is 0 then, and the caller learns
    // of it from `found`.
    int found;
    *value = new int(file->ReadFieldINT(cell, "Number", found, 0));
    return found;
}

// Tries one type after another, which relies on a pop of the wrong type leaving the cell alone. A
// stack that fits none gives -1.
int ScriptGame::Tell() {
    int integer;
    float real;
    uint32_t object;
    CExoString text;
    void* structure;
    char written[32];
    if (machine->StackPopInteger(&integer)) {
        Add(std::to_string(integer));
    } else if (machine->StackPopFloat(&real)) {
        std::snprintf(written, sizeof written, "%.6g", real);
        Add(written);
    } else if (machine->StackPopObject(&object)) {
        std::snprintf(written, sizeof written, "#%x", object);
        Add(written);
    } else if (machine->StackPopString(&text)) {
        Add("\"" + std::string(text.CStr()) + "\"");
    } else if (machine->StackPopEngineStructure(0, &structure)) {
        Add("<" + std::to_string(Number(structure)) + ">");
        DestroyGameDefinedStructure(0, structure);
    } else {
        return -1;
    }
    return 0;
}
