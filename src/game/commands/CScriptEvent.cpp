/*
 * Holds an event's parameters in four lists, one for each kind of value, and saves and loads them
 * with the event's type. Get and Set keep the rules for indexes in one place, and ForEachList
 * gives saving and loading the same labels.
 */
#include "game/commands/CScriptEvent.h"

#include "game/world/SavedFields.h"

namespace {

constexpr uint32_t ParameterStructId = 105;

template <class T>
T Get(const std::vector<T>& list, int index, const T& otherwise = {}) {
    return index >= 0 && index < std::ssize(list) ? list[index] : otherwise;
}

// Setting index 3 in a list of one element resizes it to four and leaves elements 1 and 2 with
// default values.
template <class T>
void Set(std::vector<T>& list, int index, T value) {
    if (index < 0)
        return;
    if (index >= std::ssize(list))
        list.resize(static_cast<size_t>(index) + 1);
    list[index] = std::move(value);
}

// The event is taken as `auto&` so that SaveEvent can pass a const one and LoadEvent one to be
// filled.
void ForEachList(auto& event, auto visit) {
    visit("IntList", event.m_aIntList);
    visit("FloatList", event.m_aFloatList);
    visit("StringList", event.m_aStringList);
    visit("ObjectList", event.m_aObjectList);
}

} // namespace

int32_t CScriptEvent::GetInteger(int index) const {
    return Get(m_aIntList, index);
}

CObjectId CScriptEvent::GetObjectID(int index) const {
    return Get(m_aObjectList, index, CObjectId::INVALID_OID);
}

CExoString CScriptEvent::GetString(int index) const {
    return Get(m_aStringList, index);
}

void CScriptEvent::SetInteger(int index, int32_t value) {
    Set(m_aIntList, index, value);
}

void CScriptEvent::SetObjectID(int index, CObjectId object) {
    // The list holds plain numbers, so the type is named to have the object id converted.
    Set<uint32_t>(m_aObjectList, index, object);
}

void CScriptEvent::SetString(int index, const CExoString& text) {
    Set(m_aStringList, index, text);
}

void CScriptEvent::CopyScriptEvent(const CScriptEvent* source) {
    if (source)
        *this = *source;
}

bool CScriptEvent::operator==(const CScriptEvent& other) const {
    return m_aIntList == other.m_aIntList && m_aFloatList == other.m_aFloatList &&
           m_aObjectList == other.m_aObjectList && m_aStringList == other.m_aStringList;
}

int CScriptEvent::SaveEvent(CResGFF* file, CResStruct* owner) const {
    SavedFields fields(file, owner);
    fields.Write("EventType", m_nType);
    ForEachList(*this, [&](GffLabel label, const auto& list) {
        if (!list.empty())
            fields.WriteValues(label, ParameterStructId, "Parameter", list);
    });
    return 1;
}

int CScriptEvent::LoadEvent(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    fields.Read("EventType", m_nType);
    // Elements are added behind those already in the lists, so the event must start with empty
    // lists to match the saved one.
    ForEachList(*this, [&](GffLabel label, auto& list) {
        for (const SavedFields& element : fields.GetList(label))
            element.Read("Parameter", list.emplace_back());
    });
    return 1;
}
