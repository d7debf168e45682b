/*
 * Stores script variables in one flat list, where owner id, number and type together make the key.
 * Typed getters and setters pass through the Get and Set templates or helpers, which search the
 * list from the front. Booleans have no type of their own: they are packed as bits into integers
 * under marked ids or numbers, and so are saved and loaded with the other integers. Script names
 * of global variables become indexes through FindGlobalVariable.
 */
#include "game/commands/CScriptVarTable.h"

#include "core/formats/C2DA.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

using Value = decltype(CScriptVar::m_value);

constexpr int GlobalIndexColumn = 0;

// The integers that hold booleans are kept apart from the others by these marks.
constexpr uint32_t GlobalBooleansMark = 0x80000000;
constexpr uint32_t GlobalBooleansPerInt = 32;
constexpr uint16_t LocalBooleansMark = 0x8000;
constexpr uint32_t LocalBooleansPerInt = 16;

constexpr uint32_t VariableStructId = 0;
constexpr uint32_t LocationStructId = 1;

template <class T>
void WriteValue(SavedFields& fields, const T& value) {
    fields.Write("Value", value);
}

// A location takes several fields, so it gets a struct of its own under "Value". Overload
// resolution prefers this function to the template for locations.
void WriteValue(SavedFields& fields, const CScriptLocation& location) {
    location.SaveLocation(fields.File(), fields.AddStruct("Value", LocationStructId).Struct());
}

template <class T>
Value ReadAs(const SavedFields& fields) {
    T value;
    fields.Read("Value", value);
    return value;
}

// The stored type decides how "Value" is read. A type not listed here gives no value, and
// LoadVarTable then skips the element.
std::optional<Value> ReadValue(const SavedFields& fields) {
    CScriptVar::Type type;
    fields.Read("Type", type);
    switch (type) {
    case CScriptVar::Type::Int:
        return ReadAs<int32_t>(fields);
    case CScriptVar::Type::Float:
        return ReadAs<float>(fields);
    case CScriptVar::Type::String:
        return ReadAs<CExoString>(fields);
    case CScriptVar::Type::Object:
        return ReadAs<CObjectId>(fields);
    case CScriptVar::Type::Location: {
        CScriptLocation location;
        location.LoadLocation(fields.File(), fields.GetStruct("Value").Struct());
        return location;
    }
    }
    return std::nullopt;
}

} // namespace

// The index comes from the cell in the row with this name, not from the row's position.
std::optional<uint32_t> FindGlobalVariable(const C2DA* globals, const CExoString& name) {
    int index;
    if (!globals || !globals->GetINTEntry(name, GlobalIndexColumn, &index))
        return std::nullopt;
    return index;
}

// Gives the id under which an object's variables are kept. A player creature's area bits are
// cleared, so it finds the same variables in whichever area it is. An area gets the number of the
// present area, if there is one, and other objects keep their whole id.
uint32_t LocalVariableOwner(CObjectId object, std::optional<uint32_t> presentAreaNumber) {
    const uint32_t withoutArea = object & ~CObjectId::MASK_AREA;
    if (object.GetType() == ObjectType::PlayerCreature)
        return withoutArea;
    if (object.GetType() == ObjectType::Area && presentAreaNumber)
        return withoutArea | (*presentAreaNumber << CObjectId::SHIFT_AREA & CObjectId::MASK_AREA);
    return object;
}

// The type is part of the key, so an integer and a float with the same id and number exist side by
// side. Without a match the result is the size of the list, which callers must check before they
// use it.
size_t CScriptVarTable::MatchIndex(uint32_t id, uint16_t number, Type type) const {
    const auto found = std::ranges::find_if(m_variables, [&](const CScriptVar& variable) {
        return variable.m_nId == id && variable.m_nNumber == number && variable.GetType() == type;
    });
    return found - m_variables.begin();
}

void CScriptVarTable::DeleteIndex(uint32_t id, uint16_t number, Type type) {
    if (const size_t index = MatchIndex(id, number, type); index < m_variables.size())
        m_variables.erase(m_variables.begin() + index);
}

template <class T>
T CScriptVarTable::Get(uint32_t id, uint16_t number) const {
    // The default value serves twice: its type completes the key, and it is the result when
    // nothing is stored. A match has the same type, so std::get can't throw. Reading doesn't add a
    // variable.
    const CScriptVar unset{id, number, T()};
    const size_t index = MatchIndex(id, number, unset.GetType());
    return std::get<T>((index < m_variables.size() ? m_variables[index] : unset).m_value);
}

// Replaces the variable with the same key or else appends it, which keeps each key unique in the
// list.
void CScriptVarTable::Set(CScriptVar variable) {
    const size_t index = MatchIndex(variable.m_nId, variable.m_nNumber, variable.GetType());
    if (index < m_variables.size())
        m_variables[index] = std::move(variable);
    else
        m_variables.push_back(std::move(variable));
}

int32_t CScriptVarTable::GetInt(uint32_t id, uint16_t number) const {
    return Get<int32_t>(id, number);
}

float CScriptVarTable::GetFloat(uint32_t id, uint16_t number) const {
    return Get<float>(id, number);
}

CExoString CScriptVarTable::GetString(uint32_t id, uint16_t number) const {
    return Get<CExoString>(id, number);
}

CObjectId CScriptVarTable::GetObjectA(uint32_t id, uint16_t number) const {
    return Get<CObjectId>(id, number);
}

CScriptLocation CScriptVarTable::GetLocation(uint32_t id, uint16_t number) const {
    return Get<CScriptLocation>(id, number);
}

void CScriptVarTable::SetInt(uint32_t id, uint16_t number, int32_t value) {
    Set({id, number, value});
}

void CScriptVarTable::SetFloat(uint32_t id, uint16_t number, float value) {
    Set({id, number, value});
}

void CScriptVarTable::SetString(uint32_t id, uint16_t number, const CExoString& value) {
    Set({id, number, value});
}

void CScriptVarTable::SetObject(uint32_t id, uint16_t number, CObjectId value) {
    Set({id, number, value});
}

void CScriptVarTable::SetLocation(uint32_t id, uint16_t number, const CScriptLocation& value) {
    Set({id, number, value});
}

// Global boolean 70 is bit 70 % 32 = 6 of integer 70 / 32 = 2, which gives id 0x80000002, number 0
// and mask 0x40.
CScriptVarTable::Bit CScriptVarTable::GlobalBit(uint32_t index) {
    return {GlobalBooleansMark | index / GlobalBooleansPerInt, 0, 1u << index % GlobalBooleansPerInt};
}

// Here the mark goes into the number, since the id is the owner: boolean 20 gives number 0x8001
// and mask 0x10. Numbers must stay below 524288 (0x8000 * 16), or the quotient runs into the mark
// and two booleans share a bit.
CScriptVarTable::Bit CScriptVarTable::LocalBit(uint32_t owner, uint32_t number) {
    return {owner, static_cast<uint16_t>(LocalBooleansMark | number / LocalBooleansPerInt),
            1u << number % LocalBooleansPerInt};
}

bool CScriptVarTable::GetBit(const Bit& bit) const {
    // An integer that was never set reads as 0, so its booleans are all false.
    return GetInt(bit.id, bit.number) & bit.mask;
}

// Reads the whole integer and writes it back, so the neighbouring booleans keep their values:
// clearing mask 0x4 in 0x5 leaves 0x1.
void CScriptVarTable::SetBit(const Bit& bit, bool value) {
    const uint32_t bits = GetInt(bit.id, bit.number);
    SetInt(bit.id, bit.number, static_cast<int32_t>(value ? bits | bit.mask : bits & ~bit.mask));
}

bool CScriptVarTable::GetGlobalBoolean(uint32_t index) const {
    return GetBit(GlobalBit(index));
}

void CScriptVarTable::SetGlobalBoolean(uint32_t index, bool value) {
    SetBit(GlobalBit(index), value);
}

bool CScriptVarTable::GetLocalBoolean(uint32_t owner, uint32_t number) const {
    return GetBit(LocalBit(owner, number));
}

void CScriptVarTable::SetLocalBoolean(uint32_t owner, uint32_t number, bool value) {
    SetBit(LocalBit(owner, number), value);
}

void CScriptVarTable::SaveVarTable(CResGFF* file, CResStruct* owner) const {
    auto elements = SavedFields(file, owner).AddList("VarTable", m_variables.size(), VariableStructId);
    // Element i belongs to variable i, as the list was made with the table's size.
    for (size_t i = 0; i < elements.size(); ++i) {
        const CScriptVar& variable = m_variables[i];
        elements[i].Write("ID", variable.m_nId);
        elements[i].Write("Number", variable.m_nNumber);
        elements[i].Write("Type", variable.GetType());
        std::visit([&](const auto& value) { WriteValue(elements[i], value); }, variable.m_value);
    }
}

// The table isn't cleared first: a loaded variable overwrites one with the same key, and the
// others stay.
void CScriptVarTable::LoadVarTable(CResGFF* file, CResStruct* owner) {
    for (const SavedFields& element : SavedFields(file, owner).GetList("VarTable")) {
        auto value = ReadValue(element);
        if (!value)
            continue;
        // The type needn't be set, because it follows from the value that the variable holds.
        CScriptVar variable{.m_value = std::move(*value)};
        element.Read("ID", variable.m_nId);
        element.Read("Number", variable.m_nNumber);
        Set(std::move(variable));
    }
}
