#pragma once

// The part of the game's command implementer that looks after the effects, events and locations of scripts.
//
// The script machine holds them as pointers that it never looks into, and each of its cells has a copy of its
// own. A null pointer stands for a new structure of its kind.

#include "core/script/CVirtualMachineCmdImplementer.h"

enum EngineStructureKind {
    ENGINE_STRUCTURE_EFFECT = 0,   // CGameEffect
    ENGINE_STRUCTURE_EVENT = 1,    // CScriptEvent
    ENGINE_STRUCTURE_LOCATION = 2, // CScriptLocation
};

// For any other kind the results are null, 0 or an empty text.
class ScriptStructures : public CVirtualMachineCmdImplementer {
public:
    void* CreateGameDefinedStructure(int kind) override;
    void DestroyGameDefinedStructure(int kind, void* value) override;
    // Effects are equal when they have the same id, as all copies of one effect have.
    int GetEqualGameDefinedStructure(int kind, void* a, void* b) override;
    void* CopyGameDefinedStructure(int kind, void* value) override;
    int SaveGameDefinedStructure(int kind, void* value, CResGFF* file, CResStruct* cell) override;
    int LoadGameDefinedStructure(int kind, void** value, CResGFF* file, CResStruct* cell) override;
    CExoString GetGameDefinedStructureName(int kind) override;
};
