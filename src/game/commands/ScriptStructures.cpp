/*
 * Creates, copies, compares, saves and deletes the structures behind the machine's untyped
 * pointers, choosing the class by the kind number. The casts are unchecked, so a pointer must
 * always come with the kind it was made for. Creation is a copy of null, and null is read as a
 * shared empty value, so both take one path. Saving puts the value in a labelled struct within the
 * cell, and loading looks for the same label.
 */
#include "game/commands/ScriptStructures.h"

#include "game/commands/CScriptEvent.h"
#include "game/commands/CScriptLocation.h"
#include "game/effects/CGameEffect.h"
#include "game/world/SavedFields.h"

namespace {

constexpr char StructureLabel[] = "GameDefinedStrct";

const CGameEffect& AsEffect(const void* value) {
    // Built with NoId, so two null effects compare as equal, and so do null and any effect that
    // has NoId.
    static const CGameEffect empty(CGameEffect::NoId);
    return value ? *static_cast<const CGameEffect*>(value) : empty;
}

template <class T>
const T& As(const void* value) {
    // There is one constant per type, shared by all calls; it is only compared, saved or copied
    // from, never handed to the machine.
    static const T empty;
    return value ? *static_cast<const T*>(value) : empty;
}

} // namespace

void* ScriptStructures::CreateGameDefinedStructure(int kind) {
    return CopyGameDefinedStructure(kind, nullptr);
}

void ScriptStructures::DestroyGameDefinedStructure(int kind, void* value) {
    // Each pointer must be cast back before the delete, since a void pointer has no destructor to
    // run. Null is harmless here.
    switch (kind) {
    case ENGINE_STRUCTURE_EFFECT:
        return delete static_cast<CGameEffect*>(value);
    case ENGINE_STRUCTURE_EVENT:
        return delete static_cast<CScriptEvent*>(value);
    case ENGINE_STRUCTURE_LOCATION:
        return delete static_cast<CScriptLocation*>(value);
    }
}

int ScriptStructures::GetEqualGameDefinedStructure(int kind, void* a, void* b) {
    switch (kind) {
    case ENGINE_STRUCTURE_EFFECT:
        return AsEffect(a).m_nId == AsEffect(b).m_nId;
    case ENGINE_STRUCTURE_EVENT:
        return As<CScriptEvent>(a) == As<CScriptEvent>(b);
    case ENGINE_STRUCTURE_LOCATION:
        return As<CScriptLocation>(a).Equals(&As<CScriptLocation>(b));
    default:
        return 0;
    }
}

void* ScriptStructures::CopyGameDefinedStructure(int kind, void* value) {
    switch (kind) {
    case ENGINE_STRUCTURE_EFFECT:
        // release() gives the copy to the machine as a bare pointer, which
        // DestroyGameDefinedStructure later deletes.
        return AsEffect(value).Clone().release();
    case ENGINE_STRUCTURE_EVENT:
        return new CScriptEvent(As<CScriptEvent>(value));
    case ENGINE_STRUCTURE_LOCATION:
        return new CScriptLocation(As<CScriptLocation>(value));
    default:
        return nullptr;
    }
}

int ScriptStructures::SaveGameDefinedStructure(int kind, void* value, CResGFF* file, CResStruct* cell) {
    SavedFields fields = SavedFields(file, cell).AddStruct(StructureLabel, kind);
    switch (kind) {
    case ENGINE_STRUCTURE_EFFECT:
        return AsEffect(value).SaveGameEffect(file, fields.Struct());
    case ENGINE_STRUCTURE_EVENT:
        return As<CScriptEvent>(value).SaveEvent(file, fields.Struct());
    case ENGINE_STRUCTURE_LOCATION:
        return As<CScriptLocation>(value).SaveLocation(file, fields.Struct());
    default:
        return 0;
    }
}

int ScriptStructures::LoadGameDefinedStructure(int kind, void** value, CResGFF* file, CResStruct* cell) {
    void* loaded = CreateGameDefinedStructure(kind);
    // An unknown kind ends here with `*value` untouched. Otherwise the pointer is handed over
    // before anything is read, so the caller owns the structure even when loading fails.
    if (!loaded)
        return 0;
    *value = loaded;
    SavedFields fields = SavedFields(file, cell).GetStruct(StructureLabel);
    switch (kind) {
    case ENGINE_STRUCTURE_EFFECT:
        return static_cast<CGameEffect*>(loaded)->LoadGameEffect(file, fields.Struct());
    case ENGINE_STRUCTURE_EVENT:
        return static_cast<CScriptEvent*>(loaded)->LoadEvent(file, fields.Struct());
    // Only locations get this far, as other kinds have no structure and returned above.
    default:
        return static_cast<CScriptLocation*>(loaded)->LoadLocation(file, fields.Struct());
    }
}

CExoString ScriptStructures::GetGameDefinedStructureName(int kind) {
    // The order must follow EngineStructureKind: kind 2 gives "location".
    constexpr const char* Names[] = {"effect", "event", "location"};
    return kind >= 0 && kind < std::ssize(Names) ? Names[kind] : "";
}
