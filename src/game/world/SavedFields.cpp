/*
 * Carries typed values between the game's objects and the GFF file behind a save or a template.
 * The templates in the header reduce a value to a plain type, and the overloads of Put and Get
 * pass it to the file's matching write or read. Each object pairs the file with the handle of one
 * struct, so a nested struct or a list element comes back as another SavedFields on the same file,
 * ready for the same calls.
 */
#include "game/world/SavedFields.h"

// The constructor copies the struct handle, so the address of a local is enough here and in the
// functions below.
SavedFields SavedFields::Top(CResGFF& file) {
    CResStruct top;
    file.GetTopLevelStruct(&top);
    return {&file, &top};
}

void SavedFields::WriteText(GffLabel label, const CExoLocString& text) {
    // An empty text leaves no field behind, and Text gives an empty one back for it through its
    // default.
    if (!text.QuickCompare({}))
        m_file->WriteFieldCExoLocString(&m_struct, text, label);
}

CExoLocString SavedFields::Text(GffLabel label) const {
    int found;
    return m_file->ReadFieldCExoLocString(&m_struct, label, found, {});
}

SavedFields SavedFields::AddStruct(GffLabel label, uint32_t structId) {
    CResStruct added;
    m_file->AddStructToStruct(&added, &m_struct, label, structId);
    return {m_file, &added};
}

// The elements come back in the order in which they were added, so a caller can step through its
// own values beside them, as WriteValues does. They are still without fields. A count of 0 adds
// the list and returns no elements.
std::vector<SavedFields> SavedFields::AddList(GffLabel label, size_t count, uint32_t structId) {
    CResList list;
    m_file->AddList(&list, &m_struct, label);
    std::vector<SavedFields> elements;
    for (size_t i = 0; i < count; ++i) {
        CResStruct element;
        m_file->AddListElement(&element, &list, structId);
        elements.emplace_back(m_file, &element);
    }
    return elements;
}

SavedFields SavedFields::GetStruct(GffLabel label) const {
    CResStruct found;
    m_file->GetStructFromStruct(&found, &m_struct, label);
    return {m_file, &found};
}

std::vector<SavedFields> SavedFields::GetList(GffLabel label) const {
    CResList list;
    m_file->GetList(&list, &m_struct, label);
    std::vector<SavedFields> elements;
    for (uint32_t i = 0, count = m_file->GetListCount(&list); i < count; ++i) {
        CResStruct element;
        m_file->GetListElement(&element, &list, i);
        elements.emplace_back(m_file, &element);
    }
    return elements;
}

// FieldOf in the header has settled the type before a value gets here: a bool arrives at the
// int32_t overload as 0 or 1, an object's id at the uint32_t one.
void SavedFields::Put(GffLabel label, uint8_t value) {
    m_file->WriteFieldBYTE(&m_struct, value, label);
}

void SavedFields::Put(GffLabel label, uint16_t value) {
    m_file->WriteFieldWORD(&m_struct, value, label);
}

void SavedFields::Put(GffLabel label, uint32_t value) {
    m_file->WriteFieldDWORD(&m_struct, value, label);
}

void SavedFields::Put(GffLabel label, uint64_t value) {
    m_file->WriteFieldDWORD64(&m_struct, value, label);
}

void SavedFields::Put(GffLabel label, int32_t value) {
    m_file->WriteFieldINT(&m_struct, value, label);
}

void SavedFields::Put(GffLabel label, float value) {
    m_file->WriteFieldFLOAT(&m_struct, value, label);
}

void SavedFields::Put(GffLabel label, const CExoString& value) {
    m_file->WriteFieldCExoString(&m_struct, value, label);
}

void SavedFields::Put(GffLabel label, const CResRef& value) {
    m_file->WriteFieldCResRef(&m_struct, value, label);
}

// The reader wants `found`, but nobody looks at it, since `usual` already answers for a missing
// field. Both sides must therefore name the same usual value: a 5 written with 5 as its usual
// value leaves no field, and reads back as 5 only if the reader passes 5 too. Where missing and
// usual must be told apart, ask Has.
uint8_t SavedFields::Get(GffLabel label, uint8_t usual) const {
    int found;
    return m_file->ReadFieldBYTE(&m_struct, label, found, usual);
}

uint16_t SavedFields::Get(GffLabel label, uint16_t usual) const {
    int found;
    return m_file->ReadFieldWORD(&m_struct, label, found, usual);
}

uint32_t SavedFields::Get(GffLabel label, uint32_t usual) const {
    int found;
    return m_file->ReadFieldDWORD(&m_struct, label, found, usual);
}

uint64_t SavedFields::Get(GffLabel label, uint64_t usual) const {
    int found;
    return m_file->ReadFieldDWORD64(&m_struct, label, found, usual);
}

int32_t SavedFields::Get(GffLabel label, int32_t usual) const {
    int found;
    return m_file->ReadFieldINT(&m_struct, label, found, usual);
}

float SavedFields::Get(GffLabel label, float usual) const {
    int found;
    return m_file->ReadFieldFLOAT(&m_struct, label, found, usual);
}

CExoString SavedFields::Get(GffLabel label, const CExoString& usual) const {
    int found;
    return m_file->ReadFieldCExoString(&m_struct, label, found, usual);
}

CResRef SavedFields::Get(GffLabel label, const CResRef& usual) const {
    int found;
    return m_file->ReadFieldCResRef(&m_struct, label, found, usual);
}
