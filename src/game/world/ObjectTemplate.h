#pragma once

// What a game object is made from: its name, its scripts, and the state in which it starts. Each object has
// its own, and may change it. kit/world/README.md lists the fields.
//
// A type with more lasting values derives from this, and reads them from Fields() in its constructor.

#include "game/world/SavedFields.h"
#include "game/world/ScriptSlot.h"

#include <array>

class ObjectTemplate {
public:
    // A resource that is missing or damaged gives a template without fields.
    ObjectTemplate(ObjectType type, const CResRef& name);
    virtual ~ObjectTemplate() = default;

    // Whether the resource was there.
    bool IsLoaded() const { return m_file.IsLoaded(); }
    SavedFields Fields() { return SavedFields::Top(m_file); }
    // Null for an empty slot, and for a number that is no slot.
    const CResRef* GetScript(ScriptSlot slot) const;

    CExoLocString m_name; // "Name", or a creature's "FNameText"
    CResRef m_conversation;

private:
    CResGFF m_file;
    std::array<CResRef, ScriptSlotCount> m_scripts;
};
