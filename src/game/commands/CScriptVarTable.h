#pragma once

// What scripts remember between their runs. The campaign has one table, for the global variables and for the
// local ones of all objects, also of those whose area isn't loaded.
//
// A variable is known by its type, an id and a number. A global one has its index (FindGlobalVariable) as the
// id, and the number 0. A local one has the key of its object (LocalVariableOwner) as the id, and a number
// that the script chooses. Booleans are bits of integer variables.

#include "core/base/CExoString.h"
#include "game/commands/CScriptLocation.h"

#include <optional>
#include <variant>
#include <vector>

class C2DA;

// The index that the table of globals gives to this name. There is none without such a row or table.
std::optional<uint32_t> FindGlobalVariable(const C2DA* globals, const CExoString& name);

// The id of an object's local variables. The player keeps them in every area, and an area is always taken to
// be the present one: that of the player, or else the active one, if there is any.
uint32_t LocalVariableOwner(CObjectId object, std::optional<uint32_t> presentAreaNumber);

struct CScriptVar {
    // Saves hold these numbers.
    enum class Type : uint16_t { Int = 1, Float = 2, String = 3, Object = 4, Location = 5 };

    Type GetType() const { return static_cast<Type>(m_value.index() + 1); }

    uint32_t m_nId;
    uint16_t m_nNumber;
    std::variant<int32_t, float, CExoString, CObjectId, CScriptLocation> m_value; // in the order of Type
};

class CScriptVarTable {
public:
    // A variable that was never set is 0, empty, no object or a location in no area.
    int32_t GetInt(uint32_t id, uint16_t number) const;
    float GetFloat(uint32_t id, uint16_t number) const;
    CExoString GetString(uint32_t id, uint16_t number) const;
    CObjectId GetObjectA(uint32_t id, uint16_t number) const;
    CScriptLocation GetLocation(uint32_t id, uint16_t number) const;

    void SetInt(uint32_t id, uint16_t number, int32_t value);
    void SetFloat(uint32_t id, uint16_t number, float value);
    void SetString(uint32_t id, uint16_t number, const CExoString& value);
    void SetObject(uint32_t id, uint16_t number, CObjectId value);
    void SetLocation(uint32_t id, uint16_t number, const CScriptLocation& value);

    void DestroyInt(uint32_t id, uint16_t number) { DeleteIndex(id, number, Type::Int); }
    void DestroyFloat(uint32_t id, uint16_t number) { DeleteIndex(id, number, Type::Float); }
    void DestroyString(uint32_t id, uint16_t number) { DeleteIndex(id, number, Type::String); }
    void DestroyObject(uint32_t id, uint16_t number) { DeleteIndex(id, number, Type::Object); }
    void DestroyLocation(uint32_t id, uint16_t number) { DeleteIndex(id, number, Type::Location); }

    bool GetGlobalBoolean(uint32_t index) const;
    void SetGlobalBoolean(uint32_t index, bool value);
    bool GetLocalBoolean(uint32_t owner, uint32_t number) const;
    void SetLocalBoolean(uint32_t owner, uint32_t number, bool value);

    void SaveVarTable(CResGFF* file, CResStruct* owner) const;
    // Sets the saved variables, and leaves all others as they are.
    void LoadVarTable(CResGFF* file, CResStruct* owner);

private:
    using Type = CScriptVar::Type;

    struct Bit {
        uint32_t id;
        uint16_t number;
        uint32_t mask;
    };

    // The variable's position, or the table's size when it isn't there.
    size_t MatchIndex(uint32_t id, uint16_t number, Type type) const;
    void DeleteIndex(uint32_t id, uint16_t number, Type type);
    template <class T>
    T Get(uint32_t id, uint16_t number) const;
    void Set(CScriptVar variable);

    static Bit GlobalBit(uint32_t index);
    static Bit LocalBit(uint32_t owner, uint32_t number);
    bool GetBit(const Bit& bit) const;
    void SetBit(const Bit& bit, bool value);

    std::vector<CScriptVar> m_variables; // in the order in which they were first set
};
