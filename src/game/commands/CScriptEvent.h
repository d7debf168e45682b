#pragma once

// An event that a script or the game posts to an object: a type, and parameters whose meaning the type gives.

#include "core/base/CExoString.h"
#include "game/ai/AIEvents.h"
#include "game/world/CObjectId.h"

#include <vector>

class CResGFF;
struct CResStruct;

class CScriptEvent {
public:
    explicit CScriptEvent(ScriptEventType type = ScriptEventType::None)
        : m_nType(type) {}

    // Outside their lists these give 0, no object and an empty text.
    int32_t GetInteger(int index) const;
    CObjectId GetObjectID(int index) const;
    CExoString GetString(int index) const;

    // A list grows to hold the index, with zeros or empty texts in between. A negative index does nothing.
    void SetInteger(int index, int32_t value);
    void SetObjectID(int index, CObjectId object);
    void SetString(int index, const CExoString& text);

    // Null changes nothing.
    void CopyScriptEvent(const CScriptEvent* source);
    // Only the parameters are compared, not the type.
    bool operator==(const CScriptEvent& other) const;

    int SaveEvent(CResGFF* file, CResStruct* owner) const;
    int LoadEvent(CResGFF* file, CResStruct* owner);

    ScriptEventType m_nType;
    std::vector<int32_t> m_aIntList;
    std::vector<float> m_aFloatList;
    std::vector<CExoString> m_aStringList;
    std::vector<uint32_t> m_aObjectList;
};
